/*
 * Records which gem cells are open and turns the server's answers about gems into events for the
 * panels. Requests change nothing here; mStoneInfo follows when the answer comes, before the event
 * is raised, so IsOpen is up to date for listeners.
 */
#include "data/StoneData.h"

#include "core/EventNames.h"
#include "net/NetMsgDef.h"

namespace QEND {

void StoneData::Describe(engine::Type<StoneData>& type) {
    using Data = StoneData;
    type.StaticProperties<&Data::Instance>()
        .ScriptOnlyFields<&Data::CurTabIndex>()
        .Methods<&Data::IsOpen, &Data::ReqInfo, &Data::ReqInset, &Data::ReqSlotOpen, &Data::ReqStoneLvup,
                 &Data::ClearData, &Data::RegisterNetMsg, &Data::OnStoneSlotInfo, &Data::OnStoneSlotOpen,
                 &Data::OnStoneInset, &Data::OnStoneLvUp>();
}

void StoneData::RegisterNetMsg() {
    RegisterHandler<&StoneData::OnStoneSlotInfo>(NetMsgDef::S_GEMSLOTINFO);
    RegisterHandler<&StoneData::OnStoneSlotOpen>(NetMsgDef::S_GEMSLOTOPEN);
    RegisterHandler<&StoneData::OnStoneInset>(NetMsgDef::S_GEMINSET);
    RegisterHandler<&StoneData::OnStoneLvUp>(NetMsgDef::S_GEMLEVELUP);
    RegisterHandler<&StoneData::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
}

void StoneData::OnStoneSlotInfo(MsgData_sGemOpenInfo& msg) {
    // Overwrites the cells that the message names; others keep their value until ClearData.
    for (const auto& cell : WithoutGaps(msg.Data)) mStoneInfo[cell->Pos] = cell->IsOpen;
    RaiseEvent(GE_STONE_SLOTINFO);
}

void StoneData::OnStoneSlotOpen(MsgData_sReqGemSlotOpen& msg) {
    // 1 is the value that IsOpen compares with. A refused request changes no cell, yet listeners
    // still get the result.
    if (msg.Result == 0) mStoneInfo[msg.Pos] = 1;
    RaiseEvent(GE_STONE_OPENSLOT, msg.Result, msg.Pos);
}

// No cell opens or closes here, so nothing is stored. The event carries no values, and listeners
// have to look up the gems themselves.
void StoneData::OnStoneInset(MsgData_sReqEquipGemInset&) { RaiseEvent(GE_STONE_INSET); }
void StoneData::OnStoneLvUp(MsgData_sEquipGemUpLevel& msg) {
    RaiseEvent(GE_STONE_LEVELUP, msg.Result, msg.ID, msg.Level);
}

void StoneData::ReqInfo() { Send<MsgData_cReqGemOpenInfo>(); }
void StoneData::ReqInset(int32_t pos, int64_t guid, int32_t type) { Send<MsgData_cReqEquipGemInset>(pos, guid, type); }
void StoneData::ReqSlotOpen(int32_t pos) { Send<MsgData_cReqGemSlotOpen>(pos); }
void StoneData::ReqStoneLvup(int32_t id) { Send<MsgData_cEquipGemUpLevel>(id, 0); }

}  // namespace QEND
