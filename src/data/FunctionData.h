// Knows which functions of the game (panels and features) are open to the main player.
#pragma once

#include <set>

#include "data/DataMgr.h"
#include "net/msg/Player.h"

namespace QEND {

// The functions that open one after the other, for scripts.
enum class FunctionType : int32_t {
#define FUNCTION(name, number) name = number,
#include "data/FunctionType.def"
#undef FUNCTION
};
void Describe(engine::Type<FunctionType>& type);

class FunctionData : public DataMgr<FunctionData> {
public:
    // A function that the server has opened, with the state of the reward for it.
    using UnitPtr = engine::Ptr<MsgData_sFunctionUnit>;

    static void Describe(engine::Type<FunctionData>& type);

    void RegisterNetMsg();
    void UnregisterNetMsg();

    double functionOpenTime = 0;  // kept for the panels
    std::vector<UnitPtr> functionList;

    // Returns whether a function is open: from the start, by the player's level, or because the server has said so.
    bool IsFunctionOpen(int32_t fid) const;
    // Returns the next function that opens, in the order of the tables; 0 when all are open.
    int32_t NextOpenFunc() const;
    // The state of the reward for an open function.
    void SetFunctionList(int32_t id, int32_t rewardState);
    int32_t GetFunctionListById(int32_t id) const;

    void OnInit(MsgData_sFunctionList& msg);
    void OnFunctionOpen(MsgData_sFunctionOpen& msg);

private:
    UnitPtr FindUnit(int32_t id) const;

    std::set<int32_t> openList;
};

}  // namespace QEND
