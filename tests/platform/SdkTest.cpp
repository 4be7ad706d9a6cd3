// The SDKs of the channels: the calls that their hosts get, and what the answers do in the game.
#include <gmock/gmock.h>

#include <filesystem>
#include <set>

#include "LogLines.h"
#include "config/ClientSetting.h"
#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "core/LuaMgr.h"
#include "data/PlayerData.h"
#include "engine/host/ScriptedHost.h"
#include "engine/io/Folders.h"
#include "engine/io/TempFolder.h"
#include "engine/object/Runtime.h"
#include "net/msg/Login.h"
#include "platform/KestrupSDK.h"
#include "platform/NoneSDK.h"
#include "platform/SDKMgr.h"
#include "platform/StandInHost.h"
#include "scene/MapMgr.h"
#include "session/Account.h"
#include "types.h"

namespace QEND {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Lua chunk that stands for the game's data tables. One goods row is put under id 5 into three
// tables, so that the payments of several channels find it. buy_android is in hundredths of the
// sum that the hosts get: 650 becomes "6.5" or, as a whole number, "6". The tokens in
// t_adjustevent are what the host receives with trackEvent, not the event names.
constexpr const char* goods = R"(
    local row = {buy_android = 650, iosshopid = "gold60", buy_id = "7", commodity_name = "Gold", description = "60 gold"}
    t_diamond = {[5] = row}
    t_diamondquellan = {[5] = row}
    t_diamondtnlw = {[5] = row}
    t_adjustevent = {{name = "Login", token = "tok1"}, {name = "Reach Achievement_5", token = "tok5"},
                     {name = "Paying Users", token = "pay"}, {name = "Unlocked Achievement", token = "first"},
                     {name = "Achieve Level", token = "25"}, {name = "Achieve Level_33", token = "33"},
                     {name = "Complete Chapter_1", token = "c1"}, {name = "Reach Achievement_6", token = "e6"}}
)";

// Runs a channel's SDK against a scripted host and records both directions: calls to the host in
// the script, events for the game in a list. Calls() and Events() hand out what is new since they
// were last asked, so each expectation covers just the steps before it, and a test that skips one
// finds the older entries in the next.
class ChannelSdks : public testing::Test {
protected:
    // The game's types have to be known to the runtime before StartChannel creates the object that
    // carries the SDK.
    ChannelSdks() { AddGameTypes(runtime.Types()); }

    // The default host answers doInit by sending "0" to the object and method named in the call's
    // first two arguments, here ThirdPartyObj and InitCallback. A test may start several channels
    // in a row: the script is then replaced, but the listeners of earlier starts are not removed
    // here.
    void StartChannel(SDK_TYPE channel, const std::string& host = R"({"activity": "Main", "classes": {"Main": {
            "doInit": {"send": [["{0}", "{1}", "0"]]}, "login": {}, "logout": {}, "exit": {}, "pay": {},
            "submitRoleData": {}, "onLoginRsp": {}, "getPlatformId": {"result": "31"}, "trackEvent": {},
            "roleLogin": {}, "updateRoleInfo": {}}}})") {
        // The channel is chosen by the number of its enum value in the settings, so they are
        // loaded before Init. PartnerId 12 turns up again in the expected payment texts.
        ClientSetting::Instance().ReloadBackParam(
            "thirdPartyComponent=" + std::to_string(static_cast<int32_t>(channel)) + "\nPartnerId=12");
        script = engine::ScriptedHost::Start(engine::Shared<engine::Host>(), host);
        // Listening starts before Init, otherwise the event of the initialisation would be lost.
        for (GameEvent event :
             {GE_THIRDPARTY_INIT, GE_THIRDPARTY_LOGIN, GE_THIRDPARTY_LOGOUT, GE_THIRDPARTY_PAY, GE_THIRDPARTY_EXIT})
            CoreEntry::gEventMgr()->AddListener(event, [this](GameEvent ge, EventParameter* parameter) {
                // An event is noted as its distance from GE_THIRDPARTY_INIT, then the parameter's
                // number and text with no space between them. "3 0done" is a payment with number 0
                // and text "done"; a bare "2" is a logout without a parameter.
                std::string text = std::to_string(ge - GE_THIRDPARTY_INIT);
                if (parameter) text += " " + std::to_string(parameter->intParameter) + parameter->stringParameter;
                events.push_back(text);
            });
        sdkManager().Init(*runtime.Create("ThirdPartyObj"));
        // The host's answer to doInit is handled in a step, as in SendHostAnswer, so the channel
        // is ready when StartChannel returns.
        Step();
    }
    static SDKMgr& sdkManager() { return SDKMgr::Instance(); }
    void Step(double seconds = 0.02) { runtime.Step(seconds); }
    void SendHostAnswer(const char* method, const char* text) {
        engine::Shared<engine::Host>().SendToGame("ThirdPartyObj", method, text);
        Step();
    }
    // Hands over the list and leaves an empty one behind.
    std::vector<std::string> Events() { return std::exchange(events, {}); }
    // Returns the calls that the host has got since the last time.
    std::vector<std::string> Calls() {
        // Each call becomes its method and arguments, separated by spaces, such as "trackEvent
        // tok5". The index stays at the end of the list, so no call is returned twice.
        std::vector<std::string> calls;
        for (; reportedCallCount < script->Calls().size(); ++reportedCallCount) {
            std::string call = script->Calls()[reportedCallCount].method;
            for (const engine::Value& argument : script->Calls()[reportedCallCount].arguments)
                call += " " + argument.ToText();
            calls.push_back(call);
        }
        return calls;
    }

    LogLines log;
    engine::Runtime runtime;
    engine::Ptr<engine::ScriptedHost> script;
    // Index into the calls of the current script. StartChannel doesn't reset it, so a test that
    // starts a second channel has to set it itself.
    size_t reportedCallCount = 0;
    std::vector<std::string> events;
};

