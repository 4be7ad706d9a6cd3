// The client's network and the sample server in one process. Both take their steps together, so that a test decides how
// much time passes; only the sockets between them are real.
#pragma once

#include "Listener.h"
#include "Threads.h"
#include "config/ClientSetting.h"
#include "core/EventMgr.h"
#include "engine/object/RealSeconds.h"
#include "net/NetMgr.h"
#include "net/NetMsgDef.h"
#include "net/NetReconnect.h"
#include "net/Send.h"
#include "net/msg/Player.h"
#include "res/PackedContent.h"
#include "server/GameServer.h"

// One key for both sides: the constructor of OnlineGame gives it to the client as a setting, and
// util is made from the same text for the server. If the two differed, neither side could read the
// packets of the other.
constexpr auto packetKey = "0b1c2d3e4f5061728394a5b6c7d8e9fa0b1c2d3e4f5061728394a5b6c7d8";

// Takes the place of the session above the network: connects as that does, and notes the calls that it gets.
class TestSession : public QEND::NetGame {
public:
    explicit TestSession(QEND::NetMgr& net) : net_(net) { Stand(QEND::CurrentMap::AtLogin); }

    // The phase belongs to the object behind CurrentMap::Instance() and not to the session, so the
    // constructor sets it explicitly. The local struct derives from CurrentMap to be allowed to
    // name m_phase if that is protected; the member pointer then works on the shared instance,
    // which isn't a Map itself.
    static void Stand(QEND::CurrentMap::GamePhase place) {
        struct Map : QEND::CurrentMap {
            static void Set(GamePhase place) { Instance().*& Map::m_phase = place; }
        };
        Map::Set(place);
    }

    bool IsLoading() const override { return loading; }
    bool IsShow(const std::string& name) const override { return shown.contains(name); }
    void ShowDialog(const std::string& name) override { Note("show " + name), shown.insert(name); }
    void HideDialog(const std::string& name) override { Note("hide " + name), shown.erase(name); }
    // Both kinds of question share the name UICommonTk and replace the buttons, so Press acts on
    // the latest one.
    void ShowTipsDialog(const std::string& title, const std::string& text, const Button& first,
                        const Button& second) override {
        Note("ask " + title + ' ' + text);
        shown.insert("UICommonTk");
        buttons = {first, second};
    }
    void ShowTipSinginDlg(const std::string& title, const std::string& text, const Button& button) override {
        Note("tell " + title + ' ' + text);
        shown.insert("UICommonTk");
        buttons = {button};
    }
    // The note comes first, so that "connect" stands before whatever the attempt leads to.
    void connectGame(const std::string& host, int32_t port) override {
        Note("connect");
        net_.connect(QEND::NetMgr::game, host, port);
        net_.bindConnect({this, &TestSession::OnConnected});
        net_.Reconnect()->BindConnect();
    }
    void FillIdentity(QEND::MsgData_cReconnect& request) const override {
        request.RoleID = role;
        request.Account = account;
        request.Cookie = cookie;
    }
    void HideAllPanels() override { Note("hide all"), shown.clear(); }
    void ClearData() override { Note("clear data"); }
    void EnterLogin() override { Note("to login"), Stand(QEND::CurrentMap::AtLogin); }

    void OnConnected(bool isSuccessfull, const QEND::NetEndPoint&) {
        Note(isSuccessfull ? "connected" : "not connected");
        if (isSuccessfull) net_.Reconnect()->RegisterNetMsg();
    }
    void Note(std::string what) { notes.push_back(std::move(what)); }
    // Leaves the list empty, so that the next comparison sees just the calls made since this one.
    std::vector<std::string> Take() { return std::exchange(notes, {}); }
    // The dialog is closed and the action copied before it runs, because the action may open the
    // next dialog. That would replace `buttons`, and with it the function being run, and its name
    // has to stay in `shown`. An index without a button throws.
    void Press(size_t button) {
        shown.erase("UICommonTk");
        auto action = buttons.at(button).action;
        action();
    }

    bool loading = false;
    int64_t role = 0;
    // Kept up to date by the handler that EnterMap binds; FillIdentity sends it when the client
    // asks to resume.
    QEND::FixedText<64> cookie;
    std::string account = "anna";
    std::set<std::string> shown;
    std::vector<Button> buttons;
    std::vector<std::string> notes;

private:
    QEND::NetMgr& net_;
};

class OnlineGame : public QEND::PackedContent {
protected:
    // The members are built before this body runs, so net and session exist here. The key has to
    // be set before the first packet is sent.
    OnlineGame() {
        Pack({{"Lua/main.lua", ""}});
        QEND::ClientSetting::Instance().ReloadClientBackstage(std::string("PacketKey=") + packetKey);
        net.SetGame(session);
        StartServer();
    }

    // Port 0 lets the system choose a free port; Port() then tells which one it is.
    void StartServer(int port = 0) {
        server = std::make_unique<sample::GameServer>(world, util, sample::Address{.port = port});
    }
    // Stops the server and reserves its port, so that it can start there again. Returns the port.
    int StopServerAndReservePort() {
        // The port is read while the server still exists.
        const int port = server->Port();
        server = nullptr;
        closed = std::make_unique<Listener>(-1, port);
        return port;
    }

