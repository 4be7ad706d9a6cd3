// The bags: their items after the server's messages, in whatever order these come, and the requests to the server.
#include "data/BagData.h"

#include "core/EventNames.h"
#include "data/Hub.h"
#include "net/NetReadBuffer.h"
#include "net/NetWriteBuffer.h"
#include "net/msg/EquipGrowth.h"
#include "net/msg/Item.h"

namespace QEND {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class Bags : public Hub {
protected:
    // Apples are stacked up to 20. Swords aren't stacked.
    Bags() {
        Run(R"(t_item = {[1] = {main = 2, repeats = 20, cd = 3000, groupcd = 7, name = 'Apple'},
                         [2] = {main = 2, repeats = 20, groupcd = 7}}
               t_equip = {[9] = {main = 5, repeats = 20, pos = 1, name = 'Sword'}}
               t_packetcost = {[1] = {autoTime = 10}}
               ConfigData = {ItemConfig = {BagInitSize = 40, StorageInitSize = 20}})");
        Begin();
    }

    template <class M = MsgData_sItemInfo>
    static M Item(int64_t uid, int32_t id, int32_t count, int32_t pos, int32_t bag = ITEM_BAG_TYPE_COMMON) {
        M item;
        item.UID = uid;
        item.ID = id;
        item.Count = count;
        item.Bag = bag;
        item.Pos = pos;
        return item;
    }
    void Fill(int32_t size, std::initializer_list<MsgData_sItemInfo> items, int32_t bag = ITEM_BAG_TYPE_COMMON) {
        MsgData_sQueryItemResult list;
        list.Bag = bag;
        list.Size = size;
        list.ItemCount = static_cast<uint32_t>(items.size());
        for (const auto& item : items) list.ItemInfoList.push_back(engine::New<MsgData_sItemInfo>(item));
        EXPECT_THAT(Tell(NetMsgDef::S_QUERY_ITEM_RESULT, list), ElementsAre(Heard{GE_BAG_INFO, bag}));
    }
    std::vector<Heard> Add(const MsgData_sItemAdd& item) { return Tell(NetMsgDef::S_ITEM_ADD, item); }
    std::vector<Heard> Delete(int32_t pos) {
        MsgData_sItemDel gone;
        gone.Pos = pos;
        return Tell(NetMsgDef::S_ITEM_DEL, gone);
    }
    std::vector<Heard> Change(const MsgData_sItemUpdate& item) { return Tell(NetMsgDef::S_ITEM_UPDATE, item); }
    // Returns "uid:count" for each slot that is in use, and checks that the index by uid has the same items.
    std::vector<std::string> Slots() {
        std::vector<std::string> slots;
        for (const auto& [pos, item] : common->ItemInfos()) {
            EXPECT_EQ(item->Pos, pos);
            EXPECT_EQ(bags.GetItemInfoByUID(item->UID), item);
            slots.push_back(std::to_string(item->UID) + ":" + std::to_string(item->Count));
        }
        EXPECT_EQ(bags.GetItems().size(), slots.size());
        return slots;
    }

    BagData& bags = BagData::Instance();
    engine::Ptr<BagInfo> common = bags.GetBagInfo(ITEM_BAG_TYPE_COMMON);
};