// The rows share one SDK and run in order: the state expected in a row is what the earlier answers
// left, changed by its own.
TEST_F(ChannelSdks, HostAnswersUpdateLoginAndRaiseEvents) {
    StartChannel(SDK_TYPE::VORKEL);
    EXPECT_THAT(Calls(), ElementsAre("doInit ThirdPartyObj InitCallback LoginCallback LoginOutCallback PayCallBack "
                                     "ExitCallback"));
    EXPECT_THAT(Events(), ElementsAre("0"));

    struct Row {
        const char *method, *text;
        std::vector<std::string> events;
        bool login;
        std::string user;
        std::vector<std::string> fields;
    };
    // The first field is the result, 0 for success. A login needs a user and a token: "0,u1"
    // changes nothing and raises nothing. Fields after the token are kept in order, empty ones
    // too, so "a,,b" gives three. A failed login ends the login but keeps the user's id, while a
    // successful logout clears id and fields. Payment result 2 reaches the game as 1, and a
    // refused logout or exit raises no event.
    const Row rows[] = {
        {"LoginCallback", "0,u1", {}, false, "", {}},
        {"LoginCallback", "0,u1,t1", {"1 0"}, true, "u1", {}},
        {"LoginCallback", "1", {"1 1"}, false, "u1", {}},
        {"LoginCallback", "0,u2,t2,a,,b", {"1 0"}, true, "u2", {"a", "", "b"}},
        {"LoginOutCallback", "1", {}, true, "u2", {"a", "", "b"}},
        {"PayCallBack", "0", {"3 0"}, true, "u2", {"a", "", "b"}},
        {"PayCallBack", "0,done", {"3 0done"}, true, "u2", {"a", "", "b"}},
        {"PayCallBack", "2", {"3 1"}, true, "u2", {"a", "", "b"}},
        {"ExitCallback", "1", {}, true, "u2", {"a", "", "b"}},
        {"ExitCallback", "0", {"4 0"}, true, "u2", {"a", "", "b"}},
        {"LoginOutCallback", "0", {"2"}, false, "", {}},
        {"InitCallback", "1", {"0 0"}, false, "", {}},
    };
    for (const Row& row : rows) {
        SCOPED_TRACE(std::string(row.method) + " " + row.text);
        SendHostAnswer(row.method, row.text);
        EXPECT_EQ(Events(), row.events);
        EXPECT_EQ(sdkManager().IsLogin(), row.login);
        EXPECT_EQ(sdkManager().GetSDKUserId(), row.user);
        EXPECT_EQ(sdkManager().GetSDKParams(), row.fields);
    }
    EXPECT_THAT(testing::PrintToString(log.Take()), Not(HasSubstr("t2"))) << "a token is a secret";
}

