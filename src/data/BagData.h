// What the main player owns: his bags, what he wears among them, each with its slots. They follow the server's messages
// alone; a request changes nothing by itself.
#pragma once

#include <array>
#include <map>
#include <unordered_map>
#include <vector>

#include "config/BagType.h"
#include "core/OpenRequest.h"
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

    // The open slots; panels go through all of them.
    int32_t Size() const { return mSize; }
    void SetSize(int32_t size) { mSize = std::clamp(size, 0, 10'000); }

    // Seconds until the next slot opens by itself.
    int32_t OpenLastTime() const;
    void SetOpenLastTime(int32_t seconds);

    // None, or 0, when the slot is empty.
    engine::Ptr<ItemInfo> GetItemInfo(int32_t pos) const;
    int32_t GetItemID(int32_t pos) const;
    // How many of an item there are, in all slots.
    int32_t GetItemNumber(int32_t id) const;
    engine::Ptr<ItemInfo> GetItemInfoById(int32_t itemid) const;
    engine::Ptr<ItemInfo> GetItemInfoByUID(int64_t uid) const;
    Items GetItemListByID(int32_t itemid) const;
    // All items are of type 0.
    Items GetItemByType(int32_t type) const;
    static int32_t GetItemType(int32_t id) { return (void)id, 0; }

    int32_t GetEmptyNumber() const { return mSize - static_cast<int32_t>(mItemInfos.size()); }
    bool IsHaveEmptyGrid() const { return GetEmptyNumber() > 0; }
    // Whether that many more of an item find room. What no table knows does.
    bool IsCanPut(int32_t id, int32_t num) const;

    const std::map<int32_t, engine::Ptr<ItemInfo>>& ItemInfos() const { return mItemInfos; }

    // For BagData. A taken slot refuses; what is put into a slot knows where it lies.
    bool Put(int32_t pos, const engine::Ptr<ItemInfo>& item);
    engine::Ptr<ItemInfo> Take(int32_t pos);
    void Clear();

private:
    template <class F>
    Items Where(F&& fits) const;

    int32_t mSize = 0;
    int32_t mOpenLastTime = 0;
    double mRecordTime = 0;  // when that was told, in real time
    std::map<int32_t, engine::Ptr<ItemInfo>> mItemInfos;
    std::unordered_map<int32_t, int64_t> mItemNums;
};

class BagData : public DataMgr<BagData> {
public:
    using Items = BagInfo::Items;

    static void Describe(engine::Type<BagData>& type);
    BagData();

    void RegisterNetMsg();

    // --- What there is. None, nothing, 0 or false for a bag that does not exist.

    engine::Ptr<BagInfo> GetBagInfo(int32_t bag) const;
    engine::Ptr<ItemInfo> GetItemInfo(int32_t bag, int32_t pos) const;
    engine::Ptr<ItemInfo> GetItemInfoByUID(int64_t uid) const;
    engine::Ptr<ItemInfo> GetItemInfoByUID(int32_t bag, int64_t uid) const;
    engine::Ptr<ItemInfo> GetItemInfoById(int32_t bag, int32_t itemid) const;
    Items GetItemListByID(int32_t iBagType, int32_t itemid) const;
    Items GetItemByType(int32_t bag, int32_t type) const;
    int32_t GetItemNumber(int32_t bag, int32_t id) const;
    bool IsCanPut(int32_t bag, int32_t id, int32_t num) const;
    std::string GetEquipName(int32_t pos) const;
    // Every item of every bag.
    const std::map<int64_t, engine::Ptr<ItemInfo>>& GetItems() const { return mItems; }
    // When items of this kind can be used again, in real time since the start.
    double GetCDUseTime(int32_t id) const;
    // Shows on the main player that he has changed what he wears.
    void ShowEquipChange(int32_t id) const;

    // --- Requests

    // The server is still to say what becomes of this slot, or, after a lost line, what there is: until then nobody
    // knows what lies there, and no other request about it is sent.
    bool IsAsked(int32_t bag, int32_t pos) const;
    void SendQueryItemRequest(int32_t bag) const;
    void SendDiscardItemRequest(int32_t bag, int32_t pos);
    void SendSwapItemRequest(int32_t srcbag, int32_t srcpos, int32_t dstbag, int32_t dstpos);
    void SendUseItemRequest(int32_t bag, int32_t pos, int32_t num, int32_t xzid);
    void SendSellItemRequest(int32_t bag, int32_t pos);
    void SendPackItemRequest(int32_t bag);
    // The server is to sort it and has not answered yet: until then nobody knows what lies where.
    bool IsPacking(int32_t bag) const { return IsAsked(bag, wholeBag); }
    // `size` is the new total.
    void SendExpandBagRequest(int32_t bag, int32_t size, int32_t mt) const;
    void SendSplitItemRequest(int32_t bag, int32_t pos, int32_t num);
    void SendFastSellRequest(int32_t bag, const std::vector<int32_t>& pos);

    // --- What is told of each change; scripts may tell it too

    static void TriggerEventBagInfo(int32_t bag);
    static void TriggerEventItemAdd(int32_t bag, int32_t pos);
    enum ItemGone : int32_t { DeletedByServer = 1, MovedAway = 2 };
    static void TriggerEventItemDel(int32_t type, int32_t bag, int32_t pos, int64_t uid);
    static void TriggerEventItemUpdate(int32_t bag, int32_t pos);
    static void TriggerEventBagSize(int32_t bag, int32_t osize, int32_t nsize);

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

    // An empty one for a bag that does not exist.
    const BagInfo& Bag(int32_t bag) const;
    // The bag that a message names; one that does not exist is an error in the log.
    engine::Ptr<BagInfo> Find(int32_t bag) const;
    // A record leaves the index only as itself: the server may have announced its stack at another place already.
    void Unindex(const engine::Ptr<ItemInfo>& item);
    // What both slots hold changes places. Gives what was in the source and in the destination.
    using Both = std::pair<engine::Ptr<ItemInfo>, engine::Ptr<ItemInfo>>;
    static Both Exchange(BagInfo& source, int32_t srcPos, BagInfo& target, int32_t dstPos);

    struct Slot {
        int32_t bag, pos;
        bool operator==(const Slot&) const = default;
    };
    static constexpr int32_t wholeBag = -1;  // in place of its `pos`
    // A slot has one open request: until its answer comes, or some of what lies there goes. Whatever else the server
    // says of the slot, such as loot that falls onto a stack, is no answer. An exchange is remembered beyond its
    // answer.
    struct Asked {
        int32_t answer;  // its id
        Slot slot, to;   // the second one of an exchange
        int64_t uid;     // what lay there
        int32_t count;   // how many of it do
        OpenRequest open{10};
        bool over = false;  // answered, or some of what lay there has gone, whatever has come to it later

        bool IsOpen() const { return open && !over; }
        bool IsAbout(const Slot& other) const { return slot == other || to == other; }
    };
    // False while another one is open.
    bool Ask(int32_t answer, const Slot& slot, const Slot& to = {-1, -1});
    void NoteWhatHasGone();
    // Requests about this slot that are over have nothing to do with what comes there next.
    void DropOver(const Slot& slot);
    void OnAnswerAbout(int32_t answer, const Slot& slot);
    // The answer to an exchange is here. True when the bags show it already: the server may answer twice, or after it
    // has told what came and went by the exchange.
    bool EndExchange(const Slot& slot, const Slot& to);
    // For answers that name no slot.
    void OnAnswer(int32_t answer, int32_t result);
    void OnSold(int32_t answer, const MsgData_sSellItemResult& sale);
    std::vector<Asked> m_asked;

    std::array<engine::Ptr<BagInfo>, ITEM_BAG_TYPE_NUM> mBags;  // they stay the same
    std::map<int64_t, engine::Ptr<ItemInfo>> mItems;
    std::unordered_map<int32_t, double> m_UseTime, m_CDGroupUseTime;  // ends of waiting, by item and by group
};

// The shop belongs to the scripts; without it nothing is bought.
struct ShopData {
    static void Describe(engine::Type<ShopData>& type);
    static void SendShoppingRequest(int32_t id, int32_t num);
};

}  // namespace QEND
