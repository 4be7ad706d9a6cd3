// The channel "Vorkel".
#pragma once

#include "platform/SdkBase.h"

namespace QEND {

class VorkelSDK : public SdkBase {
public:
    static void Describe(engine::Type<VorkelSDK>& type);

    void SdkPay(const std::string& orderId, int32_t payId, const std::string& extra) override;
    // Does nothing; scripts may call it.
    void SetUseData(const std::string& text) { (void)text; }
};

}  // namespace QEND
