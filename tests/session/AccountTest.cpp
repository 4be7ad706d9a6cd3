/*
 * Checks how the client's account data follows session messages such as login answers, role lists,
 * role creation, scene entry and cookie updates. The tests hand records to the session's handlers
 * by name, mostly without a server, and then read the shared Account instance, the saved server
 * file or a reconnect request filled from the account. Only the test about roles of one connection
 * talks to a sample game server. The last test needs HTTP answers instead and gets them from a
 * small socket server that runs on a thread of its own.
 */
#include "Listener.h"
#include "scene/MapMgr.h"
#include "session/OnlineSession.h"
#include "ui/UiUtil.h"

namespace QEND {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Init runs before each test body because all tests work on the shared Account instance.
class Accounts : public OnlineSession {
protected:
    Accounts() { account.Init(); }

    // The base class makes `folder` the client's persistent folder, so this is the very file that
    // the account writes.
    std::string ReadServerFile() const { return engine::files::ReadText(folder / "server.txt"); }
    // Only sets the fields. Nothing is recorded until a handler such as OnCreateRole or
    // OnEnterScene runs.
    void ChooseServer(const std::string& user, const std::string& ip, int32_t port) {
        account.Username = user;
        account.ServerIP = ip;
        account.ServerPort = port;
    }

