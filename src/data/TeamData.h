// The main player's team and its target, the players who ask to join it, and the other teams around.
#pragma once

#include <map>
#include <vector>

#include "data/DataMgr.h"
#include "net/msg/Team.h"

namespace QEND {

class TeamData : public DataMgr<TeamData> {
public:
    static constexpr int32_t TEAM_MEMBER_MAX = 4;
    static constexpr int32_t NoTarget = 1000;

    using Member = engine::Ptr<MsgData_sTeamRole>;
    using Status = engine::Ptr<MsgData_sDungeonTeamStatus>;

    // A player who asks to come into the team.
    struct RequestJoinInfo : engine::Record {
        static void Describe(engine::Type<RequestJoinInfo>& type);
        int64_t RoleID = 0;
        int32_t Server = 0;
        std::string Name;
        int32_t Prof = 0;
        int32_t Level = 0;
        int32_t Power = 0;
    };
    // A team that asks the player to come.
    struct InviteJoinInfo : engine::Record {
        static void Describe(engine::Type<InviteJoinInfo>& type);
        int64_t TeamID = 0;
        int32_t Type = 0;
        std::string LeaderName;
    };
    using JoinRequest = engine::Ptr<RequestJoinInfo>;
    using Invitation = engine::Ptr<InviteJoinInfo>;

    static void Describe(engine::Type<TeamData>& type);

    void RegisterNetMsg();
    void ResetData();

    // --- The player's own team

    int64_t TeamID = 0;  // 0 without a team
    std::vector<Member> Members;
    // Returns null for players of other teams.
    Member GetTeamRole(int64_t id) const;
    bool IsInTeam(int64_t id) const { return TeamID != 0 && GetTeamRole(id); }
    int64_t CaptainRoleID() const;

    // The id of the row of TeamTarget for which the team has come together; NoTarget without one. The setter also takes
    // 0 for that.
    int32_t TargetID() const { return m_targetID; }
    void SetTargetID(int32_t id) { m_targetID = id == 0 ? NoTarget : id; }
    int32_t PowerLimit = 0;       // the least power of players who may join
    int32_t GloryLevelLimit = 0;  // the least glory level of players who may join
    // A team is secret if its target has this number as "TagType".
    static int32_t SecretTeamType() { return Instance().m_secretTeamType; }
    static void SetSecretTeamType(int32_t type) { Instance().m_secretTeamType = type; }
    bool IsSecretTeam() const;

    // --- The dungeon that the team is about to enter, and who is ready

    int32_t DungeonId = 0;
    int32_t CaptionLine = 0;  // the line of the map that the team's captain is in
    std::vector<Status> RoleStatusList;
    Status GetTeamStatus(int64_t id) const;

    // --- Teams and players around

    std::vector<engine::Ptr<MsgData_sTeamCase>> NearbyTeam;
    std::vector<engine::Ptr<MsgData_sTeamNearbyRoleInfo>> NearbyRoles;  // only players without a team
    std::vector<engine::Ptr<MsgData_sTargetTeamInfo>> TargetTeam;

    // --- Requests and invitations that wait for an answer, the oldest first: one of each role, and one of each team

    std::vector<JoinRequest> JoinRequestInfos;
    JoinRequest GetJoinRequestInfo(int64_t id) const;
    void RemoveJoinRequestInfo(int64_t id);
    bool AutoAgree = false;  // accepts each request to join at once

    Invitation GetInviteJoinInfo(int64_t id) const;
    Invitation GetNextInviteJoinInfo() const { return m_inviteJoinInfos.empty() ? nullptr : m_inviteJoinInfos.front(); }
    void RemoveFirstInviteJoinInfo();
    void ClearInviteJoinInfo() { m_inviteJoinInfos.clear(); }

    // Returns when the player has invited somebody, in seconds since the start; 0 if he has not.
    float GetInviteTime(int64_t id) const;

    bool AutoTeam = false;        // whether the server looks for team mates
    float AutoTeamTimeStamp = 0;  // when the search or the team last changed, in seconds since the start

    // --- Requests. An `op` of 1 accepts.

