// The channel "Pom", which sells the game on several platforms: the back end tells the partner behind each of them.
#pragma once

#include "platform/TwoStepSdk.h"

namespace QEND {

class PomSDK : public TwoStepSdk {
public:
    static void Describe(engine::Type<PomSDK>& type);

    void SdkPay(const std::string& orderId, int32_t payId, const std::string& extra) override;
    // The channel wants fields of its own in place of `json`.
    void submitRoleData(const std::string& json, int32_t submitType) override;

    // Where the channel reports payments to.
    const std::string& PayNotifyUrl() const { return _payNotifyUrl; }
    void SetPayNotifyUrl(const std::string& url) { _payNotifyUrl = url; }
    std::string GetPlatformId() { return CallHostWithReturn("getPlatformId"); }

private:
    std::string _payNotifyUrl;
};

}  // namespace QEND
