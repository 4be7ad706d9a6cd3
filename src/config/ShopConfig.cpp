/*
 * Indexes the goods by item once, on construction, so that finding an item's row needs no search
 * through the table.
 */
#include "config/ShopConfig.h"

#include "engine/base/Find.h"

namespace QEND {

void ShopConfig::Describe(engine::Type<ShopConfig>& type) {
    type.Methods<&ShopConfig::GetShopConfig, &ShopConfig::GetShopIDFromItem>();
}

ShopConfig::ShopConfig() {
    ForEachRowOrLog("t_shop", m_CacheShopConfig, [&](int32_t, const ConfigRow& entry) {
        // try_emplace leaves an existing key alone, so the first row visited for an item wins.
        m_CacheItemShopConfig.try_emplace(entry->Get<int32_t>("itemId"), entry->Get<int32_t>("id"));
    });
}

int32_t ShopConfig::GetShopIDFromItem(int32_t id) const { return engine::Lookup(m_CacheItemShopConfig, id); }

}  // namespace QEND
