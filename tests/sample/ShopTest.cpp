// The shops of merchants: the whole game beside the server, as the player touches it, and with answers that come late
// or never.
#include <gmock/gmock.h>

#include "config/ConfigManager.h"
#include "config/ShopConfig.h"
#include "core/CommonTools.h"
#include "core/LuaMgr.h"
#include "data/BagData.h"
#include "data/PlayerData.h"
#include "net/NetWriteBuffer.h"
#include "sample/SampleGame.h"
#include "sample/SampleWorld.h"
#include "scene/MapMgr.h"
#include "server/Bag.h"
#include "server/Client.h"
#include "server/Fight.h"
#include "server/Growth.h"
#include "server/Maps.h"
#include "server/View.h"
#include "ui/MyLoc.h"

namespace QEND {
namespace {

// Checks buying, sorting, selling and automatic purchases from two sides. The first two tests send
// messages to the server themselves and compare the answers, the gold and the bag of the server's
// role. The others run a whole game, touch its panels and read both that role and what the game
// knows of it. A test may change the role directly, but the game learns of it later, so such a
// change is followed by a wait before the game relies on it. Setting `serves` to false holds the
// server's answers back until it is set again.
constexpr int32_t apple = 2, potion = 110120001, ofPotions = 4, herbalist = 3;

// A message of numbers, as the game's scripts write and read it.
struct Numbers : MsgData {
    std::vector<int32_t> values;