// Five calls lead to three at the host. The first Logout finds nobody logged in, and the second
// Login finds u1 logged in already, so neither is sent.
TEST_F(ChannelSdks, LoginAndLogoutAreSentOnlyWhenNeeded) {
    StartChannel(SDK_TYPE::VORKEL);
    // Drops the doInit call, which isn't of interest here.
    Calls();
    sdkManager().Logout();
    sdkManager().Login();
    SendHostAnswer("LoginCallback", "0,u1,t1");
    sdkManager().Login();
    sdkManager().Logout();
    sdkManager().Exit();
    EXPECT_THAT(Calls(), ElementsAre("login", "logout", "exit"));
}

TEST_F(ChannelSdks, HostFailuresRaiseFailureEvents) {
    // This host knows just login, and that fails. Initialisation, payment and logout therefore
    // meet a method that doesn't exist.
    StartChannel(SDK_TYPE::VORKEL, R"({"activity": "Main", "classes": {"Main": {"login": {"error": "offline"}}}})");
    EXPECT_THAT(Events(), ElementsAre("0 0")) << "no doInit";
    sdkManager().Login();
    EXPECT_THAT(Events(), ElementsAre("1 1"));
    CoreEntry::gLuaMgr()->DoString(goods);
    // Lets the wait between payments pass and has the goods in place, so that the failure below
    // comes from the host and not from an earlier check.
    Step(2);
    sdkManager().Pay("order", 5, "");
    EXPECT_THAT(Events(), ElementsAre("3 1"));

    // A logout leads to the login, although this host can't log out.
    SendHostAnswer("LoginCallback", "0,u1,t1");
    Events();
    sdkManager().Logout();
    EXPECT_THAT(Events(), ElementsAre("2"));
    // Nobody is logged in any more, yet the event comes again: it depends on where the player is,
    // not on the login.
    sdkManager().Logout();
    EXPECT_THAT(Events(), ElementsAre("2"));
    // The map manager's start is all that changes before the next Logout, and it is what silences
    // the event.
    MapMgr::Instance().Init();
    sdkManager().Logout();
    EXPECT_THAT(Events(), IsEmpty()) << "he is there already";
}

TEST_F(ChannelSdks, DamagedGoodsRowsFailPayment) {
    // The rows get the ids 1 to 3 by their position. In the first, numbers and texts are swapped
    // compared with a normal row, which is tolerated: 60 becomes "60" and "650" becomes 6.5. The
    // second has a price that is no number, and the third isn't a table at all.
    CoreEntry::gLuaMgr()->DoString(R"(t_diamondtnlw = {
        {iosshopid = 60, buy_id = 7, buy_android = "650"}, {iosshopid = "a", buy_android = "dear"}, 3})");
    StartChannel(SDK_TYPE::KESTRUP);
    Calls(), Events();
    Step(2);
    sdkManager().Pay("o1", 1, "");
    EXPECT_THAT(
        Calls(),
        ElementsAre(HasSubstr(R"("productId":"60","orderID":"o1","partnerId":"12","shopId":"7","price":"6.5")")));
    // Both rows are refused before the host is called, and the game still learns of the failure.
    for (int32_t damaged : {2, 3}) {
        Step(2);
        sdkManager().Pay("o2", damaged, "");
        EXPECT_THAT(Calls(), IsEmpty());
        EXPECT_THAT(Events(), ElementsAre("3 1"));
    }
}

// No SDK belongs to the number 77. Init reports a failure, and a Login after it has to do no harm.
TEST_F(ChannelSdks, UnknownChannelFailsToInitialize) {
    StartChannel(static_cast<SDK_TYPE>(77));
    EXPECT_THAT(Events(), ElementsAre("0 0"));
    sdkManager().Login();
    EXPECT_FALSE(sdkManager().IsLogin());
}

