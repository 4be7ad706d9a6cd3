// The channel "Zorvu".
#pragma once

#include "platform/TwoStepSdk.h"

namespace QEND {

// Adds only the payment form; both steps of the login are inherited from TwoStepSdk.
class ZorvuSDK : public TwoStepSdk {
public:
    static void Describe(engine::Type<ZorvuSDK>& type) { type.Base<TwoStepSdk>(); }

    void SdkPay(const std::string& orderId, int32_t payId, const std::string& extra) override;
};

}  // namespace QEND
