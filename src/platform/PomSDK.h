// The channel "Pom", which sells the game on several platforms. Each has a partner number, which the back end gives.
#pragma once

#include "platform/TwoStepSdk.h"

namespace QEND {

class PomSDK : public TwoStepSdk {
public:
    static void Describe(engine::Type<PomSDK>& type);

    void SdkPay(const std::string& orderId, int32_t payId, const std::string& extra) override;
    // Sends fields of the channel's own instead of `json`.
    void submitRoleData(const std::string& json, int32_t submitType) override;

    // Returns the address to which the channel reports payments.
    const std::string& PayNotifyUrl() const { return _payNotifyUrl; }
    void SetPayNotifyUrl(const std::string& url) { _payNotifyUrl = url; }
    std::string GetPlatformId() { return CallHostWithReturn("getPlatformId"); }

private:
    std::string _payNotifyUrl;
};

}  // namespace QEND
