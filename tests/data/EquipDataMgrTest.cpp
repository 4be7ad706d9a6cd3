// Equipment: the data of each piece, its tip with the set that it belongs to, and the tip as a chat link that other
// players may have written.
#include "data/EquipDataMgr.h"

#include "data/BagData.h"
#include "data/Hub.h"
#include "engine/codec/Base64.h"
#include "net/MsgError.h"
#include "net/NetWriteBuffer.h"
#include "net/PacketUtil.h"

namespace QEND {
namespace {

using testing::ElementsAre;
using testing::Pair;

// Checks equipment data by playing the server: a test sends messages over the connection, then
// reads what the game has stored or built from them. The configuration tables are Lua globals that
// have to be set before the connection starts. Wearing pieces takes two messages, one that fills
// the equipment bag and one with the attributes, joined by the pieces' UIDs; a tip then draws on
// both and on the tables. The link tests turn a tip into text and read it back, or build damaged
// texts by hand.
class Equipment : public Hub {
protected:
    Equipment() {
        // The ids 100 to 109 are pieces for the slots 0 to 9. An attrList names the piece counts
        // that earn a bonus: set 7 at two, four and six pieces, set 8 not before four, set 9 at
        // none.
        Run(R"(t_item = {[1] = {main = 2, repeats = 20, use_param_1 = 7}, [50] = {main = 3}}
               t_equip = {}
               for slot = 0, 9 do t_equip[100 + slot] = {main = 5, pos = slot, level = 3} end
               t_equipgroup = {[7] = {attrList = '2,4,6'}, [8] = {attrList = '4,6'}, [9] = {attrList = ''}}
               t_equipstarup = {[3] = {effect_level3 = 12, model2 = 99, fashions_effectlv = 2}}
               ConfigData = {ItemConfig = {BagInitSize = 40, StorageInitSize = 20}})");
        Begin();
    }

    // Puts on one piece of the set `group` for each of these levels. The pieces' ids count from 1, their slots from 0.
    void Wear(std::vector<int32_t> levels, int32_t group) {
        MsgData_sQueryItemResult bag;
        bag.Bag = ITEM_BAG_TYPE_EQUIP;
        bag.Size = 10;
        MsgData_sEquipInfo pieces;
        for (size_t i = 0; i < levels.size(); ++i) {
            auto item = engine::New<MsgData_sItemInfo>();
            item->UID = static_cast<int64_t>(i) + 1;
            item->Pos = static_cast<int32_t>(i);
            item->ID = 100 + item->Pos;
            item->Count = 1;
            item->Bag = bag.Bag;
            bag.ItemInfoList.push_back(item);
            auto piece = engine::New<MsgData_sItemEquipVO>();
            piece->uid = item->UID;
            piece->groupId = group;
            piece->group2Level = levels[i];
            pieces.items.push_back(piece);
        }
        bag.ItemCount = pieces.count = static_cast<uint32_t>(levels.size());
        Tell(NetMsgDef::S_QUERY_ITEM_RESULT, bag);
        Tell(NetMsgDef::S_EQUIPINFO, pieces);
    }
    // The piece must already be in a bag, as the result of the lookup is dereferenced at once.
    engine::Ptr<EquipTipInfo> GetTip(int64_t uid) {
        return equipment.GetMyTipInfo(*BagData::Instance().GetItemInfoByUID(uid));
    }

