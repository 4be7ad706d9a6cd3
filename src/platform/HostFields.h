// The facts about the player, his server and his payment that channels get. Each adapter lists the keys of its channel,
// and the fact for each key:
//
//     constexpr HostField fields[] = {{"roleId", facts::RoleId}, {"orderID", facts::OrderId}};
//
// All values go out as texts.
#pragma once

#include <span>
#include <string>

#include "engine/script/ScriptTable.h"
#include "engine/text/Json.h"

namespace QEND {

struct Order {
    std::string id;
    std::string extra;                         // as the pay screen gave it
    engine::Ptr<engine::ScriptTable> goods{};  // the row of the pay table
};

struct HostField {
    const char* key;
    std::string (*fact)(const Order& order);
};

void AddFields(engine::Json& to, std::span<const HostField> fields, const Order& order = {});

namespace facts {

// RoleId and the others come from the player's data, LoginRoleId and the others from the list of roles at the login.
std::string RoleId(const Order&);
std::string RoleName(const Order&);
std::string RoleLevel(const Order&);
std::string RoleVipLevel(const Order&);
std::string LoginRoleId(const Order&);
std::string LoginRoleName(const Order&);
std::string LoginRoleLevel(const Order&);
std::string LoginRoleVipLevel(const Order&);
std::string RoleCreateTime(const Order&);
std::string GuildName(const Order&);

std::string ServerId(const Order&);
std::string ServerName(const Order&);
std::string ServerTime(const Order&);
std::string PartnerId(const Order&);

std::string OrderId(const Order& order);
std::string OrderExtra(const Order& order);
std::string ProductId(const Order& order);
std::string ProductName(const Order& order);
std::string ProductText(const Order& order);
std::string LocalisedProductText(const Order& order);
std::string ShopId(const Order& order);
std::string Price(const Order& order);       // "6.5"
std::string WholePrice(const Order& order);  // "6"

}  // namespace facts
}  // namespace QEND
