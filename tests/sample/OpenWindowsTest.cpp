// Open windows, while the world around them changes.
#include <gmock/gmock.h>

#include "core/CommonTools.h"
#include "core/LuaMgr.h"
#include "engine/input/Input.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Text.h"
#include "net/NetMsgDef.h"
#include "net/msg/Quest.h"
#include "sample/SampleGame.h"
#include "scene/MapMgr.h"
#include "server/Activities.h"
#include "server/Bag.h"
#include "server/Client.h"
#include "server/DungeonMessages.h"
#include "server/Fight.h"
#include "server/Growth.h"
#include "server/Letters.h"
#include "server/Maps.h"
#include "server/Training.h"

namespace QEND {
namespace {

class OpenWindows : public testing::Test, protected SampleGame {
protected:
    OpenWindows() : SampleGame("t_guest = {}") {}

    void SetUp() override {
        Enter("Anna", 1);
        Run("require('Lua/Settings').language.Set('English')");
    }
    static void Run(const std::string& script) { CoreEntry::gLuaMgr()->DoString(script); }
    void Open(const std::string& panel, const std::string& then = "") {
        Run("Native.QEND.MainPanelMgr.Instance:ShowDialog('" + panel + "')" + then);
        Wait();
    }
    void Wait(double seconds = 1) {
        for (int frame = 0; frame < seconds * 30; ++frame) Step();
    }
    // Returns the first text in a panel that has these words, or null.
    static const engine::Text* Find(const std::string& panel, const std::string& words) {
        const auto& root = MainPanelMgr::Instance()->GetPanel(panel)->Owner();
        for (const engine::Text* text : root.FindAllBelow<engine::Text>()) {
            if (text->GetText().find(words) != std::string::npos) return text;
        }
        return nullptr;
    }
    static engine::Vec3 PlaceOf(const std::string& panel, const std::string& words) {
        const engine::Text* text = Find(panel, words);
        return text ? text->GetTransform().Position() : engine::Vec3();
    }
};

// Lists stay where they are when something is added: a finger may be on its way to a part of them.
TEST_F(OpenWindows, GrowingListsKeepScrollPosition) {
    const std::string apples = std::to_string(sample::CountItems(*role, 2));
    Open("UIBag");
    const engine::Vec3 before = PlaceOf("UIBag", apples);
    ASSERT_NE(before, engine::Vec3());
    role->bagSlotOpensAt = 0;
    Wait();
    ASSERT_TRUE(Find("UIBag", " of 31")) << "a slot more";
    EXPECT_EQ(PlaceOf("UIBag", apples), before);

    int letters = 0;
    const auto write = [&] {
        sample::SendLetter(*world, *role, {.title = "No " + std::to_string(++letters), .text = "", .textId = 1});
    };
    while (letters < 12) write();
    Open("UIPeople", ":GetEnvTable().OpenAt(4, 0)");
    const engine::Vec3 third = PlaceOf("UIPeople", "No 3");
    for (int more = 0; more < 2; ++more) {
        write();
        Wait();
        EXPECT_EQ(PlaceOf("UIPeople", "No 3"), third);
    }
}

// An item stays chosen when the server tells the whole bag anew, as it does after a lost connection, and whenever it
// likes.
TEST_F(OpenWindows, SelectedItemSurvivesBagRefresh) {
    constexpr int32_t potion = 110120001;
    role->items.clear();
    sample::Give(*world, *role, potion, 20);
    sample::SendBags(*world, *role);
    Wait();
    const std::string cell = "Frame/Grid/container/1";
    for (const auto& [name, then] : {std::pair("UIBag", ""), {"UILetter", ":GetEnvTable().WriteTo(7, 'Ben')"}}) {
        SCOPED_TRACE(name);
        Open(name, then);
        Tap(name, cell);
        sample::Give(*world, *role, potion, 1);
        sample::SendBags(*world, *role);
        Wait();
        const auto& panel = MainPanelMgr::Instance()->GetPanel(name)->GetTransform();
        EXPECT_EQ(CommonTools::FindComponent<engine::Text>(panel, cell + "/Count")->GetText(),
                  std::to_string(sample::CountItems(*role, potion)));
        EXPECT_TRUE(panel.FindChild(cell + "/Chosen")->Owner().ActiveInHierarchy());
        EXPECT_TRUE(Find(name, "otion")) << "which goes or is told of";
        Run(engine::Format("Native.QEND.MainPanelMgr.Instance:HideDialog('{0}', true)", name));
    }
}

// The map follows a player who walks out of the part that is shown, until a finger has moved the map.
TEST_F(OpenWindows, MapFollowsPlayerUntilDragged) {
    Open("UIMap");
    const engine::Transform& panel = MainPanelMgr::Instance()->GetPanel("UIMap")->GetTransform();
    const auto& view = engine::RectTransform::GetOrConvert(panel.FindChild("Frame/View")->Owner());
    const auto& content = engine::RectTransform::GetOrConvert(panel.FindChild("Frame/View/container")->Owner());
    const auto& player = engine::RectTransform::GetOrConvert(panel.FindChild("Frame/View/container/Me")->Owner());
    const auto shows = [&](float z) {
        sample::PlaceRole(*world, *role, {30, z});
        Wait();
        const float height = content.LocalPosition().y + player.AnchoredPosition().y;
        return height > 0 && height < view.Size().y;
    };
    for (const float z : {55.0f, 10.0f, 30.0f}) EXPECT_TRUE(shows(z)) << z;
    Tour& tour = Tour::Instance();
    ASSERT_EQ(tour.Press(&panel.FindChild("Frame/View")->Owner()), "");
    for (int step = 0; step < 5; ++step) {
        tour.Move({0, 20});
        Wait(0.1);
    }
    tour.Release();
    EXPECT_FALSE(shows(55) && shows(10));
}

// The letters that he types next aren't lost.
TEST_F(OpenWindows, LetterKeepsFocusAfterScrollingBag) {
    Open("UILetter", ":GetEnvTable().WriteTo(7, 'Ben')");
    const engine::Transform& panel = MainPanelMgr::Instance()->GetPanel("UILetter")->GetTransform();
    Tour& tour = Tour::Instance();
    ASSERT_EQ(tour.Press(&panel.FindChild("Frame/Grid")->Owner()), "");
    for (int step = 0; step < 5; ++step) {
        tour.Move({0, 20});
        Wait(0.1);
    }
    tour.Release();
    Wait(0.1);
    EXPECT_TRUE(engine::Shared<engine::Input>().TextFieldTakesKeys());
}

// A window blurs the world behind it, with the player's health, so the blur ends when he is hurt. A higher maximum is
// no wound.
TEST_F(OpenWindows, BackgroundBlurEndsWhenPlayerIsHurt) {
    Run("Native.QEND.SettingManager.Instance.PicSetting = 2 "
        "Native.QEND.CoreEntry.gCameraMgr.MainCamera.gameObject:GetComponent(Native.QEND.MobileBlur).enabled = true");
    Open("UIBag");
    const auto* shade = MainPanelMgr::Instance()->GetPanel("UIBag")->GetTransform().FindChild("Shade");
    const auto isBlurred = [&] { return shade->GetComponent<engine::Image>()->material != nullptr; };
    EXPECT_TRUE(isBlurred());
    const double life = role->Get(eaMaxHp);
    sample::SetAttributes(*role, {{eaMaxHp, life + 150}});
    Wait();
    EXPECT_TRUE(isBlurred());
    sample::SetAttributes(*role, {{eaHp, life / 2}});
    Wait();
    EXPECT_FALSE(isBlurred());
}

// Windows open without an error in a world that has nothing for them, or writes its tables in another way than the
// sample.
TEST_F(OpenWindows, PanelsOpenWithEmptyTables) {
    sample::AddPrivateAttributes(*role, {{eaUnbindGold, 1000}});
    Run("Native.QEND.GuildData.Instance:SendCreateGuildRequest('Owls', '')");
    Wait();
    Run("for name in ('t_arena t_dungeon t_forge t_guildcost t_guildlesson t_guildpray t_horse t_horseskn "
        "t_shop'):gmatch "
        "'%S+' do _G[name] = {} end");
    log.Take();
    for (const char* panel : {"UIArena", "UIArenaFail", "UIDungeons", "UIMap", "UIRide", "UIShop"}) {
        Open(panel);
        Run(engine::Format("Native.QEND.MainPanelMgr.Instance:HideDialog('{0}', true)", panel));
    }
    Open("UIPeople", ":GetEnvTable().OpenAt(3, 0)");
    EXPECT_TRUE(Find("UIPeople", "Owls"));
    Open("UIRole");
    Tap("UIRole", "Frame/Worn/1");
    EXPECT_THAT(log.Take(), testing::Not(testing::Contains(testing::StartsWith("X"))));
    Run("t_quest[2].questGoals = ' 101 , 4' assert(require('Lua/Model/Quests').GoalText(2):find('0 / 4'))");
}

// In some worlds one person gives all quests. His open side quest doesn't hide at which level the story goes on.
TEST_F(OpenWindows, SideQuestDoesNotHideWhenStoryGoesOn) {
    Run("t_quest[7].finishNpc = t_questlevel[7001].finishNpc");
    sample::SetAttributes(*role, {{eaLevel, 3}});
    Wait();
    MsgData_sGiveupQuestResult storyQuest;
    storyQuest.id = 1;
    role->client->Send(NetMsgDef::S_GiveupQuestResult, storyQuest);
    Wait();
    Run("assert(require('Lua/Model/Quests').NextLevelText():find('level 4'))");
}

// The book shows all quests, also one that asks the player to talk, but names nobody.
TEST_F(OpenWindows, TalkWithoutPersonOnlyBringsItsReward) {
    Run("t_quest[1].finishNpc = 0");
    Open("UIQuest");
    EXPECT_TRUE(Find("UIQuest", "Accept"));
    EXPECT_TRUE(Find("UIQuest", "Collect it"));
}

// A world that trains the player in little has no tabs for the rest.
TEST_F(OpenWindows, GrowthOpensAtFirstTabWithRows) {
    Run("local rows = require('Lua/Model/Growth').rows "
        "for number = #rows, 1, -1 do if rows[number].name ~= 'rank' then table.remove(rows, number) end end");
    Open("UIGrowth");
    const auto* rank = Find("UIGrowth", "Rank");
    ASSERT_TRUE(rank);
    EXPECT_TRUE(rank->Owner().ActiveInHierarchy());
    const auto& tabs = *MainPanelMgr::Instance()->GetPanel("UIGrowth")->GetTransform().FindChild("Frame/Tabs");
    EXPECT_FALSE(tabs.FindChild("Gear")->Owner().ActiveSelf());
}

// Where a world's table names no last step, the server trains nothing.
TEST_F(OpenWindows, GrowthLeavesOutTrainingWithoutSteps) {
    Run("t_growth.mount.most, t_growth.rank.most = nil, nil package.loaded['Lua/Model/Growth'] = nil "
        "local rows = require('Lua/Model/Growth').rows assert(rows[1].name == 'mountPill') "
        "for _, row in ipairs(rows) do assert(row.name ~= 'rank') end");
}

// A button shows the whole price, however high it is.
TEST_F(OpenWindows, HighPriceIsNotCut) {
    Run("t_growth.mount.price = 1234567");
    Open("UIGrowth");
    EXPECT_TRUE(Find("UIGrowth", "1234567"));
}

// Open windows follow the player's level and the time.
TEST_F(OpenWindows, PanelsUpdateWithLevelTimeAndMount) {
    Run("Common.ShowItem(5)");
    Wait();
    EXPECT_TRUE(Find("UIItemTip", "Needs level 5"));
    sample::SetAttributes(*role, {{eaLevel, 5}});
    Wait();
    EXPECT_FALSE(Find("UIItemTip", "Needs level 5"));

    sample::LendMount(*role, 1001, 900);
    Wait();
    Open("UIRide");
    EXPECT_TRUE(Find("UIRide", "15 min left"));
    Run("Native.QEND.UiUtil.CSTimeOffset = Native.QEND.UiUtil.CSTimeOffset + 300");
    Wait();
    EXPECT_TRUE(Find("UIRide", "10 min left"));
    EXPECT_TRUE(Find("UIRide", "Ride it"));
    Run("local rides = Native.QEND.PlayerData.Instance.RideData "
        "rides:SendChangeRideRequest(1) rides:SendChangeRideStateRequest(1)");
    Wait();
    EXPECT_TRUE(Find("UIRide", "Dismount"));
}

// One field takes the name of a new guild, and later what its master tells all members. A refused name doesn't stay
// there as a notice.
TEST_F(OpenWindows, RefusedGuildNameDoesNotBecomeNotice) {
    sample::AddPrivateAttributes(*role, {{eaUnbindGold, 1000}});
    Open("UIPeople", ":GetEnvTable().OpenAt(3, 0)");
    const auto& panel = MainPanelMgr::Instance()->GetPanel("UIPeople")->GetTransform();
    const auto* field = CommonTools::FindComponent<engine::InputField>(panel, "Frame/Field");
    const std::string refused = "a<b";
    Type("UIPeople", "Frame/Field", refused);
    Tap("UIPeople", "Frame/Go");
    Wait();
    EXPECT_EQ(field->GetText(), refused) << "he may change it";
    Run("Native.QEND.GuildData.Instance:SendCreateGuildRequest('Owls', '')");
    Wait();
    EXPECT_EQ(field->GetText(), "");
}

// The player ends his guild on the last page of its actions.
TEST_F(OpenWindows, NextGuildOpensAtFirstPage) {
    const auto found = [](const char* name) {
        Run(engine::Format("Native.QEND.GuildData.Instance:SendCreateGuildRequest('{0}', '')", name));
    };
    sample::AddPrivateAttributes(*role, {{eaUnbindGold, 1000}});
    found("Owls");
    Open("UIPeople", ":GetEnvTable().OpenAt(3, 0)");
    const auto& daily =
        MainPanelMgr::Instance()->GetPanel("UIPeople")->GetTransform().FindChild("Frame/Buttons/1")->Owner();
    Tap("UIPeople", "Frame/Pages/4");
    Wait();
    EXPECT_FALSE(daily.ActiveInHierarchy());
    Run("Native.QEND.GuildData.Instance:SendDismissGuildRequest()");
    Wait();
    found("Mice");
    Wait();
    EXPECT_TRUE(daily.ActiveInHierarchy());
}

// Notices of the server may be about guilds, so the window asks for the guilds then. It doesn't after lines of the game
// itself, which come many times a minute.
TEST_F(OpenWindows, OnlyServerNoticesReloadGuildList) {
    Open("UIPeople");
    Run("lists = 0 "
        "require('Lua/OnEvent')(Native.QEND.GameEvent.GE_GUILD_LIST, function() lists = lists + 1 end) "
        "require('Lua/Model/Chat').Add('An apple')");
    Wait();
    Run("assert(lists == 0)");
    Run("Native.QEND.ChatData.Instance:ShowSystemNotice(11, '')");
    Wait();
    Run("assert(lists == 1)");
}

TEST_F(OpenWindows, RefusedGemShowsReason) {
    constexpr int32_t ember = 30, frost = 31, sword = 5;
    const auto insertGem = [&](int32_t kind) {
        Wait();
        const std::string uid = std::to_string(std::ranges::find(role->items, kind, &sample::Item::id)->uid);
        Run("local bags = Native.QEND.PlayerData.Instance.BagData "
            "require('Lua/Model/Forge').InsertGem(bags:GetItemInfoByUID(0, " +
            uid + "))");
        Wait();
    };
    ASSERT_TRUE(sample::Give(*world, *role, ember, 2) && sample::Give(*world, *role, frost, 2));
    insertGem(ember);
    insertGem(ember);  // in his coat
    EXPECT_TRUE(Find("TipShowUI", "Ember stone is now in"));
    while (sample::Give(*world, *role, sword, 1)) {
    }
    insertGem(frost);
    EXPECT_TRUE(Find("TipShowUI", "no room")) << "for the ember stone, as the other frost stone stays there";
}

TEST_F(OpenWindows, DungeonButtonFollowsRemainingTries) {
    sample::SetAttributes(*role, {{eaLevel, 3}});
    const auto canEnter = [] {
        const auto& panel = MainPanelMgr::Instance()->GetPanel("UIDungeons")->GetTransform();
        return CommonTools::FindComponent<engine::Button>(panel, "Frame/Buttons/1")->Enabled();
    };
    for (const char* kind : {"route", "treasure", "rides"}) {
        SCOPED_TRACE(kind);
        Run(engine::Format("require('Lua/Model/Dungeons').Choose('{0}')", kind));
        Open("UIDungeons");
        EXPECT_TRUE(canEnter());
        for (const sample::DungeonData& data : world->data.dungeons)
            sample::RecordOf(*role, data).usedTries = data.tries;
        for (const auto* words : {&sample::routeMessages, &sample::treasureMessages, &sample::rideMessages})
            words->sendList(*world, *role);
        Wait();
        EXPECT_FALSE(canEnter());
        EXPECT_NE(Find("UIDungeons", "\n<color=#FF7A66>0 left today"), nullptr);
        sample::DungeonsOf(*role).day = 0;
        Wait();
        EXPECT_TRUE(canEnter()) << "a new day";
    }
}

// A boss whom nobody fights any more recovers.
TEST_F(OpenWindows, LeavingHurtBossIsAskedFirst) {
    constexpr int32_t village = 1001, valley = 1007;
    const auto waitForMap = [this](int32_t map) {
        Until("map " + std::to_string(map), [&] {
            return MapMgr::Instance().GetCurSceneID() == map && MainPanelMgr::Instance()->IsShow("UIMain") &&
                   role->hasLoadedMap;
        });
    };
    for (const bool hasHurtBoss : {false, true}) {
        Run("require('Lua/Model/Activities').Enter(4)");
        waitForMap(valley);
        if (hasHurtBoss) {
            sample::Thing& bear = *std::ranges::find_if(
                world->FindMap(valley)->things, [](const auto& thing) { return thing.monster && !thing.owner; });
            bear.attributes[eaHp] /= 2;
            sample::CountActivityBossDamage(*world, bear, *role, 100);
            Until("his damage", [] { return Find("UIMain", "You: 100") != nullptr; });
            Run("assert(not require('Lua/Model/QuestRun').Walk({x = 45, z = 20}, 1003))");
        }
        if (hasHurtBoss) {  // he is asked the same when he wants to play another hero
            Tap("UIMain", "FunctionBarHolder/Bag/Setting");
            Tap("UISetting", "Frame/WaysOut/ChangeRole");
            Until("the question", [] { return Find("UICommonTk", "your damage is lost") != nullptr; });
            Tap("UICommonTk", "Frame/Cancel");
        }
        Tap("UIMain", "ActivityBar/Bar/Leave");
        if (hasHurtBoss) Tap("UICommonTk", "Frame/Ok");
        waitForMap(village);
    }
}

}  // namespace
}  // namespace QEND
