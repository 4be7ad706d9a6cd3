// A player who touches a button until something comes of it gets there, although the server keeps silent, refuses or
// repeats itself now and then.
#include <gmock/gmock.h>

#include "core/LuaMgr.h"
#include "data/BagData.h"
#include "sample/SampleGame.h"
#include "scene/MapMgr.h"
#include "server/Delivery.h"
#include "server/Fight.h"
#include "server/Growth.h"

namespace QEND {
namespace {

// Plays through the game's own panels and bags while the server's answers pass through a delivery
// set by the test parameter. SetUp enters the game and waits for map and gold before it sets that
// delivery, so the preparation isn't disturbed by it. One test taps a button again and again until
// a Lua condition holds on the client. The other sends each request once and compares the client's
// bags with the server's role.
class UnreliableServers : public testing::TestWithParam<const char*>, protected SampleGame {
protected:
    void SetUp() override {
        Enter("Anna", 1);
        Until("the village", [this] { return role->hasLoadedMap; });
        sample::SetAttributes(*role, {{eaLevel, 5}});
        sample::AddPrivateAttributes(*role, {{eaUnbindGold, 5000}});
        // The gold is added on the server's role, so the client has to hear of it before a test
        // may spend it.
        Until("the gold", [] { return IsTrue("QEND.PlayerData.Instance.UnbindGold >= 5000"); });
        server->SetDelivery(sample::Delivery::Parse(GetParam()));
    }
    // The condition must be a single Lua expression, because it is pasted behind "holds = ". It
    // may use the locals QEND and player, and its value comes back through the global holds.
    static bool IsTrue(const std::string& condition) {
        CoreEntry::gLuaMgr()->DoString("local QEND = Native.QEND\nlocal player = QEND.PlayerData.Instance\nholds = " +
                                       condition);
        return CoreEntry::gLuaMgr()->Globals()->Get<bool>("holds");
    }
};

// The steps build on each other: tapping the worn item opens the tip that the next step uses, and
// the step after a map change starts from the new map.
TEST_P(UnreliableServers, RepeatedTapsEventuallySucceed) {
    const struct {
        std::string panel, path, doneCondition;
        std::string scriptBefore = {};
    } steps[] = {
        {"UIShop", "Frame/Buttons/1", "player.BagData:GetItemNumber(0, 110120001) >= 12",
         "Native.QEND.MainPanelMgr.Instance:GetPanel('UIShop'):GetEnvTable().Open(3)"},
        {"UIGrowth", "Frame/List/container/1/Train", "player.RideData.StarProgress >= 2"},
        {"UIGrowth", "Frame/List/container/3/Train",
         "player.mShenBingMgr.info and player.mShenBingMgr.info.level >= 2"},
        {"UIGrowth", "Frame/List/container/4/Train", "player.mShieldMgr.curId >= 2"},
        {"UIMagicKey", "Frame/Train", "player.MagicKeyDataMgr:GetMasterMagicKeyStar() >= 3"},
        {"UIRole", "Frame/Worn/1", "QEND.MainPanelMgr.Instance:IsShow('UIItemTip')"},
        {"UIItemTip", "Frame/Actions/Second", "player.EquipMgr:GetEquipPosInfo(0).level >= 2"},
        {"UISkill", "Frame/List/1/Learn", "player.SkillData:GetSkill(3) ~= 1011"},
        {"UIActivities", "Frame/Buttons/1", "QEND.MapMgr.Instance:GetCurSceneID() == 1005"},
        {"UIActivities", "Frame/Buttons/1", "QEND.MapMgr.Instance:GetCurSceneID() == 1001"},
        {"UIQuest", "Frame/Page/Go", "require('Lua/Model/Quests').State(1) > 0"},
        {"UIDungeons", "Frame/Buttons/1", "QEND.MapMgr.Instance:GetCurSceneID() == 1011"},
        {"UIMain", "DungeonBar/Bar/Leave", "QEND.MapMgr.Instance:GetCurSceneID() == 1001"},
    };
    for (const auto& step : steps) {
        // A step before may have changed the map, so no panel is opened until the change is over.
        Until("the map",
              [] { return MainPanelMgr::Instance()->IsShow("UIMain") && !MapMgr::Instance().IsChangingMap(); });
        if (!MainPanelMgr::Instance()->IsShow(step.panel)) MainPanelMgr::Instance()->ShowDialog(step.panel, true, 0);
        Until(step.panel, [&] { return MainPanelMgr::Instance()->IsShow(step.panel); });
        if (!step.scriptBefore.empty()) CoreEntry::gLuaMgr()->DoString(step.scriptBefore);
        int frame = 0;
        Until(
            step.panel + " " + step.path,
            [&] {
                // Checked before each tap, because one tap too many can undo a step: the same
                // button of UIActivities leads to map 1005 and then back to 1001.
                if (IsTrue(step.doneCondition)) return true;
                // If a step can't be taken back, the player is asked first.
                const bool asks = MainPanelMgr::Instance()->IsShow("UICommonTk");
                const std::string panel = asks ? "UICommonTk" : step.panel, path = asks ? "Frame/Ok" : step.path;
                engine::Transform* part =
                    MainPanelMgr::Instance()->IsShow(panel)
                        ? MainPanelMgr::Instance()->GetPanel(panel)->GetTransform().FindChild(path)
                        : nullptr;
                // Calls are counted even while the part is missing. Taps fall on calls 45, 90, 135
                // and so on, which leaves a late answer time to arrive.
                if (++frame % 45 == 0 && part) Tour::Instance().Tap(&part->Owner());
                return false;
            },
            20000);
        // UIMain must stay open, as the wait at the start of each step asks for it.
        if (step.panel != "UIMain" && MainPanelMgr::Instance()->IsShow(step.panel))
            MainPanelMgr::Instance()->Close(step.panel);
    }
}

using DuplicateAnswers = UnreliableServers;
// Under its own suite name this test runs with "late,twice" alone. It doesn't repeat its requests,
// so a refused one would leave it waiting.
TEST_P(DuplicateAnswers, WeaponSlotMatchesServer) {
    BagData& bags = BagData::Instance();
    const auto weapon = std::ranges::find(role->items, ITEM_BAG_TYPE_EQUIP, &sample::Item::bag);
    ASSERT_NE(weapon, role->items.end());
    // The last cell of the common bag: with a size of 40 it would be cell 39.
    const int32_t worn = weapon->pos, free = bags.GetBagInfo(ITEM_BAG_TYPE_COMMON)->Size() - 1;
    const int64_t uid = weapon->uid;
    for (int32_t bag : {ITEM_BAG_TYPE_COMMON, ITEM_BAG_TYPE_EQUIP}) {
        if (bag == ITEM_BAG_TYPE_COMMON)
            bags.SendSwapItemRequest(ITEM_BAG_TYPE_EQUIP, worn, ITEM_BAG_TYPE_COMMON, free);
        else
            bags.SendSwapItemRequest(ITEM_BAG_TYPE_COMMON, free, ITEM_BAG_TYPE_EQUIP, worn);
        Until("the server", [&] { return std::ranges::find(role->items, uid, &sample::Item::uid)->bag == bag; });
        // The server has moved the item by now. These 60 frames let late and repeated answers
        // reach the client, which must not move the item back.
        for (int frame = 0; frame < 60; ++frame) Step();
        EXPECT_EQ(bags.GetItemInfoByUID(uid)->Bag, bag);
    }
}

INSTANTIATE_TEST_SUITE_P(, DuplicateAnswers, testing::Values("late,twice"));
INSTANTIATE_TEST_SUITE_P(, UnreliableServers, testing::Values("late,twice", "never,refuse,twice"));

}  // namespace
}  // namespace QEND