TEST_F(Bags, SlotsFollowServerMessages) {
    Fill(5, {Item(11, 1, 15, 0), Item(12, 9, 1, 1), Item(13, 77, 1, 2), Item(14, 1, 1, 1)});
    EXPECT_THAT(Slots(), ElementsAre("11:15", "12:1")) << "neither what no table knows nor a second item in a slot";
    EXPECT_THAT(Add(Item<MsgData_sItemAdd>(15, 1, 3, 0)), ElementsAre(Heard{GE_BAG_ITEM_ADD, 0, 0}));
    EXPECT_EQ(bags.GetItemInfoByUID(15), nullptr) << "the slot is taken";

    // The server tells of two moves as two items that come and two that go.
    Add(Item<MsgData_sItemAdd>(11, 1, 15, 3));
    Add(Item<MsgData_sItemAdd>(12, 9, 1, 4));
    Delete(0);
    EXPECT_THAT(Delete(1), ElementsAre(Heard{GE_BAG_ITEM_DEL, 0, 1}));
    EXPECT_THAT(Slots(), ElementsAre("11:15", "12:1"));
    EXPECT_THAT(Delete(1), IsEmpty()) << "nothing is there";

    Change(Item<MsgData_sItemUpdate>(11, 2, 6, 3));
    EXPECT_EQ(bags.GetItemNumber(0, 1), 0);
    EXPECT_EQ(bags.GetItemNumber(0, 2), 6) << "it has become something else";
    Change(Item<MsgData_sItemUpdate>(11, 2, 0, 3));
    EXPECT_THAT(Slots(), ElementsAre("12:1"));
    EXPECT_EQ(bags.GetItemNumber(0, 2), 0);
    EXPECT_THAT(Add(Item<MsgData_sItemAdd>(20, 1, 1, 0, 99)), IsEmpty()) << "there is no such bag";

    CoreEntry::gEventMgr()->TriggerEvent(GE_CLEANUP_USER_DATA);
    EXPECT_THAT(Slots(), IsEmpty());
    EXPECT_EQ(common->Size(), 0);
}

TEST_F(Bags, FreeSpaceCountsStacksAndEmptySlots) {
    Fill(3, {Item(11, 1, 15, 0), Item(12, 9, 1, 1)});
    const struct {
        int32_t id, count;
        bool fits;
    } cases[] = {{1, 25, true},    {1, 26, false}, {9, 1, true},  {9, 2, false},
                 {77, 1000, true}, {2, 20, true},  {2, 21, false}};
    for (auto [id, count, fits] : cases) EXPECT_EQ(bags.IsCanPut(0, id, count), fits) << count << " of " << id;
    EXPECT_FALSE(bags.IsCanPut(99, 1, 1));
    EXPECT_EQ(common->GetEmptyNumber(), 1);
}

TEST_F(Bags, SwapResultsMoveItems) {
    Fill(5, {Item(11, 1, 15, 0), Item(12, 9, 1, 1)});
    MsgData_sSwapItemResult swap;
    swap.DstPos = 4;
    EXPECT_THAT(Tell(NetMsgDef::S_SWAP_ITEM_RESULT, swap),
                ElementsAre(Heard{GE_BAG_ITEM_DEL, 0, 0}, Heard{GE_BAG_ITEM_ADD, 0, 4}, Heard{GE_CC_BAGCHANGEOVER}));
    swap.Result = 1;
    EXPECT_THAT(Tell(NetMsgDef::S_SWAP_ITEM_RESULT, swap), ElementsAre(Heard{GE_CC_BAGCHANGEOVER}));
    EXPECT_THAT(Slots(), ElementsAre("12:1", "11:15"));

    auto moveBack = [&] {
        swap = {};
        swap.SrcPos = 4;
        return Tell(NetMsgDef::S_SWAP_ITEM_RESULT, swap).size();
    };
    bags.SendSwapItemRequest(0, 4, 0, 0);
    Change(Item<MsgData_sItemUpdate>(11, 1, 15, 4));
    EXPECT_EQ(moveBack(), 3);
    Change(Item<MsgData_sItemUpdate>(11, 1, 15, 0));  // for another reason, as when an item is bound
    EXPECT_EQ(moveBack(), 1) << "the answer comes twice";
    EXPECT_THAT(Slots(), ElementsAre("11:15", "12:1"));
    runtime.Step(11);
    EXPECT_EQ(moveBack(), 3) << "by the server itself";
    EXPECT_EQ(moveBack(), 3);
    EXPECT_EQ(moveBack(), 3);
    EXPECT_THAT(Slots(), ElementsAre("12:1", "11:15"));

    MsgData_sMoShenItemResult batch;
    for (auto [from, to, bag] : {std::tuple{1, 0, 0}, {0, 1, 99}, {4, 2, 0}}) {
        auto move = engine::New<MsgData_sMoShenItem>();
        move->SrcPos = from;
        move->DstPos = to;
        move->DstBag = bag;
        batch.ResultList.push_back(move);
    }
    batch.Count = 3;
    bags.SendUseItemRequest(0, 4, 1, 0);
    EXPECT_TRUE(bags.IsAsked(0, 4));
    EXPECT_THAT(Tell(NetMsgDef::S_MoShenItemResult, batch), ElementsAre(Heard{GE_CC_MOSHEN_BAGCHANGEOVER}));
    EXPECT_FALSE(bags.IsAsked(0, 4)) << "the item of the request lies elsewhere now";
    EXPECT_EQ(common->GetItemID(0), 9);
    EXPECT_EQ(common->GetItemID(2), 1) << "a move to a bag that does not exist costs only itself";

    Add(Item<MsgData_sItemAdd>(13, 1, 2, 4));
    EXPECT_EQ(moveBack(), 3) << "what lies there now was never moved";
    EXPECT_EQ(common->GetItemID(0), 1);

    // Two items change places twice between the same slots, while a quest takes some of one.
    Fill(5, {Item(11, 1, 15, 4), Item(12, 1, 9, 0)});
    bags.SendSwapItemRequest(0, 4, 0, 0);
    EXPECT_EQ(moveBack(), 3);
    bags.SendSwapItemRequest(0, 4, 0, 0);
    Change(Item<MsgData_sItemUpdate>(12, 1, 8, 4));
    EXPECT_EQ(moveBack(), 3);
    EXPECT_THAT(Slots(), ElementsAre("12:8", "11:15"));
}

