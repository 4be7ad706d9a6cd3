#include "data/NetMsgClientWarpper.h"

#include "core/EventNames.h"
#include "data/EquipDataMgr.h"
#include "data/Hear.h"
#include "data/Tell.h"
#include "net/msg/EquipGrowth.h"

namespace QEND {

NetMsgClientWarpper& NetMsgClientWarpper::Instance() { return engine::Shared<NetMsgClientWarpper>(); }

void NetMsgClientWarpper::ResisterMsg() {
    CoreEntry::gEventMgr()->AddListener(GE_EQUIP_POSLEVELUP, {this, &NetMsgClientWarpper::OnEquipPosLevelUp});
}

void NetMsgClientWarpper::OnEquipPosLevelUp(GameEvent, EventParameter* parameter) {
    constexpr int8_t refused = 1;
    auto msg = MessageOf<MsgData_sEquipPosLevelUp>(parameter);
    if (!msg || msg->result == refused) return;
    auto slot = EquipDataMgr::Instance().GetEquipPosInfo(msg->pos);
    if (slot->level != msg->level) Tell(GE_EQUIP_POSLEVELUPUI, msg->pos, slot->level, msg->level);
    slot->UpdateEquipInfo(*msg);
}

}  // namespace QEND