    EquipDataMgr& equipment = EquipDataMgr::Instance();
};

// The largest bonus reached decides before the level does. A piece counts for its own level and
// for lower ones, so the levels 1, 1, 2, 3, 3 give five pieces at level 1, three at level 2 and
// two at level 3. Only level 1 reaches the bonus of four, so it wins although level 3 has enough
// for the bonus of two.
TEST_F(Equipment, SetUsesHighestLevelWithEnoughPieces) {
    const struct {
        std::vector<int32_t> levels;
        int32_t group, active, level, count;
    } cases[] = {
        {{1, 1, 2, 3, 3}, 7, 1, 1, 5},                           // five pieces: enough for the bonus of four
        {{2, 2, 5}, 8, 0, 2, 3},                                 // too few pieces
        {{2, 2, 5}, 7, 1, 2, 3},       {{2, 2, 5}, 9, 0, 0, 0},  // a set without bonuses
        {{2, 2, 5}, 0, 0, 0, 0},                                 // no set
    };
    for (const auto& testCase : cases) {
        // The messages of each round replace what the round before put on: three pieces after five
        // must count as three.
        Wear(testCase.levels, testCase.group);
        auto tip = GetTip(1);
        EXPECT_EQ(std::tuple(tip->isActive, tip->activeGroupLevel, tip->activeGroupCount),
                  std::tuple(testCase.active, testCase.level, testCase.count))
            << testing::PrintToString(testCase.levels) << " of set " << testCase.group;
        EXPECT_EQ(tip->equipGroupListCount, testCase.group ? static_cast<int32_t>(testCase.levels.size()) : 0);
        EXPECT_EQ(tip->isWear, 1);
    }
}

TEST_F(Equipment, TipShowsSlotAndItsGems) {
    Wear({1, 1}, 7);
    MsgData_sQueryItemResult gems;
    gems.Bag = ITEM_BAG_TYPE_GEM;
    gems.Size = 70;
    // A slot has four gem cells below 40 and three more from 40 on, which makes 70 for ten slots.
    // Slot 1 owns 4 to 7 and 43 to 45; the cells 3, 8 and 46 belong to its neighbours and must
    // stay out of the tip.
    for (int32_t cell : {3, 4, 7, 8, 43, 45, 46}) {
        auto gem = engine::New<MsgData_sItemInfo>();
        gem->UID = 1000 + cell;
        gem->ID = 50;
        gem->Count = 1;
        gem->Bag = gems.Bag;
        gem->Pos = cell;
        gems.ItemInfoList.push_back(gem);
    }
    gems.ItemCount = static_cast<uint32_t>(gems.ItemInfoList.size());
    Tell(NetMsgDef::S_QUERY_ITEM_RESULT, gems);
    // This level belongs to the slot and not to a piece, so the tip of a piece that isn't worn
    // shows it too.
    equipment.GetEquipPosInfo(1)->level = 30;

    // The piece isn't worn: it would go into slot 1.
    auto held = engine::New<ItemInfo>();
    ItemInfo& loose = *held;
    loose.Init(101, ITEM_BAG_TYPE_COMMON, 17);
    loose.UID = 77;
    // The server has told nothing of piece 77, so this call has to create its record. With group 7
    // the loose piece belongs to the same set as the two worn ones, and counting it by mistake
    // would give three.
    equipment.GetEquipAttrInfo(77)->groupId = 7;
    auto tip = equipment.GetMyTipInfo(loose);
    EXPECT_EQ(tip->posInfo->level, 30);
    std::vector<int64_t> stones;
    for (const auto& [uid, stone] : tip->stoneList) stones.push_back(uid);
    EXPECT_THAT(stones, ElementsAre(1004, 1007, 1043, 1045));
    EXPECT_EQ(std::tuple(tip->isWear, tip->equipGroupListCount), std::tuple(0, 2)) << "only worn pieces count";

    equipment.GetEquipAttrInfo(1)->blessLevel = 4;
    // The blessing is that of the second item, while the tip is for the first.
    EXPECT_EQ(equipment.GetMyTipInfoBless(loose, *BagData::Instance().GetItemInfoByUID(1))->attrInfo->blessLevel, 4);
    EXPECT_EQ(equipment.GetMinEqupStar(), 0);
    EXPECT_EQ(std::tuple(equipment.GetEquipStarByEquipLevel(101, 3), equipment.GetEquipStarModelID(2, 3)),
              std::tuple(12, 99));
    // Id 1 has no row in t_equip. Its slot is -1 because 0 is a real slot.
    EXPECT_EQ(std::tuple(equipment.GetEquipStarByEquipLevel(1, 3), equipment.GetEquipItemPos(1)), std::tuple(0, -1));
}

TEST_F(Equipment, TipOfOtherPlayerListsDistinctItems) {
    auto info = engine::New<MsgData_sOtherHumanBSInfoRet>();
    for (int32_t kind : {101, 101, 102, 999}) {
        auto item = engine::New<MsgData_sOtherHumanItemEquipVO>();
        item->TID = kind;
        item->GroupId = 7;
        item->GroupLevel = 2;
        info->ItemEquipList.push_back(item);
    }
    auto tip = equipment.GetOtherTipInfo(info, info->ItemEquipList[0], 1);
    EXPECT_THAT(tip->groupLevels, ElementsAre(Pair(2, 3)));
    // The list has two entries for four pieces: 101 counts once, and 999 has no row in t_equip.
    // The slot 1 comes from the row of 101.
    EXPECT_EQ(std::tuple(tip->equipGroupListCount, tip->isActive, tip->itemInfo->Pos), std::tuple(2, 1, 1));
    EXPECT_FALSE(equipment.GetOtherTipInfo(info, nullptr, 1)->itemInfo);
}

TEST_F(Equipment, AttributesFollowServerMessages) {
    MsgData_sEquipAdd added;
    added.uid = 5;
    for (size_t i = 0; i < added.Superitems.size(); ++i) {
        added.Superitems[i] = engine::New<MsgData_sSuperVO>();
        added.Superitems[i]->uid = static_cast<int64_t>(i);
    }
    for (auto& item : added.NewSuperitems) item = engine::New<MsgData_sNewSuperVO>();
    added.NewSuperitems[1]->id = 9;
    added.NewSuperitems[1]->wash = 3;
    Tell(NetMsgDef::S_EQUIPADD, added);
    // The second message must replace the lists and not append to them: they stay at 7 and 6
    // entries. Only the entry with an id counts as a new attribute.
    Tell(NetMsgDef::S_EQUIPADD, added);  // as after a reconnect
    // Held across the messages that follow, so the checks below also need the handlers to change
    // this same record in place.
    auto piece = equipment.EquipAttrInfo(5);
    EXPECT_EQ(std::pair(piece->Superitems.size(), piece->NewSuperitems.size()), std::pair(7ul, 6ul));
    EXPECT_EQ(piece->GetNewSuperNum(), 1);

    MsgData_sEquipPeiYang offered;
    offered.id = 5;
    offered.count = 2;
    for (int32_t id : {9, 10}) {
        auto item = engine::New<MsgData_sNewSuperVO>();
        item->id = id;
        item->wash = 40;
        offered.items.push_back(item);
    }
    Tell(NetMsgDef::S_EquipPeiYang, offered);
    // The offer of two is filled up to six places. Its entry 1 has 40, whereas the piece itself
    // keeps 3.
    ASSERT_EQ(equipment.PeiYangitems.size(), 6u);
    EXPECT_EQ(equipment.PeiYangitems[1]->wash, 40);
    EXPECT_EQ(piece->NewSuperitems[1]->wash, 3) << "only offered";

    MsgData_sEquipGroup asked;
    asked.equipUid = 5;
    asked.itemId = 1;
    requests.clear();
    // The game answers this message with a request of its own. Group 7 isn't in the message: it is
    // the use_param_1 of item 1.
    Tell(NetMsgDef::S_EquipGroup, asked);
    // Tell waits for an event in the game, not for a request to reach the server, so this takes a
    // wait of its own.
    EXPECT_TRUE(Until([&] { return !requests.empty(); }));
    EXPECT_THAT(requests[0], testing::HasSubstr("equipUid=5 groupId=7"));
    MsgData_sEquipGroupTwo joined;
    joined.equipUid = 5;
    joined.groupId = 7;
    Tell(NetMsgDef::S_EquipGroupTwo, joined);
    EXPECT_EQ(piece->groupId, 7);
    MsgData_sEquipGroupPeel left;
    left.equipUid = 5;
    left.result = 1;
    Tell(NetMsgDef::S_EquipGroupPeel, left);
    EXPECT_EQ(piece->groupId, 7) << "refused";

    // The server moves a piece: it tells of the new place before the old one is empty.
    Wear({1}, 7);
    MsgData_sItemAdd moved;
    moved.UID = 1;
    moved.ID = 100;
    moved.Count = 1;
    moved.Pos = 3;
    // Piece 1 is now in two bags at once. Its attributes are kept by UID, so they must outlive the
    // emptied equipment slot and go only with the last place that holds the piece.
    Tell(NetMsgDef::S_ITEM_ADD, moved);
    MsgData_sItemDel gone;
    gone.Bag = ITEM_BAG_TYPE_EQUIP;
    Tell(NetMsgDef::S_ITEM_DEL, gone);
    EXPECT_TRUE(equipment.EquipAttrInfo(1));
    gone.Bag = ITEM_BAG_TYPE_COMMON;
    gone.Pos = 3;
    Tell(NetMsgDef::S_ITEM_DEL, gone);
    EXPECT_FALSE(equipment.EquipAttrInfo(1));
}

// --- Links

std::string EncodeLink(const NetWriteBuffer& body) {
    return engine::EncodeBase64(PacketUtil::compress_lz4(body.Written()));
}

TEST_F(Equipment, LinkedTipKeepsItsData) {
    Wear({1, 1, 2}, 7);
    // A UID beyond 32 bits shows that the link carries all of it.
    equipment.GetEquipAttrInfo(2)->AddEquipSuperVOlua(1LL << 40, 3, 250);
    equipment.GetEquipAttrInfo(2)->AddEquipNewSuperVOlua(4, 5);
    equipment.GetEquipAttrInfo(2)->grades = 8;
    auto tip = GetTip(2);
    tip->stoneListCount = 3;
    EquipTipInfo read;
    ASSERT_TRUE(read.Deserialize(tip->Serialize()));
    EXPECT_EQ(std::tuple(read.itemInfo->UID, read.itemInfo->ID, read.isWear, read.isActive, read.activeGroupCount),
              std::tuple(2, 101, 1, 1, 3));
    EXPECT_EQ(std::tuple(read.attrInfo->Superitems.at(0)->uid, read.attrInfo->NewSuperitems.at(0)->wash),
              std::tuple(1LL << 40, 5));
    // The link leaves out the grades, and it carries the stone count as a number of its own, here
    // 3 without any stones.
    EXPECT_EQ(std::pair(read.attrInfo->grades, read.stoneListCount), std::pair(0, 3));
    EXPECT_THAT(*read.equipPosList, ElementsAre(1, 2, 3));
    // Here a piece counts only at its own level. The active count above is 3 because the piece of
    // level 2 also counts for level 1.
    EXPECT_THAT(read.groupLevels, ElementsAre(Pair(1, 2), Pair(2, 1)));
    EXPECT_EQ(read.equipGroupPosList->at(3), 2);

    EquipTipInfo empty;
    empty.itemInfo = engine::New<ItemInfo>();
    // The tip still holds the data of the link before, so reading has to clear whatever the new
    // link lacks.
    EXPECT_TRUE(read.Deserialize(empty.Serialize()));
    EXPECT_FALSE(read.attrInfo || read.equipPosList || read.equipGroupPosList || read.posInfo);

    // The same round trip from Lua, where Superitems[1] is the entry that C++ has at 0. A missing
    // item must end in a Lua error that pcall can catch.
    Run(R"(local equipment = Q.PlayerData.Instance.EquipMgr
           local item = Q.PlayerData.Instance.BagData:GetItemInfoByUID(2)
           local tip = Q.EquipTipInfo()
           assert(tip:Deserialize(equipment:GetMyTipInfo(item):Serialize()))
           seen = tip.attrInfo.Superitems[1].val + tip.equipGroupPosList[3] + Q.PlayerEquipPos.RingL
           assert(not pcall(function() equipment:GetMyTipInfo(nil) end)))");
    EXPECT_EQ(Global<int32_t>("seen"), 250 + 2 + 9);
}

TEST_F(Equipment, DamagedLinkIsRejected) {
    constexpr size_t pieceFlagOffset = 48;
    // Makes a link from a body of zeros, except for the given numbers, each with its byte offset.
    auto body = [](size_t size, std::initializer_list<std::pair<size_t, int32_t>> numbers) {
        std::vector<uint8_t> bytes(size);
        for (auto [offset, number] : numbers) wire::Store(&bytes[offset], number);
        NetWriteBuffer buffer(size);
        buffer.WriteBytes(bytes);
        return EncodeLink(buffer);
    };
    EquipTipInfo tip;
    EXPECT_TRUE(tip.Deserialize(body(100, {})));
    EXPECT_TRUE(tip.Deserialize(body(2048, {}))) << "what follows does not count";
    EXPECT_TRUE(tip.Deserialize(body(100, {{84, -5}}))) << "less than nothing is nothing";
    // The long run of 'A' is well-formed Base64, so its letters are no reason to reject it. In the
    // last case two entries are announced, and as the bytes after that are zero, both are the
    // same.
    const std::string invalidLinks[] = {
        "",
        "no link!",
        std::string(1 << 20, 'A'),
        body(99, {}),                                          // too short
        body(2049, {}),                                        // too long
        body(60, {{pieceFlagOffset, 1}}),                      // ends inside the piece
        body(200, {{pieceFlagOffset, 1}, {104, 0x7fffffff}}),  // two thousand million attributes
        body(100, {{72, 1}, {76, 0x7fffffff}}),                // as many worn pieces
        body(2048, {{76, 1}, {80, 2}}),                        // one piece at two places
    };
    for (const auto& text : invalidLinks) EXPECT_FALSE(tip.Deserialize(text)) << text.substr(0, 40);

    // A tip without an item can't become a link.
    EXPECT_THROW(EquipTipInfo().Serialize(), MsgError);
    EquipTipInfo large;
    large.itemInfo = engine::New<ItemInfo>();
    large.equipPosList.emplace(300);
    EXPECT_THROW(large.Serialize(), MsgError) << "nobody could read it";
}

}  // namespace
}  // namespace QEND
