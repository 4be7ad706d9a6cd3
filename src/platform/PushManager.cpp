#include "platform/PushManager.h"

#include "config/ClientSetting.h"
#include "core/Log.h"
#include "engine/host/Host.h"
#include "engine/host/HostError.h"
#include "engine/object/Runtime.h"
#include "engine/text/Json.h"
#include "engine/text/Numbers.h"
#include "session/NetLogicGame.h"

namespace QEND {
namespace {

struct RegisteredPushes {
    engine::Ref<PushManager> manager;
};

// Sends the token to the game server. Nothing is sent without one, since the player can't be reached then.
void SendTokenToServer(bool success, const std::string&) {
    if (!success) return;
    try {
        const std::string token = PushManager::Instance().GetToken();
        if (!token.empty()) NetLogicGame::Instance().SendDeviceTokenInfo(token);
    } catch (const engine::HostError& failure) {
        log::Error("the push service gives no token: {0}", failure.what());
    }
}

std::optional<PushManager::MethodInfo> ParseAnswer(const std::string& json) {
    try {
        const auto answer = engine::Json::Parse(json);
        return PushManager::MethodInfo{answer.Text("method", ""), answer.Bool("success", false),
                                       answer.Text("msg", "")};
    } catch (const std::runtime_error& failure) {
        log::Error("the push service can't be understood: {0}", failure.what());
        return {};
    }
}

}  // namespace

void PushManager::Describe(engine::Type<PushManager>& type) {
    using Self = PushManager;
    type.Base<engine::Component>()
        .StaticProperties<&Self::Instance>()
        .Methods<&Self::OnCallBack, &Self::SetAccessId, &Self::GetAccessId, &Self::SetAccessKey, &Self::GetAccessKey,
                 &Self::EnableDebug, &Self::GetToken, &Self::StartPushService, &Self::StopPushService,
                 &Self::BindAccount, &Self::UnBindAccount, &Self::BindTag, &Self::UnBindTag, &Self::SetMiPushAppId,
                 &Self::SetMiPushAppKey, &Self::SetMzPushAppId, &Self::SetMzPushAppKey, &Self::SetInstallChannel,
                 &Self::GetInstallChannel, &Self::SetPelmarDebug>();
}

PushManager& PushManager::Instance() {
    auto& manager = engine::Shared<RegisteredPushes>().manager;
    if (!manager) engine::Runtime::Current().Create("[PushManager]")->AddComponent<PushManager>();
    return *manager;
}

void PushManager::OnCreated() {
    auto& registered = engine::Shared<RegisteredPushes>().manager;
    if (registered) return engine::Runtime::Current().Destroy(&Owner());
    registered = this;
    Owner().SurviveSceneLoads();
    try {
        auto provider = engine::Shared<engine::Host>().RequireClass("com.movri.sdk.push.PushManager");
        _androidPushManager = engine::ConvertHostResult<engine::Ptr<engine::HostObject>>(provider->Call("getInstance"));
        CallProvider("init", Owner().Name(), std::string("OnCallBack"));
    } catch (const engine::HostError& failure) {
        log::Error("the push service can't be had: {0}", failure.what());
    }
}

engine::Value PushManager::Call(const char* method, std::span<const engine::Value> arguments) {
    if (!_androidPushManager) throw engine::HostError("there is no push service");
    return _androidPushManager->Call(method, arguments);
}

void PushManager::StartPushService(PushFinish onFinish) {
    onStartFinish = std::move(onFinish);
    CallProvider("registerPush");
}

void PushManager::StopPushService(PushFinish onFinish) {
    onStopFinish = std::move(onFinish);
    CallProvider("unregisterPush");
}

void PushManager::OnCallBack(const std::string& json) {
    const auto answer = ParseAnswer(json);
    if (!answer) return;
    PushFinish finish;
    if (answer->method == "OnStartFinish") finish = onStartFinish;
    if (answer->method == "OnStopFinish") finish = onStopFinish;
    if (finish) finish(answer->success, answer->msg);
}

void xgPush::Describe(engine::Type<xgPush>& type) { type.Statics<&xgPush::PushDeviceTokenInfo>(); }

void xgPush::PushDeviceTokenInfo() {
    const ClientSetting& settings = ClientSetting::Instance();
    const auto id = engine::TryParse<int64_t>(settings.GetStringValue("PushAccessId").value_or(""));
    const auto key = settings.GetStringValue("PushAccessKey");
    if (!id || !key) return;
    IPush& push = PushManager::Instance();
    push.EnableDebug(true);
    push.SetAccessId(*id);
    push.SetAccessKey(*key);
    push.StartPushService(SendTokenToServer);
}

}  // namespace QEND