// Two items change places once, although servers answer twice, or also send the changed slots.
TEST_F(Bags, RepeatedSwapResultIsAppliedOnce) {
    auto answer = [&](int32_t from, int32_t to, int32_t result = 0) {
        MsgData_sSwapItemResult swap;
        swap.SrcPos = from;
        swap.DstPos = to;
        swap.Result = result;
        Tell(NetMsgDef::S_SWAP_ITEM_RESULT, swap);
    };
    const auto sendResult = [&] { answer(0, 4); };
    const auto change = [&](int64_t uid, int32_t count, int32_t pos) {
        Change(Item<MsgData_sItemUpdate>(uid, 1, count, pos));
    };
    const struct {
        const char* what;
        std::function<void()> sendMessages;
        std::vector<std::string> slots;
    } cases[] = {
        {"twice", [&] { sendResult(), sendResult(); }, {"12:15", "11:15"}},
        {"some is used between", [&] { sendResult(), change(11, 14, 4), sendResult(); }, {"12:15", "11:14"}},
        {"all is used up between", [&] { sendResult(), Delete(4), Delete(0), sendResult(); }, {}},
        {"the whole bag comes between",
         [&] {
             sendResult(), Fill(6, {Item(12, 1, 15, 0), Item(11, 1, 15, 4)}), sendResult();
         },
         {"12:15", "11:15"}},
        {"a no comes behind it", [&] { sendResult(), answer(0, 4, 1), sendResult(); }, {"12:15", "11:15"}},
        {"behind what changes", [&] { change(12, 15, 0), change(11, 15, 4), sendResult(); }, {"12:15", "11:15"}},
        {"the stacks were joined", [&] { change(12, 20, 4), Delete(0), sendResult(); }, {"12:20"}},
        {"after a long time", [&] { runtime.Step(11), sendResult(); }, {"12:15", "11:15"}},
        {"and back",
         [&] { sendResult(), sendResult(), bags.SendSwapItemRequest(0, 4, 0, 0), answer(4, 0), answer(4, 0); },
         {"11:15", "12:15"}},
        {"by using what came for it",
         [&] { sendResult(), bags.SendUseItemRequest(0, 0, 1, 0), sendResult(); },
         {"11:15", "12:15"}},
        {"something new is put there by the server",
         [&] { sendResult(), Delete(0), Add(Item<MsgData_sItemAdd>(13, 1, 1, 0)), sendResult(); },
         {"11:15", "13:1"}},
    };
    for (const auto& each : cases) {
        Fill(6, {Item(11, 1, 15, 0), Item(12, 1, 15, 4)});
        bags.SendSwapItemRequest(0, 0, 0, 4);
        each.sendMessages();
        EXPECT_EQ(Slots(), each.slots) << each.what;
        data.RegisterNetMsg();
    }

    // An answer about one slot doesn't end the other requests that concern this slot.
    Fill(6, {Item(11, 1, 15, 0), Item(12, 1, 15, 1), Item(13, 1, 15, 4)});
    bags.SendUseItemRequest(0, 4, 1, 0);
    bags.SendSwapItemRequest(0, 0, 0, 4);
    bags.SendSwapItemRequest(0, 1, 0, 4);
    MsgData_sUseItemResult used;
    used.Pos = 4;
    for (int i = 0; i < 2; ++i) Tell(NetMsgDef::S_USE_ITEM_RESULT, used);
    EXPECT_TRUE(bags.IsAsked(0, 0) && bags.IsAsked(0, 1));
    for (int32_t from : {0, 0, 1, 1}) answer(from, 4);
    EXPECT_THAT(Slots(), ElementsAre("13:15", "11:15", "12:15"));
    EXPECT_FALSE(bags.IsAsked(0, 0) || bags.IsAsked(0, 1) || bags.IsAsked(0, 4));

    // A quest takes an item from slot 0, which ends the first request: the second one may be sent. It moves the items
    // that the first one has brought to slot 1.
    Fill(6, {Item(11, 1, 15, 0), Item(12, 1, 15, 1), Item(13, 1, 15, 4)});
    bags.SendSwapItemRequest(0, 0, 0, 1);
    change(11, 14, 0);
    bags.SendSwapItemRequest(0, 1, 0, 4);
    for (auto [from, to] : {std::pair{0, 1}, {0, 1}, {1, 4}, {1, 4}}) answer(from, to);
    EXPECT_THAT(Slots(), ElementsAre("12:15", "13:15", "11:14"));
}

