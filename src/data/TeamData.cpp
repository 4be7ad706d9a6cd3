/*
 * Keeps a local picture of the player's team, of pending join requests and invitations, and of the
 * teams and players around, fed by messages from the server. RegisterNetMsg has to run first,
 * since it ties the message ids to the handlers; these store what arrived and then raise events,
 * so that listeners read the new state. Who is captain is not stored but derived from Members, so
 * a team message, a join or a member update also drops join requests that no longer matter. Some
 * requests change local state at once, without waiting for the answer.
 */
#include "data/TeamData.h"

#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "core/Clock.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "data/PlayerData.h"
#include "engine/base/Find.h"
#include "net/NetMsgDef.h"

namespace QEND {

void TeamData::Describe(engine::Type<TeamData>& type) {
    using Self = TeamData;
    // TargetID is offered with its setter, so a write goes through SetTargetID and 0 becomes
    // NoTarget. CaptainRoleID has no setter, because it is worked out from Members.
    type.StaticProperties<&Self::Instance>()
        .Constant("TEAM_MEMBER_MAX", TEAM_MEMBER_MAX)
        .StaticProperty<&Self::SecretTeamType, &Self::SetSecretTeamType>()
        .ScriptOnlyFields<&Self::TeamID, &Self::Members>()
        .Methods<&Self::GetTeamRole, &Self::IsInTeam>()
        .Properties<&Self::CaptainRoleID>()
        .Property<&Self::TargetID, &Self::SetTargetID>()
        .ScriptOnlyFields<&Self::PowerLimit, &Self::GloryLevelLimit>()
        .Methods<&Self::IsSecretTeam>()
        .ScriptOnlyFields<&Self::DungeonId, &Self::CaptionLine, &Self::RoleStatusList>()
        .Methods<&Self::GetTeamStatus>()
        .ScriptOnlyFields<&Self::NearbyTeam, &Self::NearbyRoles, &Self::TargetTeam, &Self::JoinRequestInfos>()
        .Methods<&Self::GetJoinRequestInfo, &Self::RemoveJoinRequestInfo>()
        .ScriptOnlyFields<&Self::AutoAgree>()
        .Methods<&Self::GetInviteJoinInfo, &Self::GetNextInviteJoinInfo, &Self::RemoveFirstInviteJoinInfo,
                 &Self::ClearInviteJoinInfo, &Self::GetInviteTime>()
        .ScriptOnlyFields<&Self::AutoTeam, &Self::AutoTeamTimeStamp>()
        .Methods<&Self::SendTeamInfoRequest, &Self::SendCreateTeamRequest, &Self::SendCreateTeamRequest2,
                 &Self::SendApplyRequest, &Self::SendInviteRequest, &Self::SendQuitRequest, &Self::SendTransferRequest,
                 &Self::SendFireRequest, &Self::SendJoinApproveRequest, &Self::SendInviteApproveRequest,
                 &Self::SendSettingRequest, &Self::SendNearbyTeamRequest, &Self::SendNearbyRoleRequest,
                 &Self::SendTargetTeamRequest, &Self::SendReplyTeamDungeonRequest, &Self::SendEnterTeamDungeonRequest,
                 &Self::SendSecreZhaomuRequest, &Self::SendSetAutoTeamRequest, &Self::SendAutoTeamRequest,
                 &Self::RegisterNetMsg>();
}

void TeamData::RequestJoinInfo::Describe(engine::Type<RequestJoinInfo>& type) {
    type.Constructor()
        .ScriptOnlyFields<&RequestJoinInfo::RoleID, &RequestJoinInfo::Server, &RequestJoinInfo::Name,
                          &RequestJoinInfo::Prof, &RequestJoinInfo::Level, &RequestJoinInfo::Power>();
}

void TeamData::InviteJoinInfo::Describe(engine::Type<InviteJoinInfo>& type) {
    type.Constructor().ScriptOnlyFields<&InviteJoinInfo::TeamID, &InviteJoinInfo::Type, &InviteJoinInfo::LeaderName>();
}

void PatrolEnterStruct::Describe(engine::Type<PatrolEnterStruct>& type) {
    using Self = PatrolEnterStruct;
    type.Constructor()
        .ScriptOnlyFields<&Self::Guid, &Self::ObjType, &Self::PosX, &Self::PosY, &Self::Dir, &Self::ConfigID,
                          &Self::Man, &Self::Woman>();
}

void BiaoCheEnterStruct::Describe(engine::Type<BiaoCheEnterStruct>& type) {
    using Self = BiaoCheEnterStruct;
    type.Constructor()
        .ScriptOnlyFields<&Self::Guid, &Self::ObjType, &Self::PosX, &Self::PosY, &Self::Dir, &Self::Id, &Self::Camp,
                          &Self::Level, &Self::Speed, &Self::Hp, &Self::Name>();
}

void TeamData::RegisterNetMsg() {
    RegisterHandler<&TeamData::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
    RegisterHandler<&TeamData::OnTeamInfo>(NetMsgDef::S_TEAM_INFO);
    RegisterHandler<&TeamData::OnRoleExit>(NetMsgDef::S_TEAM_EXIT);
    RegisterHandler<&TeamData::OnJoinRequest>(NetMsgDef::S_TEAM_JOIN_REQUEST);
    RegisterHandler<&TeamData::OnInviteRequest>(NetMsgDef::S_TEAM_INVITE_REQUEST);
    RegisterHandler<&TeamData::OnNearbyTeam>(NetMsgDef::S_TEAM_NEARBY_TEAM);
    RegisterHandler<&TeamData::OnNearbyRole>(NetMsgDef::S_TEAM_NEARBY_ROLE);
    RegisterHandler<&TeamData::OnRoleJoin>(NetMsgDef::S_TEAM_ROLE_JOIN);
    // Both kinds of member update share one handler. The template arguments choose the message
    // type and the event that is raised, so the event here has to fit the message id.
    RegisterHandler<&TeamData::OnRoleUpdate<MsgData_sTeamRoleUpdate, GE_TEAM_ROLE_UPDATE>>(
        NetMsgDef::S_TEAM_ROLE_UPDATE);
    RegisterHandler<&TeamData::OnRoleUpdate<MsgData_sTeamRoleUpdateInfo, GE_TEAM_ROLE_UPDATE_HPMP>>(
        NetMsgDef::S_TEAM_ROLE_UPDATE_HPMP);
    RegisterHandler<&TeamData::OnDungeonUpdate>(NetMsgDef::S_TEAM_DUNGEON_UPDATE);
    RegisterHandler<&TeamData::OnDungeonPrepare>(NetMsgDef::S_TEAM_UPDATE_DUNGEON_PREPARE);
    RegisterHandler<&TeamData::OnTargetTeam>(NetMsgDef::S_TEAM_TARGET_LIST);
    RegisterHandler<&TeamData::OnAutoTeamSetting>(NetMsgDef::S_TEAM_AUTO_SETTING);
    RegisterHandler<&TeamData::OnAutoTeamEnd>(NetMsgDef::S_TEAM_AUTO_TEAM);
}

void TeamData::ResetData() { DataMgr::ResetData<&TeamData::m_secretTeamType>(); }

// --- The player's own team

TeamData::Member TeamData::GetTeamRole(int64_t id) const {
    // The result points to the record in Members and is not a copy; OnRoleUpdate relies on this to
    // change the member in place.
    return engine::Find(Members, id, &MsgData_sTeamRole::RoleID);
}

int64_t TeamData::CaptainRoleID() const {
    // The captain is the member whose TeamPos is 1. With an empty list the result is 0, which
    // callers compare with the player's own RoleID.
    auto captain = engine::Find(Members, 1, &MsgData_sTeamRole::TeamPos);
    return captain ? captain->RoleID : 0;
}

bool TeamData::IsSecretTeam() const {
    const ConfigRow& target = ConfigManager::Instance().Common().GetTeamTargetConfig(m_targetID);
    // The target can be set without a team, so TeamID is tested too. The row is tested before it
    // is read, as a target id may have none.
    return TeamID != 0 && target && target->Get<int32_t>("TagType") == m_secretTeamType;
}

// Raises no event itself; OnTeamInfo and OnRoleExit raise GE_TEAM_INFO afterwards. Invitations,
// invite times and AutoTeam are kept, since they don't belong to the team that ended.
void TeamData::ResetTeam() {
    TeamID = 0;
    m_targetID = NoTarget;
    PowerLimit = GloryLevelLimit = 0;
    Members.clear();
    JoinRequestInfos.clear();
}

void TeamData::OnTeamInfo(MsgData_sTeamInfo& msg) {
    // The team may have ended while the player was away.
    if (TeamID != 0 && msg.TeamID == 0) ResetTeam();
    TeamID = msg.TeamID;
    Members = msg.RoleList;
    AutoTeamTimeStamp = static_cast<float>(RealTime());
    RaiseEvent(GE_TEAM_INFO);
    // Needs the new Members, because both the captain and the players who have joined are looked
    // up there.
    RemoveSettledJoinRequests();
    // Only a captain goes on looking for team mates.
    if (!AutoTeam || CaptainRoleID() == PlayerData::Instance().RoleID) return;
    AutoTeam = false;
    RaiseEvent(GE_TEAM_AUTO_SETTING);
}

void TeamData::OnRoleJoin(MsgData_sTeamRoleJoin& msg) {
    auto role = engine::New<MsgData_sTeamRole>();
    // The message is a different type from the list's records, so the fields are matched by name.
    role->CopyFieldsByName(msg);
    // The list may have the new member already.
    std::erase(Members, GetTeamRole(msg.RoleID));
    Members.push_back(role);
    auto parameter = LongParameter(msg.RoleID);
    parameter->objParameter = engine::ToValue(role);
    RaiseEvent(GE_TEAM_JOIN, parameter);
    RemoveSettledJoinRequests();
}

void TeamData::OnRoleExit(MsgData_sTeamRoleExit& msg) {
    // When the player himself leaves, the whole team is dropped, and listeners get GE_TEAM_INFO
    // instead of GE_TEAM_EXIT.
    if (msg.RoleID == PlayerData::Instance().RoleID) {
        ResetTeam();
        AutoTeamTimeStamp = static_cast<float>(RealTime());
        return RaiseEvent(GE_TEAM_INFO);
    }
    // The pointer is taken before the erase and keeps the record alive, so its name can still go
    // into the event. For an unknown role the event carries just the id.
    auto role = GetTeamRole(msg.RoleID);
    std::erase(Members, role);
    auto parameter = LongParameter(msg.RoleID);
    if (role) parameter->stringParameter = role->RoleName;
    RaiseEvent(GE_TEAM_EXIT, parameter);
}

// The message has only a part of the member's data.
template <class T, GameEvent event>
void TeamData::OnRoleUpdate(T& msg) {
    auto role = GetTeamRole(msg.RoleID);
    if (!role) return;
    role->CopyFieldsByName(msg);
    auto parameter = LongParameter(msg.RoleID);
    parameter->objParameter = engine::ToValue(role);
    RaiseEvent(event, parameter);
    // An update may change TeamPos and with it the captain, so the waiting requests are checked
    // again.
    RemoveSettledJoinRequests();
}

// --- Dungeons

TeamData::Status TeamData::GetTeamStatus(int64_t id) const {
    return engine::Find(RoleStatusList, id, &MsgData_sDungeonTeamStatus::RoleID);
}

void TeamData::OnDungeonUpdate(MsgData_sTeamDungeonUpdate& msg) {
    DungeonId = msg.DungeonId;
    CaptionLine = msg.Line;
    RoleStatusList = msg.RoleList;
    RaiseEvent(GE_TEAM_DUNGEON_UPDATE);
}

void TeamData::OnDungeonPrepare(MsgData_sUpdateTeamPreparte& msg) {
    auto status = GetTeamStatus(msg.RoleID);
    // Only roles from the last OnDungeonUpdate can change their status; for others neither the
    // list nor the listeners hear of it.
    if (!status) return;
    status->Status = msg.RoomType;
    RaiseEvent(GE_TEAM_DUNGEON_UPDATE_PREPARE, LongParameter(msg.RoleID));
}

// --- Teams and players around

void TeamData::OnNearbyTeam(MsgData_sTeamNearbyTeam& msg) {
    NearbyTeam = msg.TeamList;
    RaiseEvent(GE_TEAM_NEARBY_TEAM);
}

void TeamData::OnNearbyRole(MsgData_sTeamNearbyRole& msg) {
    NearbyRoles = msg.RoleList;
    // The server's list can include players who have a team; a TeamState other than 0 marks them,
    // and they are dropped before listeners are told.
    std::erase_if(NearbyRoles, [](const auto& role) { return role->TeamState != 0; });
    RaiseEvent(GE_TEAM_NEARBY_ROLE);
}

void TeamData::OnTargetTeam(MsgData_sTargetTeamList& msg) {
    TargetTeam = msg.TeamList;
    RaiseEvent(GE_TEAM_TARGET_LIST);
}

void TeamData::SendNearbyTeamRequest() {
    // Clearing raises no event; GE_TEAM_NEARBY_TEAM comes only with the answer.
    NearbyTeam.clear();
    Send<MsgData_cTeamNearbyTeam>();
}

void TeamData::SendNearbyRoleRequest() {
    NearbyRoles.clear();
    Send<MsgData_cTeamNearbyRole>();
}

void TeamData::SendTargetTeamRequest(int32_t target) {
    TargetTeam.clear();
    Send<MsgData_cTargetTeamList>(target);
}

// --- Requests and invitations

TeamData::JoinRequest TeamData::GetJoinRequestInfo(int64_t id) const {
    return engine::Find(JoinRequestInfos, id, &RequestJoinInfo::RoleID);
}

void TeamData::RemoveJoinRequestInfo(int64_t id) {
    // An unknown id gives null, which matches no entry, so nothing is removed and no event is
    // raised.
    if (std::erase(JoinRequestInfos, GetJoinRequestInfo(id)) > 0) RaiseEvent(GE_TEAM_JOIN_REQUEST);
}

void TeamData::RemoveSettledJoinRequests() {
    const bool isCaptain = CaptainRoleID() == PlayerData::Instance().RoleID;
    // If the player isn't captain, this holds for each request and the list is emptied. For a
    // captain with requests from roles 5 and 7, of whom 7 is now a member, only the one from 5
    // stays.
    const auto isSettled = [&](const JoinRequest& request) { return !isCaptain || GetTeamRole(request->RoleID); };
    if (std::erase_if(JoinRequestInfos, isSettled) > 0) RaiseEvent(GE_TEAM_JOIN_REQUEST);
}

void TeamData::OnJoinRequest(MsgData_sTeamJoinRequest& msg) {
    // A repeated request is dropped while the first one waits, so the entry keeps the level and
    // power of the first.
    if (GetJoinRequestInfo(msg.RoleID)) return;
    auto request = engine::New<RequestJoinInfo>();
    request->RoleID = msg.RoleID;
    request->Name = PlayerData::GetPlayerName(msg.RoleName, request->Server);
    request->Prof = msg.Prof;
    request->Level = msg.Level;
    request->Power = msg.Power;
    // The request is stored even if it is accepted at once: SendJoinApproveRequest then removes it
    // again, and that removal raises GE_TEAM_JOIN_REQUEST. So the event comes once on either
    // branch below.
    JoinRequestInfos.push_back(request);
    if (AutoAgree)
        SendJoinApproveRequest(msg.RoleID, 1);
    else
        RaiseEvent(GE_TEAM_JOIN_REQUEST);
}

void TeamData::SendJoinApproveRequest(int64_t role, int32_t op) {
    Send<MsgData_cTeamJoinApprove>(role, op);
    // The entry goes with acceptance and refusal alike, without waiting for the server.
    RemoveJoinRequestInfo(role);
}

TeamData::Invitation TeamData::GetInviteJoinInfo(int64_t id) const {
    return engine::Find(m_inviteJoinInfos, id, &InviteJoinInfo::TeamID);
}

// Works with GetNextInviteJoinInfo as a queue. SendInviteApproveRequest only sends the answer, so
// the invitation has to be taken out separately. An empty list is left alone.
void TeamData::RemoveFirstInviteJoinInfo() {
    if (!m_inviteJoinInfos.empty()) m_inviteJoinInfos.erase(m_inviteJoinInfos.begin());
}

void TeamData::OnInviteRequest(MsgData_sTeamInviteRequest& msg) {
    // A team has one invitation in the list at a time; a further one counts again only after the
    // first has been removed.
    if (GetInviteJoinInfo(msg.TeamID)) return;
    auto invitation = engine::New<InviteJoinInfo>();
    invitation->TeamID = msg.TeamID;
    invitation->LeaderName = PlayerData::NameWithoutServer(msg.LeaderName);
    invitation->Type = msg.Type;
    m_inviteJoinInfos.push_back(invitation);
    RaiseEvent(GE_TEAM_INVITE_REQUEST);
}

float TeamData::GetInviteTime(int64_t id) const { return engine::Lookup(m_inviteTime, id); }

void TeamData::SendInviteRequest(int64_t role, int32_t type) {
    Send<MsgData_cTeamInvite>(role, type);
    // A new invitation to the same role overwrites the time, so GetInviteTime tells the latest
    // one.
    m_inviteTime[role] = static_cast<float>(RealTime());
}

// --- The search for team mates

void TeamData::NoteAutoTeam(bool on) {
    AutoTeam = on;
    AutoTeamTimeStamp = static_cast<float>(RealTime());
}

void TeamData::OnAutoTeamSetting(MsgData_sAutoTeamSetting& msg) {
    // SendSetAutoTeamRequest has already switched AutoTeam by itself, so a message that only
    // confirms it stops here and doesn't restart the time stamp.
    if ((msg.Setting != 0) == AutoTeam) return;
    NoteAutoTeam(msg.Setting != 0);
    RaiseEvent(GE_TEAM_AUTO_SETTING);
}

void TeamData::OnAutoTeamEnd(MsgData_sAutoTeamResult& msg) {
    log::Info("AutoTeamResult:{0}", msg.Result);
    // The search counts as over whatever the result is; the number is only logged.
    NoteAutoTeam(false);
    RaiseEvent(GE_TEAM_AUTO_SETTING);
}

void TeamData::SendSetAutoTeamRequest() {
    // The switch comes first, so the line below sends the new state: a search that was off becomes
    // on and sends 1, one that was on sends 2. In the server's own setting message, off is 0.
    NoteAutoTeam(!AutoTeam);
    Send<MsgData_cAutoTeam>(AutoTeam ? 1 : 2);
}

}  // namespace QEND
