// Gives access to the channel that sold the game: its login, payments and exit, and reports about the player. The
// setting "thirdPartyComponent" names the channel. The login and pay screens of the scripts use this class.
//
// Several members do nothing: scripts and the game call them for channels that are not served here.
#pragma once

#include "core/EventMgr.h"
#include "engine/object/Runtime.h"
#include "platform/SdkBase.h"

namespace QEND {

struct MsgData_sCreateRole;

// The channels, with their numbers in the setting "thirdPartyComponent".
enum class SDK_TYPE : int32_t { NONE = 0, VORKEL = 1, ZORVU = 2, QUELLAN = 3, POM = 4, KESTRUP = 5, TEST = 9999 };

// Actions of players, for channels with statistics. Values below PACKAGE_CODE are reported by OnOperateDataChange, the
// others by TrackEvent.
enum class OPERATE_DATA_TYPE : int32_t {
    RECHARGE = 0,
    CONSUME = 1,
    ARENA = 2,
    STRENGTHEN_EQUIP = 3,
    CALL_MOSHEN = 4,
    CALL_MOCHONG = 5,
    EXP_FUEBN = 6,
    ZIYUAN_FUBEN = 7,
    BOSS = 8,
    KING_VIP = 9,
    SUPREME_VIP = 10,
    TEAM = 11,
    LOGIN = 12,
    PACKAGE_CODE = 200,
    ONLINE_REWARD = 201,
    GET_RIDE = 202,
    GET_WING = 203,
    GET_SHENBING = 204,
    OPEN_CHAPTER = 205,
    EQUIP_POWER = 206,
    GUIDE = 207
};

void Describe(engine::Type<SDK_TYPE>& type);
void Describe(engine::Type<OPERATE_DATA_TYPE>& type);

class SDKMgr : public engine::Record {
public:
    static constexpr double PayInterval = 1.5;  // seconds between two payments

    static void Describe(engine::Type<SDKMgr>& type);

    static SDKMgr& Instance();

    // Adds the channel's adapter to this object, and starts the channel. GE_THIRDPARTY_INIT reports the result. After a
    // failure it may be called again.
    void Init(engine::SceneObject& gameObject);

    // Without an adapter, the functions below do nothing, and return empty results.
    void Login();
    void Logout();
    // Starts a payment. A second one within PayInterval is ignored, but GetOrderId returns its id.
    void Pay(const std::string& orderId, int32_t payId, const std::string& extra);
    void Exit();
    bool IsLogin() const;
    std::string GetSDKUserId() const;
    std::string GetSDKToken() const;
    std::vector<std::string> GetSDKParams() const;
    void SetCurLanguage();
    const std::string& GetOrderId() const { return orderId; }

    // Returns the channel's adapter; null without a channel.
    engine::Ref<SdkBase> GetSdk() const { return bSDK ? thirdPartySDK : nullptr; }
    SDK_TYPE GetSdkType() const { return mSKDType; }
    // Returns whether this build serves several platforms. Then the back end gives the partner number.
    bool IsMultyPlatform() const { return bSDK && mSKDType == SDK_TYPE::POM; }
    std::string GetPlatformId() const;
    // Returns the channel's adapter if it is a T, else null.
    template <class T>
    engine::Ref<T> FindAdapter() const {
        return GetSdk().template As<T>();
    }

    bool bSDK = false;      // there is a channel
    double clickTime = 0;   // game time of the last payment
    int32_t PartnerId = 0;  // the partner number, in a build for several platforms

    // --- For single channels

    void ClientGetGoodsToSDK(const std::string& text);
    void SetPayNotifyUrl(const std::string& url);
    void OnLoginRsp(const std::string& text);
    // Sets the user in builds without a channel.
    void SetNoneSdkUid(const std::string& userId);
    void TrackEvent(int32_t operation, int32_t value);
    void OnOperateDataChange(EventParameter* parameter);

    // --- Events of the player, for channels with statistics

    void GE_PLAYER_LV(GameEvent ge, EventParameter* parameter);
    void GE_PLAYER_POWER(GameEvent ge, EventParameter* parameter);
    void GE_MODLE_POWER_CHANGE(GameEvent ge, EventParameter* parameter);
    void GE_PLAYER_VIP(GameEvent ge, EventParameter* parameter);
    void GE_GUILD_APPLY(GameEvent ge, EventParameter* parameter);
    void GE_GUILD_CREATE(GameEvent ge, EventParameter* parameter);
    void GE_SC_CREATE_ROLE(const MsgData_sCreateRole& answer);
    void GE_MEINFO(GameEvent ge, EventParameter* parameter);

    // --- For channels that are not served here

    void TrackGameLog(const std::string& step, const std::string& text) { (void)step, (void)text; }
    void TrackGameOptLog(int32_t operation, int32_t button) { (void)operation, (void)button; }
    void addBatchDataEvent(int32_t childType, int32_t serverId, const std::string& action, const std::string& text) {
        (void)childType, (void)serverId, (void)action, (void)text;
    }
    void OnReview() {}           // for scripts
    void ReportRoleLogout() {}   // for scripts
    void ReportJoinOneYuan() {}  // for scripts
    void OnUnionWarAct() {}      // for scripts
    void authorizeLogin() {}     // for scripts
    void getPlayingFriends() {}  // for scripts
    void inviteFriends(const std::string& title, const std::string& message) { (void)title, (void)message; }
    void ShowPlatformBtn(bool show) { (void)show; }
    void FacebookShare(EventParameter* parameter) { (void)parameter; }
    std::string appversion() const { return {}; }
    std::string GetStrCurrency() const { return {}; }
    std::string GetStrCurrencyMark() const { return {}; }
    std::string GetAmount(const std::string& id) const { return (void)id, std::string(); }
    bool IsShowGameSpiritButton() const { return false; }

private:
    void RegisterHandlers();
    void submitData(int32_t submitType);
    // Reports the event only once for each role on this device.
    void TrackOncePerRole(const char* keyPrefix, const char* event);

    bool m_hasRegisteredHandlers = false;
    engine::Ref<SdkBase> thirdPartySDK;
    SDK_TYPE mSKDType = SDK_TYPE::NONE;
    std::string orderId;
};

}  // namespace QEND