    // Asks for a team; 0 stands for the player's own.
    void SendTeamInfoRequest(int64_t id) { Send<MsgData_cTeamInfo>(id); }
    void SendCreateTeamRequest(int64_t roleid) { Send<MsgData_cTeamCreate>(roleid, 0); }
    void SendCreateTeamRequest2(int64_t roleid, int32_t target) { Send<MsgData_cTeamCreate>(roleid, target); }
    void SendApplyRequest(int64_t teamid) { Send<MsgData_cTeamApply>(teamid); }
    void SendInviteRequest(int64_t role, int32_t type);
    void SendQuitRequest() { Send<MsgData_cTeamQuit>(); }
    void SendTransferRequest(int64_t role) { Send<MsgData_cTeamTransfer>(role); }
    void SendFireRequest(int64_t role) { Send<MsgData_cTeamFire>(role); }
    void SendJoinApproveRequest(int64_t role, int32_t op);
    void SendInviteApproveRequest(int64_t team, int32_t op, int32_t type) {
        Send<MsgData_cTeamInviteApprove>(team, op, type);
    }
    void SendSettingRequest(int32_t autoteam, int32_t autoenter) { Send<MsgData_cTeamSetting>(autoteam, autoenter); }
    // Asks for the teams around. NearbyTeam is empty until the answer comes.
    void SendNearbyTeamRequest();
    // Asks for the players around who have no team. NearbyRoles is empty until the answer comes.
    void SendNearbyRoleRequest();
    // Asks for the teams with this target. TargetTeam is empty until the answer comes.
    void SendTargetTeamRequest(int32_t target);
    void SendReplyTeamDungeonRequest(int32_t reply) { Send<MsgData_cReplyTeamDungeon>(reply); }
    // The player's answer to the question whether his team enters.
    void SendEnterTeamDungeonRequest(int32_t prepare, int32_t type) { Send<MsgData_cEnterDulpPrepare>(prepare, type); }
    void SendSecreZhaomuRequest() { Send<MsgData_cTeamSecreZhaoMu>(); }
    // Turns the search for team mates on or off.
    void SendSetAutoTeamRequest();
    void SendAutoTeamRequest() { Send<MsgData_cSetAutoTeam>(); }

private:
    void OnTeamInfo(MsgData_sTeamInfo& msg);
    void OnRoleExit(MsgData_sTeamRoleExit& msg);
    void OnJoinRequest(MsgData_sTeamJoinRequest& msg);
    // Removes the requests of players who have joined, and all requests if the player isn't the captain.
    void RemoveSettledJoinRequests();
    void OnInviteRequest(MsgData_sTeamInviteRequest& msg);
    void OnNearbyTeam(MsgData_sTeamNearbyTeam& msg);
    void OnNearbyRole(MsgData_sTeamNearbyRole& msg);
    void OnRoleJoin(MsgData_sTeamRoleJoin& msg);
    template <class T, GameEvent event>
    void OnRoleUpdate(T& msg);
    void OnDungeonUpdate(MsgData_sTeamDungeonUpdate& msg);
    void OnDungeonPrepare(MsgData_sUpdateTeamPreparte& msg);
    void OnTargetTeam(MsgData_sTargetTeamList& msg);
    void OnAutoTeamSetting(MsgData_sAutoTeamSetting& msg);
    void OnAutoTeamEnd(MsgData_sAutoTeamResult& msg);
    void NoteAutoTeam(bool on);
    void ResetTeam();

    int32_t m_targetID = NoTarget;
    int32_t m_secretTeamType = 2;
    std::vector<Invitation> m_inviteJoinInfos;
    std::map<int64_t, float> m_inviteTime;
};

// A patrol that enters a map, for scripts.
struct PatrolEnterStruct : engine::Record {
    static void Describe(engine::Type<PatrolEnterStruct>& type);
    int64_t Guid = 0;
    uint8_t ObjType = 0;
    int32_t PosX = 0, PosY = 0, Dir = 0;
    int32_t ConfigID = 0;
    FixedText<32> Man, Woman;
};
// An escorted cart that enters a map, for scripts.
struct BiaoCheEnterStruct : engine::Record {
    static void Describe(engine::Type<BiaoCheEnterStruct>& type);
    int64_t Guid = 0;
    uint8_t ObjType = 0;
    int32_t PosX = 0, PosY = 0, Dir = 0;
    int32_t Id = 0, Camp = 0, Level = 0, Speed = 0, Hp = 0;
    FixedText<32> Name;
};

}  // namespace QEND
