// The main player's items: his bags, each with its slots. One of the bags holds the equipment that he wears. Only the
// server's messages change them; a request changes nothing by itself.
#pragma once

#include <array>
#include <map>
#include <unordered_map>
#include <vector>

#include "config/BagType.h"
#include "core/PendingRequest.h"
#include "data/DataMgr.h"
#include "data/ItemInfo.h"

namespace QEND {

struct MsgData_sDiscardItemResult;
struct MsgData_sExpandBagResult;
struct MsgData_sExpandBagTips;
struct MsgData_sItemAdd;
struct MsgData_sItemDel;
struct MsgData_sItemUpdate;
struct MsgData_sMoShenItemResult;
struct MsgData_sPackItemResult;
struct MsgData_sQueryItemResult;
struct MsgData_sSellItemListResult;
struct MsgData_sSellItemResult;
struct MsgData_sSplitItemResult;
struct MsgData_sSwapItemResult;
struct MsgData_sUseItemResult;

// One of the player's bags: how large it is, and what lies in it.
class BagInfo : public engine::Record {
public:
    using Items = std::vector<engine::Ptr<ItemInfo>>;

    static void Describe(engine::Type<BagInfo>& type);

    int64_t ID = 0;
    int32_t mBagType = 0;

    // The number of open slots. It is limited, since panels go through all of them.
    int32_t Size() const { return mSize; }
    void SetSize(int32_t size) { mSize = std::clamp(size, 0, 10'000); }

    // Seconds until the next slot opens by itself.
    int32_t OpenLastTime() const;
    void SetOpenLastTime(int32_t secondsLeft);

    // Returns null if the slot is empty.
    engine::Ptr<ItemInfo> GetItemInfo(int32_t pos) const;
    // Returns 0 if the slot is empty.
    int32_t GetItemID(int32_t pos) const;
    // Returns how many of an item there are, in all slots.
    int32_t GetItemNumber(int32_t id) const;
    engine::Ptr<ItemInfo> GetItemInfoById(int32_t itemid) const;
    engine::Ptr<ItemInfo> GetItemInfoByUID(int64_t uid) const;
    Items GetItemListByID(int32_t itemid) const;
    // Every item has type 0: this returns all items for 0, and none for other types.
    Items GetItemByType(int32_t type) const;
    static int32_t GetItemType(int32_t id) { return (void)id, 0; }

    int32_t GetEmptyNumber() const { return mSize - static_cast<int32_t>(mItemInfos.size()); }
    bool IsHaveEmptyGrid() const { return GetEmptyNumber() > 0; }
    // Returns whether `num` more of an item fit into the bag. Always true for an item that no table has.
    bool IsCanPut(int32_t id, int32_t num) const;

    const std::map<int32_t, engine::Ptr<ItemInfo>>& ItemInfos() const { return mItemInfos; }

    // These are for BagData.

    // Returns false if the slot is in use. Otherwise the item also gets its new place in Bag and Pos.
    bool TryAddItem(int32_t pos, const engine::Ptr<ItemInfo>& item);
    // Returns the removed item; null if the slot is empty.
    engine::Ptr<ItemInfo> RemoveItem(int32_t pos);
    void Clear();

private:
    template <class F>
    Items FindItems(F&& matches) const;

    int32_t mSize = 0;
    int32_t mOpenLastTime = 0;
    double mRecordTime = 0;  // when mOpenLastTime was set, in real time
    std::map<int32_t, engine::Ptr<ItemInfo>> mItemInfos;
    std::unordered_map<int32_t, int64_t> mItemNums;
};

class BagData : public DataMgr<BagData> {
public:
    using Items = BagInfo::Items;

    static void Describe(engine::Type<BagData>& type);
    BagData();

    void RegisterNetMsg();

    // --- Items. For a bag that does not exist, these return null, nothing, 0 or false

    engine::Ptr<BagInfo> GetBagInfo(int32_t bag) const;
    engine::Ptr<ItemInfo> GetItemInfo(int32_t bag, int32_t pos) const;
    engine::Ptr<ItemInfo> GetItemInfoByUID(int64_t uid) const;
    engine::Ptr<ItemInfo> GetItemInfoByUID(int32_t bag, int64_t uid) const;
    engine::Ptr<ItemInfo> GetItemInfoById(int32_t bag, int32_t itemid) const;
    Items GetItemListByID(int32_t bag, int32_t itemid) const;
    Items GetItemByType(int32_t bag, int32_t type) const;
    int32_t GetItemNumber(int32_t bag, int32_t id) const;
    bool IsCanPut(int32_t bag, int32_t id, int32_t num) const;
    std::string GetEquipName(int32_t pos) const;
    // Returns the items of all bags, by their own ids.
    const std::map<int64_t, engine::Ptr<ItemInfo>>& GetItems() const { return mItems; }
    // Returns when items of this kind can be used again, in real time since the start.
    double GetCDUseTime(int32_t id) const;
    // Updates the main player's look after a change of his equipment. `id` is the item that he wears now.
    void ShowEquipChange(int32_t id) const;

    // --- Requests

    // Returns true while the server still has to answer a request about this slot, and while the connection is lost:
    // until then nobody knows what lies there, and no other request about the slot is sent.
    bool IsAsked(int32_t bag, int32_t pos) const;
    void SendQueryItemRequest(int32_t bag) const;
    void SendDiscardItemRequest(int32_t bag, int32_t pos);
    void SendSwapItemRequest(int32_t srcbag, int32_t srcpos, int32_t dstbag, int32_t dstpos);
    void SendUseItemRequest(int32_t bag, int32_t pos, int32_t num, int32_t choiceId);
    void SendSellItemRequest(int32_t bag, int32_t pos);
    void SendPackItemRequest(int32_t bag);
    // Returns true while the server still has to sort the bag: until then nobody knows what lies where.
    bool IsPacking(int32_t bag) const { return IsAsked(bag, wholeBag); }
    // Asks for more slots. `size` is the new total.
    void SendExpandBagRequest(int32_t bag, int32_t size, int32_t moneyType) const;
    void SendSplitItemRequest(int32_t bag, int32_t pos, int32_t num);
    void SendFastSellRequest(int32_t bag, const std::vector<int32_t>& pos);

    // --- Events for each change; scripts may raise them, too

    static void TriggerEventBagInfo(int32_t bag);
    static void TriggerEventItemAdd(int32_t bag, int32_t pos);
    enum ItemRemoval : int32_t { DeletedByServer = 1, MovedAway = 2 };
    static void TriggerEventItemDel(int32_t type, int32_t bag, int32_t pos, int64_t uid);
    static void TriggerEventItemUpdate(int32_t bag, int32_t pos);
    static void TriggerEventBagSize(int32_t bag, int32_t oldSize, int32_t newSize);

private:
    void OnBagInfo(MsgData_sQueryItemResult& msg);
    void OnItemAdd(MsgData_sItemAdd& msg);
    void OnItemDel(MsgData_sItemDel& msg);
    void OnItemUpdate(MsgData_sItemUpdate& msg);
    void OnSwapItem(MsgData_sSwapItemResult& msg);
    void OnMoShenItemResult(MsgData_sMoShenItemResult& msg);
    void OnUseItem(MsgData_sUseItemResult& msg);
    void OnExpandBag(MsgData_sExpandBagResult& msg);
    void OnExpandBagTips(MsgData_sExpandBagTips& msg);
    void OnSellItem(MsgData_sSellItemResult& msg);
    void OnFastSellItem(MsgData_sSellItemListResult& msg);
    void OnDiscardItem(MsgData_sDiscardItemResult& msg);
    void OnPackBag(MsgData_sPackItemResult& msg);
    void OnSplitItem(MsgData_sSplitItemResult& msg);
    void OnCleanupUserData(GameEvent ge, EventParameter* parameter);

    // Returns an empty bag if `bag` does not exist.
    const BagInfo& GetBagOrEmpty(int32_t bag) const;
    // Returns the bag that a message names; null, with an error in the log, if it does not exist.
    engine::Ptr<BagInfo> FindBagOrLog(int32_t bag) const;
    // Takes the record out of mItems, unless another one has its id by now: the server may announce a stack at its new
    // place before it removes it from the old one.
    void Unindex(const engine::Ptr<ItemInfo>& item);
    // Exchanges the contents of two slots. Returns what was in the source and in the destination.
    using ExchangedItems = std::pair<engine::Ptr<ItemInfo>, engine::Ptr<ItemInfo>>;
    static ExchangedItems Exchange(BagInfo& source, int32_t srcPos, BagInfo& target, int32_t dstPos);

    struct Slot {
        int32_t bag, pos;
        bool operator==(const Slot&) const = default;
    };
    static constexpr int32_t wholeBag = -1;  // in place of a `pos`: the request is about the whole bag
    // A request about a slot. A slot has one open request at most: until its answer comes, or until some of the items
    // there go. Other messages about the slot, such as loot that falls onto a stack, are no answer. An exchange is kept
    // beyond its answer.
    struct SlotRequest {
        int32_t answerMessageId;  // the id of the message that answers it
        Slot slot, targetSlot;    // an exchange also has a second slot
        int64_t itemUid;          // the own id of the stack that lay there
        int32_t count;            // how many of that item lay there at the last look
        PendingRequest pending{10};
        bool isClosed = false;  // answered, or some of the items there have gone, even if others have come since

        bool IsOpen() const { return pending && !isClosed; }
        bool IsAbout(const Slot& other) const { return slot == other || targetSlot == other; }
    };
    // Keeps a request that is about to be sent. Returns false while another one about the slot is open.
    bool TryAddRequest(int32_t answerMessageId, const Slot& slot, const Slot& targetSlot = {-1, -1});
    void CloseRequestsOfReducedStacks();
    // Forgets requests about this slot that are over: they have nothing to do with the items that come there next.
    void RemoveClosedRequests(const Slot& slot);
    void RemoveAnsweredRequest(int32_t answerMessageId, const Slot& slot);
    // Returns the request to exchange two slots, which may be answered already; null without one.
    SlotRequest* FindExchangeRequest(const Slot& slot, const Slot& targetSlot);
    // Returns whether the bags show an exchange already: the server may answer twice, or after it has told of the items
    // that came and went.
    bool IsExchangeShown(const SlotRequest& request) const;
    // Removes the oldest request that has this answer. For answers that name no slot.
    void RemoveOldestRequest(int32_t answerMessageId, bool isRefused);
    void RemoveSellRequest(int32_t answerMessageId, const MsgData_sSellItemResult& sale);
    std::vector<SlotRequest> m_slotRequests;

    std::array<engine::Ptr<BagInfo>, ITEM_BAG_TYPE_NUM> mBags;  // these objects are never replaced
    std::map<int64_t, engine::Ptr<ItemInfo>> mItems;
    // when items can be used again, by item and by group
    std::unordered_map<int32_t, double> m_UseTime, m_CDGroupUseTime;
};

// Buys items by the scripts' shop; without that nothing is bought.
struct ShopData {
    static void Describe(engine::Type<ShopData>& type);
    static void SendShoppingRequest(int32_t id, int32_t num);
};

}  // namespace QEND