    Numbers(std::vector<int32_t> values = {}) : values(std::move(values)) {}
    // The type given is that of the base class, so whoever asks for it sees a plain message and
    // nothing of `values`.
    const engine::TypeInfo& GetType() const override { return engine::TypeOf<MsgData>(); }
    void pack(NetWriteBuffer& buffer) const override {
        for (int32_t value : values) buffer.WriteInt32(value);
    }
    // The message's length decides how many numbers there are. They are appended to what is
    // already there, so a message needs a fresh object to be read into.
    void unpack(NetReadBuffer& buffer) override {
        while (buffer.Left() > 0) values.push_back(buffer.ReadInt32());
    }
};
// A request holds its own number, the goods and the count; the answer puts the result after the
// number and repeats the rest. So {7, 4, 5} comes back as {7, 0, 4, 5} if all is well.
constexpr MsgId<Numbers> request = {5001}, answer = {15001};

using SampleShop = SampleMaps;

// Five potions cost exactly 40, so 39 is one short. The last row has gold enough for two billion
// potions, whose price of 16 billion is beyond 32 bits: neither a wrapped sum nor a lack of gold
// may decide there, but the missing room.
TEST_F(SampleShop, PurchaseNeedsGoldRoomAndNearness) {
    sample::Role& role = RoleOf("anna");
    constexpr int ok = 0, none = 1, tooPoor = 2, noRoom = 3;
    const struct {
        int32_t goods, count;
        double gold;
        int32_t result;
    } rows[] = {{ofPotions, 5, 40, ok},     {ofPotions, 5, 39, tooPoor}, {ofPotions, 0, 100, none},
                {ofPotions, -5, 100, none}, {999, 1, 100, none},         {ofPotions, 2'000'000'000, 1e12, noRoom}};
    for (const auto& row : rows) {
        SCOPED_TRACE(row.count);
        role.attributes[eaUnbindGold] = row.gold;
        // The bag is not emptied between the rows, and the first one leaves five potions in it, so
        // the difference is what counts.
        const int32_t before = sample::CountItems(role, potion);
        anna.Send(request, Numbers({7, row.goods, row.count}));
        EXPECT_EQ(anna.Await<Numbers>(answer).values, (std::vector{7, row.result, row.goods, row.count}));
        EXPECT_EQ(sample::CountItems(role, potion) - before, row.result == ok ? row.count : 0);
        // Zero is right for a purchase because the successful row pays with its last coin. A new
        // row that succeeds needs exactly the price as its gold, too.
        EXPECT_EQ(role.Get(eaUnbindGold), row.result == ok ? 0 : row.gold);
    }
    // Potions reach everybody; for a gem one has to go there.
    constexpr int32_t ofGems = 7, tooFar = 4;
    role.attributes[eaUnbindGold] = 1000;
    // The same request is sent from both places with more than enough gold, so nothing but the
    // distance can change the result.
    for (const auto& [at, result] : std::vector<std::pair<engine::Vec2, int32_t>>{{{60, 60}, tooFar}, {{25, 29}, ok}}) {
        PutAt(role, at);
        anna.Send(request, Numbers({7, ofGems, 1}));
        EXPECT_EQ(anna.Await<Numbers>(answer).values, (std::vector{7, result, ofGems, 1}));
    }
    anna.Send(request, Numbers({7, ofPotions}));  // too short
    EXPECT_THROW(anna.Answers(), std::runtime_error);
}

TEST_F(SampleShop, SortedBagStartsWithHealingItems) {
    constexpr int32_t frostStone = 31, herb = 4, sword = 3, frostbrand = 5, coat = 2002, common = 0;
    sample::Role& role = RoleOf("anna");
    // The slots from 0 on have to belong to the seven items given below. Anything else in the bag
    // would shift them.
    role.items.clear();
    const std::vector<int32_t> sorted = {apple, potion, sword, frostbrand, coat, herb, frostStone};
    for (int32_t id : {frostStone, frostbrand, potion, coat, herb, sword, apple}) sample::Give(world, role, id, 1);
    anna.Send(NetMsgDef::C_PACK_ITEM, MsgData_cPackItem(common));
    anna.Await<MsgData_sPackItemResult>(NetMsgDef::S_PACK_ITEM_RESULT);
    std::vector<int32_t> places(sorted.size());
    // Goes by the slot and not by the order in the role's list. A slot beyond the seventh throws,
    // and a gap stays 0 and fails the comparison, so the sorted items must also lie close together
    // from the first slot.
    for (const sample::Item& item : role.items) places.at(static_cast<size_t>(item.pos)) = item.id;
    EXPECT_EQ(places, sorted);
}

class ShopGame : public testing::Test, protected SampleGame {
protected:
    void SetUp() override {
        Enter("Anna", 1);
        Until("the village", [this] { return role->hasLoadedMap; });
        sample::AddPrivateAttributes(*role, {{eaUnbindGold, 1000}});
        // `role` is the server's side and has the gold at once. The panels and purchases go by the
        // game's own figure, so no test begins before that has followed.
        Until("the gold",
              [] { return PlayerData::Instance().GetCurrency(CurrencyType::CURRENCY_TYPE_UNBIND_GOLD) >= 1000; });
    }
    // Reads the game's bag, not the server's, so a purchase counts here when its message has
    // arrived.
    static int Potions() { return BagData::Instance().GetItemNumber(ITEM_BAG_TYPE_COMMON, potion); }
    // Takes 30 steps for a second: 0.5 makes 15 steps. It serves where nothing should happen, as
    // there is no condition that `Until` could wait for.
    void Wait(double seconds) {
        for (int frame = 0; frame < seconds * 30; ++frame) Step();
    }
};

// Five potions come at once, then the server falls silent. Of the three touches that follow, the
// first and the last send a request and the one between them doesn't, so the sum must end at 7 and
// not at 8.
TEST_F(ShopGame, LateOrRepeatedAnswersKeepShopUsable) {
    CoreEntry::gLuaMgr()->DoString(
        engine::Format("Native.QEND.MainPanelMgr.Instance:ShowDialog('UIShop'):GetEnvTable().Open({0})", herbalist));
    Tap("UIShop", "Frame/View/List/1");
    const int before = Potions();
    Tap("UIShop", "Frame/Buttons/2");  // five
    Until("five potions", [&] { return Potions() == before + 5; });

    // Nobody answers. A second touch asks for nothing, and after a while one can ask again.
    serves = false;
    Tap("UIShop", "Frame/Buttons/1");
    Wait(0.5);
    auto& panel = MainPanelMgr::Instance()->GetPanel("UIShop")->GetTransform();
    Tour::Instance().Tap(&panel.FindChild("Frame/Buttons/1")->Owner());
    // Half a second after the first touch was too early to ask again; after this pause the shop
    // has to accept a touch, though no answer has come.
    Wait(6);
    EXPECT_EQ(Potions(), before + 5);
    // The answers come after all, both.
    Tap("UIShop", "Frame/Buttons/1");
    serves = true;
    Until("one for each request", [&] { return Potions() == before + 7; });
    // `Until` returns as soon as there are seven. A purchase too many would come a little later,
    // so the count is taken once more.
    Wait(0.5);
    EXPECT_EQ(Potions(), before + 7);

    // An answer comes twice, and another one to a question that nobody has asked.
    for (int32_t number : {3, 99}) server->Clients().front()->Send(answer, Numbers({number, 0, ofPotions, 1}));
    Wait(0.5);
    Tap("UIShop", "Frame/Buttons/1");
    Until("another one", [&] { return Potions() == before + 8; });
    EXPECT_THAT(log.Take(), testing::Not(testing::Contains(testing::ContainsRegex("^X |rror"))));
}

TEST_F(ShopGame, GearIsComparedWithWornEquipment) {
    constexpr int32_t miller = 1, better = 3;
    CoreEntry::gLuaMgr()->DoString(
        engine::Format("Native.QEND.MainPanelMgr.Instance:ShowDialog('UIShop'):GetEnvTable().Open({0})", miller));
    Tap("UIShop", "Frame/View/List/2");
    const auto tells = [](const char* change) {
        const auto& panel = MainPanelMgr::Instance()->GetPanel("UIShop")->GetTransform();
        return CommonTools::FindComponent<engine::Text>(panel, "Frame/About")->GetText().find(change) !=
               std::string::npos;
    };
    EXPECT_TRUE(tells("▲ 13"));
    // The server's word on what he has put on comes while the shop is open.
    sample::SetAttributes(*role, {{eaLevel, 2}});
    ASSERT_TRUE(sample::Give(*world, *role, better, 1));
    Until("the weapon", [] { return BagData::Instance().GetItemNumber(ITEM_BAG_TYPE_COMMON, better) > 0; });
    // The server's list tells in which slot the weapon lies. Something is found for certain, as
    // the assertion on `Give` has ended the test otherwise.
    const int32_t pos = std::ranges::find(role->items, better, &sample::Item::id)->pos;
    BagData::Instance().SendSwapItemRequest(ITEM_BAG_TYPE_COMMON, pos, ITEM_BAG_TYPE_EQUIP, 0);
    // The missing arrow alone would also be true of an empty text, so the words for equal gear are
    // asked for as well.
    Until("no difference", [&] { return !tells("▲") && tells(MyLoc::Get("UI.Equip.Same").c_str()); });
}

TEST_F(ShopGame, BagLocksWhileSortingAndAsksBeforeSelling) {
    sample::TakeItems(*role, potion, sample::CountItems(*role, potion));
    const int32_t count = sample::CountItems(*role, apple);
    const double gold = role->Get(eaUnbindGold), worth = world->data.items.at(apple).price * count;
    // Without apples, or with apples worth nothing, the wait for the gold at the end would be over
    // at once and prove nothing.
    ASSERT_GT(worth, 0);
    const auto tapApples = [&] {
        // The slot is looked up for each touch, as sorting may move the apples. Slots count from 0
        // and the grid's children from 1, so slot 0 is `container/1`.
        const int32_t pos = std::ranges::find(role->items, apple, &sample::Item::id)->pos;
        Tap("UIBag", engine::Format("Frame/Grid/container/{0}", pos + 1));
    };
    Tap("UIMain", "ChatInfoHolder/Bag");
    // The server has yet to sort the bag: something else may lie in this slot by then.
    serves = false;
    Tap("UIBag", "Frame/Sort");
    tapApples();
    for (const char* button : {"Use", "Split", "Throw"}) Tap("UIBag", std::string("Frame/Details/") + button);
    serves = true;
    Wait(0.5);
    // One line for each button touched too early: a split would make two stacks, a use would lower
    // the count, and a throw would open the question.
    EXPECT_EQ(std::ranges::count(role->items, apple, &sample::Item::id), 1);
    EXPECT_EQ(sample::CountItems(*role, apple), count);
    EXPECT_FALSE(MainPanelMgr::Instance()->IsShow("UICommonTk"));

    tapApples();
    Tap("UIBag", "Frame/Details/Throw");
    Wait(0.5);
    EXPECT_EQ(sample::CountItems(*role, apple), count) << "he is asked first";
    Tap("UICommonTk", "Frame/Ok");
    Until("the gold for it", [&] { return role->Get(eaUnbindGold) == gold + worth; });
}

TEST_F(ShopGame, AutoFightBuysPotions) {
    const double gold = role->Get(eaUnbindGold), price = world->data.goods.at(ofPotions).price;
    sample::TakeItems(*role, potion, sample::CountItems(*role, potion));
    Until("an empty bag", [] { return Potions() == 0; });
    sample::EnterMap(*world, *role, {1003, {45, 20}, 0});
    Until("the meadow", [this] { return role->hasLoadedMap && !MapMgr::Instance().IsChangingMap(); });
    CoreEntry::gLuaMgr()->DoString("require('Lua/Settings').buyPotions.Set(true)");
    Tap("UIMain", "FunctionBarHolder/Bag/Auto");
    Until("potions for the fight", [&] {
        // Each check puts his health back to 40 percent, so he stays in need of potions for as
        // long as the wait lasts, and neither dies nor gets well in between.
        sample::SetAttributes(*role, {{eaHp, role->Get(eaMaxHp) * 0.4}});
        return Potions() >= 90;
    });
    // He may have drunk some and bought more than the 90 he holds, so his gold is at most what is
    // left after paying for 90.
    EXPECT_LE(role->Get(eaUnbindGold), gold - 90 * price);
}

TEST_F(ShopGame, PurchaseIsLimitedToAffordableCount) {
    const double gold = role->Get(eaUnbindGold), price = world->data.goods.at(ofPotions).price;
    sample::TakeItems(*role, potion, sample::CountItems(*role, potion));
    Until("an empty bag", [] { return Potions() == 0; });
    ShopData::SendShoppingRequest(ConfigManager::Instance().Shop().GetShopIDFromItem(potion), 99);
    Until("99 potions", [] { return Potions() == 99; });
    ShopData::SendShoppingRequest(ofPotions, 99);  // as many as he can pay
    // With 1000 gold and a price of 8, the first 99 cost 792. The remaining 208 pay for 26 more,
    // so a request for 99 is cut down and not refused.
    const int more = static_cast<int>((gold - 99 * price) / price);
    Until("the rest", [&] { return Potions() == 99 + more; });
    // Goods that cost nothing by the game's own table.
    CoreEntry::gLuaMgr()->DoString(engine::Format("t_shop[{0}].price = 0", ofPotions));
    // The zero stands in the game's script table, where counting what he can afford must not
    // stumble over it. The server has its own price, so he gets the gold for one potion.
    sample::AddPrivateAttributes(*role, {{eaUnbindGold, price}});
    ShopData::SendShoppingRequest(ofPotions, 1);
    Until("one more", [&] { return Potions() == 100 + more; });
}

}  // namespace
}  // namespace QEND
