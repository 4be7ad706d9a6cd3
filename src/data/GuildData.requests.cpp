// What the guild panels ask the server for, and what scripts may use of all this.
#include "data/GuildData.h"
#include "data/TypedText.h"

namespace QEND {
namespace {

// One record for each id, and their number.
template <class M, class Item>
void SendVerdict(int32_t op, const GuildData::Ids& ids, std::vector<engine::Ptr<Item>> M::*list, int64_t Item::*id) {
    M request;
    request.Verify = op;
    request.Size = static_cast<int32_t>(ids.size());
    for (int64_t one : ids) {
        auto item = engine::New<Item>();
        (*item).*id = one;
        (request.*list).push_back(item);
    }
    Send(request);
}

}  // namespace

void GuildData::SendQueryGuildInfoRequest(int64_t id) {
    if (id == 0 || id == 1)
        Send<MsgData_cQueryMyGuildInfo>(static_cast<int32_t>(id));
    else
        Send<MsgData_cQueryOtherGuildInfo>(id);
}

bool GuildData::SendCreateGuildRequest(const std::string& name, const std::string& notice) {
    MsgData_cCreateGuild request;
    if (!Fill(request.Name, name) || !Fill(request.Notice, notice)) return false;
    Send(request);
    return true;
}

bool GuildData::SendChangeNoticeRequest(const std::string& notice) {
    MsgData_cChangeGuildNotice request;
    if (!Fill(request.Notice, notice)) return false;
    Send(request);
    return true;
}

void GuildData::SendSearchRequest(int32_t type, int32_t pagesize, const std::string& name) {
    MsgData_cSearchGuild request;
    request.Type = type;
    request.PageSize = pagesize;
    if (Fill(request.Name, name)) Send(request);
}

void GuildData::SendVerifyApplyRequest(int32_t op, const Ids& ids) {
    SendVerdict(op, ids, &MsgData_cVerifyGuildApply::GuildApplyList, &MsgData_cReqGuildApplyVo::MemGid);
}

void GuildData::SendAllianceApplysVerifyRequest(int32_t op, const Ids& ids) {
    SendVerdict(op, ids, &MsgData_cGuildAllianceVerify::GuildAllianceApplyList,
                &MsgData_cReqGuildAllianceApplyVo::GuildId);
}

void GuildData::SendSetAutoVerifyRequest(int8_t autoagree, int32_t level) {
    Send<MsgData_cSetAutoVerify>(autoagree, level);
    if (GuildInfo) GuildInfo->Autoagree = autoagree;
}

void GuildData::SendQueryApplyListRequest() {
    Send<MsgData_cQueryMyGuildApplys>();
    ApplysList.clear();
}

void GuildData::SendQueryAllianceApplysRequest() {
    Send<MsgData_cQueryGuildAllianceApplys>();
    AllianceApplysList.clear();
}

void GuildData::SendAidOPRequest(int32_t op) {
    Send<MsgData_cReqClearBapAidInfo>(op);
    TempAidAttr = nullptr;
}

void GuildData::Describe(engine::Type<GuildData>& type) {
    type.StaticProperty("Instance", &GuildData::Instance)
        .State("GuildInfo", &GuildData::GuildInfo)
        .State("GuildName", &GuildData::GuildName)
        .State("Notice", &GuildData::Notice)
        .State("MemberList", &GuildData::MemberList)
        .State("UpdateMemberTime", &GuildData::UpdateMemberTime)
        .State("EventList", &GuildData::EventList)
        .State("ApplysList", &GuildData::ApplysList)
        .State("AidInfo", &GuildData::AidInfo)
        .State("TempAidAttr", &GuildData::TempAidAttr)
        .State("PrayState", &GuildData::PrayState)
        .State("PrayInfos", &GuildData::PrayInfos)
        .State("AllianceApplysList", &GuildData::AllianceApplysList)
        .State("AllianceInfo", &GuildData::AllianceInfo)
        .Property("GuildID", &GuildData::GuildID)
        .Property("MasterInfo", &GuildData::MasterInfo)
        .Property("MasterID", &GuildData::MasterID)
        .Property("MasterName", &GuildData::MasterName)
        .Method("GetResNumber", &GuildData::GetResNumber)
        .Method("GetGuildSkill", &GuildData::GetGuildSkill)
        .Method("GetGuildAllMembersCount", &GuildData::GetGuildAllMembersCount)
        .Method("GetGuildMemberOnlines", &GuildData::GetGuildMemberOnlines)
        .Method("IsInGuild", &GuildData::IsInGuild)
        .Method("GetMemberInfo", &GuildData::GetMemberInfo)
        .Method("SetMemberPos", &GuildData::SetMemberPos)
        .Method("RemoveApplyInfo", &GuildData::RemoveApplyInfo)
        .Method("RemoveAllianceApplyInfo", &GuildData::RemoveAllianceApplyInfo)
        .Method("ClearData", &GuildData::ClearData)
        .Method("RegisterNetMsg", &GuildData::RegisterNetMsg)
        .Static("CompareMember", &GuildData::CompareMember)
        .Method("SendGuildListRequest", &GuildData::SendGuildListRequest)
        .Method("SendQueryGuildInfoRequest", &GuildData::SendQueryGuildInfoRequest)
        .Method("SendQueryGuildMemberRequest", &GuildData::SendQueryGuildMemberRequest)
        .Method("SendQueryGuildEventRequest", &GuildData::SendQueryGuildEventRequest)
        .Method("SendCreateGuildRequest", &GuildData::SendCreateGuildRequest)
        .Method("SendQuitGuildRequest", &GuildData::SendQuitGuildRequest)
        .Method("SendDismissGuildRequest", &GuildData::SendDismissGuildRequest)
        .Method("SendLevelUpGuildRequest", &GuildData::SendLevelUpGuildRequest)
        .Method("SendLevelUpGuildSkillRequest", &GuildData::SendLevelUpGuildSkillRequest)
        .Method("SendChangePosRequest", &GuildData::SendChangePosRequest)
        .Method("SendChangeNoticeRequest", &GuildData::SendChangeNoticeRequest)
        .Method("SendVerifyApplyRequest", &GuildData::SendVerifyApplyRequest)
        .Method("SendVerifyApplyRequestForLua", &GuildData::SendVerifyApplyRequest)
        .Method("SendVerifyOneApplyRequest", &GuildData::SendVerifyOneApplyRequest)
        .Method("SendKickMemeberRequest", &GuildData::SendKickMemeberRequest)
        .Method("SendApplyGuildRequest", &GuildData::SendApplyGuildRequest)
        .Method("SendInviteRequest", &GuildData::SendInviteRequest)
        .Method("SendInviteResultRequest", &GuildData::SendInviteResultRequest)
        .Method("SendSetAutoVerifyRequest", &GuildData::SendSetAutoVerifyRequest)
        .Method("SendQueryApplyListRequest", &GuildData::SendQueryApplyListRequest)
        .Method("SendChangeLeaderRequest", &GuildData::SendChangeLeaderRequest)
        .Method("SendContributeRequest", &GuildData::SendContributeRequest)
        .Method("SendLevelUpMySkillRequest", &GuildData::SendLevelUpMySkillRequest)
        .Method("SendSearchRequest", &GuildData::SendSearchRequest)
        .Method("SendGuildAllianceRequest", &GuildData::SendGuildAllianceRequest)
        .Method("SendQueryAllianceApplysRequest", &GuildData::SendQueryAllianceApplysRequest)
        .Method("SendAllianceApplysVerifyRequest", &GuildData::SendAllianceApplysVerifyRequest)
        .Method("SendAidOPRequest", &GuildData::SendAidOPRequest)
        .Method("SendAidInfoRequest", &GuildData::SendAidInfoRequest)
        .Method("SendAidBapRequest", &GuildData::SendAidBapRequest)
        .Method("SendAidLevelUpRequest", &GuildData::SendAidLevelUpRequest)
        .Method("SendPrayInfoRequest", &GuildData::SendPrayInfoRequest)
        .Method("SendPrayOPRequest", &GuildData::SendPrayOPRequest)
        .Method("SendGuildReward", &GuildData::SendGuildReward);
}

}  // namespace QEND
