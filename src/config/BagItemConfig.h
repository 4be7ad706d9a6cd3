// The tables of items, equipment and what they look like on a character, and how the qualities of items are shown.
#pragma once

#include <array>

#include "config/ConfigTables.h"

namespace QEND {

#define BAG_ITEM_TABLES(TABLE)                                                \
    TABLE(m_CacheEquipConfig, "t_equip", GetEquipConfig)                      \
    TABLE(m_CacheBagCostConfig, "t_packetcost")                               \
    TABLE(m_CacheDepotCostConfig, "t_storagecost")                            \
    TABLE(m_CacheItemConfig, "t_item")                                        \
    TABLE(m_CacheWingConfig, "t_newwing")                                     \
    TABLE(m_CacheWingSkinConfig, "t_newwingskin")                             \
    TABLE(m_CacheEquipGroupConfig, "t_equipgroup", GetEquipGroupConfig)       \
    TABLE(m_CacheFashionConfig, "t_fashions")                                 \
    TABLE(m_CacheFashionGroupConfig, "t_fashiongroup", GetFashionGroupConfig) \
    TABLE(m_CacheShenBingConfig, "t_shenbing", GetShenBingConfig)             \
    TABLE(m_CacheShieldConfig, "t_pifeng", GetShieldConfig)

class BagItemConfig : public engine::Record {
public:
    static void Describe(engine::Type<BagItemConfig>& type);
    BagItemConfig();

    const ConfigRows& Items() const { return m_CacheItemConfig; }

    // Of the items, else of the equipment.
    const ConfigRow& GetItemConfig(int32_t id) const;
    std::string GetItemName(int32_t id) const { return Column<std::string>(GetItemConfig(id), "name"); }
    // Seconds until a cell of a bag opens by itself; 0 where none does.
    int32_t GetOpenNeedTime(int32_t bag, int32_t pos) const;

    // RRGGBB; an unknown quality looks like the lowest.
    std::string_view GetQualityColor(int32_t quality) const;
    // "<atlas>:<sprite>".
    std::string_view GetQualityFrame(int32_t qua) const;

    // Models, 0 without one.
    int32_t GetWingModelID(int32_t id) const;
    int32_t GetFashionModelID(int32_t id, int32_t job, int32_t equipStarMin) const;
    int32_t GetWingIdFromItem(int32_t itemId) const {
        return Column<int32_t>(FindRow(m_CacheItemConfig, itemId), "link_param");
    }

    // The cells that are open from the start.
    int32_t m_BagInitSize = 0;
    int32_t m_DepotInitSize = 0;

    CONFIG_MEMBERS(BAG_ITEM_TABLES)
};

}  // namespace QEND
