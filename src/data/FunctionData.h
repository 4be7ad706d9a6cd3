// Which functions of the game (panels and features) are open to the main player.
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
    // With whether the reward for an opening has been taken.
    using Unit = engine::Ptr<MsgData_sFunctionUnit>;

    static void Describe(engine::Type<FunctionData>& type);

    void RegisterNetMsg();
    void UnregisterNetMsg();

    double functionOpenTime = 0;  // of the panels
    std::vector<Unit> functionList;

    // From the start, by the player's level, or because the server has said so.
    bool IsFunctionOpen(int32_t fid) const;
    // The next one in the order of the tables, 0 when all are open.
    int32_t NextOpenFunc() const;
    // The state of a function's reward.
    void SetFunctionList(int32_t id, int32_t value);
    int32_t GetFunctionListById(int32_t id) const;

    void OnInit(MsgData_sFunctionList& msg);
    void OnFunctionOpen(MsgData_sFunctionOpen& msg);

private:
    Unit Find(int32_t id) const;

    std::set<int32_t> openList;
};

}  // namespace QEND
