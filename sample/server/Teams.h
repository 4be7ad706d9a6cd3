// Players who go together: they share experience, and can't hurt each other.
#pragma once

#include "net/msg/Team.h"

namespace sample {

class Client;
struct Role;
struct World;

// Asks a player nearby who has no team yet.
void InviteSomebody(World& world, Role& leader);
void LeaveTeam(World& world, Role& role);

// The others see how he is.
void TellHealth(const Role& role);

void SendTeam(World& world, Client& client, const QEND::MsgData_cTeamInfo& request);
void Invite(World& world, Client& client, const QEND::MsgData_cTeamInvite& request);
void AnswerInvitation(World& world, Client& client, const QEND::MsgData_cTeamInviteApprove& request);
void QuitTeam(World& world, Client& client, const QEND::MsgData_cTeamQuit& request);

}  // namespace sample
