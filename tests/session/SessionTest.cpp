// A player's whole way through the game, led by a script, and the event that each message of the server raises.
#include "Listener.h"
#include "core/EventNames.h"
#include "engine/base/Find.h"
#include "engine/text/Numbers.h"
#include "engine/text/Text.h"
#include "net/msg/Growth.h"
#include "session/OnlineSession.h"
#include "session/SessionGame.h"

namespace QEND {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

// Once the last chunk has run, C++ only waits: each answer of the servers raises an event whose
// handler notes it in way and sends the next request. The path is login, a third role, the home
// map, the cross server's map, the home map again, the role list, logout. A wrong or absent answer
// breaks the chain, so it shows as a timeout or as a different list.
TEST_F(OnlineSession, ScriptPlaysFromLoginToLogout) {
    StartServers();
    sample::Account& known = world.accounts["anna"];
    known.name = "anna";
    // Two roles exist beforehand, because the script creates one only when RoleNum is 2. The list
    // that comes after leaving holds three, so no second creation starts.
    for (const char* name : {"First", "Second"}) known.roles.push_back(world.MakeRole(name, 1));
    Account::Instance().Init();
    // The ports are known only at run time. They become globals in a chunk of their own, so the
    // long script below can stay a plain literal with braces of its own.
    Run(engine::Format("home, cross = {0}, {1}", server->Port(), crossServer->Port()));
    // way is global so that C++ can read it; the locals live on in the handlers. inside counts the
    // scenes entered: 1 leads to the cross server, 2 back home, 3 out of the game. While it is 0,
    // GE_CC_CrossConnect is ignored, as entering then follows from the created role. activity must
    // be set before the switch, since Enter sends it once the new connection stands.
    Run(R"(
        way = {}
        local function Note(...) way[#way + 1] = table.concat({...}, " ") end
        local activity, role, inside = 0, nil, 0
        local function Enter()
            account:SendReqEnterGame("anna", "127.0.0.1", "mac", "key", "channel", "", 1, 5, activity, 0, role)
        end

        On(E.GE_CONNECTINFO, function(_, p)
            Note("connection", p.intParameter)
            if p.intParameter == 8 then
                game:SendReqcLogin("anna", "pc", "game", 7, 0, 1, "", "sign", "mac", "1.0", "channel")
            end
        end)
        On(E.GE_LOGIN_MSG, function(_, p) Note("login", p.msgParameter.ResultCode, p.msgParameter.ServerID) end)
        On(E.GE_SC_ROLE_INFO, function()
            Note("roles", account.RoleNum)
            if account.RoleNum == 2 then account:SendReqCreateRole("Third", 2, 1, "channel", "") end
        end)
        On(E.GE_SC_CREATE_ROLE, function()
            Note("created", account:GetCurrRoleInfo().Name, account.SelectIndex, account.RoleNum)
            role = account:GetCurrRoleInfo().ID
            Enter()
        end)
        On(E.GE_SC_ENTER_SCENE, function(_, p)
            Note("map", p.msgParameter.MapID)
            game:SendReqMainPlayerEnterScene(0)
        end)
        On(E.GE_SC_MAINPLAYER_ENTER_SCENE, function()
            inside = inside + 1
            if inside == 1 then
                activity = 1
                game:ConnectCross("127.0.0.1", cross)
            elseif inside == 2 then
                activity = 0
                game:ConnectBackByCrossEnd("127.0.0.1", home)
            else
                game:SendReqLeaveGame()
            end
        end)
        On(E.GE_CC_CrossConnect, function()
            if inside == 0 then return end
            Note("switched", tostring(game.IsCrossLinking), tostring(game:GetNowConnectPort() == cross))
            Enter()
        end)
        On(E.GE_SC_LEAVE_GAME, function()
            Note("left")
            game:SendReqLogout()
        end)
        account.Username, account.ServerIP, account.ServerPort = "anna", "127.0.0.1", home
        game:connectGame("127.0.0.1", home)
    )");
    ASSERT_TRUE(Until([&] { return Global<std::vector<std::string>>("way").size() >= 12; }));
    // "left" is noted before the logout is even sent, so the twelve entries don't prove that it
    // arrived. The server's own account has to be awaited too.
    ASSERT_TRUE(Until([&] { return world.accounts["anna"].loginKey == 0; })) << "logged out";
    // "created Third 2 3" is the name, the index counted from 0, and the number of roles. The
    // second "switched true false" means that IsCrossLinking is still true in that event on the
    // way back, while the port is no longer that of the cross server.
    EXPECT_THAT(Global<std::vector<std::string>>("way"),
                ElementsAre("connection 6", "connection 8", "login 0 7", "roles 2", "created Third 2 3", "map 1001",
                            "switched true true", "map 2001", "switched true false", "map 1001", "roles 3", "left"));
    EXPECT_EQ(world.accounts["anna"].roles.back().name, "Third");
    // The script connected three times, to two servers, yet one record remains.
    EXPECT_EQ(Account::Instance().RecordServers().size(), 1u);
}

// "message:event", by the numbers that scripts use. Messages whose handler does something else are missing: see
// RelaysWithWorkTest.cpp.
constexpr std::string_view relayed = R"(
    6001:109 6003:110 6002:111 7001:112 8001:113 8003:114 7906:115 8075:117 8099:65 8050:66 8051:67 8057:76
    8052:69 8053:70 8054:71 8055:72 8056:73 9932:74 8089:75 8081:77 8082:78 8083:79 8084:80 8364:81 8007:25
    8036:26 8008:27 8551:28 8096:30 8011:32 8013:35 11193:36 8085:58 8027:33 8077:60 8059:125 8060:126
    8061:127 8063:129 8064:130 8065:131 8152:139 8153:140 8154:141 8155:142 8702:149 8703:150 8704:151
    8705:152 8706:153 8707:154 8708:155 9940:156 8076:44 8690:643 8691:644 8692:645 8388:651 8149:646 8239:647
    8246:648 8447:649 8131:650 11011:652 8070:133 9935:168 8421:189 8423:190 8422:191 8424:192 8425:193
    8732:194 8426:195 8650:196 8743:176 8744:177 8745:178 8746:179 8747:180 8748:181 8749:182 8750:197
    8451:654 8102:207 8103:208 8104:209 8105:210 8137:211 8140:212 8141:213 8646:50 8644:51 8645:52 8527:217
    8700:218 8701:219 8464:220 8698:221 8699:222 8978:223 8979:224 8980:225 8372:228 8479:229 8667:661
    8628:662 8633:663 8818:665 8627:664 8697:666 8709:667 8736:668 9037:669 8879:670 8735:671 8204:674
    8756:675 8758:676 8757:677 8755:678 8804:679 9941:680 8248:232 8249:233 8250:234 8456:235 8723:239
    8724:240 8725:241 8120:243 8390:684 8391:685 8392:686 8393:687 8394:688 8395:689 8396:690 8397:691
    8398:692 8399:693 8560:694 8561:696 8562:697 8563:698 8164:712 8165:713 8166:714 8167:716 8168:717
    8169:718 8170:719 8171:720 8522:721 11248:715 7032:723 7033:724 7034:725 7035:726 7036:727 8689:744
    8688:745 8810:743 8260:749 8262:747 8261:748 8439:751 8440:752 8434:753 8436:754 8437:755 8665:756
    8666:757 8637:758 8638:759 8639:760 8640:761 8641:762 8642:763 8643:764 8967:765 8968:766 8969:767
    7064:783 7065:784 8159:786 8160:788 8158:789 8161:790 8162:791 8737:793 8163:792 8807:795 8808:797
    8113:809 7154:802 7245:803 9947:805 9951:770 9950:771 8475:772 8476:773 8477:774 8478:775 8676:776
    8677:777 8678:778 9948:779 8465:812 8565:814 8923:816 8685:820 8558:818 8150:823 8850:824 8851:825
    9953:827 7913:835 7960:836 7930:839 8942:826 8849:41 11180:850)";

// Sends a message of each listed type with its default content and compares what is raised, pair
// by pair, in the order of sending. The list's order therefore matters only in that expected and
// messages are filled from it together.
TEST_F(OnlineSession, EveryMessageRaisesItsEvent) {
    Connect();
    // Equal means the same event and the same type object. The types are compared by address, not
    // by name.
    struct Heard {
        int32_t event;
        const engine::TypeInfo* record;
        bool operator==(const Heard&) const = default;
    };
    std::vector<Heard> heard, expected;
    std::vector<const MsgInfo*> messages;
    for (std::string_view pair : engine::SplitAny(relayed, " \n")) {
        // A line break followed by indentation yields empty pieces between the separators.
        if (pair.empty()) continue;
        // "8036:26" gives message 8036 here and event 26 below. An unknown number gives null,
        // which must stop the test before type() is called on it.
        messages.push_back(FindMsgInfo(engine::Parse<int16_t>(pair.substr(0, pair.find(':')))));
        ASSERT_TRUE(messages.back()) << pair;
        expected.push_back({engine::Parse<int32_t>(pair.substr(pair.find(':') + 1)), &messages.back()->type()});
    }
    // Listening to the whole range, not just to the listed events, needs no second list. The
    // filter inside does the selection.
    for (int32_t event = 1; event < NUM_EVENTS; ++event) {
        CoreEntry::gEventMgr()->AddListener(static_cast<GameEvent>(event),
                                            [&](GameEvent ge, EventParameter* parameter) {
                                                // Events without a message, such as those about the
                                                // connection, have no type to compare.
                                                if (!parameter || !parameter->msgParameter) return;
                                                // Listeners may raise further events with the same message: these don't
                                                // count.
                                                const Heard one{ge, &parameter->msgParameter->GetType()};
                                                // A message that raises a wrong event isn't noted,
                                                // unless that pair is listed as well. It leaves
                                                // heard too short, and the wait below fails.
                                                if (engine::Contains(expected, one)) heard.push_back(one);
                                            });
    }
    for (size_t i = 0; i < messages.size(); ++i) {
        // The type is known only at run time, so the number goes into an untyped MsgId and the
        // record is made from its type information.
        server->Clients()[0]->Send(MsgId<void>{messages[i]->cmd}, *NewMsg(messages[i]->type()));
        // A frame follows every twentieth message, at i = 19, 39 and so on. What remains after the
        // last full twenty is left to the wait below.
        if (i % 20 == 19) Frame();
    }
    // Expected rather than asserted: after a timeout the loop still runs and names the first place
    // where the two lists part.
    EXPECT_TRUE(Until([&] { return heard.size() >= expected.size(); }));
    for (size_t i = 0; i < std::min(heard.size(), expected.size()); ++i) {
        // One missing event shifts all later ones, so the first difference ends the test instead
        // of reporting the rest as well.
        ASSERT_EQ(heard[i].event, expected[i].event) << heard[i].record->Name();
        EXPECT_EQ(heard[i].record, expected[i].record) << heard[i].event;
    }
    EXPECT_EQ(heard.size(), expected.size());
}

TEST_F(OnlineSession, MessagesArriveDespiteFailingScripts) {
    // Both functions are replaced before connecting, so that a call to them on the way there fails
    // too, not only one made when the message comes.
    Run(R"(
        Net = {OnRegisterMsgType = function() error("of a test") end}
        ModelManager = {RegisterNetMsg = function() error("of a test") end}
    )");
    Connect();
    bool arrived = false;
    CoreEntry::gEventMgr()->AddListener(GE_SC_WingInfo, [&](GameEvent, EventParameter*) { arrived = true; });
    server->Clients()[0]->Send(NetMsgDef::S_WingInfo, MsgData_sWingInfo());
    EXPECT_TRUE(Until([&] { return arrived; }));
}

// If the scripts can't show a question, the game acts as if its last button was pressed. Otherwise a player who has
// lost his connection would be left in a world that stands still.
TEST_F(OnlineSession, UnshowableQuestionPressesItsLastButton) {
    std::string pressed;
    // The trailing space keeps the presses apart, so the text shows both their order and their
    // number.
    auto button = [&](const char* name) { return NetGame::Button{"", [&pressed, name] { pressed += name; }}; };
    auto game = engine::New<SessionGame>();
    // The first round leaves the scripts as they are. The second puts Lua's own error function in
    // place of both dialogs, so that calling them raises an error.
    for (const char* scripts : {"", "Common.ShowTipDlg = error Common.ShowTipSinginDlg = error"}) {
        Run(scripts);
        game->ShowTipsDialog("lost", "", button("again "), button("login "));
        game->ShowTipSinginDlg("lost", "", button("login "));
        // Of two buttons the second is pressed, and a single button counts as the last. Exchanging
        // empties the text for the next round.
        EXPECT_EQ(std::exchange(pressed, ""), "login login ") << scripts;
    }
    // Lua's print takes whatever arguments it gets and returns normally, which counts as a
    // question shown. The choice is then the player's, so nothing may be pressed.
    Run("Common.ShowTipDlg = print Common.ShowTipSinginDlg = print");
    game->ShowTipsDialog("lost", "", button("again "), button("login "));
    game->ShowTipSinginDlg("lost", "", button("login "));
    EXPECT_EQ(pressed, "");
}

TEST_F(OnlineSession, ConnectionChangesAreReported) {
    std::vector<int32_t> events;
    auto noteEvent = [&](GameEvent event, EventParameter* parameter) {
        // A closed connection is noted as -1 without touching its parameter; the other event is
        // noted by its number.
        events.push_back(event == GE_CONNECT_CLOSE ? -1 : parameter->intParameter);
    };
    CoreEntry::gEventMgr()->AddListener(GE_CONNECTINFO, noteEvent);
    CoreEntry::gEventMgr()->AddListener(GE_CONNECT_CLOSE, noteEvent);
    auto& game = NetLogicGame::Instance();
    auto loseConnection = [&] {
        log.Take();
        // The client can be connected before the server has listed it, and Clients()[0] needs an
        // entry.
        ASSERT_TRUE(Until([&] { return !server->Clients().empty(); }));
        server->Clients()[0]->Close("of a test");
        ASSERT_TRUE(Until([&] { return !CoreEntry::netMgr()->IsConnected(); }));
    };
    Connect();
    game.connectGame("127.0.0.1", server->Port());
    ASSERT_TRUE(Until([&] { return events.size() == 4; }));
    loseConnection();
    // Each of the two connects gives 6 and 8, and the one loss gives -1 twice. Handlers piled up
    // by the second call would add entries.
    EXPECT_THAT(std::exchange(events, {}), ElementsAre(6, 8, 6, 8, -1, -1)) << "however often it was called";

    // Nobody listens on that port.
    const int port = server->Port();
    server = nullptr;
    const Listener closed(-1, port);
    game.connectGame("127.0.0.1", port);
    // Bound after the attempt began but before frames are run to await its outcome. The text
    // "false" differs from a global that was never set.
    Run("Q.CoreEntry.netMgr:bindConnect(function(connected) answer = tostring(connected) end)");
    bool failed = false;
    ASSERT_TRUE(Until([&] {
        // Take hands out the lines once, so a hit has to be remembered across calls.
        for (const auto& line : log.Take()) failed = failed || line == "E connect game server failed!";
        return failed;
    }));
    // The attempt is announced with 6, but the 8 of an established connection doesn't follow.
    EXPECT_THAT(std::exchange(events, {}), ElementsAre(6));
    EXPECT_EQ(Global<std::string>("answer"), "false") << "so that a login screen can go on";

    // On the cross server the scripts alone follow the connection, and the messages still arrive.
    server = std::make_unique<sample::GameServer>(world, util);
    game.ConnectCross("127.0.0.1", server->Port());
    ASSERT_TRUE(Until([&] { return CoreEntry::netMgr()->IsConnected() && !server->Clients().empty(); }));
    bool arrived = false;
    CoreEntry::gEventMgr()->AddListener(GE_SC_WingInfo, [&](GameEvent, EventParameter*) { arrived = true; });
    server->Clients()[0]->Send(NetMsgDef::S_WingInfo, MsgData_sWingInfo());
    ASSERT_TRUE(Until([&] { return arrived; }));
    loseConnection();
    EXPECT_TRUE(events.empty());
    // ConnectCross raised neither 6, 8 nor -1. From here on changes are reported again, so this
    // has to come before the way back.
    game.AddConnectCB();
    // Port 50000 is passed as -15536, which is how a signed 16-bit number holds it. The game must
    // turn it back into 50000.
    game.ConnectBackByCrossEnd("127.0.0.1", server->Port() - 65536);
    ASSERT_TRUE(Until([&] { return events.size() == 1; })) << "scripts may know a high port as a negative number";
    EXPECT_EQ(game.GetNowConnectPort(), server->Port());
    loseConnection();
    // The 8 is still there from the way back, which raises no 6, unlike connectGame.
    EXPECT_THAT(events, ElementsAre(8, -1, -1));
}

}  // namespace
}  // namespace QEND
