/*
 * Carries out a channel's operations by calling named methods of the host application, and turns
 * the host's answers into game events. A request such as Login or Pay returns at once; its outcome
 * arrives later in the matching callback, which updates the session and then raises the event. If
 * the request can't even be handed over, the function raises the failure event itself, so
 * listeners aren't left waiting. The session consists of isLogin, userId, token and sdk_params,
 * which LoginCallback fills and LoginOutCallback clears.
 */
#include "platform/SdkBase.h"

#include "core/CoreEntry.h"
#include "core/CurrentMap.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "core/LuaMgr.h"
#include "engine/host/Host.h"
#include "engine/host/HostError.h"
#include "engine/object/Runtime.h"
#include "engine/text/Text.h"

namespace QEND {
namespace {

// Returns what the method returns, or nothing after a failure, which is logged.
std::optional<engine::Value> CallActivity(std::string_view method, const std::vector<engine::Value>& arguments) {
    try {
        auto activity = engine::Shared<engine::Host>().Activity();
        // Thrown here so that a missing host takes the same path as a failed call: it is logged,
        // and the caller gets an empty optional.
        if (!activity) throw engine::HostError("there is no host application");
        return activity->Call(method, arguments);
    } catch (const engine::HostError& failure) {
        log::Error("SDK " + std::string(method) + ": " + failure.what());
        return {};
    }
}

}  // namespace

void SdkBase::Describe(engine::Type<SdkBase>& type) {
    using Self = SdkBase;
    type.Base<engine::Component>()
        .Methods<&Self::Init, &Self::InitCallback, &Self::Login, &Self::LoginCallback, &Self::SdkPay,
                 &Self::PayCallBack, &Self::ClientGetGoodsToSDK, &Self::submitRoleData, &Self::LoginOut,
                 &Self::LoginOutCallback, &Self::Exit, &Self::ExitCallback, &Self::SetCurLanguage, &Self::IsLogin,
                 &Self::GetSDKUserId, &Self::GetSDKToken, &Self::GetSDKParams, &Self::SetUserId, &Self::ResetSDKInfo>()
        .Methods<&Self::CallHost>()
        .Defaults(std::vector<engine::Value>())
        .Methods<&Self::CallHostWithReturn>()
        .Defaults(std::vector<engine::Value>())
        .ScriptOnlyFields<&Self::isCreateRole>();
}

// The numbers depend on the event. For login and payment, 0 is success and 1 is failure; for
// GE_THIRDPARTY_INIT, 0 is failure, and success comes without a parameter.
void SdkBase::RaiseResultEvent(int32_t event, int32_t result, const std::string& text) {
    auto parameter = EventParameter::Get(result);
    parameter->stringParameter = text;
    CoreEntry::gEventMgr()->TriggerEvent(event, parameter);
}

// --- The host

bool SdkBase::CallHost(std::string_view method, const std::vector<engine::Value>& arguments) {
    // Tells whether the call went through, not what it returned: a host method without a result
    // still counts as success.
    return CallActivity(method, arguments).has_value();
}

// A failed call gives the text of an empty Value. Use CallHost where the failure itself matters.
std::string SdkBase::CallHostWithReturn(std::string_view method, const std::vector<engine::Value>& arguments) {
    return CallActivity(method, arguments).value_or(engine::Value()).ToText();
}

// --- Start

void SdkBase::Init(const std::string& objectName) {
    log::Info("调用SDK 初始化");
    // The host gets the object's name and the names of the callbacks as text, so renaming one of
    // these methods means changing its string too.
    if (!CallHost("doInit",
                  {objectName, "InitCallback", "LoginCallback", "LoginOutCallback", "PayCallBack", "ExitCallback"}))
        RaiseResultEvent(GE_THIRDPARTY_INIT, 0);
}

void SdkBase::InitCallback(const std::string& result) {
    log::Info("InitCallback:{0}", result);
    if (result != RESULT_SUCCESS) return RaiseResultEvent(GE_THIRDPARTY_INIT, 0);
    bSDKInited = true;
    // The language is set before the event, so it is in place when listeners go on to the login.
    SetCurLanguage();
    CoreEntry::gEventMgr()->TriggerEvent(GE_THIRDPARTY_INIT);
}

// --- Login

void SdkBase::Login() {
    log::Info("调用SDK 登入");
    // A player who is already logged in causes neither a call nor an event.
    if (!isLogin && !CallHost("login")) RaiseResultEvent(GE_THIRDPARTY_LOGIN, 1);
}

void SdkBase::LoginCallback(const std::string& result) {
    std::vector<std::string> fields = engine::Split(std::string(result), ',');
    log::Info("LoginCallback:{0}", fields[0]);  // the other fields are secrets
    if (fields[0] != RESULT_SUCCESS) {
        isLogin = false;
        return RaiseResultEvent(GE_THIRDPARTY_LOGIN, 1);
    }
    if (fields.size() < 3) return log::Error("SDK: onLoginSuccess error {0}", fields.size());
    userId = fields[1];
    token = fields[2];
    // The fields are the result, the user id, the token and then any number of extras. After a
    // success, "u7,t9,a,b" gives userId "u7", token "t9" and the extras "a" and "b"; without
    // extras the list becomes empty.
    sdk_params.assign(fields.begin() + 3, fields.end());
    log::Info("SDK: onLoginSuccess accountName: {0}", userId);
    // Set before the event, so that listeners who ask IsLogin get true.
    isLogin = true;
    RaiseResultEvent(GE_THIRDPARTY_LOGIN, 0);
}

// Leaves isLogin as it is; LoginOutCallback resets that itself.
void SdkBase::ResetSDKInfo() {
    userId.clear();
    token.clear();
    sdk_params.clear();
}

// Each path that ends a session goes through LoginOutCallback, called by the host or directly.
// Without a session and no further than the login phase, nothing happens.
void SdkBase::LoginOut() {
    log::Info("调用SDK 登出");
    if (isLogin && CallHost("logout")) return;  // the host calls LoginOutCallback then
    // The channel has no session any more, or can't end it. The player gets to the login all the same.
    if (isLogin || CurrentMap::Instance().CurrentPhase() > CurrentMap::AtLogin)
        LoginOutCallback(std::string(RESULT_SUCCESS));
}

void SdkBase::LoginOutCallback(const std::string& result) {
    log::Info("LoginOutCallback:{0}", result);
    // If the host reports anything but success, the session stays as it was and no event is
    // raised.
    if (result != RESULT_SUCCESS) return;
    isLogin = false;
    ResetSDKInfo();
    CoreEntry::gEventMgr()->TriggerEvent(GE_THIRDPARTY_LOGOUT);
}

// --- Payment

void SdkBase::SdkPay(const std::string&, int32_t, const std::string&) {}

// Looks up the goods in a global script table, with payId as the key, and sends the chosen fields
// as one JSON text. The game learns the outcome from GE_THIRDPARTY_PAY.
void SdkBase::Pay(const PayRequest& request, const std::string& orderId, int32_t payId, const std::string& extra) {
    log::Info("调用SDK支付：：：：{0}", payId);
    // Lives outside the lambda and becomes true only if the host took the request. A missing
    // table, a missing row, a logged exception and a failed call thus all end in the same failure
    // event.
    bool isRequestSent = false;
    engine::RunAndLogFailure("a payment", [&] {
        auto table = CoreEntry::gLuaMgr()->Globals()->Get<engine::Ptr<engine::ScriptTable>>(request.table);
        PaymentOrder order{.id = orderId, .extra = extra};
        if (table) order.goods = table->Get<engine::Ptr<engine::ScriptTable>>(payId);
        if (!order.goods) return log::Error(table ? request.noGoodsMessage : request.noTableMessage, payId);
        engine::Json json = engine::Json::Object();
        AddFields(json, request.fields, order);
        isRequestSent = CallHost("pay", {json.Write()});
    });
    if (!isRequestSent) RaiseResultEvent(GE_THIRDPARTY_PAY, 1);
}

void SdkBase::PayCallBack(const std::string& result) {
    log::Info("sdk支付回调 PayCallBack:{0}", result);
    std::vector<std::string> fields = engine::Split(std::string(result), ',');
    if (fields[0] != RESULT_SUCCESS) return RaiseResultEvent(GE_THIRDPARTY_PAY, 1);
    // The second field, if there is one, goes to the listeners as the event's text; otherwise the
    // text is empty.
    RaiseResultEvent(GE_THIRDPARTY_PAY, 0, fields.size() > 1 ? fields[1] : "");
}

// --- The rest

void SdkBase::submitRoleData(const std::string& json, int32_t) {
    // Reports without a session are dropped. The type is ignored here, because the JSON from
    // SDKMgr already contains it.
    if (isLogin) CallHost("submitRoleData", {json});
}

void SdkBase::Exit() {
    log::Info("调用SDK Exit");
    CallHost("exit");
}

void SdkBase::ExitCallback(const std::string& result) {
    log::Info("ExitCallback:{0}", result);
    // Any other answer, such as a cancelled exit, raises no event.
    if (result == RESULT_SUCCESS) RaiseResultEvent(GE_THIRDPARTY_EXIT, 0);
}

}  // namespace QEND
