/*
 * Answers questions about items, bags and worn models from tables that the class reads when it is
 * constructed. Most of the work is choosing the right row: an item can be in one of two tables, a
 * closed place is turned into a row of costs, and a wing may be a skin or a number. Qualities are
 * looked up in two fixed arrays instead, by one shared helper.
 */
#include "config/BagItemConfig.h"

#include "config/BagType.h"
#include "config/WornModels.h"
#include "engine/base/Find.h"
#include "engine/text/Format.h"

namespace QEND {
namespace {

// The position in the array is the quality, so the order matters and a new entry belongs at the
// end.
constexpr std::string_view m_QualityColor[] = {
    "FFFFFF", "20EB6D", "34CEEF", "B57FFF", "E8C01F", "FFFC00", "FF0000", "FF0000",
};
constexpr std::string_view QualityFrame[] = {
    "CommonFZ:ImgBg_kuang_bai",    "CommonFZ:ImgBg_kuang_Green",  "CommonFZ:ImgBg_kuang_Blue",
    "CommonFZ:ImgBg_kuang_Purple", "CommonFZ:ImgBg_kuang_Orange", "CommonFZ:ImgBg_kuang_Golden",
    "CommonFZ:ImgBg_kuang_Red",    "CommonFZ:ImgBg_kuang_Colour", "CommonFZ:ImgBg_kuang_Platomu",
};

// Takes a span because the two arrays differ in length. With the eight colours, 7 gives the last
// one, while 8 and -1 give entry 0; the array must therefore not be empty.
std::string_view FindQualityLook(std::span<const std::string_view> looks, int32_t quality) {
    // The test for a negative number comes before the cast, which would turn -1 into a huge size.
    return looks[quality >= 0 && static_cast<size_t>(quality) < looks.size() ? quality : 0];
}

}  // namespace

void BagItemConfig::Describe(engine::Type<BagItemConfig>& type) {
    using Self = BagItemConfig;
    type.Methods<&Self::GetEquipConfig, &Self::GetEquipGroupConfig, &Self::GetFashionGroupConfig,
                 &Self::GetShenBingConfig, &Self::GetShieldConfig>()
        .Properties<&Self::Items>()
        .Methods<&Self::GetItemConfig, &Self::GetItemName, &Self::GetOpenNeedTime, &Self::GetQualityColor,
                 &Self::GetQualityFrame, &Self::GetWingModelID, &Self::GetFashionModelID, &Self::GetWingIdFromItem>()
        .Fields<&Self::m_BagInitSize, &Self::m_DepotInitSize>();
}

// The row tables are read by their initializers before this body runs. The two sizes come from
// another table and have to be set before GetOpenNeedTime subtracts them.
BagItemConfig::BagItemConfig() {
    auto sizes = FindTableOrWarn("ConfigData.ItemConfig");
    m_BagInitSize = Column<int32_t>(sizes, "BagInitSize");
    m_DepotInitSize = Column<int32_t>(sizes, "StorageInitSize");
}

const ConfigRow& BagItemConfig::GetItemConfig(int32_t id) const {
    const ConfigRow& item = FindRow(m_CacheItemConfig, id);
    // An id that is in both tables gives the row of t_item.
    return item ? item : FindRow(m_CacheEquipConfig, id);
}

// Places count from 0. With 40 places open from the start, pos 40 gives row 1 and pos 42 gives row
// 3. The 1.0 in the sum makes it a double, so a very large pos can't overflow an int.
int32_t BagItemConfig::GetOpenNeedTime(int32_t bag, int32_t pos) const {
    constexpr int32_t storages[] = {ITEM_BAG_TYPE_STORAGE, ITEM_BAG_TYPE_STORAGE_2, ITEM_BAG_TYPE_STORAGE_3,
                                    ITEM_BAG_TYPE_STORAGE_4};
    bool isStorage = engine::Contains(storages, bag);
    // Bags other than the common one and the four stores have no places that open with time.
    if (bag != ITEM_BAG_TYPE_COMMON && !isStorage) return 0;
    // Row 1 is for the first place that isn't open from the start.
    const int32_t row = engine::ToInt(pos + 1.0 - (isStorage ? m_DepotInitSize : m_BagInitSize));
    // The column counts minutes: an autoTime of 5 returns 300 seconds.
    return 60 * Column<int32_t>(FindRow(isStorage ? m_CacheDepotCostConfig : m_CacheBagCostConfig, row), "autoTime");
}

std::string_view BagItemConfig::GetQualityColor(int32_t quality) const {
    return FindQualityLook(m_QualityColor, quality);
}

std::string_view BagItemConfig::GetQualityFrame(int32_t qua) const { return FindQualityLook(QualityFrame, qua); }

int32_t BagItemConfig::GetWingModelID(int32_t id) const {
    // Skins come first, so a number that is also a skin's id never reaches the wings. Without a
    // skin, an id of 1,000,000 or more asks for row 0, which also keeps the addition of 1000 from
    // overflowing.
    const ConfigRow& skin = FindRow(m_CacheWingSkinConfig, id);
    // An id that no skin has is the number of a wing: 5 is row 1005 of t_newwing.
    return Column<int32_t>(skin ? skin : FindRow(m_CacheWingConfig, id < 1'000'000 ? id + 1000 : 0), "modelID");
}

int32_t BagItemConfig::GetFashionModelID(int32_t id, int32_t job, int32_t equipStarMin) const {
    const ConfigRow& fashion = FindRow(m_CacheFashionConfig, id);
    // Has to come before the last line, which uses the row directly.
    if (!fashion) return 0;
    int32_t star = WornModels::GetFashionStar(equipStarMin);
    // The column's name is built from the profession and the star: job 4 with star 2 reads
    // "vmesh4_light2", and with star 0 it reads "vmesh4".
    return fashion->Get<int32_t>(engine::Format(star > 0 ? "vmesh{0}_light{1}" : "vmesh{0}", job, star));
}

}  // namespace QEND