// The whole text is compared, so the order of the fields and the quotes around numbers count as
// well as the values.
TEST_F(ChannelSdks, PaymentsSendFieldsOfTheirChannel) {
    struct Row {
        SDK_TYPE channel;
        const char* json;
    };
    // The same purchase looks different for each channel. The price of 650 is sent as "6" by
    // VORKEL and as "6.5" by KESTRUP, while the other two send none. The third argument of Pay,
    // "more", appears for ZORVU alone.
    const Row rows[] = {
        {SDK_TYPE::VORKEL,
         R"({"orderId":"o1","serverId":"3","productId":"gold60","productName":"Gold","productDes":"60 gold","payMoney":"6",)"
         R"("roleId":"99","roleName":"Anna","roleLevel":"0","vipLevel":"0","serverName":"East","GuildName":"","PartnerId":"12"})"},
        {SDK_TYPE::ZORVU,
         R"({"roleid":"99","roleName":"Anna","roleLevel":"8","serverCode":"3","serverName":"East","params":"more"})"},
        {SDK_TYPE::QUELLAN,
         R"({"partnerId":"12","roleid":"99","serverCode":"3","productId":"gold60","shopId":"7","orderID":"o1"})"},
        {SDK_TYPE::KESTRUP,
         R"({"roleId":"99","roleName":"Anna","serverId":"3","productId":"gold60","orderID":"o1","partnerId":"12","shopId":"7","price":"6.5"})"},
    };
    CoreEntry::gLuaMgr()->DoString(goods);
    // Role, name and server are set once, as starting another channel leaves them as they are.
    PlayerData::Instance().RoleID = 99;
    PlayerData::Instance().BaseAttr->Name = "Anna";
    PlayerData::Instance().BaseAttr->SetLevel(8);
    Account::Instance().ServerId = 3;
    Account::Instance().ServerName = "East";
    for (const Row& row : rows) {
        SCOPED_TRACE(static_cast<int>(row.channel));
        StartChannel(row.channel);
        // The new host begins with an empty list of calls while the index still belongs to the
        // host before. Setting it to the end also skips the doInit of this start.
        reportedCallCount = script->Calls().size();
        Events();
        Step(2);
        sdkManager().Pay("o1", 5, "more");
        EXPECT_THAT(Calls(), ElementsAre(std::string("pay ") + row.json));
        EXPECT_THAT(Events(), IsEmpty());
        Step(2);
        sdkManager().Pay("o2", 6, "");
        EXPECT_THAT(Calls(), IsEmpty()) << "nothing is sold under this id";
        // Contains instead of an exact list: every start has added its listeners again, so one
        // failure can be noted more than once in the later rounds.
        EXPECT_THAT(Events(), testing::Contains("3 1"));
    }

    // The wait is counted from the last attempt, which was the failed "o2". After 1.4 seconds "o3"
    // is refused, although the last payment that reached the host is 3.4 seconds old. The refused
    // attempt doesn't start the wait anew: 0.11 seconds later, at 1.51, "o4" goes through.
    Step(1.4);
    sdkManager().Pay("o3", 5, "");
    EXPECT_THAT(Calls(), IsEmpty()) << "too soon";
    // The order's id is stored even if the payment is refused.
    EXPECT_EQ(sdkManager().GetOrderId(), "o3");
    Step(0.11);
    sdkManager().Pay("o4", 5, "");
    EXPECT_EQ(Calls().size(), 1u);
}

// Result 2 is a login halfway: its fields go to the game, OnLoginRsp carries the answer back to
// the host, and the host then sends the usual result 0 with user and token.
TEST_F(ChannelSdks, TwoStepLoginCompletes) {
    StartChannel(SDK_TYPE::POM);
    Events();
    SendHostAnswer("LoginCallback", "2,a,b");
    EXPECT_THAT(Events(), ElementsAre("1 2"));
    EXPECT_THAT(sdkManager().GetSDKParams(), ElementsAre("a", "b"));
    Calls();
    sdkManager().OnLoginRsp("signed");
    EXPECT_THAT(Calls(), ElementsAre("onLoginRsp signed"));
    SendHostAnswer("LoginCallback", "0,u1,t1,c");
    // User and token are taken off the front, and the fields of the first step are replaced, not
    // extended.
    EXPECT_THAT(sdkManager().GetSDKParams(), ElementsAre("c"));
    Events();
    // With the login complete, a late first step has to be ignored, or it would start the login
    // over.
    SendHostAnswer("LoginCallback", "2,late");
    EXPECT_THAT(Events(), IsEmpty());

    EXPECT_TRUE(sdkManager().IsMultyPlatform());
    EXPECT_EQ(sdkManager().GetPlatformId(), "31");
    // The manager keeps no number of its own: what is assigned here is read back from the
    // settings.
    sdkManager().PartnerId = 77;
    EXPECT_EQ(ClientSetting::Instance().PartnerId(), 77);
    Calls();
    // The event alone makes the SDK submit the role's data; nobody calls the manager for it.
    CoreEntry::gEventMgr()->TriggerEvent(GE_MEINFO);
    EXPECT_THAT(Calls(), ElementsAre(HasSubstr(R"({"submitType":"1","serverName":)")));
}

