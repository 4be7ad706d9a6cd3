/*
 * Picks one channel adapter by a number in the client settings, attaches it to a scene object, and
 * forwards the calls of the game and its scripts to it. Init must come first, since it sets the
 * adapter, the channel number and bSDK; before that, the forwarding functions fall back to empty
 * results. General calls go straight to the adapter, while calls for a single channel ask
 * FindAdapter for its type and do nothing if another channel is active. Results come back as
 * GE_THIRDPARTY events, not as return values.
 */
#include "platform/SDKMgr.h"

#include "config/ClientSetting.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "data/RegisterHandler.h"
#include "net/msg/Login.h"
#include "platform/KestrupSDK.h"
#include "platform/NoneSDK.h"
#include "platform/PomSDK.h"
#include "platform/QuellanSDK.h"
#include "platform/TestSDK.h"
#include "platform/VorkelSDK.h"
#include "platform/ZorvuSDK.h"

namespace QEND {
namespace {

// One row for each channel. The adapter is held as a function that returns its type, so Init asks
// for the type only of the channel it has chosen.
struct Channel {
    SDK_TYPE type;
    const char* name;
    const engine::TypeInfo& (*adapter)();
};
// A new channel needs a row here as well as a value in SDK_TYPE; without the row, Init finds no
// adapter for its number.
constexpr Channel channels[] = {
    {SDK_TYPE::NONE, "NONE", engine::TypeOf<NoneSDK>},    {SDK_TYPE::VORKEL, "VORKEL", engine::TypeOf<VorkelSDK>},
    {SDK_TYPE::ZORVU, "ZORVU", engine::TypeOf<ZorvuSDK>}, {SDK_TYPE::QUELLAN, "QUELLAN", engine::TypeOf<QuellanSDK>},
    {SDK_TYPE::POM, "POM", engine::TypeOf<PomSDK>},       {SDK_TYPE::KESTRUP, "Kestrup", engine::TypeOf<KestrupSDK>},
    {SDK_TYPE::TEST, "TEST", engine::TypeOf<TestSDK>},
};

}  // namespace

// TEST is 9999, far away from the run of 0 to 5, so its name is added by hand.
void Describe(engine::Type<SDK_TYPE>& type) { type.AddNamesOfSmallValues().Name("TEST", SDK_TYPE::TEST); }

// The values from 200 on are named one by one, for the same reason as TEST above; a new one must
// be added here too.
void Describe(engine::Type<OPERATE_DATA_TYPE>& type) {
    type.AddNamesOfSmallValues()
        .Name("PACKAGE_CODE", OPERATE_DATA_TYPE::PACKAGE_CODE)
        .Name("ONLINE_REWARD", OPERATE_DATA_TYPE::ONLINE_REWARD)
        .Name("GET_RIDE", OPERATE_DATA_TYPE::GET_RIDE)
        .Name("GET_WING", OPERATE_DATA_TYPE::GET_WING)
        .Name("GET_SHENBING", OPERATE_DATA_TYPE::GET_SHENBING)
        .Name("OPEN_CHAPTER", OPERATE_DATA_TYPE::OPEN_CHAPTER)
        .Name("EQUIP_POWER", OPERATE_DATA_TYPE::EQUIP_POWER)
        .Name("GUIDE", OPERATE_DATA_TYPE::GUIDE);
}

void SDKMgr::Describe(engine::Type<SDKMgr>& type) {
    type.StaticProperties<&SDKMgr::Instance>()
        .ScriptOnlyFields<&SDKMgr::bSDK, &SDKMgr::clickTime, &SDKMgr::PartnerId>()
        .Methods<&SDKMgr::Init, &SDKMgr::Login, &SDKMgr::Logout, &SDKMgr::Pay, &SDKMgr::Exit, &SDKMgr::IsLogin,
                 &SDKMgr::GetSDKUserId, &SDKMgr::GetSDKToken, &SDKMgr::GetSDKParams, &SDKMgr::GetOrderId,
                 &SDKMgr::GetSdk, &SDKMgr::GetSdkType, &SDKMgr::IsMultyPlatform, &SDKMgr::GetPlatformId,
                 &SDKMgr::ClientGetGoodsToSDK, &SDKMgr::SetPayNotifyUrl, &SDKMgr::OnLoginRsp, &SDKMgr::SetNoneSdkUid,
                 &SDKMgr::SetCurLanguage, &SDKMgr::TrackEvent, &SDKMgr::OnOperateDataChange, &SDKMgr::GE_PLAYER_LV,
                 &SDKMgr::GE_PLAYER_POWER, &SDKMgr::GE_MODLE_POWER_CHANGE, &SDKMgr::GE_PLAYER_VIP,
                 &SDKMgr::GE_GUILD_APPLY, &SDKMgr::GE_GUILD_CREATE, &SDKMgr::GE_MEINFO, &SDKMgr::TrackGameLog,
                 &SDKMgr::TrackGameOptLog, &SDKMgr::addBatchDataEvent, &SDKMgr::OnReview, &SDKMgr::ReportRoleLogout,
                 &SDKMgr::ReportJoinOneYuan, &SDKMgr::OnUnionWarAct, &SDKMgr::authorizeLogin,
                 &SDKMgr::getPlayingFriends, &SDKMgr::inviteFriends, &SDKMgr::ShowPlatformBtn, &SDKMgr::FacebookShare,
                 &SDKMgr::appversion, &SDKMgr::GetStrCurrency, &SDKMgr::GetStrCurrencyMark, &SDKMgr::GetAmount,
                 &SDKMgr::IsShowGameSpiritButton>();
    DescribeHandlers<&SDKMgr::GE_SC_CREATE_ROLE>(type);
    // No channel needs these events.
    for (const char* name :
         {"GE_BEGIN_LOADSCENE_CREATE_ROLE", "GE_THIRDPARTY_LOGOUT", "GE_LEAVEROLESCENE_TO_LOGIN", "GE_PLAYER_INFO"})
        type.Static(
            name, +[] {});
}

// Each access passes through RegisterHandlers, which does its work only the first time. So the
// event handlers are in place as soon as anything has used the manager.
SDKMgr& SDKMgr::Instance() {
    auto& manager = engine::Shared<SDKMgr>();
    manager.RegisterHandlers();
    return manager;
}

void SDKMgr::Init(engine::SceneObject& gameObject) {
    int32_t setting = ClientSetting::Instance().GetIntValue("thirdPartyComponent");
    // Channel 0 (NONE) gets an adapter too, but bSDK stays false. GetSdk and FindAdapter then
    // return null, although Login or Pay still reach the adapter through thirdPartySDK.
    bSDK = setting > 0;
    mSKDType = static_cast<SDK_TYPE>(setting);
    for (const Channel& channel : channels) {
        if (channel.type != mSKDType) continue;
        log::Info("{0} SDk 初始化", channel.name);
        const engine::TypeInfo& adapter = channel.adapter();
        // A repeated Init with the same channel keeps the adapter, so its login state survives and
        // the object doesn't get a second component.
        if (!thirdPartySDK || &thirdPartySDK->GetType() != &adapter)
            thirdPartySDK = static_cast<SdkBase*>(gameObject.AddComponent(adapter));
    }
    // From here on the adapter reports the result. The object's name goes along because the host
    // needs it to address its callbacks.
    if (thirdPartySDK) return thirdPartySDK->Init(gameObject.Name());
    log::Error("there is no channel " + std::to_string(setting) + " (setting \"thirdPartyComponent\")");
    // The parameter 0 marks a failure, as in SdkBase, so listeners treat an unknown channel like a
    // failed start.
    CoreEntry::gEventMgr()->TriggerEvent(GE_THIRDPARTY_INIT, EventParameter::Get(0));
}

// --- Login and payment

void SDKMgr::Login() {
    log::Info("SDk 登录");
    if (thirdPartySDK) thirdPartySDK->Login();
}

void SDKMgr::Logout() {
    if (thirdPartySDK) thirdPartySDK->LoginOut();
}

// The order id is stored before the interval check, so it changes even if the payment is ignored.
void SDKMgr::Pay(const std::string& orderId, int32_t payId, const std::string& extra) {
    this->orderId = orderId;
    log::Info("SDk Pay 支付");
    double now = GameTime();
    // With a payment at 10.0, a call at 11.0 is ignored and one at 11.5 goes through. Ignored
    // calls leave clickTime alone, so repeated taps don't prolong the wait.
    if (now - clickTime < PayInterval) return;
    clickTime = now;
    if (thirdPartySDK) thirdPartySDK->SdkPay(orderId, payId, extra);
}

void SDKMgr::Exit() {
    if (thirdPartySDK) thirdPartySDK->Exit();
}

bool SDKMgr::IsLogin() const { return thirdPartySDK && thirdPartySDK->IsLogin(); }
std::string SDKMgr::GetSDKUserId() const { return thirdPartySDK ? thirdPartySDK->GetSDKUserId() : ""; }
std::string SDKMgr::GetSDKToken() const { return thirdPartySDK ? thirdPartySDK->GetSDKToken() : ""; }
std::vector<std::string> SDKMgr::GetSDKParams() const {
    return thirdPartySDK ? thirdPartySDK->GetSDKParams() : std::vector<std::string>();
}

void SDKMgr::SetCurLanguage() {
    if (thirdPartySDK) thirdPartySDK->SetCurLanguage();
}

// --- Single channels

std::string SDKMgr::GetPlatformId() const {
    auto sdk = FindAdapter<PomSDK>();
    return sdk ? sdk->GetPlatformId() : "";
}

void SDKMgr::ClientGetGoodsToSDK(const std::string& text) {
    if (auto sdk = FindAdapter<QuellanSDK>()) sdk->ClientGetGoodsToSDK(text);
}

void SDKMgr::SetPayNotifyUrl(const std::string& url) {
    if (auto sdk = FindAdapter<PomSDK>()) sdk->SetPayNotifyUrl(url);
}

// TwoStepSdk has no row in the channel table; this reaches an active adapter that derives from it.
void SDKMgr::OnLoginRsp(const std::string& text) {
    if (auto sdk = FindAdapter<TwoStepSdk>()) sdk->OnLoginRsp(text);
}

void SDKMgr::SetNoneSdkUid(const std::string& userId) {
    // Only these two channels take a user id from outside. The adapter is used directly, since
    // FindAdapter returns null for NONE.
    if (mSKDType != SDK_TYPE::TEST && mSKDType != SDK_TYPE::NONE) return;
    if (thirdPartySDK) thirdPartySDK->SetUserId(userId);
}

void SDKMgr::OnOperateDataChange(EventParameter* parameter) {
    auto sdk = FindAdapter<KestrupSDK>();
    // intParameter carries the operation and longParameter its value; an event without a parameter
    // is dropped.
    if (sdk && parameter) sdk->OnOperateDataChange(parameter->intParameter, parameter->longParameter);
}

}  // namespace QEND
