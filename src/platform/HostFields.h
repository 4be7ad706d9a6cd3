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

struct PaymentOrder {
    std::string id;
    std::string extra;                         // as the pay screen gave it
    engine::Ptr<engine::ScriptTable> goods{};  // the row of the pay table
};

struct HostField {
    const char* key;
    std::string (*fact)(const PaymentOrder& order);
};

void AddFields(engine::Json& json, std::span<const HostField> fields, const PaymentOrder& order = {});

namespace facts {

// RoleId and the others come from the player's data, LoginRoleId and the others from the list of roles at the login.
std::string RoleId(const PaymentOrder&);
std::string RoleName(const PaymentOrder&);
std::string RoleLevel(const PaymentOrder&);
std::string RoleVipLevel(const PaymentOrder&);
std::string LoginRoleId(const PaymentOrder&);
std::string LoginRoleName(const PaymentOrder&);
std::string LoginRoleLevel(const PaymentOrder&);
std::string LoginRoleVipLevel(const PaymentOrder&);
std::string RoleCreateTime(const PaymentOrder&);
std::string GuildName(const PaymentOrder&);

std::string ServerId(const PaymentOrder&);
std::string ServerName(const PaymentOrder&);
std::string ServerTime(const PaymentOrder&);
std::string PartnerId(const PaymentOrder&);

std::string OrderId(const PaymentOrder& order);
std::string OrderExtra(const PaymentOrder& order);
std::string ProductId(const PaymentOrder& order);
std::string ProductName(const PaymentOrder& order);
std::string ProductDescription(const PaymentOrder& order);
std::string LocalisedProductDescription(const PaymentOrder& order);
std::string ProductBuyId(const PaymentOrder& order);
std::string Price(const PaymentOrder& order);              // "6.5"
std::string PriceWithoutCents(const PaymentOrder& order);  // "6"

}  // namespace facts
}  // namespace QEND