// Calls() is asked once, at the end, so the single "login" also proves that doInit wasn't sent.
// The event "0" comes without the host, and GE_MEINFO leads to no submission as there is no SDK
// object.
TEST_F(ChannelSdks, ChannelNoneForwardsOnlyLogin) {
    StartChannel(SDK_TYPE::NONE);
    EXPECT_THAT(Events(), ElementsAre("0"));
    EXPECT_FALSE(sdkManager().GetSdk());
    EXPECT_FALSE(sdkManager().IsMultyPlatform());
    sdkManager().Login();
    CoreEntry::gEventMgr()->TriggerEvent(GE_MEINFO);
    EXPECT_THAT(Calls(), ElementsAre("login"));
}

TEST_F(ChannelSdks, TestChannelLogsInWithGivenName) {
    StartChannel(SDK_TYPE::TEST);
    Events();
    // The name "0" counts as no name, so the Login after it does nothing.
    sdkManager().SetNoneSdkUid("0");
    sdkManager().Login();
    EXPECT_THAT(Events(), IsEmpty());
    sdkManager().SetNoneSdkUid("anna");
    sdkManager().Login();
    EXPECT_THAT(Events(), ElementsAre("1 0"));
    EXPECT_EQ(sdkManager().GetSDKUserId(), "anna");
    EXPECT_EQ(sdkManager().GetSDKParams().size(), 1u);
    sdkManager().Logout();
    EXPECT_FALSE(sdkManager().IsLogin());
    // Covers everything since the start: initialisation, login and logout all took place without
    // the host.
    EXPECT_THAT(Calls(), IsEmpty());
}

// The role's data come from the list of roles, as the role isn't in the world yet.
TEST_F(ChannelSdks, RoleLoginUsesDataFromRoleList) {
    StartChannel(SDK_TYPE::KESTRUP);
    auto role = engine::New<MsgData_sLoginRole>();
    role->ID = 7;
    role->Name = "Mira";
    role->Level = 12;
    auto roles = engine::New<MsgData_sRoleInfo>();
    roles->Roles = {role};
    // The account is set up before the event is raised, as it takes the list of roles from it.
    Account::Instance().Init();
    CoreEntry::gEventMgr()->TriggerEvent(GE_SC_ROLE_INFO, EventParameter::Get(roles));
    Calls();
    // Reached through the object because the SDK is a component that Init has put there.
    runtime.Find("ThirdPartyObj")->GetComponent<KestrupSDK>()->RoleLogin();
    EXPECT_THAT(Calls(), ElementsAre(HasSubstr(R"("roleId":"7","roleName":"Mira","roleLevel":"12")")));
}

