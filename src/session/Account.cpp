/*
 * Keeps what the game server tells about the account and its roles, and a list of used servers
 * that outlives the program in a file. Init subscribes to the events of the login and reads that
 * list; RegisterNetMsg runs after each successful connect and marks the roles in memory as left
 * over from before. The server's answers then fill the fields that scripts and the requests below
 * read. SelectIndex ties the role functions together, and mAccountGuid, which comes with an
 * accepted login, goes into later requests. Creating a role, or entering the world from the choice
 * of roles, puts the present server at the head of the list and saves it.
 */
#include "session/Account.h"

#include <algorithm>

#include "config/ClientSetting.h"
#include "core/CoreEntry.h"
#include "core/CurrentMap.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "data/MainRole.h"
#include "data/RegisterHandler.h"
#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/network/HttpStream.h"
#include "engine/text/Numbers.h"
#include "engine/text/Pattern.h"
#include "engine/text/Text.h"
#include "net/NetMgr.h"
#include "net/NetMsgDef.h"
#include "net/Send.h"
#include "session/NetLogicGame.h"
#include "ui/MyLoc.h"
#include "ui/UiUtil.h"

namespace QEND {
namespace {

// Returns the whole field, with its zero bytes.
std::string BytesOf(const FixedText<64>& field) {
    // The cast below reads the object's own memory, which gives the text only while the type is
    // trivially copyable and holds nothing but its 64 bytes. A change of FixedText that breaks
    // this stops the build here.
    static_assert(std::is_trivially_copyable_v<FixedText<64>> && sizeof field == 64);
    // The explicit length keeps the string from ending at the first zero byte: an id of 5
    // characters still gives 64 bytes.
    return {reinterpret_cast<const char*>(&field), sizeof field};
}

std::string ServerFile() { return engine::Shared<engine::Folders>().persistent + "/server.txt"; }

}  // namespace

void ServerRecord::Describe(engine::Type<ServerRecord>& type) {
    type.Constructor<>().Fields<&ServerRecord::username, &ServerRecord::ip, &ServerRecord::port>();
}

void Account::Describe(engine::Type<Account>& type) {
    using Self = Account;
    // Cookie and AccountIDBytes are named by hand because scripts get them through other getters
    // than C++ code does: as strings of 64 bytes, not as FixedText.
    type.StaticProperties<&Self::Instance>()
        .Properties<&Self::ExpiredTime>()
        .Property("Cookie", &Self::PaddedCookie)
        .Property("AccountIDBytes", &Self::PaddedAccountId)
        .Properties<&Self::AccountId>()
        .ScriptOnlyFields<&Self::IsAdult, &Self::ServerId, &Self::ZoneID, &Self::ServerName>()
        .Properties<&Self::ServerTime, &Self::ForBiddenTime, &Self::GUID, &Self::Exts, &Self::RoleNum,
                    &Self::RoleMaxLevel>()
        .ScriptOnlyFields<&Self::SelectIndex>()
        .Properties<&Self::RoleId, &Self::AccountGuid, &Self::RecordServers, &Self::RoleInfoList>()
        .ScriptOnlyFields<&Self::Username, &Self::ServerIP, &Self::ServerPort, &Self::loggedServers,
                          &Self::isRecharging, &Self::sdkUserId, &Self::sdkUserName>()
        .Methods<&Self::Init, &Self::RegisterNetMsg, &Self::GetRoleInfo, &Self::GetCurrRoleInfo,
                 &Self::GetCurrRoleCreateTime, &Self::SendReqCreateRole, &Self::SendReqEnterGame, &Self::OnCookieUpdate,
                 &Self::ReadEverServer, &Self::AddEverServer, &Self::SaveEverServer, &Self::GetExtranetIPAddress>();
}

Account& Account::Instance() { return engine::Shared<Account>(); }

void Account::Init() {
    RegisterHandler<&Account::OnLogin>(GE_LOGIN_MSG);
    RegisterHandler<&Account::OnRoleInfo>(GE_SC_ROLE_INFO);
    RegisterHandler<&Account::OnCreateRole>(GE_SC_CREATE_ROLE);
    RegisterHandler<&Account::OnEnterScene>(GE_SC_ENTER_SCENE);
    // The list has to be in memory before the first AddEverServer. That function saves the whole
    // list, so with an unread file it would replace all earlier servers by one.
    ReadEverServer();
}

void Account::RegisterNetMsg() {
    // From here until OnRoleInfo runs, an accepted login clears the list. The list itself is left
    // alone, so the selected role can still be looked up in the meantime.
    rolesAreOfThisConnection = false;
    RegisterHandler<&Account::OnCookieUpdate>(NetMsgDef::S_COOKIE_UPDATE);
}

// --- The server's answers

void Account::OnLogin(const MsgData_sLogin& login) {
    // Both 0 and -1 let the player in. With another code the roles are dropped and the fields
    // below keep their former values. If the roles of this connection came first, the flag is true
    // and an accepted login leaves them; if not, the list is from before and goes.
    const bool isAccepted = login.ResultCode == 0 || login.ResultCode == -1;
    // Some servers send the roles first, or answer twice.
    if (!isAccepted || !rolesAreOfThisConnection) roleInfoList.clear();
    if (!isAccepted) return;
    accountIDBytes = login.Account;
    serverTime = login.ServerTime;
    forbiddenTime = login.ForbbidenTime;
    guid = login.GUID;
    ServerId = static_cast<int32_t>(login.ServerID);
    exts = login.Exts;
    mAccountGuid = login.AccountGUID;
    // The offset is positive when the server's clock is ahead: a server time of 1000 at a device
    // time of 940 gives 60.
    UiUtil::SetCSTimeOffset(serverTime - std::time(nullptr));
    UiUtil::SetI8TimeZone(login.I8TimeZone);
}

void Account::OnRoleInfo(const MsgData_sRoleInfo& roles) {
    // The list is replaced, not extended, so a repeated answer doesn't double the roles.
    roleInfoList = roles.Roles;
    // If the connection is already gone when the event is handled, the flag becomes false, and the
    // next accepted login drops these roles.
    rolesAreOfThisConnection = CoreEntry::netMgr()->IsConnected();
    SelectIndex = roles.SelectIndex;
    log::Info("GE_SC_ROLE_INFO: count : {0}", RoleNum());
}

void Account::OnCreateRole(const MsgData_sCreateRole& created) {
    log::Info("GE_SC_CREATE_ROLE: Result : {0}", created.Result);
    // A refused creation leaves the list and the selection as they were.
    if (created.Result != 0) return;
    auto role = engine::New<MsgData_sLoginRole>();
    role->ID = created.ID;
    role->Job = created.Job;
    role->Name = created.Name;
    role->CreateTime = created.createtime;
    // The level isn't taken from the answer. Setting it here makes RoleMaxLevel return 1, not 0,
    // for an account with only this new role.
    role->Level = 1;
    roleInfoList.push_back(std::move(role));
    // RoleNum already counts the new role: after two older roles it is 3, and the new one has
    // index 2.
    SelectIndex = RoleNum() - 1;
    AddEverServer();
}

// Only an entry from the choice of roles counts as use of a server; later changes of map leave the
// list alone.
void Account::OnEnterScene(GameEvent, EventParameter*) {
    // MapMgr changes CurrentPhase after this.
    if (CurrentMap::Instance().CurrentPhase() == CurrentMap::AtRoleChoice) AddEverServer();
}

void Account::OnCookieUpdate(const MsgData_sCookieUpdate& msg) {
    expiredTime = msg.ExpiredTime;
    cookie = msg.Cookie;
}

std::string Account::PaddedCookie() const { return BytesOf(cookie); }
std::string Account::PaddedAccountId() const { return BytesOf(accountIDBytes); }

// --- Roles

int32_t Account::RoleMaxLevel() const {
    // An account without roles gives 0.
    int32_t highest = 0;
    for (const auto& role : roleInfoList) highest = std::max(highest, role->Level);
    return highest;
}

engine::Ptr<MsgData_sLoginRole> Account::GetRoleInfo(int32_t index) const {
    // SelectIndex is set by scripts and by the server, and isn't reset when the list is cleared.
    // The check of both ends therefore matters: index 2 in an empty list gives null.
    return index >= 0 && index < RoleNum() ? roleInfoList[index] : nullptr;
}

engine::Ptr<MsgData_sLoginRole> Account::GetCurrRoleInfo() const {
    auto role = GetRoleInfo(SelectIndex);
    // The empty role is made anew for each call and isn't in the list, so RoleNum doesn't change.
    return role ? role : engine::New<MsgData_sLoginRole>();
}

int64_t Account::GetCurrRoleCreateTime() const {
    // Asks GetRoleInfo, since the empty role from GetCurrRoleInfo would hide that none is
    // selected.
    auto role = GetRoleInfo(SelectIndex);
    return role ? role->CreateTime : UiUtil::GetNowTimeStamp();
}

void Account::SendReqCreateRole(const std::string& roleName, int32_t job, int32_t icon, const std::string& channel,
                                const std::string& exts) {
    log::Info("SendReqCreateRole: roleName : {0}", roleName);
    MsgData_cCreateRole request;
    NetLogicGame::str2Bytes(roleName, request.RoleName);
    NetLogicGame::str2Bytes(channel, request.Channel);
    NetLogicGame::str2Bytes(exts, request.Exts);
    request.Job = job;
    request.Icon = icon;
    // This is 0 until OnLogin has accepted an answer, so the request belongs after the login. The
    // server's reply comes to OnCreateRole.
    request.AccountGUID = mAccountGuid;
    Send(request);
}

void Account::SendReqEnterGame(const std::string& accountID, const std::string& ip, const std::string& mac,
                               const std::string& openKey, const std::string& channel, const std::string& exts,
                               int32_t serverID, int32_t, int32_t activityID, int32_t pid, int64_t rid) {
    log::Info("SendReqEnterGame: accountID : {0}", accountID);
    MsgData_cEnterGame request;
    NetLogicGame::str2Bytes(accountID, request.Account);
    NetLogicGame::str2Bytes(ip, request.IP);
    NetLogicGame::str2Bytes(mac, request.MAC);
    NetLogicGame::str2Bytes(openKey, request.OpenKey);
    NetLogicGame::str2Bytes(channel, request.Channel);
    NetLogicGame::str2Bytes(exts, request.Exts);
    NetLogicGame::str2Bytes(MyLoc::CurrentLanguage(), request.Language);
    request.ServerID = serverID;
    request.LoginType = 1;
    request.ActivityID = activityID;
    request.PID = pid;
    request.SelectedRole = rid;
    request.AccountGUID = mAccountGuid;
    // Both ids are set before the request leaves, so code that handles the answer already finds
    // the role. They aren't taken back here if the server refuses.
    roleId = MainRole::Instance().chosenID = rid;
    Send(request);
}

// --- Recent servers: "name,address,port#name,address,port"

void Account::ReadEverServer() {
    // Cleared first, so that a second call reads the list afresh and doesn't append to it.
    recordServers.clear();
    std::string text;
    engine::RunAndLogFailure("the recent servers", [&] {
        if (engine::files::IsFile(ServerFile())) text = engine::files::ReadText(ServerFile());
    });
    for (std::string_view entry : engine::Split(text, '#')) {
        auto fields = engine::Split(entry, ',');
        // An entry without exactly three parts is skipped and the others still count:
        // "ann,host1,7000#bob,host2" gives one server. A missing or unreadable file leaves the
        // text empty and ends here too.
        if (fields.size() != 3) continue;
        auto server = engine::New<ServerRecord>();
        server->username = fields[0];
        server->ip = fields[1];
        // A port that isn't a number becomes 0; the entry is kept.
        server->port = engine::ParseOr(fields[2], 0);
        recordServers.push_back(std::move(server));
    }
}

void Account::AddEverServer() {
    if (Username.empty()) return;
    // "," and "#" separate the parts of the file.
    if ((Username + ServerIP).find_first_of(",#") != std::string::npos) return;
    // Name, address and port must all match. The same name at another port is a server of its own.
    auto found = std::ranges::find_if(recordServers, [&](const auto& server) {
        return server->username == Username && server->ip == ServerIP && server->port == ServerPort;
    });
    if (found == recordServers.end()) {
        auto server = engine::New<ServerRecord>();
        server->username = Username;
        server->ip = ServerIP;
        server->port = ServerPort;
        recordServers.insert(recordServers.begin(), std::move(server));
    } else if (found == recordServers.begin()) {
        // The order doesn't change, so the file needn't be written.
        return;
    } else {
        // Moves the found server to the front and those before it back by one: A, B, C, D with C
        // found becomes C, A, B, D.
        std::rotate(recordServers.begin(), found, found + 1);
    }
    SaveEverServer();
}

void Account::SaveEverServer() const {
    // The order of the parts must match ReadEverServer. Nothing is escaped, which is why
    // AddEverServer turns away texts with a separator in them.
    std::vector<std::string> entries;
    for (const auto& server : recordServers)
        entries.push_back(server->username + ',' + server->ip + ',' + std::to_string(server->port));
    engine::RunAndLogFailure("the recent servers",
                             [&] { engine::files::WriteAtomically(ServerFile(), engine::Join(entries, "#")); });
}

// --- The address on the internet

std::string Account::GetExtranetIPAddress() {
    // Empty means not known yet, so after a failure the next call asks again. An address once
    // found is kept until the program ends.
    if (!cip.empty()) return cip;
    try {
        cip = FetchExtranetAddress();
    } catch (const std::exception& failure) {
        log::Warning(std::string("GetExtranetIPAddress: ") + failure.what());
    }
    return cip;
}

std::string Account::FetchExtranetAddress() const {
    constexpr size_t maxAnswerBytes = 64 * 1024;
    auto& settings = ClientSetting::Instance();
    // WebDonmain is the fallback when AccountUrl is missing or empty.
    auto address = settings.GetStringValue("AccountUrl");
    if (!address || address->empty()) address = settings.WebDonmain();
    if (!address || address->empty()) return "";
    // The caller waits for this answer, so the total limit of 3 seconds bounds how long it can be
    // held up.
    engine::HttpStream answer(engine::Shared<engine::HttpConnections>(), *address,
                              {.contentType = "application/x-www-form-urlencoded",
                               .userAgent = "Mozilla/5.0",
                               .responseTimeout = AddressTimeout,
                               .totalTimeout = AddressTimeout});
    std::string text = answer.ReadAllText(maxAnswerBytes);
    // Finds the first four groups of one to three digits with dots between them, wherever they
    // stand in the page. Being static, the pattern is built only once.
    static const engine::Pattern ip(R"([0-9]{1,3}(\.[0-9]{1,3}){3})");
    auto match = ip.Find(text);
    return match ? std::string(match->Text()) : "";
}

}  // namespace QEND
