/*
 * Gives the six fields of this channel's payment to SdkBase::Pay, which does the rest.
 */
#include "platform/ZorvuSDK.h"

namespace QEND {
namespace {

constexpr HostField zorvuPayment[] = {{"roleid", facts::RoleId},         {"roleName", facts::RoleName},
                                      {"roleLevel", facts::RoleLevel},   {"serverCode", facts::ServerId},
                                      {"serverName", facts::ServerName}, {"params", facts::OrderExtra}};

}  // namespace

void ZorvuSDK::SdkPay(const std::string& orderId, int32_t payId, const std::string& extra) {
    // Only the second message has a place for the id, so a missing table is logged without it.
    Pay({"t_diamond", "payerror t_diamond is null", "t_diamondgavrel payerror: {0}", zorvuPayment}, orderId, payId,
        extra);
}

}  // namespace QEND
