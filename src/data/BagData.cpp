/*
 * Holds the player's bags and keeps them in step with the server. Each BagInfo maps slots to items
 * and keeps a tally per item id, while BagData adds an index of items by UID across the bags.
 * Server messages change the bags first, then the index and the open requests, and raise an event
 * last, so listeners find the new state. Slots are changed only through TryAddItem, RemoveItem and
 * Clear, because these keep the tally right. Lookups with an unknown bag number read from a shared
 * empty bag instead of failing.
 */
#include "data/BagData.h"

#include <algorithm>
#include <ranges>

#include "actor/ActorMgr.h"
#include "config/BagItemConfig.h"
#include "config/ConfigManager.h"
#include "core/Clock.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "data/RaiseEvent.h"
#include "data/Sum.h"
#include "engine/object/Runtime.h"
#include "fx/AudioMgr.h"
#include "net/NetMgr.h"
#include "net/NetMsgDef.h"
#include "net/msg/EquipGrowth.h"
#include "net/msg/Item.h"
#include "ui/MyLoc.h"
#include "ui/UITips.h"

namespace QEND {
namespace {

constexpr int32_t dressingSound = 900011;

const ConfigRow& GetItemRow(int32_t id) { return ConfigManager::Instance().BagItem().GetItemConfig(id); }

// At least 1, even if the table has 0 there. Equipment never stacks, whatever its "repeats" says.
int32_t StackSize(const ConfigRow& row) { return IsEquipment(row) ? 1 : std::max(1, row->Get<int32_t>("repeats")); }

}  // namespace

// --- One bag

void BagInfo::Describe(engine::Type<BagInfo>& type) {
    using Self = BagInfo;
    type.ScriptOnlyFields<&Self::ID>()
        .ScriptOnlyField("BagType", &Self::mBagType)
        .Property<&Self::Size, &Self::SetSize>()
        .Property<&Self::OpenLastTime, &Self::SetOpenLastTime>()
        .Properties<&Self::ItemInfos>()
        .Methods<&Self::GetItemInfo, &Self::GetItemID, &Self::GetItemNumber, &Self::GetItemInfoById,
                 &Self::GetItemInfoByUID, &Self::GetItemListByID, &Self::GetItemByType>()
        .Statics<&Self::GetItemType>()
        .Methods<&Self::GetEmptyNumber, &Self::IsHaveEmptyGrid, &Self::IsCanPut>();
}

// Counts down without a timer: the seconds left when they were set, less those since. Set to 60,
// it gives 35 after 25 seconds, and 0 once the time has run out.
int32_t BagInfo::OpenLastTime() const { return std::max(0, mOpenLastTime - engine::ToInt(RealTime() - mRecordTime)); }

// The two fields belong together; a new number of seconds with an old record time would count the
// past twice.
void BagInfo::SetOpenLastTime(int32_t secondsLeft) {
    mOpenLastTime = secondsLeft;
    mRecordTime = RealTime();
}

engine::Ptr<ItemInfo> BagInfo::GetItemInfo(int32_t pos) const { return Lookup(mItemInfos, pos); }

int32_t BagInfo::GetItemID(int32_t pos) const {
    auto item = GetItemInfo(pos);
    return item ? item->ID : 0;
}

// Reads the tally instead of walking the slots, so it is right only if no item in a bag has its ID
// or Count changed in place.
int32_t BagInfo::GetItemNumber(int32_t id) const { return Sum(Lookup(mItemNums, id)); }

template <class F>
BagInfo::Items BagInfo::FindItems(F&& matches) const {
    Items items;
    std::ranges::copy_if(mItemInfos | std::views::values, std::back_inserter(items), matches);
    return items;
}

engine::Ptr<ItemInfo> BagInfo::GetItemInfoById(int32_t itemid) const {
    for (const auto& [pos, item] : mItemInfos) {
        if (item->ID == itemid) return item;
    }
    return nullptr;
}

engine::Ptr<ItemInfo> BagInfo::GetItemInfoByUID(int64_t uid) const {
    for (const auto& [pos, item] : mItemInfos) {
        if (item->UID == uid) return item;
    }
    return nullptr;
}

BagInfo::Items BagInfo::GetItemListByID(int32_t itemid) const {
    return FindItems([&](const auto& item) { return item->ID == itemid; });
}

BagInfo::Items BagInfo::GetItemByType(int32_t type) const {
    return FindItems([&](const auto& item) { return GetItemType(item->ID) == type; });
}

// Free slots are used first, then room in stacks of the same item. For 25 pieces, stacks of 10 and
// two free slots, 5 remain; a stack that holds 7 takes 3 of them, 2 are left over, and the answer
// is no. An item without a config row is let through.
bool BagInfo::IsCanPut(int32_t id, int32_t num) const {
    const ConfigRow& row = GetItemRow(id);
    if (!row) return true;
    // In 64 bits, so that the stack size times the free slots can't overflow.
    int64_t stack = StackSize(row);
    int64_t remaining = num - stack * GetEmptyNumber();
    if (remaining > 0 && stack > 1) {
        for (const auto& [pos, item] : mItemInfos) {
            // A stack that is already over its limit offers no room, but mustn't add to what
            // remains either.
            if (item->ID == id) remaining -= std::max<int64_t>(0, stack - item->Count);
        }
    }
    return remaining <= 0;
}

bool BagInfo::TryAddItem(int32_t pos, const engine::Ptr<ItemInfo>& item) {
    // try_emplace leaves an occupied slot alone. On failure neither the item nor the tally has
    // been touched, so the caller may simply drop the item.
    if (!mItemInfos.try_emplace(pos, item).second) return false;
    item->Bag = mBagType;
    item->Pos = pos;
    mItemNums[item->ID] += item->Count;
    return true;
}

// Must come before any change to the item's ID or Count, because the tally is reduced by what the
// item says now. The item keeps its old Bag and Pos until it is added somewhere again.
engine::Ptr<ItemInfo> BagInfo::RemoveItem(int32_t pos) {
    auto item = GetItemInfo(pos);
    if (!item) return nullptr;
    mItemInfos.erase(pos);
    mItemNums[item->ID] -= item->Count;
    return item;
}

// The bag's type stays, since it belongs to the bag's place in BagData and not to the player's
// data.
void BagInfo::Clear() {
    ID = 0;
    mSize = 0;
    SetOpenLastTime(0);
    mItemInfos.clear();
    mItemNums.clear();
}

// --- All bags

void BagData::Describe(engine::Type<BagData>& type) {
    using Self = BagData;
    type.StaticProperties<&Self::Instance>()
        .Methods<&Self::GetBagInfo, &Self::GetItemInfo>()
        .Method<BagData, engine::Ptr<ItemInfo>, int64_t>("GetItemInfoByUID", &Self::GetItemInfoByUID)
        .Method<BagData, engine::Ptr<ItemInfo>, int32_t, int64_t>("GetItemInfoByUID", &Self::GetItemInfoByUID)
        .Methods<&Self::GetItemInfoById, &Self::GetItemListByID, &Self::GetItemByType, &Self::GetItemNumber,
                 &Self::IsCanPut, &Self::GetEquipName, &Self::GetItems, &Self::GetCDUseTime, &Self::ShowEquipChange,
                 &Self::SendQueryItemRequest, &Self::SendDiscardItemRequest, &Self::SendSwapItemRequest,
                 &Self::SendUseItemRequest, &Self::SendSellItemRequest, &Self::SendPackItemRequest, &Self::IsPacking,
                 &Self::IsAsked, &Self::SendExpandBagRequest, &Self::SendSplitItemRequest, &Self::SendFastSellRequest>()
        .Method("SendFastSellRequestForLua", &Self::SendFastSellRequest)
        .Methods<&Self::RegisterNetMsg, &Self::OnBagInfo, &Self::OnItemAdd, &Self::OnItemDel, &Self::OnItemUpdate,
                 &Self::OnSwapItem, &Self::OnMoShenItemResult, &Self::OnUseItem, &Self::OnExpandBag,
                 &Self::OnExpandBagTips, &Self::OnSellItem, &Self::OnFastSellItem, &Self::OnDiscardItem,
                 &Self::OnPackBag, &Self::OnSplitItem, &Self::OnCleanupUserData>()
        .Statics<&Self::TriggerEventBagInfo, &Self::TriggerEventItemAdd, &Self::TriggerEventItemDel,
                 &Self::TriggerEventItemUpdate, &Self::TriggerEventBagSize>();
}

BagData::BagData() {
    for (int32_t type = 0; auto& bag : mBags) {
        bag = engine::New<BagInfo>();
        // A bag's type equals its index in mBags. TryAddItem copies it into each item, so an
        // item's Bag can be passed to GetBagInfo.
        bag->mBagType = type++;
    }
}

void BagData::RegisterNetMsg() {
    // Requests of an earlier connection get no answer.
    m_slotRequests.clear();
    RegisterHandler<&BagData::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
    RegisterHandler<&BagData::OnItemAdd>(NetMsgDef::S_ITEM_ADD);
    RegisterHandler<&BagData::OnItemDel>(NetMsgDef::S_ITEM_DEL);
    RegisterHandler<&BagData::OnItemUpdate>(NetMsgDef::S_ITEM_UPDATE);
    RegisterHandler<&BagData::OnBagInfo>(NetMsgDef::S_QUERY_ITEM_RESULT);
    RegisterHandler<&BagData::OnDiscardItem>(NetMsgDef::S_DISCARD_ITEM_RESULT);
    RegisterHandler<&BagData::OnPackBag>(NetMsgDef::S_PACK_ITEM_RESULT);
    RegisterHandler<&BagData::OnExpandBag>(NetMsgDef::S_EXPAND_BAG_RESULT);
    RegisterHandler<&BagData::OnExpandBagTips>(NetMsgDef::S_EXPAND_BAG_TIPS);
    RegisterHandler<&BagData::OnSwapItem>(NetMsgDef::S_SWAP_ITEM_RESULT);
    RegisterHandler<&BagData::OnSellItem>(NetMsgDef::S_SELL_ITEM_RESULT);
    RegisterHandler<&BagData::OnUseItem>(NetMsgDef::S_USE_ITEM_RESULT);
    RegisterHandler<&BagData::OnSplitItem>(NetMsgDef::S_SPLIT_ITEM_RESULT);
    RegisterHandler<&BagData::OnFastSellItem>(NetMsgDef::S_FAST_SELL_ITEM_RESULT);
    RegisterHandler<&BagData::OnMoShenItemResult>(NetMsgDef::S_MoShenItemResult);
}

engine::Ptr<BagInfo> BagData::GetBagInfo(int32_t bag) const {
    return bag >= 0 && bag < ITEM_BAG_TYPE_NUM ? mBags[bag] : nullptr;
}

// Lets the readers below do without a null check. It is const, so that nothing can be put into the
// one bag that all unknown numbers share.
const BagInfo& BagData::GetBagOrEmpty(int32_t bag) const {
    static const BagInfo emptyBag;
    auto found = GetBagInfo(bag);
    return found ? *found : emptyBag;
}

engine::Ptr<ItemInfo> BagData::GetItemInfo(int32_t bag, int32_t pos) const {
    return GetBagOrEmpty(bag).GetItemInfo(pos);
}
// Uses the index over all bags; the form with a bag number searches that bag's slots instead.
engine::Ptr<ItemInfo> BagData::GetItemInfoByUID(int64_t uid) const { return Lookup(mItems, uid); }
engine::Ptr<ItemInfo> BagData::GetItemInfoByUID(int32_t bag, int64_t uid) const {
    return GetBagOrEmpty(bag).GetItemInfoByUID(uid);
}
engine::Ptr<ItemInfo> BagData::GetItemInfoById(int32_t bag, int32_t itemid) const {
    return GetBagOrEmpty(bag).GetItemInfoById(itemid);
}
BagData::Items BagData::GetItemListByID(int32_t bag, int32_t itemid) const {
    return GetBagOrEmpty(bag).GetItemListByID(itemid);
}
BagData::Items BagData::GetItemByType(int32_t bag, int32_t type) const {
    return GetBagOrEmpty(bag).GetItemByType(type);
}
int32_t BagData::GetItemNumber(int32_t bag, int32_t id) const { return GetBagOrEmpty(bag).GetItemNumber(id); }

bool BagData::IsCanPut(int32_t bag, int32_t id, int32_t num) const {
    // Doesn't use the shared empty bag, because IsCanPut says yes to an item without a config row,
    // and a bag that doesn't exist must take nothing.
    auto found = GetBagInfo(bag);
    return found && found->IsCanPut(id, num);
}

std::string BagData::GetEquipName(int32_t pos) const {
    return ConfigManager::Instance().BagItem().GetItemName(mBags[ITEM_BAG_TYPE_EQUIP]->GetItemID(pos));
}

// The later of the item's own end and that of its cooldown group. This is a moment on the RealTime
// clock, not the seconds left.
double BagData::GetCDUseTime(int32_t id) const {
    return std::max(Lookup(m_UseTime, id), Lookup(m_CDGroupUseTime, Column<int32_t>(GetItemRow(id), "groupcd")));
}

void BagData::ShowEquipChange(int32_t id) const {
    constexpr int32_t lastWorn = 10;
    const ConfigRow& row = GetItemRow(id);
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    // Only items with a "pos" up to and including 10 lead to a change of looks, and only while
    // there is a main player.
    if (row && row->Get<int32_t>("pos") <= lastWorn && player) player->ShowEquipChange();
}

engine::Ptr<BagInfo> BagData::FindBagOrLog(int32_t bag) const {
    auto found = GetBagInfo(bag);
    if (!found) log::Error("未知背包编号 id:{0}", bag);
    return found;
}

void BagData::Unindex(const engine::Ptr<ItemInfo>& item) {
    // Compares the object and not just the UID: if the index already holds a newer object for this
    // UID, that entry must survive the removal of the old one.
    if (item && GetItemInfoByUID(item->UID) == item) mItems.erase(item->UID);
}

BagData::ExchangedItems BagData::Exchange(BagInfo& source, int32_t srcPos, BagInfo& target, int32_t dstPos) {
    // Both slots are emptied before either is filled, since TryAddItem refuses an occupied slot.
    // This also covers one empty slot, two empty slots and a swap within one bag. The index needs
    // no change, as the objects and their UIDs stay the same. The result names the items by where
    // they came from.
    ExchangedItems both{source.RemoveItem(srcPos), target.RemoveItem(dstPos)};
    if (both.first) target.TryAddItem(dstPos, both.first);
    if (both.second) source.TryAddItem(srcPos, both.second);
    return both;
}

// --- Messages of the server

void BagData::OnBagInfo(MsgData_sQueryItemResult& msg) {
    auto bag = FindBagOrLog(msg.Bag);
    if (!bag) return;
    // Has to run before Clear, which drops the very items that this loop takes out of the index.
    for (const auto& [pos, item] : bag->ItemInfos()) Unindex(item);
    // The fresh content of the bag also serves as the answer to a request to pack it.
    RemoveAnsweredRequest(NetMsgDef::S_PACK_ITEM_RESULT, {msg.Bag, wholeBag});
    // Comes before the setters, because it resets the id, the size and the countdown too.
    bag->Clear();
    bag->ID = msg.ID;
    bag->SetSize(msg.Size);
    bag->SetOpenLastTime(msg.OpenLastTime);
    for (const auto& info : WithoutGaps(msg.ItemInfoList)) {
        auto item = ItemInfo::GetItemInfoClass(msg.Bag);
        item->Init(*info);
        // An item without a config row, or one for an occupied slot, is logged and left out; the
        // rest of the list is still loaded.
        if (!GetItemRow(info->ID)) {
            log::Error("物品配置不存在 bag:{0} pos:{1} id:{2}", msg.Bag, info->Pos, info->ID);
        } else if (!bag->TryAddItem(info->Pos, item)) {
            log::Error("格子已有物品 bag:{0} pos:{1}", msg.Bag, info->Pos);
        } else {
            mItems[item->UID] = item;
        }
    }
    CloseRequestsOfReducedStacks();
    TriggerEventBagInfo(msg.Bag);
}

void BagData::OnItemAdd(MsgData_sItemAdd& msg) {
    auto bag = FindBagOrLog(msg.Bag);
    if (!bag) return;
    auto item = ItemInfo::GetItemInfoClass(msg.Bag);
    item->Init(msg);
    if (bag->TryAddItem(msg.Pos, item)) {
        mItems[item->UID] = item;
        RemoveClosedRequests({msg.Bag, msg.Pos});
    } else {
        log::Error("物品添加失败，该格子已有物品 bag:{0} pos:{1}", msg.Bag, msg.Pos);
    }
    TriggerEventItemAdd(msg.Bag, msg.Pos);
    if (msg.Bag == ITEM_BAG_TYPE_EQUIP) ShowEquipChange(msg.ID);
}

void BagData::OnItemDel(MsgData_sItemDel& msg) {
    auto bag = FindBagOrLog(msg.Bag);
    auto item = bag ? bag->RemoveItem(msg.Pos) : nullptr;
    if (!item) return;
    // `item` keeps the object alive after it has left the bag, so its UID can still be used here
    // and in the event.
    Unindex(item);
    CloseRequestsOfReducedStacks();
    TriggerEventItemDel(DeletedByServer, msg.Bag, msg.Pos, item->UID);
}

void BagData::OnItemUpdate(MsgData_sItemUpdate& msg) {
    auto bag = FindBagOrLog(msg.Bag);
    // Taken out before Init overwrites it, because the tally and the index go by the old values.
    // When a stack drops from 5 to 3, RemoveItem subtracts 5 and TryAddItem adds 3.
    auto item = bag ? bag->RemoveItem(msg.Pos) : nullptr;
    if (!item) return;
    Unindex(item);
    item->Init(msg);
    // An ID or a Count of 0 means that the slot is now empty, so the item isn't put back. The
    // event is an update in this case too, and listeners have to check whether the slot still
    // holds something.
    if (msg.ID != 0 && msg.Count != 0) {
        bag->TryAddItem(msg.Pos, item);
        mItems[item->UID] = item;
    }
    CloseRequestsOfReducedStacks();
    TriggerEventItemUpdate(msg.Bag, msg.Pos);
    if (msg.Bag == ITEM_BAG_TYPE_EQUIP) ShowEquipChange(msg.ID);
}

void BagData::OnSwapItem(MsgData_sSwapItemResult& msg) {
    log::Info("交换物品回复 srcbag:{0} desbag:{1} srcpos:{2} dstpos:{3}", msg.SrcBag, msg.DstBag, msg.SrcPos,
              msg.DstPos);
    SlotRequest* request = FindExchangeRequest({msg.SrcBag, msg.SrcPos}, {msg.DstBag, msg.DstPos});
    if (request) request->isClosed = true;
    // An exchange that is already shown for the player's request must not be done a second time,
    // as that would swap the items back.
    if (msg.Result == 0 && !(request && IsExchangeShown(*request))) {
        auto source = GetBagInfo(msg.SrcBag), target = GetBagInfo(msg.DstBag);
        if (!source || !target) return;
        auto [sourceItem, targetItem] = Exchange(*source, msg.SrcPos, *target, msg.DstPos);
        // The item that has moved may be another one than when the player asked.
        if (request) request->itemUid = sourceItem->UID;
        CloseRequestsOfReducedStacks();
        // The sound is for putting something on: it depends on an item arriving in the target bag,
        // not on one that only leaves it.
        if (sourceItem && (msg.DstBag == ITEM_BAG_TYPE_EQUIP || msg.DstBag == ITEM_BAG_TYPE_RIDE))
            CoreEntry::gAudioMgr()->PlayUISound(dressingSound);
        if (sourceItem && msg.DstBag == ITEM_BAG_TYPE_EQUIP) ShowEquipChange(sourceItem->ID);
        // The events tell what happened to each slot. Two items give two updates. One item moved
        // from slot 3 to an empty slot 5 gives a deletion at 3 and an addition at 5, and the other
        // way round if only the target slot was filled.
        if (sourceItem && targetItem) {
            TriggerEventItemUpdate(msg.SrcBag, msg.SrcPos);
            TriggerEventItemUpdate(msg.DstBag, msg.DstPos);
        } else if (targetItem) {
            TriggerEventItemAdd(msg.SrcBag, msg.SrcPos);
            TriggerEventItemDel(MovedAway, msg.DstBag, msg.DstPos, targetItem->UID);
        } else if (sourceItem) {
            TriggerEventItemDel(MovedAway, msg.SrcBag, msg.SrcPos, sourceItem->UID);
            TriggerEventItemAdd(msg.DstBag, msg.DstPos);
        }
    }
    // Raised for a refusal and for an exchange shown earlier as well, so listeners must read the
    // result in the message.
    RaiseEvent(GE_CC_BAGCHANGEOVER, msg);
}

void BagData::OnMoShenItemResult(MsgData_sMoShenItemResult& msg) {
    if (msg.Result == 0) {
        // Moves are carried out in the order of the list, so a later one finds the slots as the
        // earlier ones left them. No event is raised for single slots, only the one at the end.
        for (const auto& move : WithoutGaps(msg.ResultList)) {
            auto source = FindBagOrLog(move->SrcBag), target = FindBagOrLog(move->DstBag);
            if (source && target) Exchange(*source, move->SrcPos, *target, move->DstPos);
        }
        CloseRequestsOfReducedStacks();
    }
    RaiseEvent(GE_CC_MOSHEN_BAGCHANGEOVER, msg.Result);
}

void BagData::OnUseItem(MsgData_sUseItemResult& msg) {
    // Done whatever the result, since a refusal is an answer too.
    RemoveAnsweredRequest(NetMsgDef::S_USE_ITEM_RESULT, {msg.Bag, msg.Pos});
    const ConfigRow& row = GetItemRow(msg.ID);
    if (msg.Result == 0 && row) {
        // "cd" is in milliseconds: 1500 ends 1.5 seconds from now.
        double end = RealTime() + row->Get<int32_t>("cd") * 0.001;
        int32_t group = row->Get<int32_t>("groupcd");
        // Without a cooldown the end isn't later than now, and nothing is noted for the item.
        if (end > RealTime()) m_UseTime[msg.ID] = end;
        if (group > 0) m_CDGroupUseTime[group] = end;
    }
    RaiseEvent(GE_BAG_USE_ITEM, LongParameter(msg.Count, msg.Result, msg.ID));
}

void BagData::OnExpandBag(MsgData_sExpandBagResult& msg) {
    log::Info("背包扩充回复 bag:{0} size:{1} result:{2}", msg.Bag, msg.NewSize, msg.Result);
    auto bag = GetBagInfo(msg.Bag);
    if (msg.Result != 0 || !bag) return;
    // Noted before SetSize, because both the event and the tip need the growth: from 40 to 45
    // slots the tip names 5.
    const int32_t before = bag->Size();
    bag->SetSize(msg.NewSize);
    // The countdown starts anew with the time that the table gives for the new size.
    bag->SetOpenLastTime(ConfigManager::Instance().BagItem().GetOpenNeedTime(msg.Bag, bag->Size()));
    TriggerEventBagSize(msg.Bag, before, bag->Size());
    if (msg.Bag == ITEM_BAG_TYPE_COMMON) UITips::ShowTips(MyLoc::Format("CS.BagData.1206.0", bag->Size() - before));
}

void BagData::OnCleanupUserData(GameEvent, EventParameter*) {
    // The bags are emptied but not replaced, so a pointer from GetBagInfo still leads to the bag
    // in use after the cleanup.
    for (auto& bag : mBags) bag->Clear();
    mItems.clear();
    m_slotRequests.clear();
    m_UseTime.clear();
    m_CDGroupUseTime.clear();
}

// --- Events

void BagData::TriggerEventBagInfo(int32_t bag) { RaiseEvent(GE_BAG_INFO, bag); }
void BagData::TriggerEventItemAdd(int32_t bag, int32_t pos) { RaiseEvent(GE_BAG_ITEM_ADD, bag, pos); }
void BagData::TriggerEventItemUpdate(int32_t bag, int32_t pos) { RaiseEvent(GE_BAG_ITEM_UPDATE, bag, pos); }
void BagData::TriggerEventBagSize(int32_t bag, int32_t oldSize, int32_t newSize) {
    RaiseEvent(GE_BAG_SIZE, bag, oldSize, newSize);
}

// The type says whether the server deleted the item or it moved away. The UID goes along because
// the slot no longer leads to the item when the event is raised.
void BagData::TriggerEventItemDel(int32_t type, int32_t bag, int32_t pos, int64_t uid) {
    auto parameter = IntParameter(bag, pos, type);
    parameter->objParameter = uid;
    RaiseEvent(GE_BAG_ITEM_DEL, parameter);
}

}  // namespace QEND
