// The table of goods in the shops.
#pragma once

#include <unordered_map>

#include "config/ConfigTables.h"

namespace QEND {

class ShopConfig : public engine::Record {
public:
    static void Describe(engine::Type<ShopConfig>& type);
    ShopConfig();

    // Returns the first row that sells the item; 0 when there is none.
    int32_t GetShopIDFromItem(int32_t id) const;

    const ConfigRow& GetShopConfig(int32_t id) const { return FindRow(m_CacheShopConfig, id); }

private:
    ConfigRows m_CacheShopConfig = ReadRows("t_shop");
    std::unordered_map<int32_t, int32_t> m_CacheItemShopConfig;
};

}  // namespace QEND
