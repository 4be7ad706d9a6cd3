// The game's requests to the phone, apart from the store: push notifications, the report of an installation, and facts
// about the device.
#include <gmock/gmock.h>

#include <regex>

#include "LogLines.h"
#include "config/ClientSetting.h"
#include "engine/codec/Base64.h"
#include "engine/codec/Md5.h"
#include "engine/device/Device.h"
#include "engine/host/HostError.h"
#include "engine/host/ScriptedHost.h"
#include "engine/io/Folders.h"
#include "engine/io/Preferences.h"
#include "engine/io/TempFolder.h"
#include "engine/object/Runtime.h"
#include "engine/object/Transform.h"
#include "platform/DeviceUtil.h"
#include "platform/GuangDianTongCall.h"
#include "platform/PushManager.h"
#include "platform/ThirdPartyEntry.h"
#include "types.h"

namespace QEND {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class PhoneServices : public testing::Test {
protected:
    // Registers the game's types with the runtime before a test adds components.
    PhoneServices() { AddGameTypes(runtime.Types()); }
    // `script` stays empty until this is called, so CalledMethods needs a started host.
    void StartHost(const char* host) { script = engine::ScriptedHost::Start(engine::Shared<engine::Host>(), host); }
    std::vector<std::string> CalledMethods() {
        std::vector<std::string> calls;
        for (const auto& call : script->Calls()) calls.push_back(call.method);
        return calls;
    }

    LogLines log;
    engine::Runtime runtime;
    engine::Ptr<engine::ScriptedHost> script;
};

// Describes the phone's side: which classes and methods exist, what they return, and what they
// send. getInstance hands out the object Push, and registerPush answers with a message to
// OnCallBack of the scene object [PushManager], as a started service would.
constexpr const char* pushHost = R"({"activity": "Main", "classes": {"Main": {},
    "com.movri.sdk.push.PushManager": {"getInstance": {"object": "Push"}},
    "Push": {"init": {}, "enableDebug": {}, "setAccessId": {}, "setAccessKey": {}, "getAccessId": {"result": 1}, "getToken": {"result": "token"},
             "registerPush": {"send": [["[PushManager]", "OnCallBack", "{\"method\": \"OnStartFinish\", \"success\": true, \"msg\": \"ok\"}"]]},
             "unregisterPush": {}}}})";

TEST_F(PhoneServices, PushServiceStartsOnlyWithSettings) {
    StartHost(pushHost);
    xgPush::PushDeviceTokenInfo();
    // Without an id and a key the phone isn't called at all, not even for the instance.
    EXPECT_TRUE(CalledMethods().empty());
    ClientSetting::Instance().ReloadBackParam("PushAccessId=2100000000\nPushAccessKey=AB12CD34EF56");
    xgPush::PushDeviceTokenInfo();
    // The message of registerPush is delivered in this frame. The token is requested in reply to
    // it, which is why getToken comes last.
    runtime.Step(0.02);
    EXPECT_THAT(CalledMethods(), ElementsAre("getInstance", "init", "enableDebug", "setAccessId", "setAccessKey",
                                             "registerPush", "getToken"));
}

TEST_F(PhoneServices, PushAnswerReachesItsRequester) {
    StartHost(pushHost);
    PushManager& push = PushManager::Instance();
    // Nobody has asked yet. Such an answer must do no harm, and it isn't kept for a later
    // requester either: `heard` doesn't contain "early".
    push.OnCallBack(R"({"method": "OnStopFinish", "success": true, "msg": "early"})");
    std::string heard;
    push.StopPushService([&](bool success, const std::string& text) { heard += (success ? "+" : "-") + text; });
    push.OnCallBack(R"({"method": "OnStopFinish", "success": false, "msg": "no"})");
    // An unknown method without a text is ignored. The result "-no" shows that the callback ran
    // once, with the failure and its text.
    push.OnCallBack(R"({"method": "OnElse", "success": true})");
    EXPECT_EQ(heard, "-no");
    // A second manager gives way to the first: its object is gone after one frame, and Instance
    // still returns the old one.
    runtime.Create("another")->AddComponent<PushManager>();
    runtime.Step(0.02);
    EXPECT_FALSE(runtime.Find("another"));
    EXPECT_EQ(&PushManager::Instance(), &push);
}

