#include "platform/HostFields.h"

#include "config/ClientSetting.h"
#include "data/PlayerData.h"
#include "engine/text/Numbers.h"
#include "session/Account.h"
#include "ui/MyLoc.h"
#include "ui/UiUtil.h"

namespace QEND {

void AddFields(engine::Json& to, std::span<const HostField> fields, const Order& order) {
    for (const HostField& field : fields) to.Set(field.key, field.fact(order));
}

namespace facts {

std::string RoleId(const Order&) { return std::to_string(PlayerData::Instance().RoleID); }
std::string RoleName(const Order&) { return PlayerData::Instance().BaseAttr->Name; }
std::string RoleLevel(const Order&) { return std::to_string(PlayerData::Instance().BaseAttr->Level()); }
std::string RoleVipLevel(const Order&) { return std::to_string(PlayerData::Instance().BaseAttr->VIPLevel()); }
std::string ListedLevel(const Order&) { return std::to_string(Account::Instance().GetCurrRoleInfo()->Level); }
std::string ListedVipLevel(const Order&) { return std::to_string(Account::Instance().GetCurrRoleInfo()->VipLevel); }
std::string RoleCreateTime(const Order&) { return std::to_string(Account::Instance().GetCurrRoleCreateTime()); }
std::string GuildName(const Order&) { return PlayerData::Instance().GuildData->GuildName; }

std::string ServerId(const Order&) { return std::to_string(Account::Instance().ServerId); }
std::string ServerName(const Order&) { return Account::Instance().ServerName; }
std::string ServerTime(const Order&) { return std::to_string(UiUtil::GetNowTimeStamp()); }
std::string PartnerId(const Order&) { return std::to_string(ClientSetting::Instance().PartnerId()); }

std::string OrderId(const Order& order) { return order.id; }
std::string OrderExtra(const Order& order) { return order.extra; }
std::string ProductId(const Order& order) { return order.goods->Get<std::string>("iosshopid"); }
std::string ProductName(const Order& order) { return order.goods->Get<std::string>("commodity_name"); }
std::string ProductText(const Order& order) { return order.goods->Get<std::string>("description"); }
std::string LocalisedProductText(const Order& order) { return MyLoc::Cfg(ProductText(order)); }
std::string ShopId(const Order& order) { return order.goods->Get<std::string>("buy_id"); }
std::string Price(const Order& order) { return engine::ToText(order.goods->Get<int32_t>("buy_android") / 100.0); }
std::string WholePrice(const Order& order) { return std::to_string(order.goods->Get<int32_t>("buy_android") / 100); }

}  // namespace facts
}  // namespace QEND
