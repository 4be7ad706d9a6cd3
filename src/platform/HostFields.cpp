#include "platform/HostFields.h"

#include "config/ClientSetting.h"
#include "data/GuildData.h"
#include "data/PlayerData.h"
#include "engine/text/Numbers.h"
#include "session/Account.h"
#include "ui/MyLoc.h"
#include "ui/UiUtil.h"

namespace QEND {

void AddFields(engine::Json& to, std::span<const HostField> fields, const Order& order) {
    for (const HostField& field : fields) to.Set(field.key, field.fact(order));
}

namespace {

// Columns of the table may have texts or numbers.
std::string Column(const Order& order, std::string_view name) { return order.goods->Get<engine::Value>(name).ToText(); }
double Cents(const Order& order) {
    std::string cents = Column(order, "buy_android");
    // Fails for a price that can't be read: then there is no payment.
    return cents.empty() ? 0 : engine::Parse<double>(cents);
}

}  // namespace

namespace facts {

std::string RoleId(const Order&) { return std::to_string(PlayerData::Instance().RoleID); }
std::string RoleName(const Order&) { return PlayerData::Instance().BaseAttr->Name; }
std::string RoleLevel(const Order&) { return std::to_string(PlayerData::Instance().BaseAttr->Level()); }
std::string RoleVipLevel(const Order&) { return std::to_string(PlayerData::Instance().BaseAttr->VIPLevel()); }
std::string LoginRoleId(const Order&) { return std::to_string(Account::Instance().GetCurrRoleInfo()->ID); }
std::string LoginRoleName(const Order&) { return Account::Instance().GetCurrRoleInfo()->Name; }
std::string LoginRoleLevel(const Order&) { return std::to_string(Account::Instance().GetCurrRoleInfo()->Level); }
std::string LoginRoleVipLevel(const Order&) { return std::to_string(Account::Instance().GetCurrRoleInfo()->VipLevel); }
std::string RoleCreateTime(const Order&) { return std::to_string(Account::Instance().GetCurrRoleCreateTime()); }
std::string GuildName(const Order&) { return GuildData::Instance().GuildName; }

std::string ServerId(const Order&) { return std::to_string(Account::Instance().ServerId); }
std::string ServerName(const Order&) { return Account::Instance().ServerName; }
std::string ServerTime(const Order&) { return std::to_string(UiUtil::GetNowTimeStamp()); }
std::string PartnerId(const Order&) { return std::to_string(ClientSetting::Instance().PartnerId()); }

std::string OrderId(const Order& order) { return order.id; }
std::string OrderExtra(const Order& order) { return order.extra; }
std::string ProductId(const Order& order) { return Column(order, "iosshopid"); }
std::string ProductName(const Order& order) { return Column(order, "commodity_name"); }
std::string ProductText(const Order& order) { return Column(order, "description"); }
std::string LocalisedProductText(const Order& order) { return MyLoc::Cfg(ProductText(order)); }
std::string ShopId(const Order& order) { return Column(order, "buy_id"); }
std::string Price(const Order& order) { return engine::ToText(Cents(order) / 100); }
std::string WholePrice(const Order& order) { return std::to_string(static_cast<int64_t>(Cents(order) / 100)); }

}  // namespace facts
}  // namespace QEND