    Account& account = Account::Instance();
};

TEST_F(Accounts, RefusedLoginKeepsAcceptedAccount) {
    auto roles = engine::New<MsgData_sRoleInfo>();
    // Gives the create times 1010 and 1030. SelectIndex counts from zero, so index 1 selects the
    // second role, with 1030.
    for (int32_t level : {10, 30}) {
        roles->Roles.push_back(engine::New<MsgData_sLoginRole>());
        roles->Roles.back()->Level = level;
        roles->Roles.back()->CreateTime = 1000 + level;
    }
    roles->SelectIndex = 1;
    CallSession("OnRoleInfo", roles);
    EXPECT_EQ(account.RoleMaxLevel(), 30);
    EXPECT_EQ(account.GetCurrRoleCreateTime(), 1030);

    auto login = engine::New<MsgData_sLogin>();
    login->ResultCode = -1;  // means success, like 0
    login->Account = "anna";
    // Lies 1000 seconds ahead of the local clock. The checks with a tolerance of 100 therefore
    // pass only if the client has taken over the server's time.
    login->ServerTime = std::time(nullptr) + 1000;
    login->ServerID = 7;
    login->AccountGUID = 99;
    CallSession("OnLogin", login);
    EXPECT_EQ(account.AccountId(), "anna");
    EXPECT_EQ(account.AccountGuid(), 99);
    EXPECT_EQ(account.RoleNum(), 0) << "the list comes anew";
    EXPECT_NEAR(UiUtil::GetNowTimeStamp(), login->ServerTime, 100);
    EXPECT_NEAR(account.GetCurrRoleCreateTime(), login->ServerTime, 100) << "without a role";
    // Without roles the current role is still a record, with level 0, while a lookup by an invalid
    // index gives null.
    EXPECT_EQ(account.GetCurrRoleInfo()->Level, 0);
    EXPECT_FALSE(account.GetRoleInfo(-1));

    // Fills the list again, to show that even a refused login empties it, although name and GUID
    // stay those of the accepted one.
    CallSession("OnRoleInfo", roles);
    login->ResultCode = 1;
    login->Account = "bert";
    CallSession("OnLogin", login);
    EXPECT_EQ(account.AccountId(), "anna");
    EXPECT_EQ(account.RoleNum(), 0);

    // After a lost connection the client names its account and server again.
    MsgData_cReconnect request;
    CoreEntry::netMgr()->Game().FillIdentity(request);
    EXPECT_EQ(request.Account, "anna");
    EXPECT_EQ(request.ServerID, 7);
}

// A server may send the roles before it answers the login, and may answer twice. The player still sees his roles.
TEST_F(Accounts, LoginAnswerKeepsRolesOfSameConnection) {
    Connect();
    auto roles = engine::New<MsgData_sRoleInfo>();
    roles->Roles.push_back(engine::New<MsgData_sLoginRole>());
    auto login = engine::New<MsgData_sLogin>();
    CallSession("OnRoleInfo", roles);
    for (int answer = 0; answer < 2; ++answer) CallSession("OnLogin", login);
    EXPECT_EQ(account.RoleNum(), 1);

    // Must be cleared first: the listener from Connect only ever sets it, so the wait below would
    // end before the second connection stands.
    isConnected = false;
    NetLogicGame::Instance().connectGame("127.0.0.1", server->Port());
    ASSERT_TRUE(Until([&] { return isConnected; }));
    CallSession("OnLogin", login);
    EXPECT_EQ(account.RoleNum(), 0) << "these were the roles of the earlier login";
}

TEST_F(Accounts, RecentServersAreSavedNewestFirst) {
    auto created = engine::New<MsgData_sCreateRole>();
    created->Name = "Anna";
    CallSession("OnCreateRole", created);
    EXPECT_FALSE(engine::files::IsFile(folder / "server.txt")) << "nobody is logged in";

    ChooseServer("anna", "10.0.0.1", 7000);
    created->Result = 1;
    CallSession("OnCreateRole", created);
    EXPECT_EQ(account.RoleNum(), 1);
    // One role is in the list by now. The new one becomes the second and is selected, hence index
    // 1.
    created->Result = 0;
    CallSession("OnCreateRole", created);
    EXPECT_EQ(account.SelectIndex, 1);
    EXPECT_EQ(ReadServerFile(), "anna,10.0.0.1,7000");

    auto enter = [] { CallSession("OnEnterScene", engine::New<MsgData_sEnterScene>()); };
    ChooseServer("anna", "10.0.0.2", 7000);
    enter();
    EXPECT_EQ(ReadServerFile(), "anna,10.0.0.2,7000#anna,10.0.0.1,7000");
    // A known server moves to the front instead of being listed twice.
    ChooseServer("anna", "10.0.0.1", 7000);
    enter();
    EXPECT_EQ(ReadServerFile(), "anna,10.0.0.1,7000#anna,10.0.0.2,7000");

    // The file isn't written again for a server that is the first one already, nor for a name that the file can't hold.
    engine::files::Delete(folder / "server.txt");
    enter();
    // Comma and # separate the fields and entries of the file, so this name would break it when
    // read back.
    ChooseServer("a,b#c", "10.0.0.1", 7000);
    enter();
    // Only the way from the role selection into the world counts.
    ChooseServer("anna", "10.0.0.3", 7000);
    // After Init the client already counts as being in a map, so the next scene entry isn't
    // recorded.
    MapMgr::Instance().Init();
    enter();
    EXPECT_FALSE(engine::files::IsFile(folder / "server.txt"));
    EXPECT_EQ(account.RecordServers().size(), 2u);

    // The second entry has a port that is no number and is kept with port 0. The third has no port
    // at all and is dropped, which leaves two.
    engine::files::Write(folder / "server.txt", "x,1.1.1.1,80#y,2.2.2.2,none#z,3.3.3.3");
    account.ReadEverServer();
    ASSERT_EQ(account.RecordServers().size(), 2u);
    EXPECT_EQ(account.RecordServers()[0]->port, 80);
    // Address and port are joined without a separator: the final 0 is the port.
    EXPECT_EQ(account.RecordServers()[1]->ip + std::to_string(account.RecordServers()[1]->port), "2.2.2.20");

    // If the file can't be read or written, the list is lost, but the login goes on.
    engine::files::Delete(folder / "server.txt");
    // A folder in the file's place makes both reading and writing fail. The failed read drops the
    // two old entries, and the new server is then the only one in memory.
    engine::files::CreateFolder(folder / "server.txt");
    account.ReadEverServer();
    ChooseServer("anna", "10.0.0.4", 7000);
    created->Result = 0;
    CallSession("OnCreateRole", created);
    EXPECT_EQ(account.RecordServers().size(), 1u);
}

TEST_F(Accounts, ScriptsExchangeFixedSizeByteFields) {
    auto update = engine::New<MsgData_sCookieUpdate>();
    // The length is given because the text contains a zero byte, at which a plain C string would
    // end.
    update->Cookie = std::string("a\0\xFF", 3);
    account.OnCookieUpdate(*update);
    // Scripts see the cookie in its full width, filled up with zeros. str2Bytes changes the field
    // that it is given and also returns it, so both ways of calling work; a text of 33 bytes is
    // refused and the former "Bert" stays.
    Run(R"(
        assert(#account.Cookie == 64 and account.Cookie:sub(1, 4) == "a\0\xFF\0")
        assert(#account.AccountIDBytes == 64)
        local friend = Q.MsgData_cFindFriend()
        friend.RoleName = Q.NetLogicGame.str2Bytes("Anna", friend.RoleName)
        assert(friend.RoleName == "Anna")
        Q.NetLogicGame.str2Bytes("Bert", friend.RoleName)
        assert(friend.RoleName == "Bert")
        Q.NetLogicGame.str2Bytes(("x"):rep(33), friend.RoleName)
        assert(friend.RoleName == "Bert")
    )");
    MsgData_cReconnect request;
    CoreEntry::netMgr()->Game().FillIdentity(request);
    EXPECT_EQ(request.Cookie, update->Cookie);
}

// A web server that gives every request the same answer. Without a text the answer never ends: it sends letters until
// the client closes the connection.
class WebServer : public Listener {
public:
    explicit WebServer(const std::string& answer) {
        const std::string head = "HTTP/1.1 200 OK\r\nConnection: close\r\n";
        // The thread gets copies of both texts, since the caller's answer is often a temporary
        // that ends before the thread does.
        thread_ = std::thread([this, answer, head] {
            // The loop's step closes the connection, so `continue` doesn't leak it. A negative
            // result of Accept ends the thread.
            for (int peer; (peer = Accept()) >= 0; close(peer)) {
                char request[4096];
                if (read(peer, request, sizeof request) <= 0) continue;
                ++requests;
                auto write = [&](const std::string& text) {
                    // Without MSG_NOSIGNAL, writing to a connection that the client has closed
                    // would kill the test process by SIGPIPE. This way the write just fails, which
                    // ends the endless answer.
                    return send(peer, text.data(), text.size(), MSG_NOSIGNAL) > 0;
                };
                write(answer.empty()
                          ? head + "\r\n"
                          : engine::Format("{0}Content-Length: {1}\r\n\r\n{2}", head, answer.size(), answer));
                while (answer.empty() && write("x")) std::this_thread::sleep_for(std::chrono::milliseconds(1));
            }
        });
    }
    ~WebServer() {
        // Must come before the join, which would otherwise wait for a thread that still waits for
        // a client.
        Stop();
        thread_.join();
    }

    // Atomic because the server thread counts while the test reads.
    std::atomic<int> requests = 0;

private:
    std::thread thread_;
};

TEST_F(Accounts, PublicAddressIsFetchedOnce) {
    // Each server has its own port, so the setting is loaded anew for each question.
    auto ask = [&](const WebServer& web) {
        ClientSetting::Instance().ReloadClientBackstage("AccountUrl=http://127.0.0.1:" + std::to_string(web.port));
        return account.GetExtranetIPAddress();
    };
    EXPECT_EQ(ask(WebServer("")), "");
    EXPECT_THAT(Problems(), ElementsAre(HasSubstr("time-out"))) << "nobody waits for its end";
    // Three numbers are no address; four are needed.
    EXPECT_EQ(ask(WebServer("no address, version 1.2.3")), "");
    EXPECT_EQ(ask(WebServer(std::string(100'000, ' ') + "1.2.3.4")), "") << "far too long";

    WebServer web("{\"ip\": \"203.0.113.77\"}");
    EXPECT_EQ(ask(web), "203.0.113.77");
    // The address is kept after the first success, so the server counts one request. The failures
    // before weren't kept, or this server would never have been asked.
    EXPECT_EQ(ask(web), "203.0.113.77");
    EXPECT_EQ(web.requests, 1);
}

}  // namespace
}  // namespace QEND
