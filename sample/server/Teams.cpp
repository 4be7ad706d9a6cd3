/*
 * Forms and keeps teams of up to four roles. A team stands in two places that have to agree: its
 * members carry the leader's id in `team`, and its settings, applicants and open question stand
 * under that id in the world's Teams. Requests from the games pass their checks and end in
 * JoinTeam, LeaveTeam or PassLeadership, which change both places and tell the games concerned.
 * Invitations and applications are remembered, so that a matching one from the other side counts
 * as a yes. Each step replaces leaders who stay away and sends what has changed about members, and
 * the teams are saved with the world.
 */
#include "server/Teams.h"

#include <algorithm>
#include <set>

#include "engine/base/Find.h"
#include "net/NetMsgDef.h"
#include "net/msg/Team.h"
#include "server/Accounts.h"
#include "server/Chat.h"
#include "server/Feature.h"
#include "server/Friends.h"
#include "server/Guilds.h"
#include "server/TeamBook.h"
#include "server/View.h"

namespace sample {
namespace {

using engine::Json;
using QEND::NetMsgDef;

// Only CanInvite checks this limit. Whoever calls JoinTeam has to ask CanInvite first.
constexpr size_t maxMembers = 4;
constexpr float inviteDistance = 20;
constexpr int32_t invitationByGuest = 1;   // the type of an invitation to lead a guest; other invitations have 0
constexpr double leaderAbsenceLimit = 20;  // seconds; a lost connection is often back by then

// Kept with the role that has been asked, not with the leader who asks. InviteNearbyPlayer is what
// respects `refused`.
struct Invitations {
    std::set<int64_t> open;     // ids of leaders whom he has not answered
    std::set<int64_t> refused;  // ids of guests whom he has refused: they don't ask him again
};

// The state of a member that the others have been told last.
struct LastSentState {
    // A change in one of these fields makes SendMemberStateIfChanged tell the team. A value that
    // is added to the message needs a field here as well, or its change alone sends nothing.
    int32_t map = 0, level = 0;
    decltype(Role::look) look;
    bool online = false;
    bool operator==(const LastSentState&) const = default;
};
// Health changes far more often than the rest, so it is compared apart and goes out in a small
// message of its own.
struct LastSentHealth {
    double now = 0, most = 0, power = 0;
    bool operator==(const LastSentHealth&) const = default;
};

// Fills in what three messages say alike: the list of members, a new member, a change.
template <class T>
void FillTeamMember(World& world, T& record, const Role& role) {
    record.RoleID = role.id;
    record.RoleName = role.name;
    record.Line = 1;
    record.MapID = role.place.map;
    record.Prof = role.job;
    record.Level = role.GetInt(QEND::eaLevel);
    record.GuildName = GuildNameOf(world, role);
    // True for the leader alone. It is read from `role.team`, so the team has to be set before a
    // record is filled in.
    record.TeamPos = role.id == role.team;
    record.Online = role.IsOnline();
    record.Icon = role.icon;
    record.Arms = role.look.weapon;
    record.Dress = role.look.dress;
    record.FashionsDress = role.look.VisibleFashion();
    record.Wing = role.look.wing;
    record.MagicWeapon = role.look.divine;
}
template <class T>
void FillHealth(T& record, const Role& role) {
    // The id is set here, too, because the health message goes out without FillTeamMember.
    record.RoleID = role.id;
    record.HP = role.GetInt(QEND::eaHp);
    record.MaxHP = role.GetInt(QEND::eaMaxHp);
    record.Power = role.GetInt<int64_t>(QEND::eaPower);
}

// Sends the whole team: the members, the state of the search, then target and limits. For a role
// without a team the list is empty and its id 0, which tells the game that there is none.
void SendTeam(World& world, const Role& role) {
    if (!role.client) return;
    QEND::MsgData_sTeamInfo list;
    list.TeamID = role.team;
    for (const Role* member : MembersOf(world, role.team)) {
        auto entry = list.RoleList.emplace_back(engine::New<QEND::MsgData_sTeamRole>());
        FillTeamMember(world, *entry, *member);
        FillHealth(*entry, *member);
    }
    list.RoleListCount = static_cast<uint32_t>(list.RoleList.size());
    role.client->Send(NetMsgDef::S_TEAM_INFO, list);
    // A game believes after that list that only leaders look for mates.
    QEND::MsgData_sAutoTeamSetting search;
    search.Setting = IsSearchingTeammates(world, role);
    role.client->Send(NetMsgDef::S_TEAM_AUTO_SETTING, search);
    // Without this, the lookup below would add a team with the id 0.
    if (role.team == 0) return;
    const Team& team = world.featureData.GetOrAdd<Teams>()[role.team];
    QEND::MsgData_sTeamTargetData target;
    target.teamTargetID = team.targetId;
    target.powerLimit = team.minPower;
    target.gloryLevelLimit = team.minGloryLevel;
    role.client->Send(NetMsgDef::S_TeamTargetData, target);
}

// --- Coming and going

void SendTeamExit(const Role& to, int64_t roleId) {
    // With the receiver's own id this ends the team in his game; with another id it takes that
    // member off his list.
    QEND::MsgData_sTeamRoleExit exit;
    exit.RoleID = roleId;
    if (to.client) to.client->Send(NetMsgDef::S_TEAM_EXIT, exit);
}

// `role` has to be connected, which the callers check. The leader needs no team yet, since its id
// will be his own id anyway.
void SendTeamInvitation(const Role& leader, Role& role) {
    // AnswerTeamInvitation accepts a yes only for an id in this set. Asking twice leaves one
    // entry.
    role.featureData.GetOrAdd<Invitations>().open.insert(leader.id);
    QEND::MsgData_sTeamInviteRequest question;
    question.TeamID = leader.id;
    question.LeaderName = leader.name;
    question.Type = leader.isGuest ? invitationByGuest : 0;
    role.client->Send(NetMsgDef::S_TEAM_INVITE_REQUEST, question);
}

// Returns whether `leader` has invited `role`, who can still join him. If `role` then invites him, or asks to join him,
// it has said yes.
bool IsInvitedBy(World& world, Role& role, const Role& leader) {
    // An entry can outlast its use: once he has found teammates, it no longer counts as an
    // invitation.
    return !HasTeammates(world, role) && role.featureData.GetOrAdd<Invitations>().open.contains(leader.id);
}

// Returns whether `role` has asked to join the team that `leader` leads.
bool HasAppliedTo(World& world, const Role& leader, const Role& role) {
    const Team* team = FindTeamLedBy(world, leader);
    return team && team->applicants.contains(role.id);
}

void SendInvitationUnlessIgnored(const Role& leader, Role& role) {
    // Someone who ignores the leader isn't asked and gets no entry among his open invitations, so
    // he can't accept later. The leader is told that he refuses.
    const bool isAsked = !Ignores(role, leader);
    if (isAsked) SendTeamInvitation(leader, role);
    Inform(leader, isAsked ? NOTICE_ASKED : NOTICE_REFUSES, NameForNotice(role));
}

void SendJoinRequest(const Role& leader, const Role& role) {
    if (!leader.client) return;  // he hears it when he is back
    QEND::MsgData_sTeamJoinRequest question;
    question.RoleID = role.id;
    question.RoleName = role.name;
    question.Level = role.GetInt(QEND::eaLevel);
    question.Power = role.GetInt(QEND::eaPower);
    question.Prof = role.job;
    leader.client->Send(NetMsgDef::S_TEAM_JOIN_REQUEST, question);
}

void SendJoinRequests(World& world, const Role& leader) {
    // Call this only for somebody who leads a team, because the lookup would add one for others.
    // Applicants who can't be found are skipped.
    for (int64_t id : world.featureData.GetOrAdd<Teams>()[leader.id].applicants) {
        if (const Role* role = world.FindRole(id)) SendJoinRequest(leader, *role);
    }
}

// Makes `heir` the leader. A team has the id of its leader, so that changes, too.
void PassLeadership(World& world, int64_t team, const Role& heir) {
    // `team` has to be a copy, because callers pass the `team` of a role that the loop below
    // changes.
    auto& all = world.featureData.GetOrAdd<Teams>();
    // Taking the node out and changing its key keeps the settings and the applicants. When 9 takes
    // over team 7, the entry moves from 7 to 9. The open question ends first, while the members
    // still carry the old id.
    if (auto teamNode = all.extract(team)) {
        EndDepartureQuestion(world, team, teamNode.mapped());
        teamNode.key() = heir.id;
        all.insert(std::move(teamNode));
    }
    // Collected before the ids change; afterwards nobody would be found under the old id.
    const auto members = MembersOf(world, team);
    for (Role* member : members) member->team = heir.id;
    // A second loop, because SendTeam looks the members up by the new id. Sent from the first
    // loop, the early lists would lack those who still have the old one.
    for (const Role* member : members) {
        SendTeam(world, *member);
        InformOfNewLeader(*member, heir);
    }
    // The heir hasn't seen the applications that the former leader left open.
    SendJoinRequests(world, heir);
}

// --- Requests

void SendOwnTeam(World& world, Client& client, const QEND::MsgData_cTeamInfo&) { SendTeam(world, *client.role); }

// Creates a team for the player, if he has none, and invites somebody if the request names one.
void CreateTeam(World& world, Client& client, const QEND::MsgData_cTeamCreate& request) {
    Role& leader = *client.role;
    if (leader.team == 0) {
        leader.team = leader.id;
        // A team of one is allowed. HasTeammates is false for its leader, so he can still join
        // another team.
        world.featureData.GetOrAdd<Teams>()[leader.id] = {.targetId = request.targetID ? request.targetID : noTarget};
        SendTeam(world, leader);
    }
    Role* role = world.FindRole(request.TargetRoleID);
    // The team stays even if nobody can be invited, and the player gets no notice about it.
    if (!role || role == &leader || !role->client || HasTeammates(world, *role) || !CanInvite(world, leader)) return;
    SendInvitationUnlessIgnored(leader, *role);
}

void InviteToTeam(World& world, Client& client, const QEND::MsgData_cTeamInvite& request) {
    Role& leader = *client.role;
    Role* role = world.FindRole(request.TargetRoleID);
    if (!role || role == &leader) return Inform(leader, NOTICE_NOT_POSSIBLE);
    if (role->IsTeammateOf(leader)) return;  // he has joined meanwhile
    if (!CanInvite(world, leader)) return Inform(leader, NOTICE_LEADER_INVITES);
    if (!role->IsOnline()) return Inform(leader, NOTICE_NOT_HERE, NameForNotice(*role));
    // This comes before the check for teammates, because the other one may well have some: he has
    // asked this player into his team, and inviting him back is a yes. The roles are swapped, so
    // the other one leads.
    if (IsInvitedBy(world, leader, *role) && CanInvite(world, *role)) return JoinTeam(world, leader, *role);
    // Only somebody without teammates can be drawn into the leader's team.
    if (HasTeammates(world, *role)) return Inform(leader, NOTICE_HAS_TEAM_OR_GUILD, NameForNotice(*role));
    // Guests always come along.
    if (role->isGuest || HasAppliedTo(world, leader, *role)) return JoinTeam(world, *role, leader);
    SendInvitationUnlessIgnored(leader, *role);
}

void ApplyToTeam(World& world, Client& client, const QEND::MsgData_cTeamApply& request) {
    constexpr size_t maxApplicants = 20;
    Role& role = *client.role;
    Role* leader = world.FindRole(request.TeamID);
    if (leader && leader != &role && role.IsTeammateOf(*leader)) return;  // he has joined meanwhile
    // The request names a team by its leader's id, so the id must belong to somebody who leads at
    // this moment.
    const bool isLeader = leader && leader != &role && leader->team == leader->id;
    if (HasTeammates(world, role) || !isLeader || !CanInvite(world, *leader)) return Inform(role, NOTICE_NOT_POSSIBLE);
    // Never null here, since `isLeader` has been checked above.
    Team& team = *FindTeamLedBy(world, *leader);
    // The limit itself is enough: with a minimum of 5000, a power of 5000 may join and 4999 may
    // not. The twenty-first applicant is turned away.
    if (role.Get(QEND::eaPower) < team.minPower || team.applicants.size() >= maxApplicants)
        return Inform(role, NOTICE_NOT_POSSIBLE);
    if (Ignores(*leader, role)) return Inform(role, NOTICE_REFUSES, NameForNotice(*leader));
    // If the leader has asked to join the team of `role`, too, both have said yes.
    if (team.acceptsEverybody || IsInvitedBy(world, role, *leader) || HasAppliedTo(world, role, *leader))
        return JoinTeam(world, role, *leader);
    // Stored before the leader is asked. If he is away, SendJoinRequest sends nothing, and
    // SendTeamOnConnect asks him when he is back.
    team.applicants.insert(role.id);
    SendJoinRequest(*leader, role);
    Inform(role, NOTICE_ASKED, NameForNotice(*leader));
}

void AnswerTeamInvitation(World& world, Client& client, const QEND::MsgData_cTeamInviteApprove& request) {
    Role& role = *client.role;
    auto& invitations = role.featureData.GetOrAdd<Invitations>();
    Role* leader = world.FindRole(request.TeamID);
    if (leader && role.IsTeammateOf(*leader)) return;  // he is in this team already
    // Erasing both checks and uses up the invitation, so one invitation allows one answer. From
    // here on, a null `leader` also means that he hasn't invited this player.
    if (invitations.open.erase(request.TeamID) == 0) leader = nullptr;
    if (request.Operate != answerYes) {
        // A no to an invitation that isn't open needs no reply to anybody.
        if (!leader) return;
        // A game declines for its player what he can't accept any more.
        if (HasTeammates(world, role)) return Inform(*leader, NOTICE_HAS_TEAM_OR_GUILD, NameForNotice(role));
        // Only refusals of guests are kept, so a player who was refused may ask again.
        if (leader->isGuest) invitations.refused.insert(leader->id);
        return Inform(*leader, NOTICE_REFUSES, NameForNotice(role));
    }
    if (leader && leader->isGuest && leader->team) {
        // The guest has joined a team meanwhile, whose leader decides.
        QEND::MsgData_cTeamApply application;
        application.TeamID = leader->team;
        // The yes becomes an ordinary application with all its checks. It can lead into the team
        // at once, for example when that team accepts everybody.
        return ApplyToTeam(world, client, application);
    }
    // Time has passed since the question, so everything is checked again: the leader may have left
    // the world or filled his team, and this player may have found another one.
    if (!leader || !leader->map || HasTeammates(world, role) || !CanInvite(world, *leader))
        return Inform(role, NOTICE_NOT_POSSIBLE);
    JoinTeam(world, role, *leader);
}

void AnswerJoinRequest(World& world, Client& client, const QEND::MsgData_cTeamJoinApprove& request) {
    const Role& leader = *client.role;
    Team* team = FindTeamLedBy(world, leader);
    // The application is used up with the answer, whether yes or no. An id that hasn't applied
    // gives null, so a leader can't pull somebody in by naming him here.
    Role* role = team && team->applicants.erase(request.TargetRoleID) ? world.FindRole(request.TargetRoleID) : nullptr;
    if (role && request.Operate != answerYes) return Inform(*role, NOTICE_REFUSES, NameForNotice(leader));
    // An applicant may have left the world or found teammates while he waited.
    if (!role || !role->map || HasTeammates(world, *role) || !CanInvite(world, leader))
        return Inform(leader, NOTICE_NOT_POSSIBLE);
    JoinTeam(world, *role, *client.role);
}

void QuitTeam(World& world, Client& client, const QEND::MsgData_cTeamQuit&) { LeaveTeam(world, *client.role); }

void RemoveFromTeam(World& world, Client& client, const QEND::MsgData_cTeamFire& request) {
    // Whoever doesn't lead gets null here and, below, the same notice as for a wrong id.
    Role* role = FindTeamLedBy(world, *client.role) ? world.FindRole(request.TargetRoleID) : nullptr;
    if (!role || role == client.role || role->team != client.role->id) return Inform(*client.role, NOTICE_NOT_POSSIBLE);
    // If only the leader is left after this, LeaveTeam ends the team altogether.
    LeaveTeam(world, *role);
    Inform(*role, NOTICE_REMOVED_FROM_TEAM, NameForNotice(*client.role));
}

void TransferLeadership(World& world, Client& client, const QEND::MsgData_cTeamTransfer& request) {
    const Role* heir = FindTeamLedBy(world, *client.role) ? world.FindRole(request.TargetRoleID) : nullptr;
    // The heir must be connected, as ReplaceLostLeader would otherwise soon pass the team on
    // again.
    if (!heir || heir == client.role || heir->team != client.role->id || !heir->client)
        return Inform(*client.role, NOTICE_NOT_POSSIBLE);
    PassLeadership(world, heir->team, *heir);
}

void SetAutoAccept(World& world, Client& client, const QEND::MsgData_cTeamSetting& request) {
    // This counts for later applications. Those already waiting stay until the leader answers
    // them.
    if (Team* team = FindTeamLedBy(world, *client.role)) team->acceptsEverybody = request.AutoAgreeEnter != 0;
}

void SetTeamTarget(World& world, Client& client, const QEND::MsgData_cUpdateTeamTarget& request) {
    Team* team = FindTeamLedBy(world, *client.role);
    if (!team) return Inform(*client.role, NOTICE_NOT_POSSIBLE);
    team->targetId = request.teamTargetID;
    // SendTeam carries the target along with the members, so no message of its own is needed.
    for (const Role* member : MembersOf(world, client.role->team)) SendTeam(world, *member);
}

void SetTeamLimits(World& world, Client& client, const QEND::MsgData_cUpdateTeamLimit& request) {
    Team* team = FindTeamLedBy(world, *client.role);
    if (!team) return Inform(*client.role, NOTICE_NOT_POSSIBLE);
    team->targetId = request.teamTargetID;
    // The limits hold for those who apply from now on; nobody who is in the team has to leave.
    team->minPower = request.powerLimit;
    team->minGloryLevel = request.gloryLevelLimit;
    for (const Role* member : MembersOf(world, client.role->team)) SendTeam(world, *member);
}

// --- Changes that the other members see

void SendMemberStateIfChanged(World& world, Role& role) {
    const LastSentState now{role.place.map, role.GetInt(QEND::eaLevel), role.look, role.IsOnline()};
    // The exchange stores the new state and gives back the old one. A level that goes from 10 to
    // 11 is sent once, and the next step finds 11 on both sides. A role's first comparison is with
    // an empty record.
    if (std::exchange(role.featureData.GetOrAdd<LastSentState>(), now) == now) return;
    QEND::MsgData_sTeamRoleUpdate update;
    FillTeamMember(world, update, role);
    SendToTeam(world, role.team, NetMsgDef::S_TEAM_ROLE_UPDATE, update);
}

// Works like SendMemberStateIfChanged. Maximum and power are compared as well, because the message
// carries them.
void SendHealthIfChanged(World& world, Role& role) {
    const LastSentHealth now{role.Get(QEND::eaHp), role.Get(QEND::eaMaxHp), role.Get(QEND::eaPower)};
    if (std::exchange(role.featureData.GetOrAdd<LastSentHealth>(), now) == now) return;
    QEND::MsgData_sTeamRoleUpdateInfo health;
    FillHealth(health, role);
    SendToTeam(world, role.team, NetMsgDef::S_TEAM_ROLE_UPDATE_HPMP, health);
}

bool IsConnected(const Role* member) { return member->client != nullptr; }

// Gives the team of a leader who has been away for a while to another player.
void ReplaceLostLeader(World& world, const Role& role) {
    // Only an absent leader gets past this line. If he was disconnected at 100, the team changes
    // hands from 120 on.
    if (role.team != role.id || role.IsOnline() || world.now < role.disconnectedAt + leaderAbsenceLimit) return;
    const std::vector<Role*> members = MembersOf(world, role.team);
    // If nobody is connected, he keeps the team, and the next step tries again.
    if (const Role* heir = engine::FindIf(members, IsConnected)) PassLeadership(world, role.team, *heir);
}

void UpdateTeams(World& world) {
    world.ForEachRole([&](Role& role) {
        if (!role.team) return;
        // This comes first, as it can change `role.team`; the messages after it then go out under
        // the new id.
        ReplaceLostLeader(world, role);
        SendMemberStateIfChanged(world, role);
        SendHealthIfChanged(world, role);
    });
}

// Sends a player's game its team. Questions may have got lost with the connection, so they come again.
void SendTeamOnConnect(World& world, Role& role) {
    if (role.team) {
        SendDepartureState(world, role.team, world.featureData.GetOrAdd<Teams>()[role.team]);
    } else {
        // The game may still show a team that ended while its player was away.
        SendTeamExit(role, role.id);
        role.client->Send(NetMsgDef::S_TEAM_DUNGEON_UPDATE, QEND::MsgData_sTeamDungeonUpdate());
    }
    SendTeam(world, role);
    if (role.team == role.id) SendJoinRequests(world, role);
    // The set is emptied before the loop, because SendTeamInvitation inserts into it again. Only
    // invitations that can still be accepted get back in that way.
    for (int64_t id : std::exchange(role.featureData.GetOrAdd<Invitations>().open, {})) {
        const Role* leader = world.FindRole(id);
        if (leader && leader->map && !HasTeammates(world, role) && CanInvite(world, *leader))
            SendTeamInvitation(*leader, role);
    }
}

// --- Saved teams. A restart of the server is a lost connection for all of them.

// Writes the members of each team, the leader first. Guests are not saved: a player who had only them is alone
// afterwards.
Json WriteTeams(const World& world) {
    Json list = Json::Array();
    const auto* all = world.featureData.Find<Teams>();
    for (const auto& [id, team] : all ? *all : Teams()) {
        std::vector<int64_t> members;
        // The members are gathered from the accounts, where guests don't appear.
        for (const auto& [name, account] : world.accounts) {
            for (const Role& role : account.roles) {
                // The leader goes to the front, since ReadTeams takes the first member for him. If
                // 4, 9 and 12 are found in team 9, the list is 9, 4, 12.
                if (role.team == id) members.insert(role.id == id ? members.begin() : members.end(), role.id);
            }
        }
        // A single player is dropped only if a guest was with him. A team that he has created for
        // himself alone is saved.
        if (members.empty() || (members.size() == 1 && engine::Contains(world.guests, id, &Guest::team))) continue;
        list.Add(Json::Object({{"members", WriteNumbers(members)},
                               {"target", team.targetId},
                               {"power", team.minPower},
                               {"glory", team.minGloryLevel},
                               {"open", team.acceptsEverybody}}));
    }
    return list;
}

void ReadTeams(World& world, const Json& json) {
    for (const Json& entry : json.Items()) {
        int64_t leader = 0;
        for (const Json& id : entry.At("members").Items()) {
            Role* role = world.FindRole(id.Int());
            if (!role) continue;
            // The first member who still exists leads. If 9 is gone from 9, 4, 12, the team gets
            // the id 4, and both others carry it. The accounts have to be there before this runs.
            if (leader == 0) leader = role->id;
            role->team = leader;
        }
        if (leader == 0) continue;
        // Applicants and the open question aren't saved and start empty.
        world.featureData.GetOrAdd<Teams>()[leader] = {.targetId = ReadRequiredInt(entry, "target"),
                                                       .minPower = ReadRequiredInt(entry, "power"),
                                                       .minGloryLevel = ReadRequiredInt(entry, "glory"),
                                                       .acceptsEverybody = entry.At("open").Bool()};
    }
}

// The handlers use `client.role` without checking it, so each entry here has to ask for a role.
constexpr Handler teamHandlers[] = {
    {NetMsgDef::C_TEAM_INFO, Needs::Role, Call<SendOwnTeam>},
    {NetMsgDef::C_TEAM_CREATE, Needs::Role, Call<CreateTeam>},
    {NetMsgDef::C_TEAM_INVITE, Needs::Role, Call<InviteToTeam>},
    {NetMsgDef::C_TEAM_INVITE_APPROVE, Needs::Role, Call<AnswerTeamInvitation>},
    {NetMsgDef::C_TEAM_APPLY, Needs::Role, Call<ApplyToTeam>},
    {NetMsgDef::C_TEAM_JOIN_APPROVE, Needs::Role, Call<AnswerJoinRequest>},
    {NetMsgDef::C_TEAM_QUIT, Needs::Role, Call<QuitTeam>},
    {NetMsgDef::C_TEAM_FIRE, Needs::Role, Call<RemoveFromTeam>},
    {NetMsgDef::C_TEAM_TRANSFER, Needs::Role, Call<TransferLeadership>},
    {NetMsgDef::C_TEAM_SETTING, Needs::Role, Call<SetAutoAccept>},
    {NetMsgDef::C_UpdateTeamTarget, Needs::Role, Call<SetTeamTarget>},
    {NetMsgDef::C_UpdateTeamLimit, Needs::Role, Call<SetTeamLimits>},
};

}  // namespace

const Feature teams{.name = "teams",
                    .handlers = teamHandlers,
                    .onConnected = SendTeamOnConnect,
                    .onStep = UpdateTeams,
                    .writeWorld = WriteTeams,
                    .readWorld = ReadTeams};

std::vector<Role*> MembersOf(World& world, int64_t teamId) {
    std::vector<Role*> members;
    // The id 0 stands for no team. Without this check, all roles without a team would count as
    // one.
    if (teamId) {
        world.ForEachRole([&](Role& role) {
            if (role.team == teamId) members.push_back(&role);
        });
    }
    // A list of its own, which includes absent members. Callers can change `team` in a loop over
    // it.
    return members;
}

bool HasTeammates(World& world, const Role& role) { return MembersOf(world, role.team).size() > 1; }

bool CanInvite(World& world, const Role& leader) {
    // Somebody without a team can invite, since JoinTeam creates one for him. With three members
    // there is room for one more, with four there isn't; members who don't lead can't invite at
    // all.
    return (leader.team == 0 || leader.team == leader.id) && MembersOf(world, leader.team).size() < maxMembers;
}

// Checks neither the room in the team nor whether `role` has teammates; callers do that before.
// One of the two must be a player, because two guests would be swapped without end.
void JoinTeam(World& world, Role& role, Role& leader) {
    if (leader.isGuest) return JoinTeam(world, leader, role);
    // If `leader` has asked to join the team that `role` gives up for him, that is no refusal.
    if (Team* previousTeam = FindTeamLedBy(world, role)) previousTeam->applicants.erase(leader.id);
    // Has to come before the new id is set, because LeaveTeam works on `role.team`. A team in
    // which he was alone is erased by it.
    LeaveTeam(world, role);
    // Read before the leader gets his id below; it decides what his game is sent.
    const bool isNew = leader.team == 0;
    Team& team = world.featureData.GetOrAdd<Teams>()[leader.id];
    EndDepartureQuestion(world, leader.id, team);
    team.applicants.erase(role.id);
    // Both ids are set before the messages are filled in, which take the team's id and the
    // leader's mark from them.
    leader.team = role.team = leader.id;
    QEND::MsgData_sTeamRoleJoin join;
    join.TeamID = role.team;
    FillTeamMember(world, join, role);
    FillHealth(join, role);
    SendTeam(world, role);
    // The leader of a new team needs the whole list. In an existing team the others only get the
    // new member, who is left out himself because he has just received everything.
    if (isNew)
        SendTeam(world, leader);
    else
        SendToTeam(world, role.team, NetMsgDef::S_TEAM_ROLE_JOIN, join, &role);
    ResendMutualStealthStates(role);
    for (Role* member : MembersOf(world, role.team)) {
        if (member == &role) continue;
        // Whatever they have asked each other is settled, also if their games don't answer any more.
        role.featureData.GetOrAdd<Invitations>().open.erase(member->id);
        member->featureData.GetOrAdd<Invitations>().open.erase(role.id);
        Inform(role, NOTICE_NEW_TEAMMATE, NameForNotice(*member));
        Inform(*member, NOTICE_NEW_TEAMMATE, NameForNotice(role));
    }
    if (leader.map && leader.map != role.map && leader.map->data->isDungeon)
        Inform(role, NOTICE_GONE_AHEAD, NameForNotice(leader));
}

Team* FindTeamLedBy(World& world, const Role& role) {
    // The pointer stays good while other teams come and go, as a std::map doesn't move its
    // entries. It ends with its own team.
    return role.team == role.id ? &world.featureData.GetOrAdd<Teams>()[role.id] : nullptr;
}

void InviteNearbyPlayer(World& world, Role& leader) {
    if (!leader.map || !CanInvite(world, leader)) return;
    for (Role* role : leader.map->roles) {
        // The first who fits is asked, in the order of the map's list, not the nearest one.
        // Whoever has refused this leader before is passed over.
        if (role->client && role->hasLoadedMap && Distance(role->place.at, leader.place.at) < inviteDistance &&
            !role->featureData.GetOrAdd<Invitations>().refused.contains(leader.id) && !HasTeammates(world, *role))
            return SendTeamInvitation(leader, *role);
    }
}

void LeaveTeam(World& world, Role& role) {
    if (!role.team) return;
    // Kept because `role.team` becomes 0 below, while the team is still needed.
    const int64_t team = role.team;
    auto& all = world.featureData.GetOrAdd<Teams>();
    // The question ends while he is still a member, so the team is whole when it is taken back.
    EndDepartureQuestion(world, team, all[team]);
    // Otherwise the search would bring them together again at once.
    EndTeammateSearch(world, role);
    if (const Role* leader = world.FindRole(team)) EndTeammateSearch(world, *leader);
    // Set before the members are collected, so `remaining` doesn't contain him.
    role.team = 0;
    ResendMutualStealthStates(role);
    SendTeamExit(role, role.id);
    const std::vector<Role*> remaining = MembersOf(world, team);
    for (const Role* member : remaining) Inform(*member, NOTICE_LEFT_TEAM, NameForNotice(role));
    // A player who is connected leads on, rather than one who may come back.
    const Role* heir = engine::FindIf(remaining, IsConnected);
    // An absent player may lead, a guest may not. If only guests remain, there is no heir, and the
    // team ends.
    if (!heir) heir = engine::FindIf(remaining, [](const Role* member) { return !member->isGuest; });
    // Nobody is left alone in a team: when one of two leaves, the other one's game is told that
    // his team has ended, too.
    if (remaining.size() < 2 || !heir) {
        for (Role* member : remaining) {
            member->team = 0;
            ResendMutualStealthStates(*member);
            SendTeamExit(*member, member->id);
        }
        // An applicant who has found teammates meanwhile no longer waits for an answer.
        for (int64_t id : all[team].applicants) {
            const Role* other = world.FindRole(id);
            if (other && !HasTeammates(world, *other)) Inform(*other, NOTICE_NOT_POSSIBLE);
        }
        // Erased last, because the loop above still reads its applicants.
        all.erase(team);
        return;
    }
    for (const Role* member : remaining) SendTeamExit(*member, role.id);
    // Only a leader's departure needs the heir. If 7 leaves the team of 7, 9 and 12, the others
    // first lose 7 from their lists and then get the team under the heir's id.
    if (role.id == team) PassLeadership(world, team, *heir);
}

}  // namespace sample
