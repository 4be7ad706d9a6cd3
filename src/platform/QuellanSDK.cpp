/*
 * Supplies what is special about payments on this channel, the goods table, the messages and the
 * JSON fields, and leaves the lookup, the sending and the failure event to SdkBase::Pay.
 */
#include "platform/QuellanSDK.h"

namespace QEND {
namespace {

constexpr HostField quellanPayment[] = {{"partnerId", facts::PartnerId}, {"roleid", facts::RoleId},
                                        {"serverCode", facts::ServerId}, {"productId", facts::ProductId},
                                        {"shopId", facts::ProductBuyId}, {"orderID", facts::OrderId}};

}  // namespace

void QuellanSDK::SdkPay(const std::string& orderId, int32_t payId, const std::string& extra) {
    // The {0} takes the pay id: without a row 7, the log says "t_diamondquellan payerror: 7".
    Pay({"t_diamondquellan", "payerror t_diamondquellan is null", "t_diamondquellan payerror: {0}", quellanPayment},
        orderId, payId, extra);
}

void QuellanSDK::ClientGetGoodsToSDK(const std::string& text) {
    CallHost("ClientGetGoodsToSDK", {engine::Json::Object({{"args", text}}).Write()});
}

}  // namespace QEND
