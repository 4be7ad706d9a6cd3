// What the player asks of his bags, and the answers that change nothing in them.
#include "data/BagData.h"

#include <algorithm>

#include "config/BagItemConfig.h"
#include "config/ConfigManager.h"
#include "core/Clock.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "core/LuaMgr.h"
#include "data/PlayerData.h"
#include "data/Sum.h"
#include "data/Tell.h"
#include "engine/script/ScriptTable.h"
#include "net/NetMsgDef.h"
#include "net/msg/EquipGrowth.h"
#include "net/msg/Item.h"

namespace QEND {

void BagData::SendQueryItemRequest(int32_t bag) const { Send<MsgData_cQueryItem>(PlayerData::Instance().RoleID, bag); }

bool BagData::IsAsked(int32_t bag, int32_t pos) const {
    constexpr double patience = 10;
    return std::ranges::any_of(m_asked, [&](const Asked& asked) {
        return Touches(asked.places, {bag, pos}) && RealTime() - asked.time < patience;
    });
}

bool BagData::Ask(int32_t answer, int32_t bag, int32_t pos) {
    if (IsAsked(bag, pos)) return false;
    m_asked.push_back({answer, {bag, pos, bag, pos}, RealTime()});
    return true;
}

// The server answers in the order in which it was asked.
void BagData::OnAnswer(int32_t answer) {
    auto asked = std::ranges::find(m_asked, answer, &Asked::answer);
    if (asked != m_asked.end()) m_asked.erase(asked);
}

void BagData::SendDiscardItemRequest(int32_t bag, int32_t pos) {
    if (Ask(NetMsgDef::S_DISCARD_ITEM_RESULT, bag, pos)) Send<MsgData_cDiscardItem>(bag, pos);
}

void BagData::SendSwapItemRequest(int32_t srcbag, int32_t srcpos, int32_t dstbag, int32_t dstpos) {
    m_asked.push_back({NetMsgDef::S_SWAP_ITEM_RESULT, {srcbag, srcpos, dstbag, dstpos}, RealTime()});
    Send<MsgData_cSwapItem>(srcbag, dstbag, srcpos, dstpos);
}

void BagData::SendUseItemRequest(int32_t bag, int32_t pos, int32_t num, int32_t xzid) {
    auto item = GetItemInfo(bag, pos);
    if (item && IsEquipment(ConfigManager::Instance().BagItem().GetItemConfig(item->ID)))
        m_putOn = {bag, pos};
    else if (!Ask(NetMsgDef::S_USE_ITEM_RESULT, bag, pos))
        return;
    // What is put on by using it changes places without a request for that.
    OnNewAt(bag, pos);
    Send<MsgData_cUseItem>(bag, pos, num, xzid);
}

void BagData::SendSellItemRequest(int32_t bag, int32_t pos) {
    if (Ask(NetMsgDef::S_SELL_ITEM_RESULT, bag, pos)) Send<MsgData_cSellItem>(bag, pos);
}

void BagData::SendPackItemRequest(int32_t bag) {
    m_packsSince[bag] = RealTime();
    Send<MsgData_cPackItem>(bag);
}

bool BagData::IsPacking(int32_t bag) const {
    constexpr double patience = 60;  // a server that says nothing for so long has not done it
    auto asked = m_packsSince.find(bag);
    return asked != m_packsSince.end() && RealTime() - asked->second < patience;
}

void BagData::SendExpandBagRequest(int32_t bag, int32_t size, int32_t mt) const {
    auto found = GetBagInfo(bag);
    if (!found) return;
    // The server counts what is added.
    Send<MsgData_cExpandBag>(bag, Sum(size, -int64_t{found->Size()}), mt);
}

void BagData::SendSplitItemRequest(int32_t bag, int32_t pos, int32_t num) {
    if (Ask(NetMsgDef::S_SPLIT_ITEM_RESULT, bag, pos)) Send<MsgData_cSplitItem>(bag, pos, num);
}

void BagData::SendFastSellRequest(int32_t bag, const std::vector<int32_t>& pos) const {
    if (pos.empty()) return;
    MsgData_cSellItemList request;
    request.Bag = bag;
    request.Count = static_cast<int32_t>(pos.size());
    request.PosList = pos;
    Send(request);
}

void ShopData::Describe(engine::Type<ShopData>& type) { type.Statics<&ShopData::SendShoppingRequest>(); }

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
    OnAnswer(NetMsgDef::S_DISCARD_ITEM_RESULT);
    log::Info("丢弃回复 bag:{0} pos:{1} result:{2}", msg.Bag, msg.Pos, msg.Result);
}

void BagData::OnPackBag(MsgData_sPackItemResult& msg) {
    m_packsSince.erase(msg.BagType);
    log::Info("背包整理回复 bag:{0} result:{1}", msg.BagType, msg.Result);
}

void BagData::OnSplitItem(MsgData_sSplitItemResult& msg) {
    OnAnswer(NetMsgDef::S_SPLIT_ITEM_RESULT);
    log::Info("拆分物品回复 result:{0}", msg.Result);
}

void BagData::OnSellItem(MsgData_sSellItemResult& msg) {
    OnAnswer(NetMsgDef::S_SELL_ITEM_RESULT);
    Tell(GE_BAG_SELLITEM_RESULT, msg.Result);
    log::Info("出售物品回复 result:{0} uid:{1} id:{2} count:{3} flag:{4}", msg.Result, msg.UID, msg.ID, msg.Count,
              msg.Flag);
}

void BagData::OnFastSellItem(MsgData_sSellItemListResult& msg) {
    auto parameter = Numbers();
    parameter->objParameter = engine::ToValue(&msg);
    Tell(GE_BAG_FAST_SELL, parameter);
}

// A slot is ready to open by itself.
void BagData::OnExpandBagTips(MsgData_sExpandBagTips& msg) {
    log::Info("背包扩充提示 bag:{0}", msg.Bag);
    if (auto bag = GetBagInfo(msg.Bag)) SendExpandBagRequest(msg.Bag, bag->Size() + 1, 0);
}

}  // namespace QEND
