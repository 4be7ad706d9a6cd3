// Makes the tips of equipment: the piece itself, its slot with the gems, and the active bonus of its set.
#include "data/EquipDataMgr.h"
#include "config/BagItemConfig.h"
#include "config/ConfigManager.h"
#include "data/BagData.h"
#include "engine/text/Numbers.h"
#include "engine/text/Text.h"

namespace QEND {
namespace {

// Returns how many pieces each bonus of the set needs.
std::vector<int32_t> BonusPieceCounts(int32_t groupId) {
    const ConfigRow& row = ConfigManager::Instance().BagItem().GetEquipGroupConfig(groupId);
    const auto text = Column<std::string>(row, "attrList");
    std::vector<int32_t> counts;
    // Without any text there is no bonus, and SetActiveBonus then leaves the tip as it is.
    if (text.empty()) return counts;
    for (std::string_view part : engine::Split(text, ',')) {
        // Parts that are not numbers are skipped: "2,x,4" gives 2 and 4.
        if (auto pieces = engine::TryParse<int32_t>(part)) counts.push_back(*pieces);
    }
    return counts;
}

// All worn pieces of the set count together, at the lowest level among them. If they are too few for any bonus, those
// of higher levels are counted again at the next level.
void SetActiveBonus(EquipTipInfo& tip, int32_t pieces) {
    const auto neededCounts = BonusPieceCounts(tip.groupId);
    // This also guarantees that the map has a first entry for the fallback at the end.
    if (tip.groupLevels.empty() || neededCounts.empty()) return;
    int32_t remaining = pieces;
    for (auto [level, count] : tip.groupLevels) {
        // One threshold that is met is enough, so the order of the counts does not matter. With
        // thresholds 2 and 4, one piece at level 1 and three at level 3, all 4 pieces count and
        // the bonus is active at level 1.
        if (std::ranges::any_of(neededCounts, [&](int32_t needed) { return remaining >= needed; })) {
            tip.isActive = 1;
            tip.activeGroupLevel = level;
            tip.activeGroupCount = remaining;
            return;
        }
        remaining -= count;
    }
    // No bonus is reached: isActive stays untouched, but the tip still gets the lowest level and
    // the number of pieces to show.
    tip.activeGroupLevel = tip.groupLevels.begin()->first;
    tip.activeGroupCount = pieces;
}

std::vector<EquipDataMgr::Item> WornItems() {
    std::vector<EquipDataMgr::Item> items;
    for (const auto& [pos, item] : BagData::Instance().GetBagInfo(ITEM_BAG_TYPE_EQUIP)->ItemInfos())
        items.push_back(item);
    return items;
}

}  // namespace

EquipDataMgr::Tip EquipDataMgr::GetMyTipInfo(ItemInfo& item) {
    // A piece that is not worn is shown with the slot its kind would go into, since its own Pos is
    // a cell of another bag.
    const int32_t pos = item.Bag == ITEM_BAG_TYPE_EQUIP ? item.Pos : GetEquipItemPos(item.ID);
    // A slot without a record gets a temporary one that is not stored, so showing a tip does not
    // change mEquipPosInfoData.
    return GetTipInfo(item, WornItems(), mEquipAttinfo, Lookup(mEquipPosInfoData, pos, engine::New<EquipPosInfo>()));
}

EquipDataMgr::Tip EquipDataMgr::GetMyTipInfoBless(ItemInfo& item, ItemInfo& other) {
    Tip tip =
        GetTipInfo(item, WornItems(), mEquipAttinfo, Lookup(mEquipPosInfoData, item.Pos, engine::New<EquipPosInfo>()));
    // Only the attributes are exchanged, after the tip is complete: its set, the set's bonus and
    // the gems are still those worked out for `item`. The result is null if `other` has no record.
    tip->attrInfo = EquipAttrInfo(other.UID);
    return tip;
}

EquipDataMgr::Tip EquipDataMgr::GetTipInfo(ItemInfo& item, const std::vector<Item>& worn, const Pieces& pieces,
                                           const Slot& slot) const {
    Tip tip = CreatEquipTipInfo();
    // The tip refers to the item itself, not to a copy.
    tip->itemInfo = Item(&item);
    tip->attrInfo = GetCurEquipAttInfo(item.UID, pieces);
    tip->groupId = tip->attrInfo ? tip->attrInfo->groupId : 0;
    tip->posInfo = slot;

    Items setItems;
    // Both lists are created even if they stay empty.
    auto& wornIds = tip->equipPosList.emplace();
    auto& setSlots = tip->equipGroupPosList.emplace();
    for (const auto& wornItem : worn) {
        // An id seen before is skipped, so a piece listed twice counts once.
        if (!wornItem || IsWearEquip(wornItem->UID, wornIds)) continue;
        wornIds.push_back(wornItem->UID);
        const Piece piece = GetCurEquipAttInfo(wornItem->UID, pieces);
        // The id is noted before this test because isWear depends on all worn pieces, not just
        // those of the set. If worn pieces belong to sets 7, 7 and 9 and the tip is for set 7,
        // three ids are noted but two pieces go into setItems.
        if (tip->groupId < 1 || !piece || piece->groupId != tip->groupId) continue;
        setItems[wornItem->UID] = wornItem;
        setSlots[wornItem->UID] = wornItem->Pos;
    }
    tip->isWear = IsWearEquip(item.UID, wornIds);
    tip->groupLevels = GetEquipCurGroupLevel(tip->groupId, setItems, pieces);
    tip->equipGroupListCount = static_cast<int32_t>(setItems.size());
    SetActiveBonus(*tip, tip->equipGroupListCount);

    const int32_t pos = GetEquipItemPos(item.ID);
    // The slot comes from the kind, so a piece still in the bag shows the gems it would get when
    // worn. Pos serves only for kinds without a known slot.
    tip->stoneList = GetCurItemInfoStoneDataByPos(pos < 0 ? item.Pos : pos);
    tip->stoneListCount = static_cast<int32_t>(tip->stoneList.size());
    return tip;
}

EquipDataMgr::Tip EquipDataMgr::GetOtherTipInfo(const engine::Ptr<MsgData_sOtherHumanBSInfoRet>& info,
                                                const engine::Ptr<MsgData_sOtherHumanItemEquipVO>& item,
                                                int32_t pos) const {
    Tip tip = CreatEquipTipInfo();
    if (!item) return tip;
    tip->itemInfo = engine::New<ItemInfo>();
    tip->itemInfo->Init(*item, pos);
    tip->attrInfo = engine::New<EquipAttInfo>();
    // The record is temporary and not entered in mEquipAttinfo, which holds the main player's
    // pieces only.
    tip->attrInfo->UpdateOtherHumanEquipVO(item);
    tip->isWear = 1;
    tip->groupId = item->GroupId;
    // Without a set or a list of the other pieces, the tip is finished with the piece alone.
    if (!info || info->ItemEquipList.empty() || tip->groupId < 1) return tip;

    // Other players' items have no ids of their own here, so the ids of their kinds are used.
    auto& setSlots = tip->equipGroupPosList.emplace();
    for (const auto& wornItem : WithoutGaps(info->ItemEquipList)) {
        const ConfigRow& row = ConfigManager::Instance().BagItem().GetItemConfig(wornItem->TID);
        // The slot is read from the kind's row, so a piece of an unknown kind cannot be placed and
        // is left out.
        if (wornItem->GroupId != tip->groupId || !row) continue;
        setSlots[wornItem->TID] = row->Get<int32_t>("pos");
        ++tip->groupLevels[wornItem->GroupLevel];
    }
    tip->equipGroupListCount = static_cast<int32_t>(setSlots.size());
    SetActiveBonus(*tip, tip->equipGroupListCount);
    return tip;
}

}  // namespace QEND
