// The main player's team and what it looks for.
#pragma once

#include <vector>

#include "data/DataMgr.h"
#include "net/msg/Team.h"

namespace QEND {

class TeamData : public DataMgr<TeamData> {
public:
    static constexpr int32_t NoTarget = 1000;

    static void Describe(engine::Type<TeamData>& type);

    void RegisterNetMsg();

    int64_t TeamID = 0;  // 0 without a team
    std::vector<engine::Ptr<MsgData_sTeamRole>> RoleList;
    // None for somebody else.
    engine::Ptr<MsgData_sTeamRole> GetTeamRole(int64_t id) const;
    bool IsInTeam(int64_t id) const { return TeamID != 0 && GetTeamRole(id); }

    int32_t TargetID() const { return m_targetID; }
    void SetTargetID(int32_t id) { m_targetID = id == 0 ? NoTarget : id; }

    // Who may join.
    int32_t PowerLimit = 0;
    int32_t GloryLevelLimit = 0;

    // 0 asks for the player's own team.
    void SendTeamInfoRequest(int64_t id);
    // The player's answer to the question whether his team enters.
    void SendEnterTeamDungeonRequest(int32_t prepare, int32_t type);

private:
    void OnTeamInfo(MsgData_sTeamInfo& msg);
    void OnRoleJoin(MsgData_sTeamRoleJoin& msg);
    void OnRoleExit(MsgData_sTeamRoleExit& msg);

    int32_t m_targetID = NoTarget;
};

}  // namespace QEND
