// The tables of items, equipment and what they look like on a character, and how the qualities of items are shown.
#pragma once

#include <array>

#include "config/ConfigTables.h"

namespace QEND {

class BagItemConfig : public engine::Record {
public:
    static void Describe(engine::Type<BagItemConfig>& type);
    BagItemConfig();

    const ConfigRows& Items() const { return m_CacheItemConfig; }

    // Returns the row of the table of items or, when that has none with this id, of the table of equipment.
    const ConfigRow& GetItemConfig(int32_t id) const;
    std::string GetItemName(int32_t id) const { return Column<std::string>(GetItemConfig(id), "name"); }
    // Returns the seconds until a closed place of a bag opens by itself; 0 when it doesn't.
    int32_t GetOpenNeedTime(int32_t bag, int32_t pos) const;

    // Returns the colour as "RRGGBB". An unknown quality has that of the lowest.
    std::string_view GetQualityColor(int32_t quality) const;
    // Returns the frame's picture as "<atlas>:<sprite>".
    std::string_view GetQualityFrame(int32_t qua) const;

    // Returns the model of a wing or of a wing's skin; 0 without one.
    int32_t GetWingModelID(int32_t id) const;
    // Returns the model of a garment for this profession; 0 without one. `equipStarMin` makes it shine.
    int32_t GetFashionModelID(int32_t id, int32_t job, int32_t equipStarMin) const;
    // Returns the wing that the item gives; 0 without one.
    int32_t GetWingIdFromItem(int32_t itemId) const {
        return Column<int32_t>(FindRow(m_CacheItemConfig, itemId), "link_param");
    }

    // How many places of the bag and of the store are open from the start.
    int32_t m_BagInitSize = 0;
    int32_t m_DepotInitSize = 0;

    const ConfigRow& GetEquipConfig(int32_t id) const { return FindRow(m_CacheEquipConfig, id); }
    const ConfigRow& GetEquipGroupConfig(int32_t id) const { return FindRow(m_CacheEquipGroupConfig, id); }
    const ConfigRow& GetFashionGroupConfig(int32_t id) const { return FindRow(m_CacheFashionGroupConfig, id); }
    const ConfigRow& GetShenBingConfig(int32_t id) const { return FindRow(m_CacheShenBingConfig, id); }
    const ConfigRow& GetShieldConfig(int32_t id) const { return FindRow(m_CacheShieldConfig, id); }

private:
    ConfigRows m_CacheEquipConfig = ReadRows("t_equip");
    ConfigRows m_CacheBagCostConfig = ReadRows("t_packetcost");
    ConfigRows m_CacheDepotCostConfig = ReadRows("t_storagecost");
    ConfigRows m_CacheItemConfig = ReadRows("t_item");
    ConfigRows m_CacheWingConfig = ReadRows("t_newwing");
    ConfigRows m_CacheWingSkinConfig = ReadRows("t_newwingskin");
    ConfigRows m_CacheEquipGroupConfig = ReadRows("t_equipgroup");
    ConfigRows m_CacheFashionConfig = ReadRows("t_fashions");
    ConfigRows m_CacheFashionGroupConfig = ReadRows("t_fashiongroup");
    ConfigRows m_CacheShenBingConfig = ReadRows("t_shenbing");
    ConfigRows m_CacheShieldConfig = ReadRows("t_pifeng");
};

// Returns whether the item is equipment: the column "main" of its row is 5 then.
inline bool IsEquipment(const ConfigRow& item) { return Column<int32_t>(item, "main") == 5; }

}  // namespace QEND
