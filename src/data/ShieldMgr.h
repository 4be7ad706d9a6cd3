// The main player's cloak.
#pragma once

#include "data/DataMgr.h"
#include "net/msg/Growth.h"

namespace QEND {

class ShieldMgr : public DataMgr<ShieldMgr> {
public:
    static void Describe(engine::Type<ShieldMgr>& type);

    void RegisterNetMsg();
    void ReSet() { OnCleanupUserData(); }

    engine::Ptr<MsgData_sPiFengInfo> info;  // null until the server has sent it
    int32_t curId = 0;                      // the cloak's level
    int64_t Power = 0;

    // Returns the model of a cloak; 0 without a row.
    int32_t GetShieldModelId(int32_t shieldId) const;

    void Send_CS_PiFengLevelUp(int32_t buyType, int32_t upType);
    void Send_CS_PiFengChangeModel(int32_t id);

    void OnPiFengInfo(MsgData_sPiFengInfo& msg);
    void OnPiFengChangeModel(MsgData_sPiFengChangeModel& msg);
};

}  // namespace QEND
