// The main player's realm: the points that he has put into the nodes of its tree, and the points that his realm levels
// give him for it.
#pragma once

#include <map>

#include "data/DataMgr.h"
#include "net/msg/Growth.h"

namespace QEND {

// The branches of the tree.
enum class JingJieType : int32_t { ATTACK = 1, Defense, SUPPORT, MAX };
void Describe(engine::Type<JingJieType>& type);

class JingJieData : public DataMgr<JingJieData> {
public:
    static void Describe(engine::Type<JingJieData>& type);

    void RegisterNetMsg();

    std::map<int32_t, int32_t> mData;  // points by node

    int32_t GetPoint(int32_t node) const;
    int32_t GetUsedPoint(JingJieType type) const;
    // Returns all points for a branch, also those that are used.
    int32_t GetAllPoint(JingJieType type) const;

    void SendSavePoint(int32_t node, int32_t points);
    void SendSavePoint(const std::map<int32_t, int32_t>& points);
    void SendResetPoint(JingJieType type);

    void OnJingJieInfo(MsgData_sDianfengInfo& msg);
    void OnJingJieSave(MsgData_sDianfengSave& msg);
    void OnJingJieReset(MsgData_sDianfengReset& msg);
};

}  // namespace QEND
