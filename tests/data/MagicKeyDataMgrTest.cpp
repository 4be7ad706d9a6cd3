// The player's magic keys: which one follows him, and which one's skill answers a blow.
#include "data/MagicKeyDataMgr.h"

#include "core/EventNames.h"
#include "core/ModuleServer.h"
#include "data/BagData.h"
#include "data/Hub.h"
#include "net/msg/Item.h"

namespace QEND {
namespace {

// Sets the script tables before Begin, then lets a test send server messages and ask the manager.
// A key counts for the player once two messages meet: SendKeys ties an item's UID to a key, and
// Wear puts that item into the magic key bag.
class MagicKeys : public Hub {
protected:
    MagicKeys() {
        Run(R"(t_item = {[20] = {main = 1, repeats = 1}}
               t_skill = {[71] = {priority = 3}, [72] = {priority = 8}, [73] = {priority = 9}}
               t_magicKeyDataNew = {[1] = {model = 500, model1 = 501, model2 = 502, scale = 2, nameIcon = 'lamp', baseSkillID = 71},
                                    [2] = {baseSkillID = 72}, [3] = {baseSkillID = 73}}
               ConfigData = {ItemConfig = {BagInitSize = 40, StorageInitSize = 20}})");
        Begin();
    }

    // Sends the whole bag in one list. The items share the configured ID 20, so just their UIDs
    // tell them apart, and the position is the index in the vector.
    void Wear(std::vector<int64_t> items) {
        MsgData_sQueryItemResult list;
        list.Bag = TIEM_BAG_TYPE_MAGICKEY;
        list.Size = 5;
        list.ItemCount = static_cast<uint32_t>(items.size());
        for (size_t i = 0; i < items.size(); ++i) {
            auto item = engine::New<MsgData_sItemInfo>();
            item->UID = items[i];
            item->ID = 20;
            item->Count = 1;
            item->Bag = list.Bag;
            item->Pos = static_cast<int32_t>(i);
            list.ItemInfoList.push_back(item);
        }
        Tell(NetMsgDef::S_QUERY_ITEM_RESULT, list);
    }
    // The pairs are {item UID, key ID}. An item may occur twice, and the order is kept in the
    // message.
    void SendKeys(std::initializer_list<std::pair<int64_t, int32_t>> keys) {
        MsgData_sUpdateMagicKeyInfo list;
        list.count = static_cast<uint32_t>(keys.size());
        for (auto [item, key] : keys) {
            auto info = engine::New<MsgData_sMagickeyinfo>();
            info->guid = item;
            info->magickeyID = key;
            info->starCount = 12;
            info->AttrValue = {7, 8, 9};
            list.items.push_back(info);
        }
        Tell(NetMsgDef::S_UPDATEMAGICKEYINFO, list);
    }

    MagicKeyDataMgr& keys = MagicKeyDataMgr::Instance();
};

TEST_F(MagicKeys, FirstWornKeyIsMaster) {
    // Item 31 is named for key 3 and then for key 1, so a manager that kept the first entry would
    // answer 3 below.
    SendKeys({{31, 3}, {32, 2}, {31, 1}});
    EXPECT_EQ(keys.GetMasterMagicKey(), 0) << "it is not worn";
    Wear({31, 32});
    EXPECT_EQ(keys.GetMasterMagicKey(), 1) << "the later word on an item counts";
    // The star count 12 from SendKeys selects model2, while 0 selects model1.
    EXPECT_EQ(keys.GetMagickeyModelByStar(1, keys.GetMasterMagicKeyStar()), 502);
    EXPECT_EQ(keys.GetMagickeyModelByStar(1, 0), 501);
    // Scripts count from 1, so index 3 reads the 9 of {7, 8, 9}.
    Run(R"(local keys = Q.PlayerData.Instance.MagicKeyDataMgr
           seen = {tostring(keys:GetMagicKeyInfo(31).AttrValue[3]), keys:GetMagickeyName(1)})");
    EXPECT_EQ(Global<std::vector<std::string>>("seen"), (std::vector<std::string>{"9", "lamp"}));
    CoreEntry::gEventMgr()->TriggerEvent(GE_CLEANUP_USER_DATA);
    EXPECT_EQ(keys.GetMasterMagicKey(), 0) << "the next role has its own";
}

TEST_F(MagicKeys, WornKeyWithHighestPriorityGivesSkill) {
    SendKeys({{31, 1}, {32, 2}, {33, 3}});
    EXPECT_EQ(keys.GetUseMagicKeySkillID(), 0);
    // Item 33 stays unworn, so the priority 9 of its skill 73 doesn't count. Of the worn ones 72
    // wins with 8 against 3.
    Wear({31, 32});
    EXPECT_EQ(keys.GetUseMagicKeySkillID(), 72);
}

TEST_F(MagicKeys, WashResultsAreStoredByOrder) {
    // Order 4 comes twice, and its 30 replaces the 10. Three messages therefore leave two entries.
    for (auto [order, value] : {std::pair{4, 10}, {5, 20}, {4, 30}}) {
        MsgData_sMagicKeyWashInfo list;
        list.count = 1;
        list.items = {engine::New<MsgData_sWashMakeresult>()};
        list.items[0]->MagicKeyMakeOrder = order;
        list.items[0]->MagicKeyWashValue = value;
        Tell(NetMsgDef::S_MAGICKEYWASHINFO, list);
    }
    ASSERT_EQ(keys.mWashMaker.size(), 2u);
    EXPECT_EQ(keys.GetWashMaker()->MagicKeyWashValue, 30);
}

}  // namespace
}  // namespace QEND
