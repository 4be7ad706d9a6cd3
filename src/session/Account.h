// The account of the player who is logged in, his roles and which of them plays, the chosen server, and the servers
// that were used before. The login screens of the scripts set and read most of it.
#pragma once

#include <string>
#include <vector>

#include "core/EventMgr.h"
#include "net/msg/Login.h"

namespace QEND {

// A server on which somebody has played from this device.
struct ServerRecord : engine::Record {
    static void Describe(engine::Type<ServerRecord>& type);

    std::string username;
    std::string ip;
    int32_t port = 0;
};

class Account : public engine::Record {
public:
    static void Describe(engine::Type<Account>& type);

    static Account& Instance();

    // Registers for the events of the login, and reads the recent servers. Call it before MapMgr::Init: both handle the
    // entry into the world, and only before MapMgr has handled it can this class tell a login from a change of maps.
    void Init();
    void RegisterNetMsg();

    // --- From the server's answers

    int64_t ExpiredTime() const { return expiredTime; }
    const FixedText<64>& Cookie() const { return cookie; }
    const FixedText<64>& AccountIDBytes() const { return accountIDBytes; }
    std::string AccountId() const { return accountIDBytes; }
    int64_t ServerTime() const { return serverTime; }
    int32_t ForBiddenTime() const { return forbiddenTime; }
    int64_t GUID() const { return guid; }
    const std::string& Exts() const { return exts; }
    // A secret that the server gives to the logged-in player. Requests with it prove who sends them.
    int64_t AccountGuid() const { return mAccountGuid; }

    const std::vector<engine::Ptr<MsgData_sLoginRole>>& RoleInfoList() const { return roleInfoList; }
    int32_t RoleNum() const { return static_cast<int32_t>(roleInfoList.size()); }
    int32_t RoleMaxLevel() const;
    // Returns null when there is no such role.
    engine::Ptr<MsgData_sLoginRole> GetRoleInfo(int32_t index) const;
    // Returns an empty role when none is selected.
    engine::Ptr<MsgData_sLoginRole> GetCurrRoleInfo() const;
    // Returns when the selected role was created, in Unix time. Returns the present time when no role is selected.
    int64_t GetCurrRoleCreateTime() const;
    // Returns the id of the role that was last sent into the game.
    int64_t RoleId() const { return roleId; }

    // --- From the login screens

    int32_t IsAdult = 1;
    int32_t ServerId = 0;  // also set by the answer to the login
    int32_t ZoneID = 0;
    std::string ServerName = "no";
    int32_t SelectIndex = 0;  // index of the role in RoleInfoList
    std::string Username;
    std::string ServerIP = "0";
    int32_t ServerPort = 0;
    int32_t loggedServers = 0;
    bool isRecharging = false;  // a payment is under way, so the game may be in the background for long
    int32_t sdkUserId = 0;
    std::string sdkUserName;

    void SendReqCreateRole(const std::string& roleName, int32_t job, int32_t icon, const std::string& channel,
                           const std::string& exts);
    // Asks the server to let a role into the game. `loginType` is ignored: the game always sends 1.
    void SendReqEnterGame(const std::string& accountID, const std::string& ip, const std::string& mac,
                          const std::string& openKey, const std::string& channel, const std::string& exts,
                          int32_t serverID, int32_t loginType, int32_t activityID, int32_t pid, int64_t rid);

    void OnCookieUpdate(const MsgData_sCookieUpdate& msg);

    // --- Recent servers: the latest first, kept in "server.txt" among the player's files. The game goes on without it.

    const std::vector<engine::Ptr<ServerRecord>>& RecordServers() const { return recordServers; }
    void ReadEverServer();
    // Puts the present server first in the list.
    void AddEverServer();
    void SaveEverServer() const;

    static constexpr std::chrono::seconds AddressTimeout{3};
    // Returns this device's address on the internet, or an empty text when it can't be found out. Until it is known, a
    // call may take up to AddressTimeout.
    std::string GetExtranetIPAddress();

private:
    // Returns the cookie to scripts, with zero bytes behind it up to 64 bytes.
    std::string PaddedCookie() const;
    // Returns the account's id to scripts, with zero bytes behind it up to 64 bytes.
    std::string PaddedAccountId() const;
    void OnLogin(const MsgData_sLogin& login);
    void OnRoleInfo(const MsgData_sRoleInfo& roles);
    void OnCreateRole(const MsgData_sCreateRole& created);
    void OnEnterScene(GameEvent ge, EventParameter* parameter);
    // Asks a web page for this device's address on the internet, and waits for the answer. Empty if no page is set, or
    // if its answer has no address. Throws if the page can't be reached.
    std::string FetchExtranetAddress() const;

    int64_t expiredTime = 0;
    FixedText<64> cookie;
    FixedText<64> accountIDBytes;
    int64_t serverTime = 0;
    int32_t forbiddenTime = 0;
    int64_t guid = 0;
    std::string exts;
    int64_t roleId = 0;
    int64_t mAccountGuid = 0;
    std::vector<engine::Ptr<ServerRecord>> recordServers;
    std::vector<engine::Ptr<MsgData_sLoginRole>> roleInfoList;
    bool rolesAreOfThisConnection = false;  // the list of roles has come on the present connection
    std::string cip;
};

}  // namespace QEND
