/*
 * Breaks the connection between the client and a sample server in various ways and checks how the
 * client gets back into the game or gives up. The tests enter a map, lose the connection, let
 * frames run and then compare the notes of the session, which hold its calls in their order. Until
 * is used where sockets have to deliver something, Play where a span of game time matters, such as
 * a timeout. Since Take empties the notes, each comparison covers just the stretch since the last
 * one.
 */
#include "core/EventNames.h"
#include "core/LuaMgr.h"
#include "data/BagData.h"
#include "net_client/OnlineGame.h"
#include "server/Bag.h"

namespace {

using namespace QEND;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using Notes = std::vector<std::string>;

class Reconnects : public OnlineGame {
protected:
    Reconnects() {
        // The events go into the same list as the calls of the session, so that a test can check
        // the order between them.
        for (GameEvent event : {GE_OBJ_CLEAR, GE_CLEANUP_USER_DATA})
            CoreEntry::gEventMgr()->AddListener(event, [this](GameEvent raised, EventParameter*) {
                session->Note(raised == GE_OBJ_CLEAR ? "clear objects" : "clean up");
            });
    }
    bool UntilNoted(const std::string& note) {
        return Until([&] { return HasNote(note); });
    }
    // The expected notes of `count` attempts and what follows them: Attempts(2, resumed) is show,
    // connect, show, connect, connected, clear objects, hide. Failed attempts also note "not
    // connected", which the tests erase before they compare.
    Notes Attempts(int count, Notes after) {
        Notes notes;
        for (int i = 0; i < count; ++i) notes.insert(notes.end(), {"show UIWaitDialog", "connect"});
        notes.insert(notes.end(), after.begin(), after.end());
        return notes;
    }
};

const Notes resumed{"connected", "clear objects", "hide UIWaitDialog"};

TEST_F(Reconnects, GameResumesAfterServerClosesConnection) {
    EnterMap();
    server->Clients()[0]->Close("of a test");
    ASSERT_TRUE(UntilNoted("hide UIWaitDialog"));
    EXPECT_EQ(session->Take(), Attempts(1, resumed));
    // The count was 0 after EnterMap, so equality means that the server has shown the role's
    // surroundings again.
    EXPECT_EQ(objects, server->Clients()[0]->role->knownIds.size());
    EXPECT_EQ(server->Clients()[0]->role->id, session->role);

    // WhenAnswered doesn't wait for a heartbeat that was lost with the old connection.
    bool answered = false;
    const double since = runtime.Time().unscaledTime;
    net.WhenAnswered(engine::Callback<void()>([&] { answered = true; }));
    ASSERT_TRUE(Until([&] { return answered; }));
    EXPECT_LT(runtime.Time().unscaledTime - since, 5);
    session->Take();

    // The connection is lost once more.
    server->Clients()[0]->Close("of a test");
    ASSERT_TRUE(UntilNoted("hide UIWaitDialog"));
    // A single attempt again: the first loss has left nothing behind that would disturb the
    // second.
    EXPECT_EQ(session->Take(), Attempts(1, resumed));
}

TEST_F(Reconnects, GameResumesWhenServerReturns) {
    EnterMap();
    const int port = StopServerAndReservePort();
    ASSERT_TRUE(UntilNoted("connect"));
    Play(5);
    StartServer(port);
    ASSERT_TRUE(UntilNoted("hide UIWaitDialog"));
    auto notes = session->Take();
    std::erase(notes, "not connected");
    // How many attempts fail in those 5 seconds depends on how fast the sockets report it, so the
    // second or the third may be the one that succeeds.
    EXPECT_THAT(notes, testing::AnyOf(Attempts(2, resumed), Attempts(3, resumed)));
}

// The server neither answers nor closes the connection.
TEST_F(Reconnects, SilentServerTriggersReconnect) {
    EnterMap();
    // Waits for an answered heartbeat, which shows the client that this server answers them at
    // all.
    ASSERT_TRUE(Until([&] { return !net.HearBeatDelay().empty(); }));
    // The server stays alive with its sockets open, but Frame finds `server` empty and no longer
    // steps it. Destroying it would close the connection, which is another case.
    const auto silent = std::move(server);
    // The silence is noticed after more than 55 and at most about 70 seconds.
    Play(55);
    EXPECT_FALSE(HasNote("connect"));
    Play(15);
    EXPECT_TRUE(HasNote("connect"));
}

// The server falls silent right after a reconnect. The client still notices it: the connection before has shown that
// this server answers heartbeats.
TEST_F(Reconnects, SilenceAfterReconnectTriggersAnotherReconnect) {
    EnterMap();
    ASSERT_TRUE(Until([&] { return !net.HearBeatDelay().empty(); }));
    server->Clients()[0]->Close("of a test");
    // Takes effect with the first heartbeat on the new connection. What is waiting is flushed
    // before the delay is set, so that the reconnect itself can still finish; the answers after
    // that are held back.
    world.onRequest = [&](int16_t cmd, const MsgData*) {
        if (cmd != NetMsgDef::C_HEART_BEAT) return;
        server->Clients()[0]->Flush();
        server->SetDelivery({.delay = 1000});
    };
    ASSERT_TRUE(UntilNoted("hide UIWaitDialog"));
    session->Take();
    Play(55);
    // No heartbeat has been answered on this connection, so what triggers the reconnect below must
    // be known from the one before.
    EXPECT_TRUE(net.HearBeatDelay().empty());
    EXPECT_FALSE(HasNote("connect"));
    Play(15);
    EXPECT_TRUE(HasNote("connect"));
}

TEST_F(Reconnects, PlayerIsAskedAfterThreeFailedAttempts) {
    EnterMap();
    StopServerAndReservePort();
    ASSERT_TRUE(UntilNoted("connect"));
    auto notes = [&] {
        auto notes = session->Take();
        std::erase(notes, "not connected");
        return notes;
    };
    const std::string question = "ask CS.NetReconnect.138.0 CS.NetReconnect.138.1";
    // Counted from the first attempt: by now all three have been made, but the last one hasn't
    // been given up yet.
    Play(8.5);
    EXPECT_EQ(notes(), Attempts(3, {}));
    Play(30);  // the question comes once, and no attempt follows it
    EXPECT_EQ(notes(), (Notes{"hide UIWaitDialog", question}));

    session->Press(0);
    Play(9.5);
    Notes again = Attempts(3, {"hide UIWaitDialog", question});
    // Press removes the dialog without a note, so this one comes from the client, which closes the
    // question before it tries again.
    again.insert(again.begin(), "hide UICommonTk");
    EXPECT_EQ(notes(), again);
    // The role has left the server's world by now, so another attempt would come to nothing.
    Play(250);
    session->Take();
    // The same button as before, but after the long wait it leads to the login instead of new
    // attempts.
    session->Press(0);
    Play(1);
    EXPECT_EQ(notes(), (Notes{"hide all", "clear data", "clean up", "to login"}));
    EXPECT_FALSE(net.IsLogin());
    EXPECT_FALSE(net.Reconnect()->IsStartReconnect());
}

TEST_F(Reconnects, UnknownRoleLeadsToLogin) {
    EnterMap();
    const int port = StopServerAndReservePort();
    // The world outlives its server. Emptied while none is running, it makes the next server know
    // neither the role nor the account, so that it can't resume the game.
    for (auto& map : world.maps) map.roles.clear();
    world.accounts.clear();
    StartServer(port);
    ASSERT_TRUE(UntilNoted("tell CS.NetClientThread.334.0 CS.NetReconnect.336.1"));
    session->Press(0);
    EXPECT_EQ(session->notes.back(), "to login");
}

TEST_F(Reconnects, UnansweredResumeRequestIsReported) {
    EnterMap();
    // Takes the server's answer and drops it, so that for the rest of the client it never arrives.
    net.bindMsgExHandler(NetMsgDef::S_RECONNECT, [](NetReadBuffer*) {});
    server->Clients()[0]->Close("of a test");
    ASSERT_TRUE(UntilNoted("clear objects"));
    // "clear objects" marks the moment of the request. The report is due about 10 seconds later:
    // not yet after 9.8, but by 10.2.
    Play(9.8);
    EXPECT_EQ(session->Take().back(), "clear objects");
    Play(0.4);
    EXPECT_EQ(session->Take(), (Notes{"hide UIWaitDialog", "tell CS.NetClientThread.334.0 CS.NetReconnect.344.1"}));
}

TEST_F(Reconnects, RepeatedDisconnectsEndAfterThreeAttempts) {
    EnterMap();
    const std::string question = "ask CS.NetReconnect.138.0 CS.NetReconnect.138.1";
    ASSERT_TRUE(Until([&] {
        // The condition also acts: it closes each connection as soon as the server has given it a
        // role again. So the attempts succeed, yet the connections don't last, and they still
        // count towards the limit of three.
        if (!server->Clients().empty() && server->Clients()[0]->role) server->Clients()[0]->Close("of a test");
        return HasNote(question);
    }));
    EXPECT_EQ(std::ranges::count(session->Take(), "connect"), 3);

    // After a connection that has lasted for a while, there are three attempts again.
    session->Press(0);
    ASSERT_TRUE(UntilNoted("clear objects"));
    // 11 seconds with a working connection bring the count back to zero. Until is used because the
    // server and the client need real time to keep talking.
    const double later = runtime.Time().unscaledTime + 11;
    ASSERT_TRUE(Until([&] { return runtime.Time().unscaledTime >= later; }));
    session->Take();
    StopServerAndReservePort();
    ASSERT_TRUE(UntilNoted(question));
    EXPECT_EQ(std::ranges::count(session->Take(), "connect"), 3);
}

// After a long absence of the player the game connects anew by itself. These connections don't count as failed ones.
TEST_F(Reconnects, ForcedReconnectDoesNotCountAsFailedAttempt) {
    EnterMap();
    // Five rounds are more than the three attempts allowed. If forced ones counted, a later round
    // would bring the question instead of a resumed game.
    for (int round = 0; round < 5; ++round) {
        net.Reconnect()->ForceReconnect();
        ASSERT_TRUE(UntilNoted("hide UIWaitDialog"));
        EXPECT_EQ(session->Take(), Attempts(1, resumed)) << round;
    }
}

TEST_F(Reconnects, SecondLossReconnectsAfterDialogCloses) {
    EnterMap();
    net.bindMsgExHandler(NetMsgDef::S_RECONNECT, [](NetReadBuffer*) {});
    server->Clients()[0]->Close("of a test");
    ASSERT_TRUE(UntilNoted("clear objects"));
    // Set directly, so that no note is made of it.
    session->shown = {"UICommonTk"};  // the question of another part of the game
    // The last client is the one that has just asked to resume, even if the closed one should
    // still be listed.
    server->Clients().back()->Close("of a test");
    ASSERT_TRUE(Until([&] { return !net.IsConnected(); }));
    session->Take();
    // Longer than the 10 seconds after which a missing answer is reported, so neither that report
    // nor a new attempt comes while the dialog is open.
    Play(12);
    EXPECT_EQ(session->Take(), Notes()) << "nobody can answer";
    // From here on the answer gets through, so that the next attempt can resume the game.
    net.unbindMsgExHandler(NetMsgDef::S_RECONNECT);
    session->shown.clear();
    EXPECT_TRUE(UntilNoted("clear objects")) << "the server is there";
}

// An answer may have been lost with the connection, so the bag may have changed. No request about it is sent before the
// server has sent the bags again.
TEST_F(Reconnects, BagRequestsWaitForFreshBagData) {
    CoreEntry::gLuaMgr()->DoString("t_item = {[1] = {repeats = 20}} t_equip = {}");
    EnterMap();
    auto& bags = BagData::Instance();
    CoreEntry::gEventMgr()->AddListener(GE_CC_CrossConnect, [&](GameEvent, EventParameter*) { bags.RegisterNetMsg(); });
    bags.RegisterNetMsg();
    sample::Role& role = *server->Clients()[0]->role;
    // In each row the first number is the item's UID and the last one its slot: 11, 12 and 13 lie
    // in slots 0, 1 and 2.
    role.items = {{11, 1, 3, 0, 0}, {12, 1, 5, 0, 1}, {13, 1, 7, 0, 2}};
    sample::SendBags(world, role);
    ASSERT_TRUE(Until([&] { return bags.GetItemInfoByUID(13).Stored(); }));

    int requests = 0;
    world.onRequest = [&](int16_t cmd, const MsgData*) {
        requests += cmd == NetMsgDef::C_SWAP_ITEM || cmd == NetMsgDef::C_SELL_ITEM;
    };
    const auto move = [&] { bags.SendSwapItemRequest(0, 0, 0, 1); };
    // Holds the answer to the swap back, so that the connection closes after the server has done
    // it but before the client hears of it.
    server->SetDelivery(sample::Delivery::Parse("late"));
    move();
    ASSERT_TRUE(Until([&] { return requests > 0; }));
    server->Clients()[0]->Close("of a test");
    // Tries to sell in each pass until the reconnect is over, and to swap as well once the client
    // has asked to resume. None of these may reach the server.
    ASSERT_TRUE(Until([&] {
        if (HasNote("hide UIWaitDialog")) return true;
        bags.SendSellItemRequest(0, 2);
        if (HasNote("clear objects")) move();  // the client has asked to resume the game
        return false;
    }));
    EXPECT_EQ(requests, 1);
    // The swap did take place: item 12 came from slot 1. The client learns this from the new bag
    // data and not from an answer.
    EXPECT_EQ(bags.GetItemInfo(0, 0)->UID, 12);
    EXPECT_FALSE(bags.IsAsked(0, 0) || bags.IsAsked(0, 2)) << "now he may";
}

TEST_F(Reconnects, MapLoadedWhileOfflineIsReportedOnce) {
    EnterMap();
    server->Clients()[0]->Close("of a test");
    ASSERT_TRUE(Until([&] { return !net.IsConnected(); }));
    // Sent without a connection. The answer can come only after the reconnect, for which Await
    // lets the frames run.
    Send(NetMsgDef::C_MAINPLAYERENTERSCEN, MsgData_cMainPlayerEnterScene());
    Await<MsgData_sMainPlayerEnterScene>(NetMsgDef::S_MAINPLAYERENTERSCENE);

    int reports = 0;
    net.bindMsgHandler(NetMsgDef::S_MAINPLAYERENTERSCENE, [&](engine::Ptr<MsgData>) { ++reports; });
    server->Clients()[0]->Close("of a test");
    // Removes the notes of the first reconnect; otherwise the wait below would end at once.
    session->Take();
    ASSERT_TRUE(UntilNoted("hide UIWaitDialog"));
    Play(1);
    EXPECT_EQ(reports, 0) << "the server knows";
}

TEST_F(Reconnects, DialogsWaitForLoadingAndCloseWhenOutdated) {
    EnterMap();
    session->loading = true;
    net.bindMsgExHandler(NetMsgDef::S_RECONNECT, [](NetReadBuffer*) {});
    server->Clients()[0]->Close("of a test");
    ASSERT_TRUE(UntilNoted("clear objects"));
    // The report is due after 10 seconds, but the loading screen holds it back. It follows within
    // two frames after loading ends.
    Play(12);
    EXPECT_EQ(session->Take().back(), "clear objects");
    session->loading = false;
    Play(0.2);
    EXPECT_EQ(session->Take(), (Notes{"hide UIWaitDialog", "tell CS.NetClientThread.334.0 CS.NetReconnect.344.1"}));

    // The answer comes after all.
    net.unbindMsgExHandler(NetMsgDef::S_RECONNECT);
    server->Clients()[0]->Send(NetMsgDef::S_RECONNECT, MsgData_sReconnect());
    ASSERT_TRUE(UntilNoted("hide UICommonTk"));

    // The player leaves for the login while the connection is lost.
    StopServerAndReservePort();
    session->Take();
    ASSERT_TRUE(UntilNoted("connect"));
    session->Take();
    // The phase changes before the event is raised, so that its listeners already find the game at
    // the login.
    session->Stand(CurrentMap::AtLogin);
    CoreEntry::gEventMgr()->TriggerEvent(GE_BEGIN_LOADSCENE_LOGIN);
    Play(20);
    // The waiting dialog closes, and no attempt follows in 20 seconds.
    EXPECT_EQ(session->Take(), (Notes{"hide UIWaitDialog"}));
}

TEST_F(Reconnects, EnteringLoginClosesConnectionAndDialogs) {
    EnterMap();
    session->shown = {"UIWaitDialog"};
    CoreEntry::gEventMgr()->TriggerEvent(GE_BEGIN_LOADSCENE_LOGIN);
    EXPECT_FALSE(net.IsConnected()) << "an answer may come late";
    EXPECT_TRUE(session->shown.empty());
}

TEST_F(Reconnects, ConnectionClosesBeforeRoleDataIsCleared) {
    EnterMap();
    // Starts as true, so that the test also fails if the event is never raised.
    bool connected = true;
    CoreEntry::gEventMgr()->AddListener(GE_CLEANUP_USER_DATA,
                                        [&](GameEvent, EventParameter*) { connected = net.IsConnected(); });
    net.Reconnect()->onBtnGotoLogin();
    EXPECT_FALSE(connected) << "the data of the next role begin there";
}

TEST_F(Reconnects, ReconnectDependsOnMapAndOpenDialog) {
    EnterMap();
    StopServerAndReservePort();
    session->Stand(CurrentMap::AtLogin);
    ASSERT_TRUE(Until([&] { return !net.IsConnected(); }));
    // At the login a lost connection is left alone.
    Play(20);
    EXPECT_EQ(session->Take(), Notes());

    // A dialog in front of the player isn't replaced; when it is closed, the connection comes back.
    session->Stand(CurrentMap::InMap);
    session->shown = {"UICommonTk"};
    Play(20);
    EXPECT_EQ(session->Take(), Notes());
    // Without a connection the slot counts as asked, although nothing was requested, which keeps
    // callers from sending.
    EXPECT_TRUE(BagData::Instance().IsAsked(0, 0)) << "a request would be lost";
    session->shown.clear();
    Play(0.2);
    EXPECT_THAT(session->Take(), Contains("connect"));
    net.Reconnect()->onBtnGotoLogin();
    session->Take();

    session->Stand(CurrentMap::InCrossMap);
    // The reply comes from within Send: no frame runs before the notes are compared. On a cross
    // map the player is told of the loss instead of being reconnected.
    QEND::Send(MsgData_cLeaveGame());
    EXPECT_EQ(session->Take(), (Notes{"hide UIWaitDialog", "tell CS.NetClientThread.334.0 CS.NetClientThread.334.1"}));
    // Replaces the whole set, so the dialog from the call before is gone too. With this one open,
    // the same request stays without any message.
    session->shown = {"UICrossLoading"};
    QEND::Send(MsgData_cLeaveGame());
    EXPECT_EQ(session->Take(), Notes());
}

}  // namespace