    // All clocks advance by the same amount. Without a server, after StopServerAndReservePort or
    // when a test has moved it away, the client runs alone.
    void Frame(double seconds = 0.1) {
        if (server) server->Step(seconds);
        engine::SkipRealTime(seconds);
        runtime.Step(seconds);
    }
    // Runs the game for so many seconds of its own time. Only for tests that don't wait for the sockets.
    void Play(double seconds) {
        // The small margin absorbs rounding. From time 0, Play(1) ends at 0.999999: ten steps of
        // 0.1 may add up to slightly less than 1, and without the margin an eleventh frame would
        // follow.
        for (double end = runtime.Time().unscaledTime + seconds - 1e-6; runtime.Time().unscaledTime < end;) Frame();
    }
    // Runs frames until `condition` returns true; returns false after 30 real seconds. Each frame waits a moment, as
    // sockets and threads need real time.
    template <class F>
    [[nodiscard]] bool Until(F&& condition) {
        // The limit is real time, while game time advances 0.1 seconds in a pass of at least 5
        // milliseconds, so up to 600 game seconds can go by before it gives up. A condition that
        // holds at once costs no frame.
        auto end = std::chrono::steady_clock::now() + std::chrono::seconds(30);
        while (!condition()) {
            if (std::chrono::steady_clock::now() > end) return false;
            Frame();
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            LetOthersRun();
        }
        return true;
    }
    // Looks without removing anything. A note from an earlier step counts too, so take the notes
    // before waiting for the same one again.
    bool HasNote(const std::string& note) const { return std::ranges::count(session->notes, note) > 0; }
    // Replaces the handler that was bound to `cmd` and leaves none behind. It has to be unbound
    // before the return, since it writes to a local variable. After a timeout the test is marked
    // as failed, but the caller still gets an empty message that it can read from.
    template <class T>
    engine::Ptr<T> Await(QEND::MsgId<T> cmd) {
        engine::Ptr<T> answer;
        net.unbindMsgHandler(cmd);
        net.bindMsgHandler(cmd, [&](engine::Ptr<QEND::MsgData> msg) { answer = msg.As<T>(); });
        EXPECT_TRUE(Until([&] { return answer.Stored(); })) << cmd;
        net.unbindMsgHandler(cmd);
        return answer ? answer : engine::New<T>();
    }
    // The id isn't used at run time. It makes the compiler check that the request has the type
    // that belongs to the id.
    template <class T>
    void Send(QEND::MsgId<T>, const T& request) {
        QEND::Send(request);
    }

    void Connect() {
        session->connectGame("127.0.0.1", server->Port());
        // Waits for both ends: a socket can be connected for the client before the server has
        // accepted it, and callers use Clients()[0] right away.
        ASSERT_TRUE(Until([&] { return HasNote("connected") && !server->Clients().empty(); }));
    }
    // Logs in, creates a role and enters the first map.
    void EnterMap() {
        using namespace QEND;
        Connect();
        // Bound before the login, so that the first cookie isn't missed, and left in place for
        // later ones.
        net.bindMsgHandler(NetMsgDef::S_COOKIE_UPDATE, [this](engine::Ptr<MsgData> msg) {
            session->cookie = msg.As<MsgData_sCookieUpdate>()->Cookie;
        });
        MsgData_cLogin login;
        login.Account = session->account;
        Send(NetMsgDef::C_LOGIN, login);
        loginKey = Await<MsgData_sLogin>(NetMsgDef::S_LOGIN)->AccountGUID;
        MsgData_cCreateRole create;
        create.RoleName = "Anna";
        create.Job = 1;
        Send(NetMsgDef::C_CREATEROLE, create);
        session->role = Await<MsgData_sCreateRole>(NetMsgDef::S_CREATEROLE)->ID;
        MsgData_cEnterGame enter;
        enter.SelectedRole = session->role;
        enter.AccountGUID = loginKey;
        Send(NetMsgDef::C_ENTERGAME, enter);
        EXPECT_EQ(Await<MsgData_sEnterScene>(NetMsgDef::S_ENTERSCENE)->MapID, 1001);
        session->Stand(CurrentMap::InMap);
        // Bound before the client reports its arrival, as the server shows the objects in reply to
        // that.
        net.bindMsgExHandler(NetMsgDef::S_OBJENTERSCENE, [this](NetReadBuffer*) { ++objects; });
        Send(NetMsgDef::C_MAINPLAYERENTERSCEN, MsgData_cMainPlayerEnterScene());
        Await<MsgData_sMainPlayerEnterScene>(NetMsgDef::S_MAINPLAYERENTERSCENE);
        // Sets the count back to 0, so that after a reconnect `objects` tells how many were shown
        // anew.
        EXPECT_EQ(std::exchange(objects, 0), server->Clients()[0]->role->knownIds.size());
        session->Take();
    }

    const QEND::PacketUtil util = *QEND::PacketUtil::FromSetting(packetKey);
    // Members are destroyed from the last to the first, so the server is gone before the world it
    // works on. Likewise net has to stand before session, which is built from it.
    sample::World world{"sample/content"};
    std::unique_ptr<sample::GameServer> server;
    std::unique_ptr<Listener> closed;
    QEND::NetMgr& net = *QEND::CoreEntry::CoreRootObj()->AddComponent<QEND::NetMgr>();
    engine::Ptr<TestSession> session = engine::New<TestSession>(net);
    int64_t loginKey = 0;
    size_t objects = 0;  // the objects that the server has shown
};
