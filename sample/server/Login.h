// Accounts and roles: login, creating a role, entering and leaving the game, and coming back after a lost connection.
#pragma once

#include "net/msg/Connection.h"
#include "net/msg/Login.h"

namespace sample {

class Client;
struct World;

enum LoginResult : int32_t { LOGIN_OK = 0, LOGIN_NO_NAME = 1, LOGIN_NOT_HIS = 2, LOGIN_FULL = 3 };
enum CreateRoleResult : int32_t {
    CREATE_ROLE_OK = 0,
    CREATE_ROLE_BAD_NAME = 1,
    CREATE_ROLE_NAME_TAKEN = 2,
    CREATE_ROLE_NO_SUCH_JOB = 3,
    CREATE_ROLE_TOO_MANY = 4
};
enum EnterGameResult : int32_t {
    ENTER_GAME_OK = 0,
    ENTER_GAME_NOT_LOGGED_IN = 1,
    ENTER_GAME_NO_SUCH_ROLE = 2,
    ENTER_GAME_NO_SUCH_ACTIVITY = 3
};

void LogIn(World& world, Client& client, const QEND::MsgData_cLogin& request);
void CreateRole(World& world, Client& client, const QEND::MsgData_cCreateRole& request);
// Lets a role play. This is also how a player comes to the cross server and back: by a new connection that proves
// itself with the key of the login.
void EnterGame(World& world, Client& client, const QEND::MsgData_cEnterGame& request);
void LeaveGame(World& world, Client& client, const QEND::MsgData_cLeaveGame& request);
// Ends the login, without an answer. The role leaves its map at once, unless it can go on there later, as in a dungeon:
// then it waits there as after a lost connection. The team waits for it in any case.
void LogOut(World& world, Client& client, const QEND::MsgData_cLogout& request);
void Resume(World& world, Client& client, const QEND::MsgData_cReconnect& request);
void EchoHeartBeat(World& world, Client& client, const QEND::MsgData_cHeartBeat& request);

// Parts a connection that ends from its role. The role stays in the world for a while and waits for another connection.
void DetachClient(World& world, Client& client);
void RemoveLostRolesFromWorld(World& world);

}  // namespace sample
