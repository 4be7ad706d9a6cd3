#include "data/BagData.h"

#include "core/LogMgr.h"
#include "data/PlayerData.h"
#include "data/Tell.h"
#include "net/NetMgr.h"
#include "net/NetMsgDef.h"

namespace QEND {
namespace {

// How an item has left its slot.
constexpr int32_t deleted = 1, moved = 2;

void TellGone(int32_t bag, int32_t pos, int32_t how, int64_t uid) {
    auto parameter = Numbers(bag, pos, how);
    parameter->objParameter = uid;
    Tell(GE_BAG_ITEM_DEL, parameter);
}

// False when the slot is taken; what lies in it stays.
bool Put(BagInfo& bag, const MsgData_sItemInfo& info) {
    auto [slot, isFree] = bag.ItemInfos.try_emplace(info.Pos);
    if (!isFree) return false;
    slot->second = engine::New<ItemInfo>();
    slot->second->Init(info);
    return true;
}

void Move(BagInfo& to, const engine::Ptr<ItemInfo>& item, int32_t bag, int32_t pos) {
    if (!item) return;
    item->Bag = bag;
    item->Pos = pos;
    to.ItemInfos[pos] = item;
}

}  // namespace

void ItemInfo::Describe(engine::Type<ItemInfo>& type) {
    type.State("UID", &ItemInfo::UID)
        .State("ID", &ItemInfo::ID)
        .State("Count", &ItemInfo::Count)
        .State("Bag", &ItemInfo::Bag)
        .State("Pos", &ItemInfo::Pos);
}

void ItemInfo::Init(const MsgData_sItemInfo& info) {
    UID = info.UID;
    ID = info.ID;
    Count = info.Count;
    Bag = info.Bag;
    Pos = info.Pos;
}

void BagInfo::Describe(engine::Type<BagInfo>& type) {
    type.State("Size", &BagInfo::Size)
        .State("ItemInfos", &BagInfo::ItemInfos)
        .Method("GetItemInfo", &BagInfo::GetItemInfo)
        .Method("GetItemID", &BagInfo::GetItemID);
}

engine::Ptr<ItemInfo> BagInfo::GetItemInfo(int32_t pos) const {
    auto found = ItemInfos.find(pos);
    return found == ItemInfos.end() ? nullptr : found->second;
}

int32_t BagInfo::GetItemID(int32_t pos) const {
    auto item = GetItemInfo(pos);
    return item ? item->ID : 0;
}

void BagData::Describe(engine::Type<BagData>& type) {
    type.StaticProperty("Instance", &BagData::Instance).Method("GetBagInfo", &BagData::GetBagInfo);
}

BagData& BagData::Instance() { return *PlayerData::Instance().BagData; }

BagData::BagData() {
    for (auto& bag : mBags) bag = engine::New<BagInfo>();
}

void BagData::RegisterNetMsg() {
    CoreEntry::gEventMgr()->AddListener(GE_CLEANUP_USER_DATA, {this, &BagData::OnCleanupUserData});
    auto net = CoreEntry::netMgr();
    net->bindMsg(NetMsgDef::S_ITEM_ADD, this, &BagData::OnItemAdd);
    net->bindMsg(NetMsgDef::S_ITEM_DEL, this, &BagData::OnItemDel);
    net->bindMsg(NetMsgDef::S_ITEM_UPDATE, this, &BagData::OnItemUpdate);
    net->bindMsg(NetMsgDef::S_QUERY_ITEM_RESULT, this, &BagData::OnBagInfo);
    net->bindMsg(NetMsgDef::S_SWAP_ITEM_RESULT, this, &BagData::OnSwapItem);
}

engine::Ptr<BagInfo> BagData::GetBagInfo(int32_t bag) const {
    return bag >= 0 && bag < ITEM_BAG_TYPE_NUM ? mBags[bag] : nullptr;
}

engine::Ptr<BagInfo> BagData::Find(int32_t bag) const {
    auto found = GetBagInfo(bag);
    if (!found) LogMgr::LogError("未知背包编号 id:{0}", bag);
    return found;
}

void BagData::OnBagInfo(MsgData_sQueryItemResult& msg) {
    auto bag = Find(msg.Bag);
    if (!bag) return;
    bag->Size = msg.Size;
    bag->ItemInfos.clear();
    for (const auto& item : msg.ItemInfoList) {
        if (!Put(*bag, *item)) LogMgr::LogError("格子已有物品 bag:{0} pos:{1}", msg.Bag, item->Pos);
    }
    Tell(GE_BAG_INFO, msg.Bag);
}

void BagData::OnItemAdd(MsgData_sItemAdd& msg) {
    auto bag = Find(msg.Bag);
    if (!bag) return;
    if (!Put(*bag, msg)) LogMgr::LogError("物品添加失败，该格子已有物品 bag:{0} pos:{1}", msg.Bag, msg.Pos);
    Tell(GE_BAG_ITEM_ADD, msg.Bag, msg.Pos);
}

void BagData::OnItemDel(MsgData_sItemDel& msg) {
    auto bag = Find(msg.Bag);
    auto item = bag ? bag->GetItemInfo(msg.Pos) : nullptr;
    if (!item) return;
    bag->ItemInfos.erase(msg.Pos);
    TellGone(msg.Bag, msg.Pos, deleted, item->UID);
}

void BagData::OnItemUpdate(MsgData_sItemUpdate& msg) {
    auto bag = Find(msg.Bag);
    auto item = bag ? bag->GetItemInfo(msg.Pos) : nullptr;
    if (!item) return;
    item->Init(msg);
    if (msg.ID == 0 || msg.Count == 0) bag->ItemInfos.erase(msg.Pos);
    Tell(GE_BAG_ITEM_UPDATE, msg.Bag, msg.Pos);
}

void BagData::OnSwapItem(MsgData_sSwapItemResult& msg) {
    if (msg.Result == 0) {
        auto source = GetBagInfo(msg.SrcBag), target = GetBagInfo(msg.DstBag);
        if (!source || !target) return;
        auto out = source->GetItemInfo(msg.SrcPos), back = target->GetItemInfo(msg.DstPos);
        source->ItemInfos.erase(msg.SrcPos);
        target->ItemInfos.erase(msg.DstPos);
        Move(*target, out, msg.DstBag, msg.DstPos);
        Move(*source, back, msg.SrcBag, msg.SrcPos);
        if (out && back) {
            Tell(GE_BAG_ITEM_UPDATE, msg.SrcBag, msg.SrcPos);
            Tell(GE_BAG_ITEM_UPDATE, msg.DstBag, msg.DstPos);
        } else if (back) {
            Tell(GE_BAG_ITEM_ADD, msg.SrcBag, msg.SrcPos);
            TellGone(msg.DstBag, msg.DstPos, moved, back->UID);
        } else if (out) {
            TellGone(msg.SrcBag, msg.SrcPos, moved, out->UID);
            Tell(GE_BAG_ITEM_ADD, msg.DstBag, msg.DstPos);
        }
    }
    Tell(GE_CC_BAGCHANGEOVER, EventParameter::Get(engine::Ptr<MsgData>(&msg)));
}

void BagData::OnCleanupUserData(GameEvent, EventParameter*) {
    for (auto& bag : mBags) {
        bag->Size = 0;
        bag->ItemInfos.clear();
    }
}

}  // namespace QEND
