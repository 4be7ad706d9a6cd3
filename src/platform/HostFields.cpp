#include "platform/HostFields.h"

#include "config/ClientSetting.h"
#include "data/GuildData.h"
#include "data/PlayerData.h"
#include "engine/text/Numbers.h"
#include "session/Account.h"
#include "ui/MyLoc.h"
#include "ui/UiUtil.h"

namespace QEND {

void AddFields(engine::Json& json, std::span<const HostField> fields, const PaymentOrder& order) {
    for (const HostField& field : fields) json.Set(field.key, field.fact(order));
}

namespace {

// Columns of the table may have texts or numbers.
std::string GoodsColumn(const PaymentOrder& order, std::string_view name) {
    return order.goods->Get<engine::Value>(name).ToText();
}
double PriceInCents(const PaymentOrder& order) {
    std::string cents = GoodsColumn(order, "buy_android");
    // Fails for a price that can't be read: then there is no payment.
    return cents.empty() ? 0 : engine::Parse<double>(cents);
}

}  // namespace

namespace facts {

std::string RoleId(const PaymentOrder&) { return std::to_string(PlayerData::Instance().RoleID); }
std::string RoleName(const PaymentOrder&) { return PlayerData::Instance().BaseAttr->Name; }
std::string RoleLevel(const PaymentOrder&) { return std::to_string(PlayerData::Instance().BaseAttr->Level()); }
std::string RoleVipLevel(const PaymentOrder&) { return std::to_string(PlayerData::Instance().BaseAttr->VIPLevel()); }
std::string LoginRoleId(const PaymentOrder&) { return std::to_string(Account::Instance().GetCurrRoleInfo()->ID); }
std::string LoginRoleName(const PaymentOrder&) { return Account::Instance().GetCurrRoleInfo()->Name; }
std::string LoginRoleLevel(const PaymentOrder&) { return std::to_string(Account::Instance().GetCurrRoleInfo()->Level); }
std::string LoginRoleVipLevel(const PaymentOrder&) {
    return std::to_string(Account::Instance().GetCurrRoleInfo()->VipLevel);
}
std::string RoleCreateTime(const PaymentOrder&) { return std::to_string(Account::Instance().GetCurrRoleCreateTime()); }
std::string GuildName(const PaymentOrder&) { return GuildData::Instance().GuildName; }

std::string ServerId(const PaymentOrder&) { return std::to_string(Account::Instance().ServerId); }
std::string ServerName(const PaymentOrder&) { return Account::Instance().ServerName; }
std::string ServerTime(const PaymentOrder&) { return std::to_string(UiUtil::GetNowTimeStamp()); }
std::string PartnerId(const PaymentOrder&) { return std::to_string(ClientSetting::Instance().PartnerId()); }

std::string OrderId(const PaymentOrder& order) { return order.id; }
std::string OrderExtra(const PaymentOrder& order) { return order.extra; }
std::string ProductId(const PaymentOrder& order) { return GoodsColumn(order, "iosshopid"); }
std::string ProductName(const PaymentOrder& order) { return GoodsColumn(order, "commodity_name"); }
std::string ProductDescription(const PaymentOrder& order) { return GoodsColumn(order, "description"); }
std::string LocalisedProductDescription(const PaymentOrder& order) { return MyLoc::Cfg(ProductDescription(order)); }
std::string ProductBuyId(const PaymentOrder& order) { return GoodsColumn(order, "buy_id"); }
std::string Price(const PaymentOrder& order) { return engine::ToText(PriceInCents(order) / 100); }
std::string PriceWithoutCents(const PaymentOrder& order) {
    return std::to_string(static_cast<int64_t>(PriceInCents(order) / 100));
}

}  // namespace facts
}  // namespace QEND
