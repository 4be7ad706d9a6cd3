/*
 * Waits for the server's answer to the strengthening of an equipment slot, raises an event for the
 * panels and then updates the slot that EquipDataMgr holds.
 */
#include "data/NetMsgClientWarpper.h"

#include "core/EventNames.h"
#include "data/EquipDataMgr.h"
#include "data/RaiseEvent.h"
#include "data/RegisterHandler.h"
#include "net/msg/EquipGrowth.h"

namespace QEND {

NetMsgClientWarpper& NetMsgClientWarpper::Instance() { return engine::Shared<NetMsgClientWarpper>(); }

void NetMsgClientWarpper::ResisterMsg() {
    RegisterHandler<&NetMsgClientWarpper::OnEquipPosLevelUp>(GE_EQUIP_POSLEVELUP);
}

void NetMsgClientWarpper::OnEquipPosLevelUp(MsgData_sEquipPosLevelUp& msg) {
    constexpr int8_t refused = 1;
    if (msg.result == refused) return;
    auto slot = EquipDataMgr::Instance().GetEquipPosInfo(msg.pos);
    // Has to come before the update below, since slot->level is still the old level here: from 3
    // to 4, the event carries the position, 3 and 4.
    if (slot->level != msg.level) RaiseEvent(GE_EQUIP_POSLEVELUPUI, msg.pos, slot->level, msg.level);
    slot->UpdateEquipInfo(msg);
}

}  // namespace QEND
