// The player's requests about his bags, and the answers that change nothing in them.
#include "data/BagData.h"

#include <algorithm>

#include "core/EventNames.h"
#include "core/Log.h"
#include "core/LuaMgr.h"
#include "data/PlayerData.h"
#include "data/RaiseEvent.h"
#include "data/Sum.h"
#include "engine/script/ScriptTable.h"
#include "net/NetMgr.h"
#include "net/NetMsgDef.h"
#include "net/NetReconnect.h"
#include "net/msg/EquipGrowth.h"
#include "net/msg/Item.h"

namespace QEND {

void BagData::SendQueryItemRequest(int32_t bag) const { Send<MsgData_cQueryItem>(PlayerData::Instance().RoleID, bag); }

// A request blocks its own slot, the second slot of an exchange and, if made with wholeBag, each
// slot of its bag. Requests that are closed or no longer pending may still be in the list, but
// block nothing.
bool BagData::IsAsked(int32_t bag, int32_t pos) const {
    return CoreEntry::netMgr()->Reconnect()->IsInterrupted() ||
           std::ranges::any_of(m_slotRequests, [&](const SlotRequest& request) {
               return (request.IsAbout({bag, pos}) || request.IsAbout({bag, wholeBag})) && request.IsOpen();
           });
}

// Another UID in the slot counts as 0 left, like an empty slot. If 5 items lay there and 3 are
// left, the request closes and 3 becomes the new mark. If the stack then grows to 8, the mark
// becomes 8, but the request stays closed.
void BagData::CloseRequestsOfReducedStacks() {
    for (SlotRequest& request : m_slotRequests) {
        auto item = GetItemInfo(request.slot.bag, request.slot.pos);
        const int32_t remaining = item && item->UID == request.itemUid ? item->Count : 0;
        request.isClosed |= remaining < std::exchange(request.count, remaining);
    }
}

bool BagData::TryAddRequest(int32_t answerMessageId, const Slot& slot, const Slot& targetSlot) {
    if (IsAsked(slot.bag, slot.pos)) return false;
    // Requests that are over go first, then the slot's content is noted:
    // CloseRequestsOfReducedStacks and RemoveSellRequest compare with it later. An empty slot is
    // noted as UID 0 and count 0.
    RemoveClosedRequests(slot);
    auto item = GetItemInfo(slot.bag, slot.pos);
    m_slotRequests.push_back({answerMessageId, slot, targetSlot, item ? item->UID : 0, item ? item->Count : 0});
    return true;
}

// Only the first slot is compared, so an exchange that merely has this slot as its target is kept.
void BagData::RemoveClosedRequests(const Slot& slot) {
    std::erase_if(m_slotRequests,
                  [&](const SlotRequest& request) { return request.slot == slot && !request.IsOpen(); });
}

void BagData::RemoveAnsweredRequest(int32_t answerMessageId, const Slot& slot) {
    std::erase_if(m_slotRequests, [&](const SlotRequest& request) {
        return request.answerMessageId == answerMessageId && request.slot == slot;
    });
}

// Closed requests count too, since the items may leave the slot before the answer comes. Direction
// matters: an exchange from slot 2 to 5 is not found as one from 5 to 2. The pointer leads into
// m_slotRequests, so adding or removing requests invalidates it.
BagData::SlotRequest* BagData::FindExchangeRequest(const Slot& slot, const Slot& targetSlot) {
    auto request = std::ranges::find_if(m_slotRequests, [&](const SlotRequest& each) {
        return each.slot == slot && each.targetSlot == targetSlot && each.pending;
    });
    return request == m_slotRequests.end() ? nullptr : &*request;
}

// If the stack with UID 900 goes from slot 2 to slot 5, this is true once slot 2 is empty or slot
// 5 holds UID 900.
bool BagData::IsExchangeShown(const SlotRequest& request) const {
    auto targetItem = GetItemInfo(request.targetSlot.bag, request.targetSlot.pos);
    return !GetItemInfo(request.slot.bag, request.slot.pos) || (targetItem && targetItem->UID == request.itemUid);
}

// The server answers requests in their order. A refused request has changed nothing, so it is none whose items have
// gone.
void BagData::RemoveOldestRequest(int32_t answerMessageId, bool isRefused) {
    // TryAddRequest appends, so the first match is the oldest. If two splits wait and the first
    // one's stack has shrunk, a refusal removes the second request, but a success removes the
    // first.
    auto request = std::ranges::find_if(m_slotRequests, [&](const SlotRequest& each) {
        return each.answerMessageId == answerMessageId && each.pending && !(isRefused && each.isClosed);
    });
    if (request != m_slotRequests.end()) m_slotRequests.erase(request);
}

void BagData::SendDiscardItemRequest(int32_t bag, int32_t pos) {
    if (TryAddRequest(NetMsgDef::S_DISCARD_ITEM_RESULT, {bag, pos})) Send<MsgData_cDiscardItem>(bag, pos);
}

void BagData::SendSwapItemRequest(int32_t srcbag, int32_t srcpos, int32_t dstbag, int32_t dstpos) {
    // With both slots noted, IsAsked is true for the destination as well.
    if (TryAddRequest(NetMsgDef::S_SWAP_ITEM_RESULT, {srcbag, srcpos}, {dstbag, dstpos}))
        Send<MsgData_cSwapItem>(srcbag, dstbag, srcpos, dstpos);
}

void BagData::SendUseItemRequest(int32_t bag, int32_t pos, int32_t num, int32_t choiceId) {
    if (TryAddRequest(NetMsgDef::S_USE_ITEM_RESULT, {bag, pos})) Send<MsgData_cUseItem>(bag, pos, num, choiceId);
}

void BagData::SendSellItemRequest(int32_t bag, int32_t pos) {
    if (TryAddRequest(NetMsgDef::S_SELL_ITEM_RESULT, {bag, pos})) Send<MsgData_cSellItem>(bag, pos);
}

void BagData::SendPackItemRequest(int32_t bag) {
    if (TryAddRequest(NetMsgDef::S_PACK_ITEM_RESULT, {bag, wholeBag})) Send<MsgData_cPackItem>(bag);
}

// This doesn't go through TryAddRequest, so no open request holds it back. For a bag of 40 slots,
// a size of 45 sends 5.
void BagData::SendExpandBagRequest(int32_t bag, int32_t size, int32_t moneyType) const {
    auto found = GetBagInfo(bag);
    if (!found) return;
    // The message has the number of new slots, not the new total.
    Send<MsgData_cExpandBag>(bag, Sum(size, -int64_t{found->Size()}), moneyType);
}

void BagData::SendSplitItemRequest(int32_t bag, int32_t pos, int32_t num) {
    if (TryAddRequest(NetMsgDef::S_SPLIT_ITEM_RESULT, {bag, pos})) Send<MsgData_cSplitItem>(bag, pos, num);
}

void BagData::SendFastSellRequest(int32_t bag, const std::vector<int32_t>& pos) {
    std::vector<int32_t> soldSlots;
    for (int32_t each : pos) {
        // A slot listed twice is sent once, because its first request is open by then. Of slots 3,
        // 3 and 7, with 7 already asked, only 3 is sent.
        if (TryAddRequest(NetMsgDef::S_FAST_SELL_ITEM_RESULT, {bag, each})) soldSlots.push_back(each);
    }
    if (!soldSlots.empty()) Send<MsgData_cSellItemList>(bag, soldSlots);
}

void ShopData::Describe(engine::Type<ShopData>& type) { type.Statics<&ShopData::SendShoppingRequest>(); }

// If a step of the lookup finds nothing, the call does nothing. The shop is also the first
// argument, where a Lua method expects its own table.
void ShopData::SendShoppingRequest(int32_t id, int32_t num) {
    using Table = engine::Ptr<engine::ScriptTable>;
    auto models = CoreEntry::gLuaMgr()->Globals()->Get<Table>("ModelManager");
    auto shop = models ? models->Get<Table>("ShopModel") : nullptr;
    auto buy =
        shop ? shop->Get<engine::Callback<void(const Table&, int32_t, int32_t)>>("SendShoppingRequest") : nullptr;
    if (buy) buy(shop, id, num);
}

// --- Answers

void BagData::OnDiscardItem(MsgData_sDiscardItemResult& msg) {
    RemoveAnsweredRequest(NetMsgDef::S_DISCARD_ITEM_RESULT, {msg.Bag, msg.Pos});
    log::Info("丢弃回复 bag:{0} pos:{1} result:{2}", msg.Bag, msg.Pos, msg.Result);
}

void BagData::OnPackBag(MsgData_sPackItemResult& msg) {
    RemoveAnsweredRequest(NetMsgDef::S_PACK_ITEM_RESULT, {msg.BagType, wholeBag});
    log::Info("背包整理回复 bag:{0} result:{1}", msg.BagType, msg.Result);
}

void BagData::OnSplitItem(MsgData_sSplitItemResult& msg) {
    RemoveOldestRequest(NetMsgDef::S_SPLIT_ITEM_RESULT, msg.Result != 0);
    log::Info("拆分物品回复 result:{0}", msg.Result);
}

// UID 0 needs its own branch: requests about empty slots have itemUid 0 too, and erasing by UID
// would drop them. Another UID removes each request about that stack, whichever answer it waits
// for.
void BagData::RemoveSellRequest(int32_t answerMessageId, const MsgData_sSellItemResult& sale) {
    if (sale.UID == 0)  // refused
        RemoveOldestRequest(answerMessageId, sale.Result != 0);
    else  // the item may have left its slot already
        std::erase_if(m_slotRequests, [&](const SlotRequest& request) { return request.itemUid == sale.UID; });
}

void BagData::OnSellItem(MsgData_sSellItemResult& msg) {
    RemoveSellRequest(NetMsgDef::S_SELL_ITEM_RESULT, msg);
    RaiseEvent(GE_BAG_SELLITEM_RESULT, msg.Result);
    log::Info("出售物品回复 result:{0} uid:{1} id:{2} count:{3} flag:{4}", msg.Result, msg.UID, msg.ID, msg.Count,
              msg.Flag);
}

void BagData::OnFastSellItem(MsgData_sSellItemListResult& msg) {
    for (const auto& sale : WithoutGaps(msg.ResultList)) RemoveSellRequest(NetMsgDef::S_FAST_SELL_ITEM_RESULT, *sale);
    auto parameter = IntParameter();
    parameter->objParameter = engine::ToValue(&msg);
    RaiseEvent(GE_BAG_FAST_SELL, parameter);
}

// The next slot is ready to open by itself, once the server is asked for it.
void BagData::OnExpandBagTips(MsgData_sExpandBagTips& msg) {
    log::Info("背包扩充提示 bag:{0}", msg.Bag);
    // SendExpandBagRequest subtracts the current size again, so the message asks for 1 new slot.
    if (auto bag = GetBagInfo(msg.Bag)) SendExpandBagRequest(msg.Bag, bag->Size() + 1, 0);
}

}  // namespace QEND
