// The main player's divine weapon, whose model may take the place of the one in his hand.
#pragma once

#include "data/DataMgr.h"
#include "net/msg/Equip.h"

namespace QEND {

class ShenBingMgr : public DataMgr<ShenBingMgr> {
public:
    static void Describe(engine::Type<ShenBingMgr>& type);

    void RegisterNetMsg();

    engine::Ptr<MsgData_sMagicWeaponInfo> info;  // null until the server has sent it
    int64_t Power = 0;

    // Returns the model of a weapon; 0 without a row. The id is the weapon's level plus 100 times the profession.
    int32_t GetShenBingModelId(int32_t magicWeaponId) const;

    void Send_CS_MagicWeaponLevelUp(int32_t buyType);
    void Send_CS_MagicWeaponChangeModel(int32_t id);

    void OnMagicWeaponInfo(MsgData_sMagicWeaponInfo& msg);
    void OnMagicWeaponChangeModel(MsgData_sMagicWeaponChangeModel& msg);
};

}  // namespace QEND
