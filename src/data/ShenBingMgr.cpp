/*
 * Keeps the last report on the divine weapon and passes the level to be shown on to PlayerData as
 * ShenBingId. Both server messages go through SetShownWeapon, while model ids are looked up in the
 * weapon table.
 */
#include "data/ShenBingMgr.h"

#include "core/EventNames.h"
#include "data/PlayerData.h"
#include "data/TableOf.h"

namespace QEND {
namespace {

using Weapons = TableOf<"t_shenbing">;

// Level 0 means no weapon at all: the model stays as it is.
void SetShownWeapon(int32_t level) {
    // A level of 0 keeps the earlier id instead of clearing it.
    if (level > 0) PlayerData::Instance().ShenBingId = level;
}

}  // namespace

void ShenBingMgr::Describe(engine::Type<ShenBingMgr>& type) {
    using Mgr = ShenBingMgr;
    type.StaticProperties<&Mgr::Instance>()
        .StaticProperty("CacheShenBingConfig", &Weapons::Rows, &Weapons::SetRows)
        .ScriptOnlyFields<&Mgr::info, &Mgr::Power>()
        .Methods<&Mgr::GetShenBingModelId, &Mgr::Send_CS_MagicWeaponLevelUp, &Mgr::Send_CS_MagicWeaponChangeModel>();
    DescribeHandlers<&Mgr::OnMagicWeaponInfo, &Mgr::OnMagicWeaponChangeModel>(type);
    DescribeNoOps(type, {"OnMagicWeaponLevelUp", "OnMagicWeaponProficiency"});
}

void ShenBingMgr::RegisterNetMsg() {
    RegisterHandler<&ShenBingMgr::OnMagicWeaponInfo>(GE_SC_MagicWeaponInfo);
    RegisterHandler<&ShenBingMgr::OnMagicWeaponChangeModel>(GE_SC_MagicWeaponChangeModel);
    RegisterHandler<&ShenBingMgr::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
}

int32_t ShenBingMgr::GetShenBingModelId(int32_t magicWeaponId) const {
    // The id joins profession and level: level 3 of profession 2 is row 203.
    return Column<int32_t>(Weapons::Row(magicWeaponId), "model");
}

void ShenBingMgr::Send_CS_MagicWeaponLevelUp(int32_t buyType) { Send<MsgData_cMagicWeaponLevelUp>(buyType); }
void ShenBingMgr::Send_CS_MagicWeaponChangeModel(int32_t id) { Send<MsgData_cMagicWeaponChangeModel>(id); }

void ShenBingMgr::OnMagicWeaponInfo(MsgData_sMagicWeaponInfo& msg) {
    // Keeps the message object itself, not a copy of its fields.
    info = engine::Ptr<MsgData_sMagicWeaponInfo>(&msg);
    // Set before the event, so that listeners already find the new ShenBingId.
    SetShownWeapon(msg.modelLevel);
    RaiseEvent(GE_CC_MagicWeaponInfo, msg);
}

// Changes only the shown weapon; info keeps the modelLevel of the last full report, and no event
// is raised.
void ShenBingMgr::OnMagicWeaponChangeModel(MsgData_sMagicWeaponChangeModel& msg) { SetShownWeapon(msg.level); }

}  // namespace QEND
