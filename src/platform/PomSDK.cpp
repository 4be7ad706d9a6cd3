#include "platform/PomSDK.h"

#include "platform/SDKMgr.h"

namespace QEND {
namespace {

std::string NotifyUrl(const PaymentOrder&) {
    auto sdk = SDKMgr::Instance().FindAdapter<PomSDK>();
    return sdk ? sdk->PayNotifyUrl() : "";
}

constexpr HostField pomPayment[] = {{"productName", facts::ProductName},
                                    {"productId", facts::ProductId},
                                    {"orderID", facts::OrderId},
                                    {"serverName", facts::ServerName},
                                    {"serverId", facts::ServerId},
                                    {"roleId", facts::RoleId},
                                    {"roleLevel", facts::RoleLevel},
                                    {"roleVipLevel", facts::RoleVipLevel},
                                    {"partnerId", facts::PartnerId},
                                    {"description", facts::LocalisedProductDescription},
                                    {"shopId", facts::ProductBuyId},
                                    {"serverTime", facts::ServerTime},
                                    {"notifyUrl", NotifyUrl},
                                    {"price", facts::Price}};

constexpr HostField pomRole[] = {{"serverName", facts::ServerName}, {"serverId", facts::ServerId},
                                 {"roleId", facts::RoleId},         {"roleName", facts::RoleName},
                                 {"roleLevel", facts::RoleLevel},   {"roleVipLevel", facts::RoleVipLevel},
                                 {"serverTime", facts::ServerTime}, {"roleCreateTime", facts::RoleCreateTime}};

}  // namespace

void PomSDK::Describe(engine::Type<PomSDK>& type) {
    type.Base<TwoStepSdk>().Methods<&PomSDK::SetPayNotifyUrl, &PomSDK::GetPlatformId>();
}

void PomSDK::SdkPay(const std::string& orderId, int32_t payId, const std::string& extra) {
    Pay({"t_diamond", "payerror t_diamondpazu is null", "t_diamondpazu payerror: {0}", pomPayment}, orderId, payId,
        extra);
}

void PomSDK::submitRoleData(const std::string&, int32_t submitType) {
    engine::Json json = engine::Json::Object({{"submitType", std::to_string(submitType)}});
    AddFields(json, pomRole);
    SdkBase::submitRoleData(json.Write(), submitType);
}

}  // namespace QEND