// Only one request about a slot is sent at a time: something else may lie there when the server gets the second one.
TEST_F(Bags, SlotAllowsSinglePendingRequest) {
    Fill(5, {Item(11, 1, 15, 0), Item(12, 1, 15, 1), Item(13, 1, 15, 2)});
    auto sellSeveral = [&](std::initializer_list<int64_t> sold) {
        MsgData_sSellItemListResult answer;
        for (int64_t uid : sold) {
            answer.ResultList.push_back(engine::New<MsgData_sSellItemResult>());
            answer.ResultList.back()->UID = uid;  // 0 if the server refuses to buy it
        }
        answer.Count = static_cast<int32_t>(sold.size());
        Tell(NetMsgDef::S_FAST_SELL_ITEM_RESULT, answer);
    };
    const struct {
        std::function<void()> ask, answer;
    } kinds[] = {
        {[&] { bags.SendSellItemRequest(0, 0); },
         [&] { Tell(NetMsgDef::S_SELL_ITEM_RESULT, MsgData_sSellItemResult()); }},
        {[&] { bags.SendDiscardItemRequest(0, 0); },
         [&] { Tell(NetMsgDef::S_DISCARD_ITEM_RESULT, MsgData_sDiscardItemResult()); }},
        {[&] { bags.SendSplitItemRequest(0, 0, 5); },
         [&] { Tell(NetMsgDef::S_SPLIT_ITEM_RESULT, MsgData_sSplitItemResult()); }},
        {[&] { bags.SendUseItemRequest(0, 0, 1, 0); },
         [&] { Tell(NetMsgDef::S_USE_ITEM_RESULT, MsgData_sUseItemResult()); }},
        {[&] { bags.SendFastSellRequest(0, {0}); }, [&] { sellSeveral({0}); }},
    };
    for (const auto& first : kinds) {
        requests.clear();
        first.ask();
        for (const auto& kind : kinds) kind.ask();
        bags.SendSellItemRequest(0, 1);
        EXPECT_TRUE(Until([&] { return requests.size() > 1; }));
        first.answer();
        EXPECT_FALSE(bags.IsAsked(0, 0));
        EXPECT_TRUE(bags.IsAsked(0, 1));
        kinds[0].answer();
        EXPECT_EQ(requests.size(), 2) << "one for each slot";
    }

    requests.clear();
    bags.SendPackItemRequest(0);
    bags.SendSellItemRequest(0, 1);
    bags.SendSwapItemRequest(0, 1, 1, 1);
    EXPECT_TRUE(bags.IsPacking(0) && bags.IsAsked(0, 1) && !bags.IsAsked(1, 1)) << "nobody knows what lies where";
    Tell(NetMsgDef::S_PACK_ITEM_RESULT, MsgData_sPackItemResult());
    bags.SendSwapItemRequest(0, 1, 1, 1);
    bags.SendSellItemRequest(1, 1);
    EXPECT_TRUE(Until([&] { return requests.size() > 1; }));
    Tell(NetMsgDef::S_PACK_ITEM_RESULT, MsgData_sPackItemResult());
    EXPECT_THAT(requests, ElementsAre(HasSubstr("PackItem"), HasSubstr("SwapItem")));

    requests.clear();
    data.RegisterNetMsg();
    bags.SendFastSellRequest(0, {0, 1});
    bags.SendFastSellRequest(0, {0, 1});
    bags.SendFastSellRequest(0, {0, 1, 2});
    EXPECT_TRUE(Until([&] { return requests.size() > 1; }));
    sellSeveral({0, 12});
    EXPECT_FALSE(bags.IsAsked(0, 0) || bags.IsAsked(0, 1));
    EXPECT_TRUE(bags.IsAsked(0, 2)) << "that was another request";
    EXPECT_THAT(requests, ElementsAre(HasSubstr("Count=2"), HasSubstr("Count=1")));
}

