/*
 * Keeps what the server tells of the main player's equipment and answers questions about it.
 * ResisterMsg binds the handlers, which write slot levels into mEquipPosInfoData and the
 * attributes of pieces into mEquipAttinfo, keyed by the item's own id. The items themselves are
 * not stored here: lookups of worn pieces and gems read BagData at each call and join the two by
 * id. Putting a piece into a set takes two requests, the second sent by the handler of the first
 * answer. Answers about set changes go on to listeners as a local event.
 */
#include "data/EquipDataMgr.h"

#include <algorithm>

#include "config/BagItemConfig.h"
#include "config/ConfigManager.h"
#include "config/RawLuaConfig.h"
#include "config/WornModels.h"
#include "core/EventNames.h"
#include "data/BagData.h"
#include "engine/base/Find.h"
#include "net/msg/Player.h"

namespace QEND {
namespace {

const ConfigRow& StarRow(int32_t id) { return RawLuaConfig::Instance().GetRowData("t_equipstarup", id); }

// Selects a star. The player's clothes shine with it, so his look is updated.
void SelectStar(int32_t& selected, int32_t star) {
    // std::exchange stores the new star before the event is raised, so a listener that reads the
    // selection finds the new one. Selecting the same star again raises nothing.
    if (std::exchange(selected, star) != star) RaiseEvent(GE_PLAYER_SHOW_CHANGED, MODEL_CHANGE_EQUIPSTAR);
}

// A cell number in this bag is also a slot number, which is why GetCurPosWearEquip can pass its
// slot straight to GetItemInfo.
const BagInfo& EquipmentBag() { return *BagData::Instance().GetBagInfo(ITEM_BAG_TYPE_EQUIP); }

}  // namespace

void EquipDataMgr::Describe(engine::Type<EquipDataMgr>& type) {
    using Mgr = EquipDataMgr;
    type.StaticProperties<&Mgr::Instance>()
        .ScriptOnlyFields<&Mgr::selectstar, &Mgr::mEquipPosInfoData, &Mgr::mEquipAttinfo, &Mgr::PeiYangitems>()

        .Methods<&Mgr::GetEquipPosInfo, &Mgr::GetMinEqupStar, &Mgr::GetCurPosWearEquip, &Mgr::GetEquipItemPos,
                 &Mgr::GetCurItemInfoStoneDataByPos, &Mgr::GetCurItemInfoStoneData, &Mgr::EquipAttrInfo,
                 &Mgr::GetEquipAttrInfo, &Mgr::DelEquipAttrInfo, &Mgr::GetCurEquipAttInfo, &Mgr::IsWearEquip,
                 &Mgr::GetEquipCurGroupNum, &Mgr::IsEquipGroupListPos, &Mgr::GetEquipCurGroupLevel,
                 &Mgr::GetEquipStarByEquipLevel, &Mgr::GetEquipStarModelID, &Mgr::GetFashionStar,
                 &Mgr::CreatEquipTipInfo, &Mgr::GetMyTipInfo, &Mgr::GetMyTipInfoBless, &Mgr::GetTipInfo,
                 &Mgr::GetOtherTipInfo, &Mgr::Send_CS_EquipGroup, &Mgr::Send_CS_EquipGroupTwo, &Mgr::Send_CS_EquipSmelt,
                 &Mgr::Send_CS_EquipGroupLvlUp, &Mgr::Send_CS_EquipGroupPeel, &Mgr::Send_CC_MyEquipSelectClick,
                 &Mgr::ResisterMsg, &Mgr::OnItemDel>()
        .Method("OnClearData", &Mgr::OnCleanupUserData);
    DescribeHandlers<&Mgr::OnEquipPosInfo, &Mgr::onEquipStarSelect, &Mgr::OnEquipAdd, &Mgr::OnEquipSuper,
                     &Mgr::OnEquipExtra, &Mgr::OnEquipNewSuper, &Mgr::OnEquipInfo, &Mgr::OnEquipGroup,
                     &Mgr::OnEquipGroupTwo, &Mgr::OnEquipGroupPeel, &Mgr::OnEquipGroupLvlUp, &Mgr::OnEquipPeiYang>(
        type);
    DescribeNoOps(type, {"OnEquipSmelt", "OnEquipPeiYangSet"});
}

void EquipDataMgr::ResisterMsg() {
    RegisterHandler<&EquipDataMgr::OnEquipPosInfo>(GE_EQUIP_POSINFO);
    RegisterHandler<&EquipDataMgr::OnEquipAdd>(GE_EQUIP_EQUIPADD);
    RegisterHandler<&EquipDataMgr::OnEquipSuper>(GE_EQUIP_EQUIPSUPER);
    RegisterHandler<&EquipDataMgr::OnEquipExtra>(GE_EQUIP_EQUIPEXTRA);
    RegisterHandler<&EquipDataMgr::OnEquipNewSuper>(GE_EQUIP_EQUIPNEWSUPER);
    RegisterHandler<&EquipDataMgr::OnEquipInfo>(GE_EQUIP_EQUIPINFO);
    // This one follows a change in the bags rather than an equipment message; it drops the
    // attributes of pieces that are gone.
    RegisterHandler<&EquipDataMgr::OnItemDel>(GE_BAG_ITEM_DEL);
    RegisterHandler<&EquipDataMgr::OnEquipGroup>(GE_SC_EquipGroup);
    RegisterHandler<&EquipDataMgr::OnEquipGroupTwo>(GE_SC_EquipGroupTwo);
    RegisterHandler<&EquipDataMgr::OnEquipGroupPeel>(GE_SC_EquipGroupPeel);
    RegisterHandler<&EquipDataMgr::OnEquipGroupLvlUp>(GE_SC_EquipGroupLvlUp);
    RegisterHandler<&EquipDataMgr::onEquipStarSelect>(GE_EQUIP_STARSELECT);
    RegisterHandler<&EquipDataMgr::OnEquipPeiYang>(GE_EquipPeiYang);
    RegisterHandler<&EquipDataMgr::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
}

// --- Slots

EquipDataMgr::Slot EquipDataMgr::GetEquipPosInfo(int32_t pos) {
    // The reference points into the map, so filling it also stores the record. The position is not
    // checked here: any number asked for gets a record.
    auto& info = mEquipPosInfoData[pos];
    if (!info) info = engine::New<EquipPosInfo>();
    return info;
}

int32_t EquipDataMgr::GetMinEqupStar() {
    // A slot that the server has not mentioned takes part with the star level of a fresh record,
    // and asking for it creates that record.
    int32_t lowest = GetEquipPosInfo(0)->starLevel;
    for (int32_t pos = 1; pos < PlayerEquipPos::Count; ++pos)
        lowest = std::min(lowest, GetEquipPosInfo(pos)->starLevel);
    return lowest;
}

EquipDataMgr::Item EquipDataMgr::GetCurPosWearEquip(int32_t pos) const { return EquipmentBag().GetItemInfo(pos); }

int32_t EquipDataMgr::GetEquipItemPos(int32_t equipid) const {
    const ConfigRow& row = ConfigManager::Instance().BagItem().GetEquipConfig(equipid);
    return row ? row->Get<int32_t>("pos") : -1;
}

EquipDataMgr::Items EquipDataMgr::GetCurItemInfoStoneDataByPos(int32_t pos) const {
    Items stones;
    const BagInfo& gems = *BagData::Instance().GetBagInfo(ITEM_BAG_TYPE_GEM);
    auto add = [&](int32_t first, int32_t count) {
        for (int32_t cell = first; cell < first + count; ++cell) {
            // Empty cells are left out, so a slot yields between zero and seven gems.
            if (auto stone = gems.GetItemInfo(cell)) stones[stone->UID] = stone;
        }
    };
    // The bag of gems has four cells for each slot, and behind all of them three more for each.
    if (pos < 0 || pos >= PlayerEquipPos::Count) return stones;
    // Slot 2 has cells 8 to 11 here, and Count * 4 + 6 to Count * 4 + 8 in the next call. The
    // range check above matters: a position equal to Count would land in the second block, on gems
    // of slots 0 and 1.
    add(pos * 4, 4);
    add(PlayerEquipPos::Count * 4 + pos * 3, 3);
    return stones;
}

EquipDataMgr::Items EquipDataMgr::GetCurItemInfoStoneData(const Item& item) const {
    // Pos is a cell number within the item's own bag, so it names a slot only while the item lies
    // in the equipment bag.
    return item && item->Bag == ITEM_BAG_TYPE_EQUIP ? GetCurItemInfoStoneDataByPos(item->Pos) : Items();
}

// --- Pieces

EquipDataMgr::Piece EquipDataMgr::GetEquipAttrInfo(int64_t uid) {
    // Unlike EquipAttrInfo, this leaves a record behind for an unknown id. The record's own uid is
    // not filled in here; the map key alone ties it to the item until an update sets it.
    Piece& piece = mEquipAttinfo[uid];
    if (!piece) piece = engine::New<EquipAttInfo>();
    return piece;
}

EquipDataMgr::Piece EquipDataMgr::GetCurEquipAttInfo(int64_t uid, const Pieces& pieces) const {
    return Lookup(pieces, uid);
}

bool EquipDataMgr::IsWearEquip(int64_t uid, const std::vector<int64_t>& worn) const {
    return engine::Contains(worn, uid);
}

// --- Sets

int32_t EquipDataMgr::GetEquipCurGroupNum(int32_t groupId) const {
    return static_cast<int32_t>(std::ranges::count_if(EquipmentBag().ItemInfos(), [&](const auto& entry) {
        // A worn item without a record belongs to no set and is not counted. Asking for set 0
        // counts the worn pieces that have a record but no set.
        const Piece piece = EquipAttrInfo(entry.second->UID);
        return piece && piece->groupId == groupId;
    }));
}

bool EquipDataMgr::IsEquipGroupListPos(int32_t pos, const engine::OrderedMap<int64_t, int32_t>& slots) const {
    return std::ranges::any_of(slots, [&](const auto& entry) { return entry.second == pos; });
}

std::map<int32_t, int32_t> EquipDataMgr::GetEquipCurGroupLevel(int32_t, const Items& items,
                                                               const Pieces& pieces) const {
    // The map is sorted by level, and SetActiveBonus relies on that to find the lowest level
    // first. Pieces at levels 1, 1 and 3 give {1: 2, 3: 1}; items without a record are left out.
    std::map<int32_t, int32_t> levels;
    for (const auto& [uid, item] : items) {
        if (const Piece piece = GetCurEquipAttInfo(uid, pieces)) ++levels[piece->group2Level];
    }
    return levels;
}

// --- Stars

int32_t EquipDataMgr::GetEquipStarByEquipLevel(int32_t equipid, int32_t equipstarid) const {
    const auto level = Column<int32_t>(ConfigManager::Instance().BagItem().GetEquipConfig(equipid), "level");
    // The star's effect depends on the level of the equipment, with one column for each level:
    // level 3 reads "effect_level3". An unknown kind has no level above 0 and gives 0.
    return level > 0 ? Column<int32_t>(StarRow(equipstarid), "effect_level" + std::to_string(level)) : 0;
}

int32_t EquipDataMgr::GetEquipStarModelID(int32_t prof, int32_t equipstarid) const {
    return WornModels::GetEquipStarModelID(prof, equipstarid);
}

int32_t EquipDataMgr::GetFashionStar(int32_t equipstarid) const { return WornModels::GetFashionStar(equipstarid); }

// --- Requests

void EquipDataMgr::Send_CS_EquipGroup(int64_t equipUid, int64_t itemUid) {
    Send<MsgData_cEquipGroup>(equipUid, itemUid);
}

void EquipDataMgr::Send_CS_EquipGroupTwo(int64_t equipUid, int32_t groupId, int32_t isBind) {
    Send<MsgData_cEquipGroupTwo>(equipUid, groupId, isBind);
}

void EquipDataMgr::Send_CS_EquipSmelt(int32_t flag, int64_t uid, int32_t) {
    // The message takes a list, so the single piece is wrapped in one. The third parameter is not
    // sent.
    auto piece = engine::New<MsgData_cEquipSmeltList>();
    piece->uid = uid;
    Send<MsgData_cEquipSmelt>(flag, std::vector{piece});
}

// The second parameter has no effect; the request carries 0 in its place.
void EquipDataMgr::Send_CS_EquipGroupLvlUp(int64_t equipUid, int32_t) { Send<MsgData_cEquipGroupLvlUp>(equipUid, 0); }

void EquipDataMgr::Send_CS_EquipGroupPeel(int64_t equipUid) { Send<MsgData_cEquipGroupPeel>(equipUid); }

void EquipDataMgr::Send_CC_MyEquipSelectClick(const engine::Value& piece) {
    // Nothing goes to the server here: the piece travels inside a local event.
    auto parameter = IntParameter();
    parameter->objParameter = piece;
    RaiseEvent(GE_CC_MyEquipSelectClick, parameter);
}

// --- Messages of the server

void EquipDataMgr::OnEquipPosInfo(MsgData_sEquipPosInfo& msg) {
    SelectStar(selectstar, msg.selectstar);
    // Slots that the message does not list keep their values.
    for (const auto& item : WithoutGaps(msg.items)) GetEquipPosInfo(item->pos)->UpdateEquipInfo(*item);
}

void EquipDataMgr::onEquipStarSelect(MsgData_sEquipPosStarSelect& msg) {
    if (msg.result == 0) SelectStar(selectstar, msg.star);
}

// An existing record is updated in place, so a tip that already holds it sees the new values too.
void EquipDataMgr::OnEquipAdd(MsgData_sEquipAdd& msg) { GetEquipAttrInfo(msg.uid)->UpdateAll(msg); }

void EquipDataMgr::OnEquipSuper(MsgData_sEquipSuper& msg) {
    for (const auto& item : WithoutGaps(msg.items)) {
        const Piece piece = GetEquipAttrInfo(item->uid);
        piece->superNum = item->superNum;
        // Attributes are merged by their uid: those not in the message stay. Empty entries need no
        // check here because UpdateEquipSuperVO ignores them.
        for (const auto& attribute : item->items) piece->UpdateEquipSuperVO(attribute);
    }
}

void EquipDataMgr::OnEquipExtra(MsgData_sEquipExtra& msg) {
    for (const auto& item : WithoutGaps(msg.items)) GetEquipAttrInfo(item->uid)->UpdateExtra(item);
}

void EquipDataMgr::OnEquipNewSuper(MsgData_sEquipNewSuper& msg) {
    for (const auto& item : WithoutGaps(msg.items)) {
        const Piece piece = GetEquipAttrInfo(item->uid);
        // These attributes are replaced as a whole, unlike those in OnEquipSuper; without the
        // clearing, each message would append them once more.
        piece->NewSuperitems.clear();
        for (const auto& attribute : item->items) piece->AddEquipNewSuperVO(attribute);
    }
}

void EquipDataMgr::OnEquipInfo(MsgData_sEquipInfo& msg) {
    for (const auto& item : WithoutGaps(msg.items)) GetEquipAttrInfo(item->uid)->UpdateEquipItemInfo(item);
}

void EquipDataMgr::OnItemDel(GameEvent, EventParameter* parameter) {
    // Other removals keep the attributes, since the record must outlive an item that has not been
    // deleted by the server.
    if (!parameter || parameter->intParameter2 != BagData::DeletedByServer) return;
    const auto uid = engine::FromValue<int64_t>(parameter->objParameter);
    // The server may announce the item at its new place before it removes it from the old one.
    if (!BagData::Instance().GetItemInfoByUID(uid)) DelEquipAttrInfo(uid);
}

void EquipDataMgr::OnEquipGroup(MsgData_sEquipGroup& msg) {
    const ConfigRow& item = ConfigManager::Instance().BagItem().GetItemConfig(msg.itemId);
    // The first answer names only the item that was used; its kind tells the set, and the second
    // request then asks for that set. A failed answer or an unknown item ends the exchange.
    if (msg.result == 0 && item) Send_CS_EquipGroupTwo(msg.equipUid, item->Get<int32_t>("use_param_1"), 0);
}

void EquipDataMgr::OnEquipGroupTwo(MsgData_sEquipGroupTwo& msg) {
    if (msg.result == 0) {
        // This may create the record, whereas taking a piece out of its set or raising its level
        // changes only a record that exists.
        const Piece piece = GetEquipAttrInfo(msg.equipUid);
        piece->uid = msg.equipUid;
        piece->groupId = msg.groupId;
    }
    // Raised after a failure as well, so listeners have to look at the result themselves.
    RaiseEvent(GE_CC_EquipGroupUpdate, msg);
}

void EquipDataMgr::OnEquipGroupPeel(MsgData_sEquipGroupPeel& msg) {
    // The level is reset with the set, because OnEquipGroupTwo writes only the set's id and the
    // old level would otherwise carry over to the next set.
    if (const Piece piece = EquipAttrInfo(msg.equipUid); piece && msg.result == 0)
        piece->groupId = piece->group2Level = 0;
    RaiseEvent(GE_CC_EquipGroupUpdate, msg);
}

void EquipDataMgr::OnEquipGroupLvlUp(MsgData_sEquipGroupLvlUp& msg) {
    if (const Piece piece = EquipAttrInfo(msg.equipUid); piece && msg.result == 0) piece->group2Level = msg.equipLevel;
    RaiseEvent(GE_CC_EquipGroupUpdate, msg);
}

void EquipDataMgr::OnEquipPeiYang(MsgData_sEquipPeiYang& msg) {
    // Cleared before the checks, so a failed cultivation or an unknown piece leaves no offer from
    // an earlier one.
    PeiYangitems.clear();
    const Piece piece = EquipAttrInfo(msg.id);
    if (msg.result != 0 || !piece) return;
    for (const auto& attribute : WithoutGaps(piece->NewSuperitems)) {
        // The offers follow the order of the piece's own attributes, and one without an offer gets
        // 0. If the piece has 11 and 12 and the server offers 30 for 12, the list is (11, 0), (12,
        // 30). The piece itself does not change.
        const auto offered = engine::Find(msg.items, attribute->id, &MsgData_sNewSuperVO::id);
        PeiYangitems.push_back(engine::New<EquipNewSuperVO>(attribute->id, offered ? offered->wash : 0));
    }
}

}  // namespace QEND
