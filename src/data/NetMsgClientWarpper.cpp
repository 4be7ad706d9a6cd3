#include "data/NetMsgClientWarpper.h"

#include "core/EventNames.h"
#include "data/EquipDataMgr.h"
#include "data/Hear.h"
#include "data/Tell.h"
#include "net/msg/EquipGrowth.h"

namespace QEND {

NetMsgClientWarpper& NetMsgClientWarpper::Instance() { return engine::Shared<NetMsgClientWarpper>(); }

void NetMsgClientWarpper::ResisterMsg() { Hear<&NetMsgClientWarpper::OnEquipPosLevelUp>(GE_EQUIP_POSLEVELUP); }

void NetMsgClientWarpper::OnEquipPosLevelUp(MsgData_sEquipPosLevelUp& msg) {
    constexpr int8_t refused = 1;
    if (msg.result == refused) return;
    auto slot = EquipDataMgr::Instance().GetEquipPosInfo(msg.pos);
    if (slot->level != msg.level) Tell(GE_EQUIP_POSLEVELUPUI, msg.pos, slot->level, msg.level);
    slot->UpdateEquipInfo(msg);
}

}  // namespace QEND