// A request ends with its answer, or when the slot has fewer items or other ones. Servers also send a slot for other
// reasons: these don't end the request.
TEST_F(Bags, RequestEndsWithAnswerOrLostItems) {
    auto change = [&](int32_t count) { Change(Item<MsgData_sItemUpdate>(11, 1, count, 0)); };
    auto fill = [&](int32_t count) { Fill(6, {Item(11, 1, count, 0), Item(12, 1, 15, 1)}); };
    auto use = [&] { bags.SendUseItemRequest(0, 0, 1, 0); };
    auto move = [&] { bags.SendSwapItemRequest(0, 0, 0, 4); };
    const struct {
        const char* what;
        std::function<void()> ask, sendMessages;
        bool isStillPending;
    } cases[] = {
        {"loot falls onto it", use, [&] { change(16); }, true},
        {"the whole bag is told, as it was", use, [&] { fill(15); }, true},
        {"the whole bag is told, with less", use, [&] { fill(14); }, false},
        {"one of them is used up", use, [&] { change(14); }, false},
        {"one of them is used up among loot", use, [&] { change(16), change(15), change(17); }, false},
        {"something else lies there", use, [&] { Delete(0), Add(Item<MsgData_sItemAdd>(21, 1, 20, 0)); }, false},
        {"loot falls where it is to go", move, [&] { Add(Item<MsgData_sItemAdd>(21, 1, 1, 4)); }, true},
        {"a move is told as one that comes and one that goes", move,
         [&] { Add(Item<MsgData_sItemAdd>(11, 1, 15, 4)), Delete(0); }, false},
    };
    for (const auto& each : cases) {
        Delete(4);
        fill(15);
        each.ask();
        EXPECT_TRUE(bags.IsAsked(0, 0));
        each.sendMessages();
        EXPECT_EQ(bags.IsAsked(0, 0), each.isStillPending) << each.what;
        EXPECT_EQ(bags.IsAsked(0, 4), each.isStillPending && each.ask.target_type() == typeid(move)) << each.what;
        data.RegisterNetMsg();
    }

    // Two slots are split. The server sends the changed slot before its answer, which names no slot, or after it. Then
    // it refuses the second split.
    MsgData_sSplitItemResult done, refused;
    refused.Result = 1;
    for (bool changeComesFirst : {true, false}) {
        fill(15);
        bags.SendSplitItemRequest(0, 0, 5);
        bags.SendSplitItemRequest(0, 1, 5);
        if (changeComesFirst) change(10);
        Tell(NetMsgDef::S_SPLIT_ITEM_RESULT, done);
        if (!changeComesFirst) change(10);
        EXPECT_FALSE(bags.IsAsked(0, 0));
        EXPECT_TRUE(bags.IsAsked(0, 1)) << "of this one the server has said nothing yet";
        Tell(NetMsgDef::S_SPLIT_ITEM_RESULT, refused);
        EXPECT_FALSE(bags.IsAsked(0, 1));
    }
    bags.SendSplitItemRequest(0, 0, 5);
    change(5);  // the server changes the slot without an answer
    bags.SendSplitItemRequest(0, 1, 5);
    Tell(NetMsgDef::S_SPLIT_ITEM_RESULT, refused);
    EXPECT_FALSE(bags.IsAsked(0, 1)) << "what was refused lies there as before";
}

