/*
 * Tests the client's NetMgr over real sockets against a server in the same process. The tests
 * share the connection, session, world and server of OnlineGame: they send messages from either
 * end, let time pass with Until, Play or Frame, and then look at the handlers called, the
 * session's notes or the log. Where a test calls runtime.Step itself, just the client moves on,
 * which is how a silent server is imitated.
 */
#include "Listener.h"
#include "core/EventNames.h"
#include "core/LuaMgr.h"
#include "net/ServerPacket.h"
#include "net/msg/Skill.h"
#include "net_client/OnlineGame.h"
#include "types.h"

namespace {

using namespace QEND;
using testing::AllOf;
using testing::Contains;
using testing::Each;
using testing::ElementsAre;
using testing::Ge;
using testing::HasSubstr;
using testing::Le;
using testing::SizeIs;

// A message whose body is just bytes.
struct Raw final : MsgData {
    Raw(std::vector<uint8_t> bytes) : bytes(std::move(bytes)) {}
    // Writes the bytes unchanged, with no check against the message id, so that a test can send
    // bodies that are too short or damaged.
    void pack(NetWriteBuffer& buffer) const override { buffer.WriteBytes(bytes); }
    const engine::TypeInfo& GetType() const override { return engine::TypeOf<MsgData>(); }
    std::vector<uint8_t> bytes;
};

class Connections : public OnlineGame {
protected:
    // Throws when no client is connected, as at(0) checks the index.
    sample::Client& Peer() { return *server->Clients().at(0); }
    // Waits until the client has handled everything that the server has sent so far.
    void WaitUntilClientIsIdle() {
        // Sends a marker behind everything else. Messages are handled in the order they arrive, so
        // once the marker's handler has run, the earlier ones are done.
        bool arrived = false;
        net.bindMsgExHandler(NetMsgDef::S_LEAVE_GAME, [&](NetReadBuffer*) { arrived = true; });
        Peer().SendAlone(NetMsgDef::S_LEAVE_GAME, MsgData_sLeaveGame());
        ASSERT_TRUE(Until([&] { return arrived; }));
        // The handler refers to a local variable, so it must be gone before this function returns.
        net.unbindMsgExHandler(NetMsgDef::S_LEAVE_GAME);
    }
};

TEST_F(Connections, TwoPacketsAreDeliveredPerPass) {
    Connect();
    std::vector<int> received;
    net.bindMsgExHandler(NetMsgDef::S_SKILL_ADD,
                         [&](NetReadBuffer* reader) { received.push_back(reader->ReadInt32()); });
    WaitUntilClientIsIdle();
    // The client takes messages in passes, ten a second by the real clock. This frame ends those that are due, so the
    // count begins now.
    const double begun = runtime.RealTime();
    runtime.Step(0);
    MsgData_sSkillAdd skill;
    for (skill.ID = 0; skill.ID < 10; ++skill.ID) Peer().SendAlone(NetMsgDef::S_SKILL_ADD, skill);
    server->Step(0);
    while (received.size() < 10) {
        runtime.Step(0);
        // The passes that can have begun so far, with two packets for each. After 0.25 seconds the
        // limit is 2 * (2.5 + 1) = 7, and the tenth packet may not come before 0.4 seconds.
        ASSERT_LE(static_cast<double>(received.size()), 2 * ((runtime.RealTime() - begun) / 0.1 + 1));
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    EXPECT_TRUE(std::ranges::is_sorted(received));

    // A bundle counts as one packet.
    for (skill.ID = 10; skill.ID < 15; ++skill.ID) Peer().Send(NetMsgDef::S_SKILL_ADD, skill);
    Peer().Flush();
    ASSERT_TRUE(Until([&] { return received.size() > 10; }));
    // Five single packets would have needed three passes. In a bundle they arrive together, so 15
    // follows 10 directly.
    EXPECT_EQ(received.size(), 15u);

    // Messages that arrive while the game is minimised are handled at once when it comes back, not two in each pass.
    runtime.Pause(true);
    runtime.Step(0);
    for (; skill.ID < 215; ++skill.ID) Peer().SendAlone(NetMsgDef::S_SKILL_ADD, skill);
    server->Step(0);
    LetOthersRun();
    engine::SkipRealTime(20);
    runtime.Pause(false);
    // Each frame moves the real clock on by a millisecond. At two packets in each tenth of a
    // second, the 200 messages would need about 10000 frames, so the loop's limit of 1000 would
    // end it first.
    size_t frames = 0;
    for (; received.size() < 215 && frames < 1000; ++frames) {
        runtime.Step(0);
        engine::SkipRealTime(0.001);
    }
    EXPECT_LT(frames, 500u) << "two in a hundred frames otherwise";
}

TEST_F(Connections, MessagesReachTheirHandlerDespiteErrors) {
    Connect();
    std::vector<std::string> received;
    auto typed = [&](const char* name) {
        return [&received, name](engine::Ptr<MsgData> msg) {
            received.push_back(name + std::to_string(msg.As<MsgData_sSkillAdd>()->ID));
        };
    };
    net.bindMsgHandler(NetMsgDef::S_SKILL_ADD, typed("first "));
    // The id already has a handler, and this second one is not called: the list below holds "first
    // 7" alone.
    net.bindMsgHandler(NetMsgDef::S_SKILL_ADD, typed("second "));
    net.bindMsgHandler(NetMsgDef::S_SKILL_REMOVE,
                       [](engine::Ptr<MsgData>) { throw std::runtime_error("a handler of a test"); });
    MsgData_sSkillAdd skill;
    skill.ID = 7;
    // Three messages go wrong in different ways before the good one: a handler that throws, a body
    // too short for its record, and an id without a handler. None of them may keep the last
    // message from its handler.
    Peer().Send(NetMsgDef::S_SKILL_REMOVE, MsgData_sSkillRemove());
    Peer().Send(MsgId<void>{NetMsgDef::S_SKILL_ADD}, Raw({1, 2}));  // too short
    Peer().Send(NetMsgDef::S_ENTERGAME, MsgData_sEnterGame());      // nobody listens
    Peer().Send(NetMsgDef::S_SKILL_ADD, skill);
    ASSERT_TRUE(Until([&] { return !received.empty(); }));
    EXPECT_THAT(received, ElementsAre("first 7"));
    EXPECT_THAT(log.Take(), AllOf(Contains(HasSubstr("a handler of a test")), Contains(HasSubstr("S_SKILL_ADD 8033"))));

    // A handler that reads bytes takes precedence over one for records.
    net.bindMsgExHandler(NetMsgDef::S_SKILL_ADD, [&](NetReadBuffer* reader) {
        received.push_back("raw " + std::to_string(reader->ReadInt32()));
    });
    // The second message of this bundle runs over its end.
    Peer().SendAlone(MsgId<void>{NetMsgDef::S_FRAME_MSG},
                     Raw({0, 0, 2, 0, 0x61, 0x1F, 4, 0, 8, 0, 0, 0, 0x61, 0x1F, 9, 0, 1}));
    ASSERT_TRUE(Until([&] { return received.size() > 1; }));
    EXPECT_EQ(received.back(), "raw 8");
    EXPECT_THAT(log.Take(), Contains(HasSubstr("S_FRAME_MSG 9945")));
    EXPECT_TRUE(net.IsConnected());
}

TEST_F(Connections, LastMessageIsSentBeforeDisconnect) {
    int logouts = 0;
    world.onRequest = [&](int16_t cmd, const MsgData*) { logouts += cmd == NetMsgDef::C_LOGOUT; };
    MsgData_cLogin login;
    login.Account = "anna";
    // Whether a last message gets lost depends on the timing of sending and closing, so a single
    // round would prove little.
    for (int time = 1; time <= 20; ++time) {
        session->Take();
        Connect();
        Send(NetMsgDef::C_LOGIN, login);
        Await<MsgData_sLogin>(NetMsgDef::S_LOGIN);
        Send(NetMsgDef::C_LOGOUT, MsgData_cLogout());
        net.disconnect();
        ASSERT_TRUE(Until([&] { return server->Clients().empty(); }));
        EXPECT_EQ(logouts, time);
    }
}

TEST_F(Connections, HandlerCanCloseConnection) {
    for (bool isForced : {true, false}) {
        session->Take();
        Connect();
        int calls = 0;
        net.bindMsgExHandler(NetMsgDef::S_SKILL_ADD, [&](NetReadBuffer* reader) {
            ++calls;
            isForced ? net.forceClose() : net.disconnect();
            EXPECT_EQ(reader->ReadInt32(), 0);  // the body is still there
        });
        // These go out as one bundle, so the other two messages have already arrived when the
        // first handler closes the connection. They must not be delivered any more.
        for (int i = 0; i < 3; ++i) Peer().Send(NetMsgDef::S_SKILL_ADD, MsgData_sSkillAdd());
        ASSERT_TRUE(Until([&] { return calls > 0; }));
        Play(1);
        EXPECT_EQ(calls, 1);
        EXPECT_TRUE(server->Clients().empty());
        net.unbindMsgExHandler(NetMsgDef::S_SKILL_ADD);
    }
}

TEST_F(Connections, ScriptsReadAndWriteTheirOwnMessages) {
    AddNetTypes(runtime.Types());
    engine::ScriptEnvironment& scripts = *CoreEntry::gLuaMgr()->GetLuaEnv();
    // OnRegisterMsgType fails after setting its flag, and connecting has to succeed all the same.
    // OnDispatchMsg receives messages that have no record, and keeps its reader in a global so
    // that the test can look at it after the call. HeartBeat shows that a plain table with a Pack
    // function can be sent.
    scripts.Run(R"(
        Net = {heard = {}}
        function Net:OnRegisterMsgType() self.registered = true error("of a test") end
        function Net:OnDispatchMsg(id, reader)
            self.heard[#self.heard + 1] = id .. ":" .. reader:ReadInt32()
            kept = reader
        end
        HeartBeat = {Time = 123456789012}
        function HeartBeat:Pack(writer) writer:WriteInt64(self.Time) end
    )");
    Connect();
    auto table = scripts.Globals()->Get<engine::Ptr<engine::ScriptTable>>("Net");
    EXPECT_TRUE(table->Get<bool>("registered"));
    Peer().SendAlone(NetMsgDef::S_OtherColorGemInfo, Raw({5, 0, 0, 0}));
    Peer().SendAlone(MsgId<void>{30000}, Raw({6, 0, 0, 0}));
    std::vector<std::string> heard;
    ASSERT_TRUE(Until([&] { return (heard = table->Get<std::vector<std::string>>("heard")).size() == 2; }));
    EXPECT_THAT(heard, ElementsAre("8351:5", "30000:6"));
    scripts.Run("left = kept.maxpos");
    // The reader is emptied after the handler returns, so a script that keeps it finds no bytes
    // instead of those of a later message.
    EXPECT_EQ(scripts.Globals()->Get<int>("left"), 0) << "the message is gone";

    scripts.Globals()->Set("net", engine::Ref<NetMgr>(&net));
    scripts.Run("net:send(2136, HeartBeat)");
    // A table without Pack can't be written. The script gets the error, and the connection must
    // survive it.
    EXPECT_THROW(scripts.Run("net:send(2136, {})"), engine::ScriptError);
    // The delay is recorded when the server answers, so the body written by the script was
    // understood as a heartbeat.
    ASSERT_TRUE(Until([&] { return !net.HearBeatDelay().empty(); }));
    EXPECT_EQ(server->Clients().size(), 1u);
}

TEST_F(Connections, LoginMessagesWaitForConnection) {
    net.connect(NetMgr::login, "localhost", server->Port());
    for (const char* name : {"anna", "bert"}) {
        MsgData_cLogin login;
        login.Account = name;
        Send(NetMsgDef::C_LOGIN, login);
    }
    ASSERT_TRUE(Until([&] { return world.accounts.size() == 2; }));
    // Time enough for heartbeats to be sent and answered on a game connection. A login connection
    // has none.
    Play(12);
    EXPECT_TRUE(net.HearBeatDelay().empty());
}

TEST_F(Connections, MessagesForPreviousServerAreDropped) {
    net.connect(NetMgr::login, "127.0.0.1", 1);
    MsgData_cLogin login;
    login.Account = "anna";
    Send(NetMsgDef::C_LOGIN, login);
    // Connecting anew has to discard the message still waiting for the first address. Otherwise
    // the account "anna" would reach a server it wasn't meant for.
    net.connect(NetMgr::login, "127.0.0.1", server->Port());
    login.Account = "bert";
    Send(NetMsgDef::C_LOGIN, login);
    ASSERT_TRUE(Until([&] { return !world.accounts.empty(); }));
    EXPECT_EQ(world.accounts.begin()->first, "bert");

    int late = 0;
    world.onRequest = [&](int16_t cmd, const MsgData*) { late += cmd == NetMsgDef::C_LEAVE_GAME; };
    net.disconnect();
    // Sent while nothing is connected. It must not be kept for the next connection, where `late`
    // would count it.
    Send(NetMsgDef::C_LEAVE_GAME, MsgData_cLeaveGame());
    net.disconnect();
    net.connect(NetMgr::login, "127.0.0.1", server->Port());
    login.Account = "carl";
    Send(NetMsgDef::C_LOGIN, login);
    EXPECT_TRUE(Until([&] { return world.accounts.contains("carl"); }));
    EXPECT_EQ(late, 0);
}

// A server that sends some bytes to a client and closes the connection.
class ClosingServer : public Listener {
public:
    // The bytes are still on their way or waiting in the client's socket when this end closes, so
    // the client learns of the end with unread packets before it.
    void SendAndClose(const std::vector<uint8_t>& bytes) const {
        int client = Accept();
        EXPECT_EQ(send(client, bytes.data(), bytes.size(), 0), static_cast<ssize_t>(bytes.size()));
        close(client);
    }
};

TEST_F(Connections, CompletePacketsAreHandledBeforeDisconnect) {
    std::vector<uint8_t> bytes;
    const std::vector<uint8_t> body(4);
    for (int16_t i = 1; i <= 100; ++i) AppendServerPacket(util, NetMsgDef::S_SKILL_ADD, i, body, bytes);
    for (bool damaged : {false, true}) {
        // In the second round, 40 bytes that form no valid packet follow the good ones. The 100
        // packets before them still have to be handled first.
        if (damaged) bytes.insert(bytes.end(), 40, 0xFF);
        ClosingServer closingServer;
        session->connectGame("127.0.0.1", closingServer.port);
        ASSERT_TRUE(Until([&] { return net.IsConnected(); }));
        int received = 0, receivedBeforeClose = -1;
        net.bindMsgExHandler(NetMsgDef::S_SKILL_ADD, [&](NetReadBuffer*) { ++received; });
        // Takes the count at the moment of closing. It starts at -1, so a close before the first
        // packet would show as 0 and not as a close that is still to come.
        net.bindConnectClose([&] { receivedBeforeClose = received; });
        closingServer.SendAndClose(bytes);
        ASSERT_TRUE(Until([&] { return receivedBeforeClose >= 0; }));
        EXPECT_EQ(receivedBeforeClose, 100) << damaged;
        net.disconnect();
    }
}

TEST_F(Connections, HandlersSurviveMoveToCrossServer) {
    EnterMap();
    int connects = 0;
    CoreEntry::gEventMgr()->AddListener(GE_CC_CrossConnect, [&](GameEvent, EventParameter*) { ++connects; });
    engine::Ptr<MsgData_sEnterScene> scene;
    net.bindMsgHandler(NetMsgDef::S_ENTERSCENE,
                       [&](engine::Ptr<MsgData> msg) { scene = msg.As<MsgData_sEnterScene>(); });
    session->shown = {"UICrossLoading"};
    net.forceClose();
    // Same address, new connection: the handler bound above for S_ENTERSCENE must still be in
    // place, as it isn't bound again.
    net.connect(NetMgr::game, net.getSettedHost(), net.getSettedPort());
    ASSERT_TRUE(Until([&] { return connects == 1; }));
    MsgData_cEnterGame enter;
    enter.SelectedRole = session->role;
    enter.AccountGUID = loginKey;
    enter.ActivityID = 1;
    Send(NetMsgDef::C_ENTERGAME, enter);
    ASSERT_TRUE(Until([&] { return scene.Stored(); }));
    EXPECT_EQ(scene->MapID, 2001);
    EXPECT_THAT(session->Take(), ElementsAre("connected"));  // and no attempt to go on in the old map
}

TEST_F(Connections, SelfRepeatingActionRunsOncePerFrame) {
    Connect();
    int runs = 0;
    std::function<void()> act = [&] {
        // An action that is added while the actions run has to wait for the next frame. Were it
        // run at once, the first frame would show five runs.
        if (++runs < 5) net.AddToMainThreadFun([&] { act(); });
    };
    net.AddToMainThreadFun([&] { act(); });
    Frame();
    EXPECT_EQ(runs, 1);
    Frame();
    EXPECT_EQ(runs, 2);
}

TEST_F(Connections, HeartbeatsRepeatAndAreResentWithoutAnswer) {
    Connect();
    auto answers = [&](size_t count) { return Until([&] { return net.HearBeatDelay().size() == count; }); };
    ASSERT_TRUE(answers(1));
    runtime.SetTimeScale(0);
    Play(20);  // the next heartbeat waits until the game goes on
    EXPECT_THAT(net.HearBeatDelay(), SizeIs(1));
    runtime.SetTimeScale(1);
    ASSERT_TRUE(answers(2));

    // A heartbeat without an answer is sent again after ten seconds.
    Play(4.8);
    // Steps the client alone for 11 seconds, longer than the ten after which a heartbeat is
    // repeated. When the server runs again it answers both, which brings the count from 2 to 4.
    for (int i = 0; i < 110; ++i) runtime.Step(0.1);
    ASSERT_TRUE(answers(4));
    ASSERT_TRUE(answers(5));
    Play(5.2);
    // Still five: the earlier repeat must not have started a second series of heartbeats beside
    // the regular one.
    ASSERT_TRUE(answers(5));
    EXPECT_THAT(net.HearBeatDelay(), Each(AllOf(Ge(0), Le(10000))));
}

TEST_F(Connections, WhenAnsweredWaitsForAnswerOrTimeout) {
    Connect();
    ASSERT_TRUE(Until([&] { return !net.HearBeatDelay().empty(); }));
    int calls = 0;
    bool answered = false;
    auto wait = [&] { net.WhenAnswered(engine::Callback<void()>([&] { ++calls; })); };
    net.bindMsgHandler(NetMsgDef::S_LOGIN, [&](engine::Ptr<MsgData>) { answered = true; });
    server->SetDelivery({.delay = 2});
    const int64_t before = net.Sent();
    MsgData_cLogin login;
    login.Account = "anna";
    Send(NetMsgDef::C_LOGIN, login);
    EXPECT_EQ(net.Sent(), before + 1);
    wait();
    // Both callbacks wait for the same request. One answer has to release the two of them.
    bool another = false;
    net.WhenAnswered(engine::Callback<void()>([&] { another = true; }));
    ASSERT_TRUE(Until([&] { return calls == 1; }));
    // The handler of the answer has run before the callback, so a callback may rely on what the
    // handler has stored.
    EXPECT_TRUE(answered);
    EXPECT_TRUE(another);

    // The server is silent here. Each callback is called about ten seconds after its own request.
    auto stepWithoutServer = [&](double seconds) {
        for (double passed = 0; passed < seconds; passed += 0.1) runtime.Step(0.1);
    };
    wait();
    stepWithoutServer(9);
    EXPECT_EQ(calls, 1);
    stepWithoutServer(1.5);
    EXPECT_EQ(calls, 2);
    wait();
    stepWithoutServer(9);
    EXPECT_EQ(calls, 2);
    stepWithoutServer(1.5);
    EXPECT_EQ(calls, 3);
    // Without a connection no answer can come, so the callback is due at once and not after ten
    // seconds.
    net.forceClose();
    wait();
    stepWithoutServer(0.1);
    EXPECT_EQ(calls, 4);
}

TEST_F(Connections, SilentServerDelaysWhenAnsweredOnlyOnce) {
    const Listener mute(2);
    // In the first round the callback waits for the full timeout: not yet after 9 seconds, but
    // after 11. The client then remembers that this server doesn't answer, so in the second round
    // half a second is enough, even over a new connection.
    for (bool isKnown : {false, true}) {
        // Empties the notes. A "connected" left from the round before would end the wait below too
        // early.
        session->Take();
        session->connectGame("127.0.0.1", mute.port);
        ASSERT_TRUE(Until([&] { return HasNote("connected"); }));
        bool isCalled = false;
        net.WhenAnswered(engine::Callback<void()>([&] { isCalled = true; }));
        Play(isKnown ? 0.5 : 9);
        EXPECT_EQ(isCalled, isKnown);
        Play(2);
        EXPECT_TRUE(isCalled);
        net.forceClose();
    }
}

TEST_F(Connections, ConnectingFailsAfterTwoAttempts) {
    const Listener silent(0);
    engine::TcpSocket waiting(engine::AddressFamily::IPv4);
    // This connection is made first and not accepted by anyone, so the client's own attempts below
    // stay without an answer.
    waiting.Connect("127.0.0.1", silent.port);

    session->connectGame("127.0.0.1", silent.port);
    runtime.SetTimeScale(0);  // the time limit holds all the same
    Play(9.9);
    EXPECT_THAT(session->Take(), ElementsAre("connect"));
    Play(20);
    // Taking the notes empties them, so this list has just what came after 9.9 seconds: a single
    // failure, with no note for the second attempt.
    EXPECT_THAT(session->Take(), ElementsAre("not connected"));
}

TEST_F(Connections, ConnectionErrorsAreLoggedWithoutKey) {
    session->connectGame("no such host", 1234);
    ASSERT_TRUE(Until([&] { return HasNote("not connected"); }));
    EXPECT_THAT(log.Take(), Contains(HasSubstr("Connect error:cannot find no such host")));

    // Messages of a server with another key can't be read, and end the connection.
    Connect();
    WaitUntilClientIsIdle();
    auto foreign = *PacketUtil::FromSetting(std::string(60, '3'));
    sample::GameServer other(world, foreign);
    session->connectGame("127.0.0.1", other.Port());
    // Until doesn't know this extra server, so the condition steps it before looking at its
    // clients.
    ASSERT_TRUE(Until([&] { return other.Step(0.1), !other.Clients().empty(); }));
    other.Clients()[0]->SendAlone(NetMsgDef::S_MEINFO, MsgData_sMeInfo());
    bool isLogged = false;
    ASSERT_TRUE(Until([&] {
        other.Step(0.1);
        // Taking the log empties it, so the flag has to keep a line found in an earlier pass until
        // the server has lost its client as well.
        isLogged |= std::ranges::any_of(
            log.Take(), [](const std::string& line) { return line.find("rcv thread error:") != line.npos; });
        return isLogged && other.Clients().empty();
    }));

    // The extra x makes the key invalid, so connecting fails. The complaint in the log has to name
    // the setting without repeating its value.
    ClientSetting::Instance().ReloadClientBackstage(std::string("PacketKey=x") + packetKey);
    session->Take();
    session->connectGame("127.0.0.1", server->Port());
    ASSERT_TRUE(Until([&] { return HasNote("not connected"); }));
    auto lines = log.Take();
    EXPECT_THAT(lines, Contains(HasSubstr("PacketKey is not 60 hexadecimal digits")));
    EXPECT_THAT(lines, Not(Contains(HasSubstr(packetKey))));
}

}  // namespace
