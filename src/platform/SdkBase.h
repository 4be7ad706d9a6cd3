// The base of the channel adapters: login, payment and exit through the SDK of the shop that sold the game. That SDK
// lives in the host application. It is called by name and answers, some time later, with a text of fields between
// commas to one of the callbacks here; the game hears of it as GE_THIRDPARTY_INIT to GE_THIRDPARTY_EXIT.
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

    // `objectName` is the object that carries this adapter: the host sends its answers there.
    virtual void Init(const std::string& objectName);
    virtual void Login();
    virtual void SdkPay(const std::string& orderId, int32_t payId, const std::string& extra);
    virtual void ClientGetGoodsToSDK(const std::string& text) { (void)text; }
    virtual void submitRoleData(const std::string& json, int32_t submitType);
    virtual void LoginOut();
    virtual void Exit();
    virtual void SetCurLanguage() {}

    // The host's answers.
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
    // Calls a method of the host's activity. A failure is logged; false then.
    bool CallHost(std::string_view method, const std::vector<engine::Value>& arguments = {});
    // The text that the method returns, or an empty one.
    std::string CallHostWithReturn(std::string_view method, const std::vector<engine::Value>& arguments = {});

    // How a channel wants to hear of a payment.
    struct PayRequest {
        const char* table;    // of the scripts: the goods by their ids
        const char* noTable;  // these two are logged; {0} stands for the id
        const char* noGoods;
        std::span<const HostField> fields;
    };
    // What is not for sale, or cannot be asked for, ends as a failed payment.
    void Pay(const PayRequest& request, const std::string& orderId, int32_t payId, const std::string& extra);

    static void Raise(int32_t event, int32_t result, const std::string& text = {});

    bool isLogin = false;
    bool bSDKInited = false;
    std::string userId;
    std::string token;
    std::vector<std::string> sdk_params;
};

}  // namespace QEND
