// The requests of the guild panels to the server, and the description of GuildData for scripts.
#include "data/GuildData.h"
#include "data/TypedText.h"

namespace QEND {
namespace {

// Sends the message M with one record for each id.
template <class M, class Item>
void SendApplicationAnswer(int32_t op, const GuildData::Ids& ids, int64_t Item::*idMember) {
    // Both kinds of application answers share this code. The member pointer selects the field for
    // the id and also lets the compiler deduce the record type, so callers name only the message.
    // For the ids 11 and 12 the message holds two records and a single op that applies to both; an
    // empty list still sends a message without records.
    std::vector<engine::Ptr<Item>> items;
    for (int64_t id : ids) (*items.emplace_back(engine::New<Item>())).*idMember = id;
    Send<M>(op, items);
}

}  // namespace

// The two cases use different messages and their replies reach different handlers: OnGuildInfo
// stores the player's guild, while OnOtherInfo only passes another guild to the listeners. The
// value 0 or 1 itself is sent along, so the two are not interchangeable for the server.
void GuildData::SendQueryGuildInfoRequest(int64_t id) {
    if (id == 0 || id == 1)
        Send<MsgData_cQueryMyGuildInfo>(static_cast<int32_t>(id));
    else
        Send<MsgData_cQueryOtherGuildInfo>(id);
}

bool GuildData::SendCreateGuildRequest(const std::string& name, const std::string& notice) {
    MsgData_cCreateGuild request;
    // The check stops at the first text that does not fit, so the player sees one tip even if both
    // are too long.
    if (!FillOrShowTip(request.Name, name) || !FillOrShowTip(request.Notice, notice)) return false;
    Send(request);
    return true;
}

// Notice is not changed here; OnUpdateNotice sets it when the server announces the new text.
bool GuildData::SendChangeNoticeRequest(const std::string& notice) {
    MsgData_cChangeGuildNotice request;
    if (!FillOrShowTip(request.Notice, notice)) return false;
    Send(request);
    return true;
}

void GuildData::SendSearchRequest(int32_t type, int32_t pagesize, const std::string& name) {
    MsgData_cSearchGuild request;
    request.Type = type;
    request.PageSize = pagesize;
    // If the name does not fit, nothing is sent and the caller gets no return value to tell him
    // so.
    if (FillOrShowTip(request.Name, name)) Send(request);
}

void GuildData::SendVerifyApplyRequest(int32_t op, const Ids& ids) {
    SendApplicationAnswer<MsgData_cVerifyGuildApply>(op, ids, &MsgData_cReqGuildApplyVo::MemGid);
}

void GuildData::SendAllianceApplysVerifyRequest(int32_t op, const Ids& ids) {
    SendApplicationAnswer<MsgData_cGuildAllianceVerify>(op, ids, &MsgData_cReqGuildAllianceApplyVo::GuildId);
}

void GuildData::SendSetAutoVerifyRequest(int8_t autoagree, int32_t level) {
    Send<MsgData_cSetAutoVerify>(autoagree, level);
    // The switch is stored at once, without waiting for an answer. The level is only sent and not
    // kept here.
    if (GuildInfo) GuildInfo->Autoagree = autoagree;
}

void GuildData::SendQueryApplyListRequest() {
    Send<MsgData_cQueryMyGuildApplys>();
    // The old applications go at once, so panels see an empty list until OnApplyList fills it.
    // ApplyNum in GuildInfo keeps its value meanwhile.
    ApplysList.clear();
}

void GuildData::SendQueryAllianceApplysRequest() {
    Send<MsgData_cQueryGuildAllianceApplys>();
    AllianceApplysList.clear();
}

// Whatever op says, the offer in TempAidAttr ends with this request, so a caller that still needs
// the attributes must read them first.
void GuildData::SendAidOPRequest(int32_t op) {
    Send<MsgData_cReqClearBapAidInfo>(op);
    TempAidAttr = nullptr;
}

// Scripts depend on these names, so renaming a member here also changes what they must call.
// SendVerifyApplyRequest is registered twice, the second time under a name of its own, and both
// lead to the same method. The message handlers are left out, as they run only through
// RegisterNetMsg.
void GuildData::Describe(engine::Type<GuildData>& type) {
    using Self = GuildData;
    type.StaticProperties<&Self::Instance>()
        .ScriptOnlyFields<&Self::GuildInfo, &Self::GuildName, &Self::Notice, &Self::MemberList, &Self::UpdateMemberTime,
                          &Self::EventList, &Self::ApplysList, &Self::AidInfo, &Self::TempAidAttr, &Self::PrayState,
                          &Self::PrayInfos, &Self::AllianceApplysList, &Self::AllianceInfo>()
        .Properties<&Self::GuildID, &Self::MasterInfo, &Self::MasterID, &Self::MasterName>()
        .Methods<&Self::GetResNumber, &Self::GetGuildSkill, &Self::GetGuildAllMembersCount,
                 &Self::GetGuildMemberOnlines, &Self::IsInGuild, &Self::GetMemberInfo, &Self::SetMemberPos,
                 &Self::RemoveApplyInfo, &Self::RemoveAllianceApplyInfo, &Self::ClearData, &Self::RegisterNetMsg>()
        .Statics<&Self::CompareMember>()
        .Methods<&Self::SendGuildListRequest, &Self::SendQueryGuildInfoRequest, &Self::SendQueryGuildMemberRequest,
                 &Self::SendQueryGuildEventRequest, &Self::SendCreateGuildRequest, &Self::SendQuitGuildRequest,
                 &Self::SendDismissGuildRequest, &Self::SendLevelUpGuildRequest, &Self::SendLevelUpGuildSkillRequest,
                 &Self::SendChangePosRequest, &Self::SendChangeNoticeRequest, &Self::SendVerifyApplyRequest>()
        .Method("SendVerifyApplyRequestForLua", &Self::SendVerifyApplyRequest)
        .Methods<&Self::SendVerifyOneApplyRequest, &Self::SendKickMemeberRequest, &Self::SendApplyGuildRequest,
                 &Self::SendInviteRequest, &Self::SendInviteResultRequest, &Self::SendSetAutoVerifyRequest,
                 &Self::SendQueryApplyListRequest, &Self::SendChangeLeaderRequest, &Self::SendContributeRequest,
                 &Self::SendLevelUpMySkillRequest, &Self::SendSearchRequest, &Self::SendGuildAllianceRequest,
                 &Self::SendQueryAllianceApplysRequest, &Self::SendAllianceApplysVerifyRequest, &Self::SendAidOPRequest,
                 &Self::SendAidInfoRequest, &Self::SendAidBapRequest, &Self::SendAidLevelUpRequest,
                 &Self::SendPrayInfoRequest, &Self::SendPrayOPRequest, &Self::SendGuildReward>();
}

}  // namespace QEND
