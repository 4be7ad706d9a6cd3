#include "server/Login.h"

#include <algorithm>
#include <random>

#include "engine/base/Find.h"
#include "engine/codec/Md5.h"
#include "engine/text/Encoding.h"
#include "net/NetMsgDef.h"
#include "server/Activities.h"
#include "server/Bag.h"
#include "server/Client.h"
#include "server/Feature.h"
#include "server/Fight.h"
#include "server/Growth.h"
#include "server/Maps.h"
#include "server/Names.h"
#include "server/Teams.h"
#include "server/World.h"

namespace sample {
namespace {

using QEND::NetMsgDef;

constexpr double lostRoleSeconds = 300;  // a game tries to reconnect for a little less
constexpr size_t maxRoles = 4;
constexpr size_t maxAccounts = 500;  // all of them are saved again and again
// Many players may share an address, but one address must not take all the room.
constexpr ptrdiff_t maxAccountsPerHost = maxAccounts / 2;

// Gives the account to this connection, and closes the older connection of its player.
void AttachClient(Account& account, Client& client) {
    if (account.client && account.client != &client) account.client->Close("its player came by another connection");
    client.account = &account;
    account.client = &client;
}

// Takes the role out of its map, and ends what it does there. It stays in its team.
void RemoveFromMap(World& world, Role& role) {
    for (const Feature* feature : Features()) {
        if (feature->onRoleLeft && role.map) feature->onRoleLeft(world, role);
    }
    role.place = NextLoginPlace(role);
    role.placeBeforeVisit.reset();
    LeaveMap(role);
}

void RemoveFromWorld(World& world, Role& role) {
    RemoveFromMap(world, role);
    LeaveTeam(world, role);
    if (role.client) role.client->role = nullptr;
    role.client = nullptr;
}

void ConnectRole(Role& role, Client& client) {
    role.client = &client;
    client.role = &role;
}

Role* FindRole(Account& account, int64_t id) { return engine::Find(account.roles, id, &Role::id); }

// Returns whether a player has this name, or somebody whom players meet like one: a guest, a fighter of the arena, a
// likeness or the leader of a cart.
bool IsNameTaken(const World& world, const std::string& name) {
    if (engine::Contains(world.guests, name, &Guest::name)) return true;
    for (const FighterData& fighter : world.data.arena.fighters) {
        if (fighter.likeness.name == name) return true;
    }
    for (const MapData& map : world.data.maps) {
        if (engine::Contains(map.things, name, &ThingData::name)) return true;
    }
    return std::ranges::any_of(world.accounts, [&](const auto& entry) {
        return std::ranges::any_of(entry.second.roles, [&](const Role& role) { return role.name == name; });
    });
}

int64_t NewLoginKey() {
    std::random_device random;
    return static_cast<int64_t>(random() >> 1) << 32 | random() | 1;
}

std::string NewCookie() {
    std::random_device random;
    std::string cookie(32, ' ');
    for (char& digit : cookie) digit = "0123456789abcdef"[random() % 16];
    return cookie;
}

// Sends a game all that it should know of its role, also what has ended while the connection was lost.
void SendFullState(World& world, Role& role) {
    SendProfile(world, role);
    role.pendingLookChanges.clear();  // the profile has all of it
    SendSkills(world, role);
    SendSkillCooldowns(world, role);
    SendBags(world, role);
    SendStrongestRoleStatue(world, *role.client);
    for (const Feature* feature : Features()) {
        if (feature->onConnected) feature->onConnected(world, role);
    }
}

// Returns whether a player who logs in again goes on where his role stands. Not in the arena, as only the game that
// began a fight there knows of it, nor on the cross server. The map of a dungeon or the like that his last game never
// finished loading is tried once more.
bool CanContinueThere(const World& world, const Role& role) {
    const bool triesAgain = role.placeBeforeVisit && !role.justReturned;
    return role.map && (role.hasLoadedMap || triesAgain) && !role.isOnCrossServer &&
           role.place.map != world.data.arena.start.map;
}

// Returns whether the proof is the one of the account's first game. The first game that sends one keeps the account.
bool CheckOrSetProof(Account& account, const std::string& proof) {
    const std::string secret = proof.empty() ? "" : engine::Md5::Of(proof).LowerHex();
    if (account.secret.empty()) account.secret = secret;
    return account.secret == secret;
}

// Makes room for a new account by deleting accounts without a role whose player isn't connected: those of the same host
// when it has its share, all of them when the server is full. Returns whether there is room.
bool MakeRoomForAccount(World& world, const std::string& host) {
    const auto isOfHost = [&](const auto& entry) { return entry.second.host == host; };
    const auto isHostFull = [&] { return std::ranges::count_if(world.accounts, isOfHost) >= maxAccountsPerHost; };
    const auto isFull = [&] { return world.accounts.size() >= maxAccounts; };
    const auto deleteUnusedAccounts = [&](const auto& matches) {
        std::erase_if(world.accounts, [&](const auto& entry) {
            return entry.second.roles.empty() && !entry.second.client && matches(entry);
        });
    };
    if (isHostFull()) deleteUnusedAccounts(isOfHost);
    if (isFull()) deleteUnusedAccounts([](const auto&) { return true; });
    return !isHostFull() && !isFull();
}

void SendRoles(const Account& account, Client& client) {
    QEND::MsgData_sRoleInfo roles;
    roles.SelectIndex = static_cast<int8_t>(account.selectedRole);
    roles.RoleCount = static_cast<int8_t>(account.roles.size());
    for (const Role& role : account.roles) {
        auto entry = engine::New<QEND::MsgData_sLoginRole>();
        entry->ID = role.id;
        entry->Name = role.name;
        entry->MapID = role.place.map;
        entry->Job = role.job;
        entry->Level = role.GetInt(QEND::eaLevel);
        entry->FightPoint = role.GetInt(QEND::eaPower);
        role.look.WriteTo(*entry);
        entry->MagicWeapon = role.look.divine;
        entry->LastLoginTime = role.lastLogin;
        entry->CreateTime = role.created;
        roles.Roles.push_back(std::move(entry));
    }
    client.Send(NetMsgDef::S_ROLEINFO, roles);
}

}  // namespace

void LogIn(World& world, Client& client, const QEND::MsgData_cLogin& request) {
    QEND::MsgData_sLogin reply;
    std::string name = request.Account;
    auto refuse = [&](LoginResult reason) {
        reply.ResultCode = reason;
        client.Send(NetMsgDef::S_LOGIN, reply);
    };
    if (name.empty()) return refuse(LOGIN_NO_NAME);
    if (!world.accounts.contains(name) && !MakeRoomForAccount(world, client.Host())) return refuse(LOGIN_FULL);
    auto [entry, isNew] = world.accounts.try_emplace(name);
    Account& account = entry->second;
    if (isNew) {
        account.name = name;
        account.guid = world.nextRoleId++;
        account.host = client.Host();
    }
    if (!CheckOrSetProof(account, request.Sign)) return refuse(LOGIN_NOT_HIS);
    DetachClient(world, client);
    AttachClient(account, client);
    account.loginKey = NewLoginKey();
    account.cookie = NewCookie();

    reply.Account = account.name;
    reply.GUID = account.guid;
    reply.ServerTime = World::UnixTime();
    reply.ServerID = request.ServerID;
    reply.AccountGUID = account.loginKey;
    reply.RoleCount = static_cast<int8_t>(account.roles.size());
    client.Send(NetMsgDef::S_LOGIN, reply);
    QEND::MsgData_sCookieUpdate update;
    update.Cookie = account.cookie;
    client.Send(NetMsgDef::S_COOKIE_UPDATE, update);
    SendRoles(account, client);
}

void CreateRole(World& world, Client& client, const QEND::MsgData_cCreateRole& request) {
    Account& account = *client.account;
    std::string name = request.RoleName;
    QEND::MsgData_sCreateRole reply;
    reply.Job = request.Job;
    reply.Name = request.RoleName;
    if (!HasValidNameCharacters(request.RoleName.View())) {
        reply.Result = CREATE_ROLE_BAD_NAME;
    } else if (IsNameTaken(world, name)) {
        reply.Result = CREATE_ROLE_NAME_TAKEN;
    } else if (!world.data.jobAttributes.contains(request.Job)) {
        reply.Result = CREATE_ROLE_NO_SUCH_JOB;
    } else if (account.roles.size() >= maxRoles) {
        reply.Result = CREATE_ROLE_TOO_MANY;
    } else {
        Role role = world.MakeRole(name, request.Job);
        role.icon = request.Icon;
        reply.ID = role.id;
        reply.createtime = role.created;
        account.selectedRole = static_cast<int32_t>(account.roles.size());
        account.roles.push_back(std::move(role));
        world.SaveSoon();
    }
    client.Send(NetMsgDef::S_CREATEROLE, reply);
}

void EnterGame(World& world, Client& client, const QEND::MsgData_cEnterGame& request) {
    QEND::MsgData_sEnterGame reply;
    auto refuse = [&](EnterGameResult reason) {
        reply.ResultCode = reason;
        client.Send(NetMsgDef::S_ENTERGAME, reply);
    };
    Account* account = world.FindLoggedInAccount(request.AccountGUID);
    if (!account || (client.account && client.account != account)) return refuse(ENTER_GAME_NOT_LOGGED_IN);
    Role* role = FindRole(*account, request.SelectedRole);
    if (!role) return refuse(ENTER_GAME_NO_SUCH_ROLE);

    const MapData* map = request.ActivityID != 0 ? FindAllowedActivityMap(world, *role, request.ActivityID) : nullptr;
    if (request.ActivityID != 0 && !map) return refuse(ENTER_GAME_NO_SUCH_ACTIVITY);
    const bool continues = !map && CanContinueThere(world, *role);
    for (Role& other : account->roles) {
        if (&other != role) RemoveFromWorld(world, other);
    }
    if (role->map && !continues) RemoveFromMap(world, *role);  // out of a dungeon, too, before his place is remembered
    AttachClient(*account, client);
    ConnectRole(*role, client);
    account->selectedRole =
        static_cast<int32_t>(std::ranges::find(account->roles, role->id, &Role::id) - account->roles.begin());
    role->lastLogin = World::UnixTime();
    client.Send(NetMsgDef::S_ENTERGAME, reply);
    if (role->dead || role->Get(QEND::eaHp) <= 0) {  // nobody comes back dead
        if (continues) role->place = role->map->data->start;
        role->dead = false;
        role->attributes[QEND::eaHp] = role->Get(QEND::eaMaxHp);
    }
    for (const Feature* feature : Features()) {
        if (feature->onRoleChosen) feature->onRoleChosen(world, *role);
    }
    SendFullState(world, *role);
    if (continues)
        ReloadMap(*role);
    else if (map)
        Visit(*role, map->start, *world.FindMap(map->start.map));
    else
        EnterMap(world, *role, role->place);
    role->isOnCrossServer = map != nullptr;
    role->justReturned = true;
}

void LeaveGame(World& world, Client& client, const QEND::MsgData_cLeaveGame&) {
    RemoveFromWorld(world, *client.role);
    SendRoles(*client.account, client);
    client.Send(NetMsgDef::S_LEAVE_GAME, QEND::MsgData_sLeaveGame());
}

void LogOut(World& world, Client& client, const QEND::MsgData_cLogout&) {
    for (Role& role : client.account->roles) {
        // A game also logs out because it can't load its map. Then the player starts where he came from; if that is the
        // same map, he starts on the first one.
        const bool isLoading = role.map && !role.hasLoadedMap;
        const int32_t map = role.place.map;
        if (isLoading || !role.placeBeforeVisit || !CanContinueThere(world, role)) RemoveFromMap(world, role);
        if (isLoading && role.place.map == map) role.place = world.data.maps.front().start;
    }
    client.account->loginKey = 0;
    DetachClient(world, client);
}

void Resume(World& world, Client& client, const QEND::MsgData_cReconnect& request) {
    QEND::MsgData_sReconnect reply;
    Account* account = engine::Find(world.accounts, request.Account);
    // A later login has given the account another cookie.
    bool isKnown = account && account->loginKey != 0 && request.Cookie == account->cookie;
    // This connection has logged in to another account.
    if (isKnown && client.account && client.account != account) isKnown = false;
    bool choosesRole = request.Status == 0;
    Role* role = isKnown && !choosesRole ? FindRole(*account, request.RoleID) : nullptr;
    if (!isKnown || (!choosesRole && !(role && role->map))) {
        // Nobody has logged in to this account since the server began.
        const bool isNew = account && account->cookie.empty();
        reply.Result = isNew ? QEND::RESUME_FAILED : QEND::RESUME_GONE;
        return client.Send(NetMsgDef::S_RECONNECT, reply);
    }
    AttachClient(*account, client);
    client.Send(NetMsgDef::S_RECONNECT, reply);
    if (!role) return SendRoles(*account, client);  // one may have been made meanwhile
    ConnectRole(*role, client);
    // The player's game may have missed that he died, that he got up, and the way into another map.
    if (role->dead) {
        QEND::MsgData_sObjDeadInfo death;
        death.ID = role->id;
        death.ObjectType = static_cast<int8_t>(role->kind);
        client.Send(NetMsgDef::S_OBJDEAD, death);
    } else if (role->diedSinceLastMove) {
        QEND::MsgData_sRevive revival;
        revival.RoleID = role->id;
        revival.PosX = role->place.at.x;
        revival.PosY = role->place.at.y;
        client.Send(NetMsgDef::S_REVIVE, revival);
    }
    SendFullState(world, *role);
    if (role->hasLoadedMap) return EnterLoadedMap(world, *role);
    ReloadMap(*role);
}

void EchoHeartBeat(World&, Client& client, const QEND::MsgData_cHeartBeat& request) {
    QEND::MsgData_sHeartBeat reply;
    reply.Time = request.Time;
    client.SendAlone(NetMsgDef::S_HEART_BEAT, reply);
}

void DetachClient(World& world, Client& client) {
    if (client.role) {
        client.role->client = nullptr;
        client.role->disconnectedAt = world.now;
    }
    if (client.account) client.account->client = nullptr;
    client.role = nullptr;
    client.account = nullptr;
}

void RemoveLostRolesFromWorld(World& world) {
    for (auto& [name, account] : world.accounts) {
        for (Role& role : account.roles) {
            // A role without a map may still be in a team.
            const bool isAwaited = (role.map || role.team) && !role.client;
            if (isAwaited && world.now - role.disconnectedAt > lostRoleSeconds) RemoveFromWorld(world, role);
        }
    }
}

}  // namespace sample
