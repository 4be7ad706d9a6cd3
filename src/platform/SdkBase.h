// The base of the channel adapters: login, payment and exit through the SDK of the shop that sold the game. That SDK is
// in the host application. The adapter calls its methods by name. The SDK answers later: it calls one of the callbacks
// here with fields separated by commas, which then raises one of the events GE_THIRDPARTY_INIT to GE_THIRDPARTY_EXIT.
//
// The `intParameter` of a login and a payment: 0 = done, 1 = failed; a login also knows 2, the first of two steps.
// GE_THIRDPARTY_INIT has 0 when it failed, and no parameter when all is well.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "engine/object/Component.h"
#include "platform/HostFields.h"

namespace QEND {

class SdkBase : public engine::Component {
public:
    static constexpr std::string_view RESULT_SUCCESS = "0";
    static constexpr std::string_view RESULT_FAIL = "1";

    static void Describe(engine::Type<SdkBase>& type);

    // Starts the SDK. `objectName` is the object with this adapter, to which the host sends its answers.
    virtual void Init(const std::string& objectName);
    virtual void Login();
    virtual void SdkPay(const std::string& orderId, int32_t payId, const std::string& extra);
    virtual void ClientGetGoodsToSDK(const std::string& text) { (void)text; }
    virtual void submitRoleData(const std::string& json, int32_t submitType);
    virtual void LoginOut();
    virtual void Exit();
    virtual void SetCurLanguage() {}

    // The host calls these with its answers.
    virtual void InitCallback(const std::string& result);
    virtual void LoginCallback(const std::string& result);
    virtual void PayCallBack(const std::string& result);
    virtual void LoginOutCallback(const std::string& result);
    virtual void ExitCallback(const std::string& result);

    bool IsLogin() const { return isLogin; }
    const std::string& GetSDKUserId() const { return userId; }
    const std::string& GetSDKToken() const { return token; }
    const std::vector<std::string>& GetSDKParams() const { return sdk_params; }
    void SetUserId(const std::string& id) { userId = id; }
    void ResetSDKInfo();

    bool isCreateRole = false;  // for scripts

protected:
    // Calls a method of the host's activity. Returns false after a failure, which is logged.
    bool CallHost(std::string_view method, const std::vector<engine::Value>& arguments = {});
    // Returns the text that the method returns; empty after a failure, which is logged.
    std::string CallHostWithReturn(std::string_view method, const std::vector<engine::Value>& arguments = {});

    // The form of a channel's payment.
    struct PayRequest {
        const char* table;           // the scripts' table with the goods by their ids
        const char* noTableMessage;  // logged when the table is missing, and `noGoodsMessage` when the row is; {0}
                                     // stands for the id
        const char* noGoodsMessage;
        std::span<const HostField> fields;
    };
    // Starts a payment. When the goods don't exist or the host can't be called, it ends as a failed payment.
    void Pay(const PayRequest& request, const std::string& orderId, int32_t payId, const std::string& extra);

    static void RaiseResultEvent(int32_t event, int32_t result, const std::string& text = {});

    bool isLogin = false;
    bool bSDKInited = false;
    std::string userId;
    std::string token;
    std::vector<std::string> sdk_params;
};

}  // namespace QEND