struct HostBehavior {
    engine::ScriptedHost::ReplyMode replyMode;
    int tokens;  // how often getToken was called after one frame; the next one: after 10 seconds more
    int tokensLater;
};

class UnreliableHosts : public PhoneServices, public testing::WithParamInterface<HostBehavior> {};

TEST_P(UnreliableHosts, PushFailuresDoNotStopGame) {
    ClientSetting::Instance().ReloadBackParam("PushAccessId=2100000000\nPushAccessKey=AB12CD34EF56");
    StartHost(pushHost);
    // Set after the start and before the first call, so that all the calls of the push service
    // meet this behavior.
    script->replyMode = GetParam().replyMode;
    xgPush::PushDeviceTokenInfo();
    runtime.Step(0.02);
    EXPECT_EQ(std::ranges::count(CalledMethods(), "getToken"), GetParam().tokens);
    runtime.Step(10);
    EXPECT_EQ(std::ranges::count(CalledMethods(), "getToken"), GetParam().tokensLater);
    // In this mode the calls themselves return proper results, so the exception below would not
    // come.
    if (script->replyMode == engine::ScriptedHost::ReplyMode::Late) return;  // only its messages come late
    EXPECT_THROW(PushManager::Instance().GetAccessId(), engine::HostError);
    // Reading the first character is fine for an empty line as well: std::string gives a zero
    // character there.
    for (const std::string& line : log.Take()) EXPECT_NE(line[0], 'X') << line;
}

// With Late the start message misses the first frame and arrives within the next 10 seconds, so
// the token requests go from 0 to 1. With Silent and Garbled no usable message arrives, and the
// token is never requested.
INSTANTIATE_TEST_SUITE_P(, UnreliableHosts,
                         testing::Values(HostBehavior{engine::ScriptedHost::ReplyMode::Late, 0, 1},
                                         HostBehavior{engine::ScriptedHost::ReplyMode::Silent, 0, 0},
                                         HostBehavior{engine::ScriptedHost::ReplyMode::Garbled, 0, 0}));

TEST_F(PhoneServices, CallsFailWithoutHost) {
    PushManager& push = PushManager::Instance();
    EXPECT_THROW(push.GetToken(), engine::HostError);
    EXPECT_THROW(DeviceUtil::GetBatteryLevel(), engine::HostError);
    // A successful start makes the manager ask for the token, which no host can give here. The
    // test fails if an exception gets out of OnCallBack.
    push.OnCallBack(R"({"method": "OnStartFinish", "success": true})");
}

TEST_F(PhoneServices, BatteryBrandAndNetworkAreReported) {
    StartHost(R"({"activity": "Main", "classes": {"Main": {}, "com.dorbin.marnloft.MiddleCS": {
        "GetAndroidBatteryLevel": {"result": 80}, "GetBrand": {"result": "Owl"}}}})");
    EXPECT_EQ(DeviceUtil::GetBatteryLevel(), 80);
    EXPECT_EQ(Miscellaneous::GetBrand(), "Owl");
    // The network state comes from the device object and not from a method of the host, so the
    // script has no entry for it. The carrier's network is reported as 2.
    engine::Shared<engine::Device>().network = engine::Reachability::Carrier;
    EXPECT_EQ(DeviceUtil::GetNetState(), 2);
}

// ThirdPartyEntry looks for its image in its first frame, so that its children can be added before that.
TEST_F(PhoneServices, ThirdPartyEntryShowsBackgroundTexture) {
    ClientSetting::Instance().ReloadBackParam("IS_USERBGCONFIG=1");
    engine::SceneObject* entry = runtime.Create("entry");
    entry->AddComponent<ThirdPartyEntry>();
    engine::SceneObject* window = runtime.Create("Window");
    // The window becomes a child after the component was added but before the first frame, so it
    // is still found.
    window->GetTransform().SetParent(&entry->GetTransform());
    auto* image = window->AddComponent<engine::RawImage>();
    const auto picture = engine::New<engine::Texture>(4, 4);
    // Set before the entry has found its image; the texture is kept and shown once it has.
    ThirdPartyEntry::SetTextureBg(picture);
    runtime.Step(0.02);
    EXPECT_EQ(image->GetTexture(), picture);
}

