#include "data/TeamData.h"

#include "data/PlayerData.h"
#include "data/Tell.h"
#include "net/NetMgr.h"
#include "net/NetMsgDef.h"

namespace QEND {

void TeamData::Describe(engine::Type<TeamData>& type) {
    type.State("TeamID", &TeamData::TeamID)
        .State("RoleList", &TeamData::RoleList)
        .Property("TargetID", &TeamData::TargetID, &TeamData::SetTargetID)
        .State("PowerLimit", &TeamData::PowerLimit)
        .State("GloryLevelLimit", &TeamData::GloryLevelLimit)
        .Method("GetTeamRole", &TeamData::GetTeamRole)
        .Method("IsInTeam", &TeamData::IsInTeam)
        .Method("SendTeamInfoRequest", &TeamData::SendTeamInfoRequest)
        .Method("SendEnterTeamDungeonRequest", &TeamData::SendEnterTeamDungeonRequest);
}

void TeamData::RegisterNetMsg() {
    Hear<&TeamData::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
    Hear<&TeamData::OnTeamInfo>(NetMsgDef::S_TEAM_INFO);
    Hear<&TeamData::OnRoleExit>(NetMsgDef::S_TEAM_EXIT);
    Hear<&TeamData::OnRoleJoin>(NetMsgDef::S_TEAM_ROLE_JOIN);
}

engine::Ptr<MsgData_sTeamRole> TeamData::GetTeamRole(int64_t id) const {
    for (const auto& role : RoleList) {
        if (role->RoleID == id) return role;
    }
    return nullptr;
}

void TeamData::OnTeamInfo(MsgData_sTeamInfo& msg) {
    TeamID = msg.TeamID;
    RoleList = msg.RoleList;
    Tell(GE_TEAM_INFO);
}

void TeamData::OnRoleJoin(MsgData_sTeamRoleJoin& msg) {
    auto role = engine::New<MsgData_sTeamRole>();
    role->TakeOver(msg);
    RoleList.push_back(role);
    auto parameter = EventParameter::Get();
    parameter->longParameter = msg.RoleID;
    parameter->objParameter = engine::ToValue(role);
    Tell(GE_TEAM_JOIN, parameter);
}

void TeamData::OnRoleExit(MsgData_sTeamRoleExit& msg) {
    if (msg.RoleID == PlayerData::Instance().RoleID) {
        Forget();
        Tell(GE_TEAM_INFO);
        return;
    }
    auto role = GetTeamRole(msg.RoleID);
    std::erase(RoleList, role);
    auto parameter = EventParameter::Get(role ? role->RoleName.Str() : "");
    parameter->longParameter = msg.RoleID;
    Tell(GE_TEAM_EXIT, parameter);
}

void TeamData::SendTeamInfoRequest(int64_t id) { Send<MsgData_cTeamInfo>(id); }

void TeamData::SendEnterTeamDungeonRequest(int32_t prepare, int32_t type) {
    Send<MsgData_cEnterDulpPrepare>(prepare, type);
}

}  // namespace QEND
