/*
 * Keeps the client's copy of the player's guild in step with the server and tells the panels about
 * changes through events. RegisterNetMsg binds each message to a handler, which stores what it
 * needs first and raises its event afterwards, so that listeners read the new state. GuildInfo is
 * the centre: it is null before the first reply, and the handlers that patch it check for that.
 * OnGuildInfo starts the follow-up requests for members, aid and prayers, whose replies fill the
 * other fields. Leaving, dismissal, being kicked or a changed guild id all end in ClearData.
 */
#include "data/GuildData.h"

#include <algorithm>

#include "core/Clock.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "data/PlayerData.h"
#include "engine/base/Find.h"
#include "net/NetMsgDef.h"
#include "ui/UiUtil.h"

namespace QEND {
namespace {

// Looks up the first record whose idMember equals id, then erases it. An unknown id leaves the
// list unchanged.
template <class T, class Id>
void RemoveById(std::vector<T>& list, Id idMember, int64_t id) {
    if (const T found = engine::Find(list, id, idMember)) std::erase(list, found);
}

// Wraps a value for the listeners in an event parameter; callers may fill its other fields before
// they raise the event.
template <class T>
engine::Ptr<EventParameter> ObjectParameter(const T& object) {
    auto parameter = EventParameter::Get();
    parameter->objParameter = engine::ToValue(object);
    return parameter;
}

}  // namespace

void GuildData::RegisterNetMsg() {
    RegisterHandler<&GuildData::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
    RegisterHandler<&GuildData::OnGuildList>(NetMsgDef::S_GUILD_LIST);
    RegisterHandler<&GuildData::OnGuildInfo>(NetMsgDef::S_GUILD_INFO);
    RegisterHandler<&GuildData::OnMemberList>(NetMsgDef::S_GUILD_MEMBER_LIST);
    RegisterHandler<&GuildData::OnEventList>(NetMsgDef::S_GUILD_EVENT_LIST);
    RegisterHandler<&GuildData::OnCreate>(NetMsgDef::S_GUILD_CREATE);
    RegisterHandler<&GuildData::OnUpdate>(NetMsgDef::S_GUILD_UPDATE);
    RegisterHandler<&GuildData::OnUpdateMaster>(NetMsgDef::S_GUILD_UPDATE_MASTER);
    RegisterHandler<&GuildData::OnUpdateNotice>(NetMsgDef::S_GUILD_UPDATE_NOTICE);
    RegisterHandler<&GuildData::OnBeInvited>(NetMsgDef::S_GUILD_BE_INVITED);
    RegisterHandler<&GuildData::OnOtherInfo>(NetMsgDef::S_GUILD_OTHER_INFO);
    RegisterHandler<&GuildData::OnApplyList>(NetMsgDef::S_GUILD_APPLY_LIST);
    RegisterHandler<&GuildData::OnApply>(NetMsgDef::S_GUILD_APPLY);
    RegisterHandler<&GuildData::OnApplyNumber>(NetMsgDef::S_GUILD_APPLY_NUM);
    RegisterHandler<&GuildData::OnVerifyApply>(NetMsgDef::S_GUILD_VERIFY_APPLY);
    // Quitting and dismissal share one handler body; the template arguments supply the message
    // type and the event to raise.
    RegisterHandler<&GuildData::OnLeave<MsgData_sQuitGuild, GE_GUILD_QUIT>>(NetMsgDef::S_GUILD_QUIT);
    RegisterHandler<&GuildData::OnLeave<MsgData_sDismissGuild, GE_GUILD_DISMISS>>(NetMsgDef::S_GUILD_DISMISS);
    RegisterHandler<&GuildData::OnLevelUp>(NetMsgDef::S_GUILD_LEVEL_UP);
    RegisterHandler<&GuildData::OnLevelUpSkill>(NetMsgDef::S_GUILD_LEVEL_UP_SKILL);
    RegisterHandler<&GuildData::OnChangePos>(NetMsgDef::S_GUILD_CHANGE_POS);
    RegisterHandler<&GuildData::OnKickMember>(NetMsgDef::S_GUILD_KICK_MEMBER);
    RegisterHandler<&GuildData::OnChangeLeader>(NetMsgDef::S_GUILD_CHANGE_LEADER);
    RegisterHandler<&GuildData::OnContribute>(NetMsgDef::S_GUILD_CONTRIBUTE);
    RegisterHandler<&GuildData::OnLevelUpMySkill>(NetMsgDef::S_GUILD_LEVEL_UP_MY_SKILL);
    RegisterHandler<&GuildData::OnAidInfo>(NetMsgDef::S_GUILD_AID_INFO);
    RegisterHandler<&GuildData::OnAidBap>(NetMsgDef::S_GUILD_AID_BAP);
    RegisterHandler<&GuildData::OnAidLevelUpResult>(NetMsgDef::S_GUILD_AID_LEVEL_UP);
    RegisterHandler<&GuildData::OnUpdateMyInfo>(NetMsgDef::S_GUILD_UPDATE_MY_INFO);
    RegisterHandler<&GuildData::OnPrayInfo>(NetMsgDef::S_GUILD_PRAY_INFO);
    RegisterHandler<&GuildData::OnPray>(NetMsgDef::S_GUILD_PRAY);
    RegisterHandler<&GuildData::OnCreateAlliance>(NetMsgDef::S_GUILD_CREATE_ALLIANCE);
    RegisterHandler<&GuildData::OnDismissAlliance>(NetMsgDef::S_GUILD_DISMISS_ALLIANCE);
    RegisterHandler<&GuildData::OnAllianceApplyList>(NetMsgDef::S_GUILD_ALLIANCE_APPLY_LIST);
    RegisterHandler<&GuildData::OnAllianceInfo>(NetMsgDef::S_GUILD_ALLIANCE_INFO);
    RegisterHandler<&GuildData::OnAllianceVerifyApply>(NetMsgDef::S_GUILD_ALLIANCE_VERIFY_APPLY);
    RegisterHandler<&GuildData::OnPowerChange>(NetMsgDef::S_GUILD_MILITARY);
    RegisterHandler<&GuildData::OnReward>(NetMsgDef::S_GUILD_REWARD);
}

// Starts from a fresh object and carries over only what must survive, so a field added to the
// class is reset unless it is listed here. The carried fields have to be taken before the
// assignment to *this overwrites them. PrayState is not carried over and returns to zeros,
// although PrayInfos stays.
void GuildData::ClearData() {
    GuildData cleared;
    cleared.AidInfo = AidInfo;
    cleared.PrayInfos = std::move(PrayInfos);
    cleared.UpdateMemberTime = UpdateMemberTime;
    *this = std::move(cleared);
}

// --- The guild

int32_t GuildData::GetResNumber(int32_t id) const {
    const auto resource =
        GuildInfo ? engine::Find(GuildInfo->GuildResList, id, &MsgData_sRespGuildResVo::ItemId) : nullptr;
    return resource ? resource->Count : 0;
}

// Turns a position counted from 1 into an index and returns null outside the list. With 5 skills,
// position 5 reads index 4, while 0 and 6 give null. The result points to the record inside
// GuildInfo, so OnLevelUpMySkill can change it in place.
engine::Ptr<MsgData_sRespGuildSkillVo> GuildData::FindSkill(int32_t positionFromOne) const {
    if (!GuildInfo || positionFromOne < 1 || static_cast<size_t>(positionFromOne) > GuildInfo->GuildSkillList.size())
        return nullptr;
    return GuildInfo->GuildSkillList[positionFromOne - 1];
}

int32_t GuildData::GetGuildSkill(int32_t number) const {
    const auto skill = FindSkill(number);
    return skill ? skill->SkillId : 0;
}

// The page of guilds is only passed on to the listeners with its page number and the recommended
// guild; nothing is stored here.
void GuildData::OnGuildList(MsgData_sGuildList& msg) {
    auto parameter = ObjectParameter(msg.GuildAllianceApplyList);
    parameter->longParameter = msg.RecomendGuid;
    parameter->intParameter = msg.Page;
    RaiseEvent(GE_GUILD_LIST, parameter);
}

// Handles the reply about the player's own guild, which can also say that he has none: then GuidId
// is 0 and GuildInfo is still set. To learn whether there is a guild, test GuildID() and not the
// pointer.
void GuildData::OnGuildInfo(MsgData_sQueryMyGuildInfo& msg) {
    // the player has left the former guild while he was away
    if (GuildID() != 0 && msg.GuidId != GuildID()) ClearData();
    // This must follow ClearData, which would otherwise drop the new info and compare against the
    // wrong guild. For example, going from guild 10 to 20 clears the members of 10 first, while a
    // repeated reply for 10 keeps them.
    GuildInfo = engine::Ptr<MsgData_sQueryMyGuildInfo>(&msg);
    GuildName = PlayerData::NameWithoutServer(msg.GuildName);
    Notice = msg.GuildNotice;
    RaiseEvent(GE_GUILD_INFO);
    // Without a guild there are no members, aid or prayers to ask for. The event has been raised
    // already, so panels learn of this case too.
    if (msg.GuidId == 0) return;
    SendQueryGuildMemberRequest();
    SendAidInfoRequest();
    SendPrayInfoRequest();
}

void GuildData::OnEventList(MsgData_sQueryMyGuildEvent& msg) {
    EventList = msg.GuildEventList;
    RaiseEvent(GE_GUILD_EVENT_LIST);
}

void GuildData::OnCreate(MsgData_sCreateGuildRet& msg) {
    // The result carries no guild data for this class to store, so the player's own guild is
    // requested and OnGuildInfo fills it in. Listeners of the event below must not count on
    // GuildInfo being complete yet.
    if (msg.Result == 0) SendQueryGuildInfoRequest(0);
    RaiseEvent(GE_GUILD_CREATE, msg.Result);
}

// An update only patches existing info; before the first full reply it is dropped without an
// event.
void GuildData::OnUpdate(MsgData_sUpdateGuildInfo& msg) {
    if (!GuildInfo) return;
    GuildInfo->CopyFieldsByName(msg);
    // The id is spelled GuildId in the update and GuidId in GuildInfo, so copying by equal names
    // does not carry it over.
    GuildInfo->GuidId = msg.GuildId;
    RaiseEvent(GE_GUILD_UPDATE);
}

void GuildData::OnUpdateMaster(MsgData_sUpdateGuildMasterName& msg) {
    RaiseEvent(GE_GUILD_UPDATE_MASTER, EventParameter::Get(PlayerData::NameWithoutServer(msg.GuildMasterName)));
}

void GuildData::OnUpdateNotice(MsgData_sUpdateGuildNotice& msg) {
    Notice = msg.GuildNotice;
    RaiseEvent(GE_GUILD_UPDATE_NOTICE);
}

// Packs both names into one string, separated by a comma: the inviter first, then the guild. The
// inviter's id travels as the long value, for the answer to the invitation.
void GuildData::OnBeInvited(MsgData_sNotifyBeInvitedGuild& msg) {
    auto parameter = LongParameter(msg.InviterId);
    parameter->stringParameter =
        PlayerData::NameWithoutServer(msg.Name) + "," + PlayerData::NameWithoutServer(msg.GuildName);
    RaiseEvent(GE_GUILD_BE_INVITED, parameter);
}

void GuildData::OnOtherInfo(MsgData_sQueryOtherGuildInfo& msg) {
    RaiseEvent(GE_GUILD_OTHER_INFO, ObjectParameter(&msg));
}

template <class T, GameEvent event>
void GuildData::OnLeave(T& msg) {
    if (msg.Result == 0) ClearData();
    RaiseEvent(event, msg.Result);
}

void GuildData::OnLevelUp(MsgData_sLevelUpGuild& msg) {
    // A new level can change more than the result tells, so the whole info is requested again
    // instead of counting up here.
    if (msg.Result == 0 && GuildInfo) SendQueryGuildInfoRequest(0);
    RaiseEvent(GE_GUILD_LEVEL_UP, msg.Result);
}

void GuildData::OnLevelUpSkill(MsgData_sLvUpGuildSkill& msg) {
    RaiseEvent(GE_GUILD_LEVEL_UP_SKILL, msg.Result, msg.GroupId);
}

// The message brings the complete resource list, which replaces the old one, so amounts are not
// added up here.
void GuildData::OnContribute(MsgData_sGuildContribute& msg) {
    if (GuildInfo) {
        GuildInfo->Captial = msg.Captial;
        GuildInfo->GuildResList = msg.GuildResList;
    }
    RaiseEvent(GE_GUILD_CONTRIBUTE);
}

void GuildData::OnLevelUpMySkill(MsgData_sLevelUpMyGuildSkill& msg) {
    // The id in the message is a position in the skill list, counted from 1, and not a SkillId.
    // The next level of a skill has the next SkillId: with Id 2 and SkillId 1003 in second place,
    // that record becomes 1004. A failed result or an unknown position changes nothing, but the
    // event is still raised.
    if (auto skill = FindSkill(msg.Id); skill && msg.Result == 0) ++skill->SkillId;
    RaiseEvent(GE_GUILD_LEVEL_UP_MY_SKIL, msg.Result, msg.Id);
}

void GuildData::OnAidInfo(MsgData_sBackAidInfo& msg) {
    AidInfo = engine::Ptr<MsgData_sBackAidInfo>(&msg);
    RaiseEvent(GE_GUILD_AID_INFO);
}

// Keeps the attributes on offer until SendAidOPRequest drops them or ClearData resets them.
void GuildData::OnAidBap(MsgData_sBackAidBapInfo& msg) {
    TempAidAttr = engine::Ptr<MsgData_sBackAidBapInfo>(&msg);
    RaiseEvent(GE_GUILD_AID_BAP, ObjectParameter(TempAidAttr));
}

void GuildData::OnAidLevelUpResult(MsgData_sBackAidUpLevelInfo& msg) { RaiseEvent(GE_GUILD_AID_LEVEL_UP, msg.Result); }

// Replaces both the player's three prayer states and the list of prayers, including records that
// OnPray has added locally.
void GuildData::OnPrayInfo(MsgData_sGetUnionPray& msg) {
    PrayState = {msg.Pray1, msg.Pray2, msg.Pray3};
    PrayInfos = msg.PrayList;
    RaiseEvent(GE_GUILD_PRAY_INFO);
}

void GuildData::OnPray(MsgData_sUnionPray& msg) {
    // PrayID counts from 1 and PrayState has three places, so 1 to 3 map to the indexes 0 to 2.
    // Other ids change nothing.
    if (msg.Result == 0 && msg.PrayID >= 1 && static_cast<size_t>(msg.PrayID) <= PrayState.size()) {
        PrayState[msg.PrayID - 1] = 1;
        // Adds the player's own prayer to the history at once, so it shows without another request
        // for the list.
        auto prayer = engine::New<MsgData_sPrayVo>();
        prayer->Name = PlayerData::Instance().BaseAttr->Name;
        prayer->PrayID = msg.PrayID;
        prayer->Time = UiUtil::GetNowTimeStamp();
        PrayInfos.push_back(prayer);
    }
    RaiseEvent(GE_GUILD_PRAY, msg.Result, msg.PrayID);
}

// The new power goes out with the event as well, so listeners receive it even while GuildInfo is
// null.
void GuildData::OnPowerChange(MsgData_sGuildMilitary& msg) {
    if (GuildInfo) GuildInfo->Power = msg.m_i8power;
    RaiseEvent(GE_GUILD_Military, ObjectParameter(msg.m_i8power));
}

void GuildData::OnReward(MsgData_sGuildReward& msg) { RaiseEvent(GE_GUILD_Reward, ObjectParameter(msg.result)); }

// --- Members

int32_t GuildData::CompareMember(const MsgData_sRespGuildMemsVo& a, const MsgData_sRespGuildMemsVo& b) {
    if ((a.Online == 1) != (b.Online == 1)) return a.Online == 1 ? -1 : 1;
    if (a.Pos != b.Pos) return b.Pos - a.Pos;
    return a.Level < b.Level ? -1 : a.Level > b.Level;
}

void GuildData::OnMemberList(MsgData_sQueryMyGuildMems& msg) {
    MemberList = msg.GuildMemList;
    // A stable sort keeps the server's order for members that compare equal. The list is sorted
    // only here: later changes of office do not move a member.
    std::ranges::stable_sort(MemberList, [](const Member& a, const Member& b) { return CompareMember(*a, *b) < 0; });
    UpdateMemberTime = static_cast<float>(RealTime());
    RaiseEvent(GE_GUILD_MEMBER_LIST);
}

GuildData::Member GuildData::GetMemberInfo(int64_t id) const {
    return engine::Find(MemberList, id, &MsgData_sRespGuildMemsVo::Gid);
}

// Finds the first member who holds the master's office. It gives null until the member list has
// arrived, and MasterID and MasterName then return 0 and an empty string.
GuildData::Member GuildData::MasterInfo() const {
    return engine::Find(MemberList, GUILD_POS_MASTER, &MsgData_sRespGuildMemsVo::Pos);
}

int64_t GuildData::MasterID() const {
    Member master = MasterInfo();
    return master ? master->Gid : 0;
}

std::string GuildData::MasterName() const {
    Member master = MasterInfo();
    return master ? PlayerData::NameWithoutServer(master->Name) : "";
}

int32_t GuildData::GetGuildMemberOnlines() const {
    return static_cast<int32_t>(
        std::ranges::count_if(MemberList, [](const Member& member) { return member && member->Online == 1; }));
}

// The office is kept twice: in the member's record and, for the main player, in GuildInfo. Both
// are updated here so that they agree; an id that is not in the list is ignored.
void GuildData::SetMemberPos(int64_t id, int32_t pos) {
    if (Member member = GetMemberInfo(id)) member->Pos = static_cast<int8_t>(pos);
    if (GuildInfo && id == PlayerData::Instance().RoleID) GuildInfo->Pos = static_cast<int8_t>(pos);
}

void GuildData::OnChangePos(MsgData_sChangeGuildPos& msg) {
    if (msg.Result == 0) SetMemberPos(msg.MemGid, msg.Pos);
    RaiseEvent(GE_GUILD_CHANGE_POS, LongParameter(msg.MemGid, msg.Result, msg.Pos));
}

void GuildData::OnKickMember(MsgData_sKickGuildMemeber& msg) {
    auto parameter = LongParameter(msg.MemGid, msg.Result);
    // If the player himself was kicked, the whole guild goes and the event carries only his id and
    // the result.
    if (msg.Result == 0 && msg.MemGid == PlayerData::Instance().RoleID) {
        ClearData();
    } else if (msg.Result == 0) {
        // The member has to be fetched before he is removed, since the listeners get his record
        // with the event and can no longer look him up.
        parameter->objParameter = engine::ToValue(GetMemberInfo(msg.MemGid));
        RemoveById(MemberList, &MsgData_sRespGuildMemsVo::Gid, msg.MemGid);
    }
    RaiseEvent(GE_GUILD_KICK_MEMBER, parameter);
}

// The former leader takes the office named in the message and the new one becomes master. Both
// steps are needed, because MasterInfo returns the first master in the list and could otherwise
// still find the former one.
void GuildData::OnChangeLeader(MsgData_sChangeLeader& msg) {
    if (msg.Result == 0) {
        SetMemberPos(msg.OldId, msg.Pos);
        SetMemberPos(msg.NewId, GUILD_POS_MASTER);
    }
    RaiseEvent(GE_GUILD_CHANGE_LEADER, msg.Result);
}

void GuildData::OnUpdateMyInfo(MsgData_sUpdateMyGuildMemInfo& msg) {
    if (GuildInfo) {
        GuildInfo->Pos = msg.Pos;
        GuildInfo->Contribution = msg.Con;
        GuildInfo->TotalContribution = msg.TotalCon;
        GuildInfo->Loyalty = msg.Loyalty;
    }
    RaiseEvent(GE_GUILD_UPDATE_MY_INFO);
}

// --- Applications

void GuildData::RemoveApplyInfo(int64_t id) { RemoveById(ApplysList, &MsgData_sRespGuildApplysVo::Gid, id); }

void GuildData::RemoveAllianceApplyInfo(int64_t id) {
    RemoveById(AllianceApplysList, &MsgData_sRespGuildAllianceApplysVo::Id, id);
}

// Keeps the count in GuildInfo equal to the length of ApplysList after that list has changed;
// OnApplyNumber sets the count without the list.
void GuildData::SetApplyNum(size_t number) {
    if (GuildInfo) GuildInfo->ApplyNum = static_cast<int32_t>(number);
}

void GuildData::OnApplyList(MsgData_sQueryMyGuildApplys& msg) {
    ApplysList = msg.GuildApplysList;
    SetApplyNum(ApplysList.size());
    RaiseEvent(GE_GUILD_APPLY_LIST);
}

void GuildData::OnApply(MsgData_sApplyGuild& msg) {
    RaiseEvent(GE_GUILD_APPLY, LongParameter(msg.GuildId, msg.Apply, msg.ApplyFlag));
}

void GuildData::OnApplyNumber(MsgData_sGuildReplyCountTip& msg) {
    if (GuildInfo) GuildInfo->ApplyNum = msg.ReplyNum;
    RaiseEvent(GE_GUILD_APPLY_NUMBER, msg.ReplyNum);
}

void GuildData::OnVerifyApply(MsgData_sVerifyGuildApply& msg) {
    // Every answered application leaves the list, whatever its own result, and the count is taken
    // only after that.
    for (const auto& answer : msg.GuildApplyList) RemoveApplyInfo(answer->MemGid);
    SetApplyNum(ApplysList.size());
    auto parameter = ObjectParameter(msg.GuildApplyList);
    parameter->intParameter = msg.Verify;
    RaiseEvent(GE_GUILD_VERIFY_APPLY, parameter);
    // There are new members.
    bool joined = std::ranges::any_of(msg.GuildApplyList, [](const auto& answer) { return answer->Result == 0; });
    // The answer does not add members to MemberList, so the list is requested again. One record
    // with result 0 is enough, provided that Verify is 0 too.
    if (msg.Verify == 0 && joined) SendQueryGuildMemberRequest();
}

void GuildData::OnCreateAlliance(MsgData_sCreateAlliance& msg) {
    if (msg.Result == 0 && GuildInfo) GuildInfo->AllianceGuildId = msg.GuildId;
    RaiseEvent(GE_GUILD_CREATE_ALLIANCE, msg.Result);
}

// This message has no result to check here, so the alliance id is reset each time it arrives.
// AllianceInfo keeps its last value.
void GuildData::OnDismissAlliance(MsgData_sDismissGuildAlliance& msg) {
    if (GuildInfo) GuildInfo->AllianceGuildId = 0;
    log::Info("解散同盟 id:{0}", msg.GuildId);
    RaiseEvent(GE_GUILD_DISMISS_ALLIANCE);
}

void GuildData::OnAllianceApplyList(MsgData_sQueryGuildAllianceApplys& msg) {
    AllianceApplysList = msg.GuildAllianceApplysList;
    RaiseEvent(GE_GUILD_ALLIANCE_APPLY_LIST);
}

void GuildData::OnAllianceInfo(MsgData_sQueryAllianceGuildInfo& msg) {
    AllianceInfo = engine::Ptr<MsgData_sQueryAllianceGuildInfo>(&msg);
    RaiseEvent(GE_GUILD_ALLIANCE_INFO);
}

// Answered applications are removed before the event, which carries the answers themselves. No
// count is kept for alliances, unlike for OnVerifyApply.
void GuildData::OnAllianceVerifyApply(MsgData_sGuildAllianceVerify& msg) {
    for (const auto& answer : msg.GuildAllianceApplyList) RemoveAllianceApplyInfo(answer->GuildId);
    RaiseEvent(GE_GUILD_ALLIANCE_VERIFY_APPLY, ObjectParameter(msg.GuildAllianceApplyList));
}

}  // namespace QEND