// A milestone is sent when a value crosses its limit, and once for each role. Names are looked up
// in t_adjustevent, and those without an entry there are dropped silently.
TEST_F(ChannelSdks, MilestonesAreTrackedOncePerRole) {
    StartChannel(SDK_TYPE::KESTRUP);
    Calls();
    // Puts the value before and after the change into the two long parameters, from which a
    // crossing can be recognised.
    auto raise = [](GameEvent event, int64_t before, int64_t now) {
        auto parameter = EventParameter::Get();
        parameter->longParameter = before;
        parameter->longParameter1 = now;
        CoreEntry::gEventMgr()->TriggerEvent(event, parameter);
    };
    sdkManager().TrackEvent(207, 0);
    EXPECT_THAT(Calls(), IsEmpty()) << "the scripts' table is not there yet";
    CoreEntry::gLuaMgr()->DoString(goods);
    PlayerData::Instance().RoleID = 99;

    // The limit is 35000. Going from 35000 to 36000 starts on it and so doesn't cross it, while
    // 34999 to 35000 does. The second identical change is dropped, as this role has had the
    // milestone.
    raise(GE_PLAYER_POWER, 35000, 36000);
    EXPECT_THAT(Calls(), IsEmpty());
    raise(GE_PLAYER_POWER, 34999, 35000);
    raise(GE_PLAYER_POWER, 34999, 35000);
    EXPECT_THAT(Calls(), ElementsAre("trackEvent tok5"));
    PlayerData::Instance().RoleID = 100;
    raise(GE_PLAYER_POWER, 34999, 35000);
    EXPECT_THAT(Calls(), ElementsAre("trackEvent tok5")) << "another role";

    // The level is read from the player's data, the event's own numbers are 0. Level 25 uses the
    // plain name "Achieve Level", level 33 the one with its number, and 34 has no entry. The
    // role's update is sent first in all three cases.
    for (auto [level, event] : {std::pair(25, "trackEvent 25"), std::pair(33, "trackEvent 33"), std::pair(34, "")}) {
        PlayerData::Instance().BaseAttr->SetLevel(level);
        raise(GE_PLAYER_LV, 0, 0);
        std::vector<std::string> calls = Calls();
        // Stops here if nothing was sent, as the next line reads the first call.
        ASSERT_FALSE(calls.empty());
        EXPECT_THAT(calls[0], HasSubstr("updateRoleInfo"));
        EXPECT_EQ(calls.size() > 1 ? calls[1] : "", event) << level;
    }

    struct Row {
        OPERATE_DATA_TYPE operation;
        int32_t value;
        std::vector<std::string> calls;
    };
    // Opening chapter 2 completes chapter 1, hence c1; opening 7 would need an entry for chapter
    // 6, which the table lacks. The equipment's limit is 10500: one less sends nothing, and
    // reaching it a second time sends nothing more.
    for (const Row& row :
         {Row{OPERATE_DATA_TYPE::OPEN_CHAPTER, 2, {"trackEvent c1"}}, Row{OPERATE_DATA_TYPE::OPEN_CHAPTER, 7, {}},
          Row{OPERATE_DATA_TYPE::EQUIP_POWER, 10499, {}}, Row{OPERATE_DATA_TYPE::EQUIP_POWER, 10500, {"trackEvent e6"}},
          Row{OPERATE_DATA_TYPE::EQUIP_POWER, 10500, {}}}) {
        sdkManager().TrackEvent(static_cast<int32_t>(row.operation), row.value);
        EXPECT_EQ(Calls(), row.calls) << static_cast<int>(row.operation) << " " << row.value;
    }
    // A first recharge gives two milestones, and their order is fixed by the expectation.
    auto recharge = EventParameter::Get(static_cast<int32_t>(OPERATE_DATA_TYPE::RECHARGE));
    recharge->longParameter = 1;
    sdkManager().OnOperateDataChange(recharge.Get());
    EXPECT_THAT(Calls(), ElementsAre("trackEvent first", "trackEvent pay"));
}

// The server recognises a player by his proof. It is kept in two files, and survives the loss of either: without it his
// roles would be lost.
TEST(StandInHosts, LoginTokenSurvivesLossOfEitherFile) {
    // The folder outlives the rounds, while each round has a runtime of its own, as if the game
    // had been started again.
    engine::TempFolder folder;
    std::set<std::string> tokens;
    // The first round removes a file that doesn't exist, which is no error, and creates the token.
    // The second loses the preferences, the third the account. The third passes only if the second
    // has written the preferences again, as otherwise both files would be gone by then.
    for (const char* lost : {"nothing", "preferences.json", "account.json"}) {
        std::filesystem::remove(folder.Path() + "/" + lost);
        engine::Runtime runtime;
        AddGameTypes(runtime.Types());
        // Has to be set before the login, which reads and writes the token there.
        engine::Shared<engine::Folders>().persistent = folder.Path();
        ClientSetting::Instance().ReloadBackParam("thirdPartyComponent=" +
                                                  std::to_string(static_cast<int32_t>(SDK_TYPE::VORKEL)));
        SDKMgr::Instance().Init(*runtime.Create("ThirdPartyObj"));
        StandInHost::SetAccount("anna");
        runtime.Create("Host")->AddComponent<StandInHost>()->LogIn("ThirdPartyObj");
        runtime.Step(0.02);
        tokens.insert(SDKMgr::Instance().GetSDKToken());
    }
    // A set keeps equal texts once, so a single entry means that all three rounds got the same
    // token of 32 characters.
    EXPECT_THAT(tokens, ElementsAre(testing::SizeIs(32)));
}

}  // namespace
}  // namespace QEND
