// The channel "Vorkel".
#pragma once

#include "platform/SdkBase.h"

namespace QEND {

class VorkelSDK : public SdkBase {
public:
    static void Describe(engine::Type<VorkelSDK>& type);

    void SdkPay(const std::string& orderId, int32_t payId, const std::string& extra) override;
    // Scripts call it; this channel has no use for the text.
    void SetUseData(const std::string& text) { (void)text; }
};

}  // namespace QEND
