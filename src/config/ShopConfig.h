// The table of what the shops sell.
#pragma once

#include <unordered_map>

#include "config/ConfigTables.h"

namespace QEND {

#define SHOP_TABLES(TABLE) TABLE(m_CacheShopConfig, "t_shop", GetShopConfig)

class ShopConfig : public engine::Record {
public:
    static void Describe(engine::Type<ShopConfig>& type);
    ShopConfig();

    // The first entry that sells the item, 0 without one.
    int32_t GetShopIDFromItem(int32_t id) const;

    CONFIG_MEMBERS(SHOP_TABLES)
    std::unordered_map<int32_t, int32_t> m_CacheItemShopConfig;
};

}  // namespace QEND