TEST_F(Bags, UnansweredRequestBlocksOnlyItsSlot) {
    Fill(5, {Item(11, 1, 15, 0), Item(12, 1, 15, 1), Item(13, 1, 15, 2), Item(14, 9, 1, 3)});
    bags.SendSellItemRequest(0, 0);
    for (int32_t pos : {1, 2}) {
        bags.SendSellItemRequest(0, pos);
        MsgData_sSellItemResult sold;
        sold.UID = 11 + pos;
        if (pos == 1) Delete(pos);  // the changed slot may come before the answer
        Tell(NetMsgDef::S_SELL_ITEM_RESULT, sold);
        EXPECT_FALSE(bags.IsAsked(0, pos)) << pos;
        EXPECT_TRUE(bags.IsAsked(0, 0));
    }
    bags.SendUseItemRequest(0, 3, 1, 0);
    EXPECT_TRUE(bags.IsAsked(0, 3));
    MsgData_sSwapItemResult wear;
    wear.SrcPos = 3;
    wear.DstBag = wear.DstPos = 1;
    Tell(NetMsgDef::S_SWAP_ITEM_RESULT, wear);
    EXPECT_FALSE(bags.IsAsked(0, 3)) << "put on by using it";
    EXPECT_EQ(bags.GetItemInfoByUID(14)->Bag, ITEM_BAG_TYPE_EQUIP);

    runtime.Step(11);
    EXPECT_FALSE(bags.IsAsked(0, 0));
    bags.SendPackItemRequest(0);
    data.RegisterNetMsg();
    EXPECT_FALSE(bags.IsPacking(0)) << "a new connection, which does not answer that";
}

TEST_F(Bags, UsedItemsCoolDownAndBagExpands) {
    Fill(40, {Item(11, 1, 15, 0)});
    MsgData_sUseItemResult used;
    used.ID = 1;
    used.Count = 1;
    EXPECT_THAT(Tell(NetMsgDef::S_USE_ITEM_RESULT, used), ElementsAre(Heard{GE_BAG_USE_ITEM, 0, 1, 1}));
    EXPECT_NEAR(bags.GetItemInfo(0, 0)->CD(), 3, 0.5);
    EXPECT_EQ(bags.GetCDUseTime(2), bags.GetCDUseTime(1)) << "of the same group";
    EXPECT_EQ(bags.GetCDUseTime(9), 0);

    requests.clear();
    MsgData_sExpandBagTips ready;
    Tell(NetMsgDef::S_EXPAND_BAG_TIPS, ready);
    EXPECT_TRUE(Until([&] { return !requests.empty(); }));
    EXPECT_THAT(requests, ElementsAre(testing::AllOf(HasSubstr("ExpandBag"), HasSubstr("NewSize=1")))) << "one more";
    MsgData_sExpandBagResult grown;
    grown.NewSize = 40;
    Tell(NetMsgDef::S_EXPAND_BAG_RESULT, grown);
    EXPECT_NEAR(common->OpenLastTime(), 600, 1);
}

TEST_F(Bags, PackedItemKeepsItsData) {
    ItemInfo item;
    item.Init(Item(1LL << 40, 9, 1, 3, ITEM_BAG_TYPE_EQUIP));
    item.Flag = 2;
    item.SetTimeLimit(60);
    item.relativeTime -= 10;
    EXPECT_TRUE(item.IsTradeLock() && !item.IsLock());
    EXPECT_NEAR(item.Copy()->GetTimeLimit(), 50, 1);
    NetWriteBuffer link;
    item.Pack(link);
    EXPECT_EQ(link.Length(), 48);
    NetReadBuffer reader(link.Written());
    ItemInfo copy;
    copy.Uppack(reader);
    EXPECT_EQ(std::tuple(copy.UID, copy.ID, copy.Bag, copy.Pos, copy.Flag), std::tuple(1LL << 40, 9, 1, 3, 2));
}

}  // namespace
}  // namespace QEND