TEST_F(PhoneServices, InstallationReportIsSignedAndEncrypted) {
    // A space becomes a plus sign, the slash %2F, and é the two bytes of its UTF-8 form, C3 and
    // A9, with hex digits in upper case.
    EXPECT_EQ(GuangDianTongCall::UrlEncode("a b/c é"), "a+b%2Fc+%C3%A9");
    ClientSetting::Instance().ReloadBackParam(
        "AdReportServer=http://ads.example\nAdReportApp=1100000000\nAdReportAdvertiser=12345\n"
        "AdReportSignKey=0123456789abcdef\nAdReportEncryptKey=ABCDEFGH12345678\nAdReportDevice=00ff");
    const GuangDianTongCall call;
    const std::string query = call.query_string(), page = "http://ads.example/conv/app/1100000000/conv?" + query;
    EXPECT_TRUE(std::regex_match(query, std::regex("muid=00ff&conv_time=[0-9]{10,}")));
    // The signed text is the key, the method and the page, joined by "&". The page is encoded
    // first, so that its own "&" can't be taken for a separator.
    EXPECT_EQ(call.signature(),
              engine::Md5::Of("0123456789abcdef&GET&" + GuangDianTongCall::UrlEncode(page)).UpperHex());
    // The key undoes what it did.
    std::string text;
    const std::string key = call.encrypt_key();
    // XOR with the same key restores the text. As `text` grows by one character per byte, its size
    // is the index of the current byte, and the remainder repeats the key: with a key of 16
    // characters, byte 17 uses key[1].
    for (uint8_t byte : engine::DecodeBase64(call.data()))
        text += static_cast<char>(byte ^ key[text.size() % key.size()]);
    EXPECT_EQ(text, query + "&sign=" + call.signature());
    EXPECT_THAT(call.GetUrl(), HasSubstr("&conv_type=MOBILEAPP_ACTIVITE&app_type=IOS&advertiser_id=12345"));
    // The device's identifier belongs in the request but must not show up in the log.
    for (const std::string& line : log.Take()) EXPECT_EQ(line.find("00ff"), line.npos) << line;
}

TEST_F(PhoneServices, InstallationIsReportedOnceAndOnlyWithSettings) {
    engine::TempFolder folder;
    engine::Shared<engine::Folders>().packaged = folder.Path();
    GuangDianTongCall().WWWRequestAtFirst();  // no server is set
    ClientSetting::Instance().ReloadBackParam(
        "AdReportServer=file:///etc\nAdReportApp=1\nAdReportAdvertiser=1\nAdReportSignKey=1\n"
        "AdReportEncryptKey=1\nAdReportDevice=1");
    auto call = engine::New<GuangDianTongCall>();
    auto sent = [&] {
        int count = 0;
        // Attempts are counted by the line that the call logs for each of them.
        for (const std::string& line : log.Take()) count += line.find("请求广点通") != line.npos;
        return count;
    };
    call->WWWRequestAtFirst();
    call->WWWRequestAtFirst();
    // The log is read here for the first time, so the count also covers the call without settings,
    // which logged no attempt. The two calls with the file address make one each: the first is
    // over at once and doesn't block the second.
    EXPECT_EQ(sent(), 2) << "a refused address ends the attempt";

    // Replaces the server alone; the other values set above still apply.
    ClientSetting::Instance().ReloadBackParam("AdReportServer=http://127.0.0.1:1");
    call->WWWRequestAtFirst();
    // No frame has run since the call before, so its request is still under way and this call
    // starts no other.
    call->WWWRequestAtFirst();
    EXPECT_EQ(sent(), 1);
    // An attempt alone doesn't mark the installation as reported, so a later start can try again.
    EXPECT_EQ(engine::Shared<engine::Preferences>().GetInt(GuangDianTongCall::UserDataKey), 0);
}

}  // namespace
}  // namespace QEND
