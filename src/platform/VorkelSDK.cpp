/*
 * Gives the payment form of this channel to SdkBase::Pay, which does the rest; login, logout and
 * exit are those of the base class.
 */
#include "platform/VorkelSDK.h"

namespace QEND {
namespace {

// Level and VIP level come from the LoginRole facts, unlike the level in ZorvuSDK's form. The
// spelling of the names is uneven, as in "GuildName" beside "serverName", so keep each as it
// stands.
constexpr HostField vorkelPayment[] = {{"orderId", facts::OrderId},
                                       {"serverId", facts::ServerId},
                                       {"productId", facts::ProductId},
                                       {"productName", facts::ProductName},
                                       {"productDes", facts::ProductDescription},
                                       {"payMoney", facts::PriceWithoutCents},
                                       {"roleId", facts::RoleId},
                                       {"roleName", facts::RoleName},
                                       {"roleLevel", facts::LoginRoleLevel},
                                       {"vipLevel", facts::LoginRoleVipLevel},
                                       {"serverName", facts::ServerName},
                                       {"GuildName", facts::GuildName},
                                       {"PartnerId", facts::PartnerId}};

}  // namespace

void VorkelSDK::Describe(engine::Type<VorkelSDK>& type) { type.Base<SdkBase>().Methods<&VorkelSDK::SetUseData>(); }

void VorkelSDK::SdkPay(const std::string& orderId, int32_t payId, const std::string& extra) {
    // The messages are the same for a missing table and a missing row: for the id 7, "payerror:7".
    Pay({"t_diamond", "payerror:{0}", "payerror:{0}", vorkelPayment}, orderId, payId, extra);
}

}  // namespace QEND
