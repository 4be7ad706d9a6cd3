// The channel "Quellan".
#pragma once

#include "platform/SdkBase.h"

namespace QEND {

// Overrides only SdkPay and ClientGetGoodsToSDK; initialisation, login, logout and exit run
// through the code of SdkBase.
class QuellanSDK : public SdkBase {
public:
    static void Describe(engine::Type<QuellanSDK>& type) { type.Base<SdkBase>(); }

    void SdkPay(const std::string& orderId, int32_t payId, const std::string& extra) override;
    void ClientGetGoodsToSDK(const std::string& text) override;
};

}  // namespace QEND
