// Things that the player does by himself (quests, ways, fights) end with their purpose, and with the first thing that
// he chooses by hand.
#include <gmock/gmock.h>

#include "actor/ActorMgr.h"
#include "actor/NpcMgr.h"
#include "combat/AutoAIMgr.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/LuaMgr.h"
#include "data/ChatData.h"
#include "data/CrownData.h"
#include "data/RaiseEvent.h"
#include "data/RideData.h"
#include "data/TaskMgr.h"
#include "engine/input/Input.h"
#include "motion/MulScenesPathFinder.h"
#include "sample/SampleGame.h"
#include "scene/MapMgr.h"
#include "server/Bag.h"
#include "server/Fight.h"
#include "server/Hits.h"
#include "server/Maps.h"
#include "server/Quests.h"
#include "server/Things.h"

namespace QEND {
namespace {

// Anna's client plays against a sample server within the test process, and Lua scripts begin quest
// runs, walks and activities just as the game's own windows do. The tests set up a situation on
// the server, step frames until client and server have reached it, and then check whether the run
// goes on, pauses or ends. Lua and C++ exchange results through Lua globals, which stay set until
// a script writes them anew. The frames that pass before a check that nothing happened are part of
// the test: without them a wrong action would have no time to show.
class AutomaticActions : public testing::Test {
protected:
    // R and Activities become Lua globals here, and the scripts of the tests rely on them. Her
    // health of 100000 keeps her standing in tests that don't lower it. The wait is needed because
    // the client knows no quest at first and CurrentQuest() gives 0.
    AutomaticActions() {
        game.Enter("anna", 1);
        Run("R, Activities = require 'Lua/Model/QuestRun', require 'Lua/Model/Activities'");
        sample::SetAttributes(*game.role, {{eaLevel, 12}, {eaMaxHp, 100000}, {eaHp, 100000}});
        game.Until("a quest", [] { return CurrentQuest() != 0; });
    }
    static void Run(const std::string& script) { CoreEntry::gLuaMgr()->DoString(script); }
    // A status text means that something is under way. That is true of a walk begun with R.Walk as
    // well as of a quest, so the tests use this for both.
    static bool IsQuestRunActive() {
        Run("runs = R.StatusText() ~= nil");
        return CoreEntry::gLuaMgr()->Globals()->Get<bool>("runs");
    }
    static int32_t CurrentQuest() { return TaskMgr::Instance().GetCurTypeTaskId(OtherTaskType::Quest); }
    // While the map changes this gives 0, so comparing it with a map's number fails until the
    // client has arrived. One test also waits for the 0 itself, to act during the loading.
    static int32_t CurrentMap() { return MapMgr::Instance().IsChangingMap() ? 0 : MapMgr::Instance().GetCurSceneID(); }
    void StepFrames(int count) {
        while (count-- > 0) game.Step();
    }
    // The panel UICommonTk has to exist, as the script reads its text without asking first.
    static std::string ShownQuestion() {
        Run("words = Native.QEND.MainPanelMgr.Instance:GetPanel('UICommonTk').transform:Find('Frame/Text')"
            ".gameObject:GetComponent(Native.engine.Text).text");
        return CoreEntry::gLuaMgr()->Globals()->Get<std::string>("words");
    }
    // Takes the player among the monsters of the meadow, and returns one of them. Its blows always hit him.
    sample::Thing& GoToMonster() {
        constexpr int32_t meadow = 1003;
        sample::EnterMap(*game.world, *game.role, {meadow, {50, 56}, 0});
        // The client may name the new map before the server knows that it has loaded, so both are
        // waited for.
        game.Until("the meadow", [&] { return CurrentMap() == meadow && game.role->hasLoadedMap; });
        game.role->attributes[eaDodge] = -1000;
        // The monster belongs to the map's own list and is returned by reference, so tests can
        // move it or let it strike. The meadow must have one, as the find is used without a check.
        return *std::ranges::find(game.role->map->things, EnEntType_Monster, &sample::Thing::kind);
    }

    SampleGame game;
};

TEST_F(AutomaticActions, QuestRunEndsWithRewardOrOtherActivity) {
    const int32_t first = CurrentQuest();
    Run("R.Begin(Native.QEND.TaskMgr.Instance:GetCurTypeTaskId(1))");
    // A higher quest number means that the reward was taken and the next quest has come. The limit
    // is large because he walks and fights for it by himself.
    game.Until(
        "the reward", [&] { return CurrentQuest() > first; }, 20000);
    StepFrames(60);
    EXPECT_FALSE(IsQuestRunActive());

    constexpr int32_t duels = 2, ring = 1005;
    Run("R.Begin(Native.QEND.TaskMgr.Instance:GetCurTypeTaskId(1))");
    // The run has to be seen working first. Otherwise its end after the choice of an activity
    // would prove nothing.
    StepFrames(30);
    EXPECT_TRUE(IsQuestRunActive());
    Run("Activities.Enter(" + std::to_string(duels) + ")");
    game.Until("the ring", [&] { return CurrentMap() == ring; });
    // A run that had survived would use these 300 frames to lead him out of the ring again.
    StepFrames(300);
    EXPECT_FALSE(IsQuestRunActive());
    EXPECT_EQ(CurrentMap(), ring);
}

// Each kill brings news of the quest, also while a finger is on its line.
TEST_F(AutomaticActions, QuestTouchSurvivesUpdate) {
    engine::Transform* line = nullptr;
    // The line is looked up anew on each try, since the panel may not have built it yet. Press
    // gives back an empty text once the finger is down, and that ends the waiting.
    game.Until("its line", [&] {
        line = MainPanelMgr::Instance()->GetPanel("UIMain")->GetTransform().FindChild("Quest/Lines/1");
        return line && Tour::Instance().Press(&line->Owner()).empty();
    });
    StepFrames(2);
    // The news comes between press and release. If the panel replaced its lines for it, the
    // release would find no line to tap, and no run would begin.
    RaiseEvent(GE_CC_TaskUpdate);
    StepFrames(2);
    Tour::Instance().Release();
    StepFrames(5);
    EXPECT_TRUE(IsQuestRunActive());
}

// A way through portals ends when the player chooses an activity meanwhile, or when the server takes him elsewhere.
TEST_F(AutomaticActions, LeavingRouteEndsPortalTravel) {
    constexpr int32_t home = 1001, ring = 1005;
    for (bool chosen : {true, false}) {
        // Each round ends in the ring, so the next one has to begin in the village again.
        sample::EnterMap(*game.world, *game.role, game.world->FindMap(home)->data->start);
        game.Until("the village", [&] { return CurrentMap() == home && game.role->hasLoadedMap; });
        StepFrames(30);
        Run("R.Walk({x = 36, z = 14}, 110100001)");
        // The aim lies in another map, so the path finder must have taken over. This makes sure
        // that there is a way to be ended.
        EXPECT_TRUE(MulScenesPathFinder::Instance().IsUnderWay);
        // Both cases lead to the ring, once by his own choice and once by the server alone, so the
        // checks below serve for both.
        if (chosen)
            Run("Activities.Enter(2)");
        else
            sample::EnterMap(*game.world, *game.role, game.world->FindMap(ring)->data->start);
        game.Until("the ring", [&] { return CurrentMap() == ring; });
        StepFrames(300);
        EXPECT_EQ(CurrentMap(), ring);
        EXPECT_FALSE(IsQuestRunActive());
    }
}

// A way to a gate leads through it, once. A way to a place beside a gate doesn't.
TEST_F(AutomaticActions, ChosenPortalIsTakenOnce) {
    constexpr int32_t home = 1001, meadow = 1003;
    // The first place is the gate itself and names the map behind it, so he ends in map 1001. The
    // second lies 4 to the side without a map, so he stays in 1003.
    for (const auto& [place, end] : {std::pair("{x = 40, z = 4, map = 1001}", home), {"{x = 44, z = 5}", meadow}}) {
        sample::EnterMap(*game.world, *game.role, {meadow, {35, 6}, 0});
        game.Until("the meadow", [&] { return CurrentMap() == meadow && game.role->hasLoadedMap; });
        Run(std::string("R.Walk(") + place + ", 1003)");
        // The status must name the map where he will end. The last argument of find turns patterns
        // off, so signs in a map's name are taken as they are.
        Run(engine::Format("tells = R.StatusText():find(t_map[{0}].name, 1, true) ~= nil", end));
        EXPECT_TRUE(CoreEntry::gLuaMgr()->Globals()->Get<bool>("tells")) << "where he goes";
        game.Until("the end of his way", [] { return !IsQuestRunActive(); });
        // Time enough for a second passage, which would show as another map below.
        StepFrames(200);
        EXPECT_EQ(CurrentMap(), end);
        EXPECT_FALSE(IsQuestRunActive());
    }
}

TEST_F(AutomaticActions, ArrivalPortalWorksOnlyWhenChosen) {
    constexpr int32_t home = 1001, meadow = 1003, cave = 110100001;
    // The server has led him elsewhere than the gate says.
    MulScenesPathFinder::Instance().StartPathFinder(cave, {30, 0, 20});
    sample::EnterMap(*game.world, *game.role, {meadow, {40, 4}, 0});
    game.Until("the meadow", [&] { return CurrentMap() == meadow && game.role->hasLoadedMap; });
    StepFrames(60);
    EXPECT_EQ(CurrentMap(), meadow) << "he would go to and fro";
    for (const bool loads : {false, true}) {
        SCOPED_TRACE(loads ? "chosen while the map loads" : "chosen in the gate");
        sample::EnterMap(*game.world, *game.role, {meadow, {40, 4}, 0});
        // When loading is tested, the wait ends as soon as the map begins to change, so the choice
        // below falls before his arrival.
        game.Until("the meadow",
                   [&] { return loads ? CurrentMap() == 0 : CurrentMap() == meadow && game.role->hasLoadedMap; });
        if (!loads) StepFrames(60);
        EXPECT_NE(CurrentMap(), home);
        // Now the same gate is chosen, and it has to work although he already stands in it and
        // doesn't walk in anew.
        MulScenesPathFinder::Instance().StartPathFinder(home, {30, 0, 20});
        game.Until(
            "the village", [&] { return CurrentMap() == home && game.role->hasLoadedMap; }, 600);
    }
}

TEST_F(AutomaticActions, WalkContinuesDespiteMonsterAttacks) {
    sample::Thing& slime = GoToMonster();
    Run("R.Walk({x = 50, z = 72}, 1003)");
    bool fights = false, bitten = false;
    // The condition runs again and again on his way, and both flags keep what was seen even once.
    // The slime is put half a step beside him each time, so he can't outrun it.
    game.Until("the end of his way", [&] {
        fights |= CoreEntry::gAutoAIMgr()->AutoFight();
        bitten |= game.role->Get(eaHp) < game.role->Get(eaMaxHp);
        slime.place.at = game.role->place.at + engine::Vec2{0.5f, 0};
        slime.attackers = {game.role->id};  // or it leaves him alone on its way home
        sample::StartCast(*game.world, slime,
                          {.skill = &game.world->data.skills.at(1101), .target = game.role->id, .aim = slime.place.at});
        return !IsQuestRunActive();
    });
    EXPECT_FALSE(fights);
    // Without a blow that has hurt him, the missing fight would be no proof.
    EXPECT_TRUE(bitten);
    // He set out at z = 56, so an end between 68 and 76 means that he has walked on through the
    // blows.
    EXPECT_NEAR(CoreEntry::gActorMgr()->MainPlayer->GetPosition().z, 72, 4);
}

// Another blow of the fight in which he only defends himself would count as his own will, and end what he has begun.
TEST_F(AutomaticActions, NewQuestOrWalkEndsDefence) {
    const auto fighter = CoreEntry::gAutoAIMgr();
    GoToMonster();
    for (const char* begins :
         {"R.Begin(Native.QEND.TaskMgr.Instance:GetCurTypeTaskId(1))", "R.Walk({x = 50, z = 72}, 1003)"}) {
        fighter->StartStrikingBack();
        // The walk or quest must begin in the middle of a blow, since that is when another one
        // could follow.
        game.Until("his blow", [] { return CoreEntry::gActorMgr()->MainPlayer->IsAttacking(); });
        Run(begins);
        // The fight has to be over at once, before a further frame. The 30 frames after it show
        // that the new run isn't ended by what is left of the blow.
        EXPECT_FALSE(fighter->AutoFight());
        StepFrames(30);
        EXPECT_TRUE(IsQuestRunActive());
        Run("R.End()");
    }
}

// A blow whose key was pressed before the player sets out doesn't end his way, though it may come after that.
TEST_F(AutomaticActions, EarlierAttackKeepsNewWalk) {
    GoToMonster();
    // The key goes down and up twice with the same pause after each change, and then he sets out.
    // With 1 the presses take 4 frames, with 12 they take 48, so the start of the walk meets the
    // blow at different moments.
    for (int pause = 1; pause <= 12; ++pause) {
        SCOPED_TRACE(pause);
        for (const bool down : {true, false, true, false}) {
            engine::Shared<engine::Input>().ReportKey(engine::Key::H, down);
            StepFrames(pause);
        }
        Run("R.Walk({x = 50, z = 72}, 1003)");
        StepFrames(30);
        EXPECT_TRUE(IsQuestRunActive());
        Run("R.StopPlayer()");
        // He goes back among the monsters, so that each pause is tried from the same place.
        sample::PlaceRole(*game.world, *game.role, {50, 56});
        StepFrames(30);
    }
}

// A player who is led to monsters stops before them. He is only led among them when he stands before them already.
TEST_F(AutomaticActions, WalkToMonstersFirstStopsBeforeThem) {
    constexpr int32_t meadow = 1003;
    sample::EnterMap(*game.world, *game.role, {meadow, {40, 10}, 0});
    game.Until("the meadow", [&] { return CurrentMap() == meadow && game.role->hasLoadedMap; });
    // The order of the rounds matters. He starts about 29 away from the boars and has to stop
    // between 7 and 9. The second walk begins at that spot, and now he has to go on to within 3.
    for (const auto& [least, most] : {std::pair(7, 9), {0, 3}}) {
        Run("R.Walk({x = 53, z = 36, monster = 103}, 1003)");  // boars
        game.Until("the end of his way", [] { return !IsQuestRunActive(); });
        StepFrames(30);
        const engine::Vec3 at = CoreEntry::gActorMgr()->MainPlayer->GetPosition();
        // The height is left out, so slopes don't count as distance.
        const float away = std::hypot(at.x - 53, at.z - 36);
        EXPECT_TRUE(away >= least && away <= most) << away;
    }
}

TEST_F(AutomaticActions, AttackedGathererFightsThenContinues) {
    constexpr int32_t meadow = 1003, herbs = 3;
    const char* quests = R"({"now": [[3, 1, -20, 0]], "done": [1, 2], "day": 0, "rounds": 0})";
    // Quest 3 becomes his current one, with 1 and 2 done. The quests are first read into the role
    // on the server, and onConnected follows as it would after a login. The other tests that need
    // a certain quest use the same two steps in this order.
    sample::quests.read(*game.world, *game.role, engine::Json::Parse(quests));
    sample::quests.onConnected(*game.world, *game.role);
    sample::EnterMap(*game.world, *game.role, {meadow, {60, 20}, 0});
    game.Until("the meadow", [&] { return CurrentMap() == meadow && game.role->hasLoadedMap; });
    Run("R.Begin(" + std::to_string(herbs) + ")");
    const auto gathers = [&] { return game.role->gatheringPlantId != 0; };
    game.Until("the herbs", gathers);
    // This is a copy, so giving it another place leaves the dungeon's own data as it was. The
    // slime appears right where he gathers.
    sample::ThingData slime = game.world->data.dungeons.front().waves[0][0];
    slime.spawnPlace = game.role->place;
    const int64_t id = sample::Summon(*game.world, *game.role->map, slime);
    StepFrames(60);
    game.Until(
        "its end",
        [&] {
            // The being is looked up by its id each time, as a pointer could outlive it once it is
            // taken from the map. If it is gone, that counts as its end.
            const sample::Entity* being = sample::FindEntity(*game.role->map, id);
            return !being || being->dead;
        },
        30 * 30);
    // A plant in his hands again shows that the run has taken up the quest by itself after the
    // fight.
    game.Until("the next herb", gathers);
    EXPECT_TRUE(IsQuestRunActive());
}

// A player who falls twice in a dungeon's fight stays down. He gets up among those who have beaten him, so the second
// fall follows at once.
TEST_F(AutomaticActions, SecondDefeatAdvisesManualFight) {
    constexpr int32_t winter = 8, throne = 1004;
    // The words that are looked for below are English, so the language has to be set before they
    // are shown.
    Run("require('Lua/Settings').language.Set('English')");
    const char* quests = R"({"now": [[8, 1, -20, 0]], "done": [1, 2, 3, 4, 5, 6, 7], "day": 0, "rounds": 0})";
    sample::quests.read(*game.world, *game.role, engine::Json::Parse(quests));
    sample::quests.onConnected(*game.world, *game.role);
    // With 300 health instead of 100000 he falls soon, also after he has got up again.
    sample::SetAttributes(*game.role, {{eaMaxHp, 300}, {eaHp, 300}});
    game.Until("his quest", [] { return CurrentQuest() == winter; });
    Run("R.Begin(" + std::to_string(winter) + ")");
    game.Until("the throne", [] { return CurrentMap() == throne; });
    for (int fall : {1, 2}) {
        game.Until("fall " + std::to_string(fall), [&] { return game.role->dead; });
        // Nobody helps him up here, so the first revival must come from the automatic play. After
        // the second fall it must not, and so the test doesn't wait for one.
        if (fall == 1) game.Until("his revival", [&] { return !game.role->dead; });
    }
    // These 240 frames give a wrong second revival time to come.
    StepFrames(30 * 8);
    EXPECT_TRUE(game.role->dead);
    EXPECT_FALSE(IsQuestRunActive());
    EXPECT_THAT(ShownQuestion(), testing::HasSubstr("Fight by hand"));
    game.GetUp();
    // If he falls by hand, too, he is told how to fight, and then what makes him stronger.
    CoreEntry::gAutoAIMgr()->Config()->SetRelive(false);
    // The two hints come in this order, one for each fall, so the list can't be turned round.
    for (const char* words : {"step out of red rings", "Growth"}) {
        sample::PlaceRole(*game.world, *game.role, {25, 28});
        game.Until("another fall", [&] { return game.role->dead; });
        game.Until("what he is told", [] { return MainPanelMgr::Instance()->IsShow("UICommonTk"); });
        EXPECT_THAT(ShownQuestion(), testing::HasSubstr(words));
        game.GetUp();
    }
}

// A player who falls twice on the way of a quest stays down, as the way would lead him to the same place again and
// again.
TEST_F(AutomaticActions, SecondDeathOnWayEndsQuestRun) {
    sample::Thing& slime = GoToMonster();
    Run("R.Begin(Native.QEND.TaskMgr.Instance:GetCurTypeTaskId(1))");
    for (int fall : {1, 2}) {
        sample::PlaceRole(*game.world, *game.role, {50, 56});
        // One point of health lets a single blow fell him, and the low speed keeps the run from
        // leading him away first. Both are set again in each round, before the slime strikes.
        sample::SetAttributes(*game.role, {{eaMaxHp, 1}, {eaHp, 1}, {eaSpeed, 1}});
        game.Until("fall " + std::to_string(fall), [&] {
            slime.place.at = game.role->place.at + engine::Vec2{0.5f, 0};
            slime.attackers = {game.role->id};  // or it leaves him alone on its way home
            sample::StartCast(
                *game.world, slime,
                {.skill = &game.world->data.skills.at(1101), .target = game.role->id, .aim = slime.place.at});
            return game.role->dead;
        });
        if (fall == 1) game.Until("his revival", [&] { return !game.role->dead; });
    }
    StepFrames(30 * 8);
    EXPECT_TRUE(game.role->dead);
    EXPECT_FALSE(IsQuestRunActive());
}

TEST_F(AutomaticActions, AttackEndsWalkAndTalkPausesQuest) {
    constexpr int32_t herbalist = 3;
    Run("R.Begin(Native.QEND.TaskMgr.Instance:GetCurTypeTaskId(1))");
    // The talk opens before a frame has passed since the start, so he must not have taken a step
    // yet when his place is noted below.
    NpcMgr::Instance().OpenNpcTk(herbalist);
    const engine::Vec3 place = CoreEntry::gActorMgr()->MainPlayer->GetPosition();
    StepFrames(60);
    EXPECT_EQ(CoreEntry::gActorMgr()->MainPlayer->GetPosition(), place);
    // Going back to the main panel closes the talk. The run then has to move him again by itself,
    // without another R.Begin.
    MainPanelMgr::Instance()->ShowPanel("UIMain", true, nullptr);
    StepFrames(30);
    EXPECT_TRUE(IsQuestRunActive());
    EXPECT_NE(CoreEntry::gActorMgr()->MainPlayer->GetPosition(), place);

    // The key of a blow ends the way only where there is somebody to strike at.
    auto strike = [&] {
        for (bool down : {true, false}) {
            engine::Shared<engine::Input>().ReportKey(engine::Key::H, down);
            StepFrames(15);
        }
        return !IsQuestRunActive();
    };
    // In the village no monster is near, so the key must leave the quest run alone.
    EXPECT_FALSE(strike());
    constexpr int32_t meadow = 1003;
    sample::EnterMap(*game.world, *game.role, {meadow, {45, 20}, 0});
    game.Until("the meadow", [&] { return CurrentMap() == meadow && game.role->hasLoadedMap; });
    Run("R.Walk({x = 45, z = 60}, 1003)");
    EXPECT_TRUE(IsQuestRunActive());
    // The condition itself presses the key and steps the frames, so it strikes again until a
    // monster is close enough.
    game.Until("the end of his way", strike, 10);
}

// The player loses nothing by a touch, also on servers that would let him go.
TEST_F(AutomaticActions, DungeonHasToBeLeftFirst) {
    constexpr int32_t home = 1001, mine = 1011, court = 1043;
    // The function that shows tips is wrapped: it notes the words in told and still shows them. So
    // the test reads the very refusal that the player would see.
    Run("require('Lua/Settings').language.Set('English') Dungeons = require 'Lua/Model/Dungeons' "
        "ShowTips = Common.ShowTips Common.ShowTips = function(text) told = text ShowTips(text) end");
    const char* fightForCrown =
        "for _, row in ipairs(require('Lua/Model/Growth').rows) do if row.name == 'crown1' then row.train() end end";
    // The two places are entered in different ways, the court by a fight for the crown and the
    // mine as a dungeon, and leaving has to be refused in both.
    for (auto [map, way] : {std::pair(court, fightForCrown), {mine, "Dungeons.Enter(t_dungeon[1])"}}) {
        sample::EnterMap(*game.world, *game.role, game.world->FindMap(home)->data->start);
        game.Until("the village", [&] { return CurrentMap() == home && game.role->hasLoadedMap; });
        Run(way);
        game.Until(way, [&] { return CurrentMap() == map && game.role->hasLoadedMap; });
        for (const char* action :
             {fightForCrown, "Activities.Enter(2)", "require('Lua/Model/Arena').Challenge({Rank = 1})",
              "Dungeons.Enter(t_dungeon[2])", "R.Walk({x = 45, z = 20}, 1003)",
              "R.Begin(Native.QEND.TaskMgr.Instance:GetCurTypeTaskId(1))"}) {
            // The old words are cleared first, or an action that says nothing would pass with the
            // refusal of the one before.
            Run(std::string("told = '' ") + action);
            EXPECT_EQ(CoreEntry::gLuaMgr()->Globals()->Get<std::string>("told"), "Leave this place first.") << action;
            EXPECT_FALSE(IsQuestRunActive()) << action;
        }
        // The map given is the one where he stands, so this walk doesn't lead him out and has to
        // begin.
        Run("told = '' R.Walk({x = 20, z = 12}, " + std::to_string(map) + ")");
        EXPECT_TRUE(IsQuestRunActive()) << "a place in the dungeon";
    }
}

// The loss comes together with the way home, where the player can read it, also when the server tells it twice.
TEST_F(AutomaticActions, DefeatByCrownBossIsExplainedAtHome) {
    constexpr int32_t court = 1043;
    Run("require('Lua/Settings').language.Set('English') for _, row in ipairs(require('Lua/Model/Growth').rows) do "
        "if row.name == 'crown1' then row.train() end end");
    game.Until("the court", [&] { return CurrentMap() == court && game.role->hasLoadedMap; });
    // His health is lowered before he is put before the boss, so the first blow that hits him ends
    // the fight.
    sample::SetAttributes(*game.role, {{eaMaxHp, 1}, {eaHp, 1}});
    sample::PlaceRole(*game.world, *game.role, {25, 28});
    game.Until("his fall", [&] { return game.role->dead; });
    game.Until("his way home", [] { return MapMgr::Instance().IsChangingMap(); });
    // The second news of the loss arrives while the way home is loading. It is handed straight to
    // the manager, as if the server had told it again.
    MsgData_sResCrownFightResult lost;
    lost.Result = 1;
    CrownData::Instance().OnCrownResult(lost);
    // Loading gives 0, which also differs from the court, so it has to be ruled out for him to
    // count as returned.
    game.Until("his return", [&] { return CurrentMap() != 0 && CurrentMap() != court; });
    game.Until(
        "what he is told", [] { return MainPanelMgr::Instance()->IsShow("UICommonTk"); }, 300);
    EXPECT_THAT(ShownQuestion(), testing::HasSubstr("The crown is not yours yet"));
}

TEST_F(AutomaticActions, QuestRunPicksUpLastDrops) {
    constexpr int32_t meadow = 1003, wolves = 6;
    const char* quests = R"({"now": [[6, 1, 2, 0]], "done": [1, 2, 3, 4, 5], "day": 0, "rounds": 0})";
    sample::quests.read(*game.world, *game.role, engine::Json::Parse(quests));
    sample::quests.onConnected(*game.world, *game.role);
    constexpr double quick = 32;  // he would be out of reach before anything can be picked up
    // With this attack a blow fells a wolf at once, so the quest may be fulfilled while the last
    // things still lie on the ground.
    sample::SetAttributes(*game.role, {{eaAtk, 1e6}, {eaSpeed, quick}});
    sample::EnterMap(*game.world, *game.role, {meadow, {49, 58}, 0});
    game.Until("the meadow", [&] { return CurrentMap() == meadow && game.role->hasLoadedMap; });
    Run("R.Begin(" + std::to_string(wolves) + ")");
    game.Until("the reward", [&] { return CurrentQuest() > wolves; });
    // Things that belong to others or are already gone don't count. What is his must have been
    // picked up before the reward took him onward.
    EXPECT_TRUE(std::ranges::none_of(game.role->map->things, [&](const sample::Thing& thing) {
        return thing.kind == EnEntType_Item && thing.isPresent && thing.owner == game.role->id;
    }));
}

TEST_F(AutomaticActions, GuildInvitationWaitsForBossDeath) {
    auto asks = [] { return MainPanelMgr::Instance()->IsShow("UIAsk"); };
    sample::EnterMap(*game.world, *game.role, {1004, {25, 24}, 0});
    game.Until("the boss", [] { return CurrentMap() == 1004 && CoreEntry::gActorMgr()->GetBoss(); });
    auto invitation = EventParameter::Get();
    invitation->stringParameter = "Bert,Owls";
    CoreEntry::gEventMgr()->TriggerEvent(GE_GUILD_BE_INVITED, invitation);
    // Outside a fight the question comes at once. Seeing it here makes sure that it is the fight
    // that takes it away below.
    EXPECT_TRUE(asks());
    CoreEntry::gAutoAIMgr()->SetAutoFight(true);
    game.Until("his fight", [&] { return !asks(); });
    // He gets his strength only now. Earlier, the boss might fall before the test had seen the
    // question disappear.
    sample::SetAttributes(*game.role, {{eaAtk, 1e6}});
    game.Until("the question", asks);
    // A fallen boss may already be removed or still lie there, and both are fine.
    EXPECT_TRUE(!CoreEntry::gActorMgr()->GetBoss() || CoreEntry::gActorMgr()->GetBoss()->IsDeath());
}

// A player whose target has just fallen to somebody else's blow isn't told to go closer.
TEST_F(AutomaticActions, DeadTargetCausesNoRangeWarning) {
    constexpr int32_t meadow = 1003, strike = 1011, nobodyNear = 4;
    sample::EnterMap(*game.world, *game.role, {meadow, {45, 20}, 0});
    const auto& monsters = CoreEntry::gActorMgr()->GetAllMonsterActors();
    game.Until("slimes", [&] { return CurrentMap() == meadow && !monsters.empty(); });
    // The reference keeps the slime's object alive when it leaves the list of monsters, so its
    // death can still be asked for.
    const engine::Ref<ActorObj> slime = monsters.front().Get();
    CoreEntry::gActorMgr()->MainPlayer->SelectTarget(slime.Get());
    // This counts the chat lines that one refusal adds. The count before is taken after the line
    // Between, so that line isn't part of the result.
    const auto lines = [&] {
        auto refusal = engine::New<MsgData_sCastMagic>();
        refusal->SkillID = strike;
        refusal->ResultCode = nobodyNear;
        Run("require('Lua/Model/Chat').Add('Between')");  // the same is not told twice
        const size_t before = ChatData::Instance().GetAllMessages(100).size();
        CoreEntry::gEventMgr()->TriggerEvent(GE_SC_CASTSKILL, EventParameter::Get(engine::Ptr<MsgData>(refusal)));
        return ChatData::Instance().GetAllMessages(100).size() - before;
    };
    // While the target lives, the refusal has to be told. This shows that the 0 at the end comes
    // from its death and not from a silent chat.
    EXPECT_EQ(lines(), 1);
    sample::SetAttributes(*game.role, {{eaAtk, 1e6}});
    sample::Hit(*game.world, *game.role, *sample::FindEntity(*game.role->map, slime->ServerID),
                game.world->data.skills.at(strike));
    game.Until("its fall", [&] { return slime->IsDeath(); });
    EXPECT_EQ(lines(), 0);
}

// The training window keeps its tab and its lines when the player goes through a portal, and when he opens it anew: a
// finger may be on its way to one of its buttons.
TEST_F(AutomaticActions, GrowthWindowKeepsTabAndLines) {
    constexpr int32_t meadow = 1003;
    const auto panels = MainPanelMgr::Instance();
    panels->ShowDialog("UIGrowth", true, 0);
    StepFrames(30);
    // The names of the visible lines are joined into one text, so a changed order shows as well as
    // a line that is new or missing.
    const auto shownLines = [&] {
        Run("lines = '' for _, line in ipairs(Native.QEND.MainPanelMgr.Instance:GetPanel('UIGrowth').transform"
            ":Find('Frame/List/container').gameObject:Children()) do "
            "if line.activeSelf then lines = lines .. line.name .. ' ' end end");
        return CoreEntry::gLuaMgr()->Globals()->Get<std::string>("lines");
    };
    const std::string firstTab = shownLines();
    Run("Native.QEND.MainPanelMgr.Instance:GetPanel('UIGrowth').transform:Find('Frame/Tabs/Hero').gameObject"
        ":GetComponent(Native.engine.Toggle).isOn = true");
    const std::string before = shownLines();
    // If the other tab had the same lines, the comparisons below couldn't tell which one is open,
    // so the test stops here.
    ASSERT_NE(before, firstTab);
    // The seventh row is made to count as free while the window is open, which gives the lines a
    // reason to change, and the walk leads through a portal meanwhile.
    Run("require('Lua/Model/Growth').rows[7].isFree = function() return true end R.Walk({x = 45, z = 20}, 1003)");
    game.Until("the meadow", [&] { return CurrentMap() == meadow && panels->IsShow("UIGrowth"); });
    EXPECT_EQ(shownLines(), before);
    // Now the window is closed and opened without naming a tab. Both the tab and the lines have to
    // come back as they were.
    panels->HideDialog("UIGrowth", true);
    Run("R.End()");
    panels->ShowDialog("UIGrowth", true, 0);
    EXPECT_EQ(shownLines(), before);
}

// The film at the end of a quest would close the book that the player reads, so the quest waits.
TEST_F(AutomaticActions, QuestFilmWaitsUntilBookCloses) {
    const char* quests = R"({"now": [[3, 2, 3, 0]], "done": [1, 2], "day": 0, "rounds": 0})";
    constexpr int32_t herb = 4;
    // The herbs are in his bag before the quest is read, so it can be ended without gathering.
    sample::Give(*game.world, *game.role, herb, 3);
    sample::quests.read(*game.world, *game.role, engine::Json::Parse(quests));
    sample::quests.onConnected(*game.world, *game.role);
    StepFrames(30);
    auto panels = MainPanelMgr::Instance();
    // The book has to be open before the run begins, or the film could start first.
    panels->ShowDialog("UIBook", false, 0);
    Run("R.Begin(3)");
    StepFrames(600);
    // The run must still be active after 600 frames, as it is meant to wait for the book and not
    // to give up.
    EXPECT_TRUE(panels->IsShow("UIBook") && IsQuestRunActive());
    EXPECT_EQ(CutSceneManager::Instance().CurID(), 0);
    panels->HideDialog("UIBook", false);
    // Closing the book is enough. The waiting run has to go on by itself and bring the film.
    game.Until("the film", [] { return CutSceneManager::Instance().CurID() != 0; });
}

// A film ends the talk in which the player takes his reward, and another talk follows it.
TEST_F(AutomaticActions, ThanksFollowFinalQuestFilm) {
    constexpr int32_t winter = 8, miller = 1;
    const auto panels = MainPanelMgr::Instance();
    // The same quest is given again in the second round, once ended by the run and once by a tap
    // on the first offer of the talk, since the film interrupts both.
    for (const bool byHand : {false, true}) {
        SCOPED_TRACE(byHand ? "by hand" : "by itself");
        const char* quests = R"({"now": [[8, 2, 1, 0]], "done": [1, 2, 3, 4, 5, 6, 7], "day": 0, "rounds": 0})";
        sample::quests.read(*game.world, *game.role, engine::Json::Parse(quests));
        sample::quests.onConnected(*game.world, *game.role);
        sample::PlaceRole(*game.world, *game.role, {33, 33.5f});
        game.Until("his quest", [] { return CurrentQuest() == winter; });
        Run("ConfigData.CommonConfig.Animation[5].time = 2");  // it plays each time
        if (byHand) {
            NpcMgr::Instance().OpenNpcTk(miller);
            game.Tap("NPCCommonTkPanel", "Offers/1");
        } else {
            Run("R.Begin(8)");
        }
        game.Until("the film", [] { return CutSceneManager::Instance().CurID() != 0; });
        game.Until("the talk", [&] { return panels->IsShow("NPCCommonTkPanel"); });
        // The shown words are compared with the text for the current language, so the test doesn't
        // depend on which one is set.
        Run("local text = Native.QEND.MainPanelMgr.Instance:GetPanel('NPCCommonTkPanel').transform:Find('Frame/Text') "
            "thanks = text.gameObject:GetComponent(Native.engine.Text).text == "
            "Native.QEND.MyLoc.Get('UI.Quest.Thanks.8')");
        EXPECT_TRUE(CoreEntry::gLuaMgr()->Globals()->Get<bool>("thanks"));
        StepFrames(30);
        // The talk is closed before the next round, which would otherwise find it open already and
        // take it for the new one.
        panels->ShowPanel("UIMain", true, nullptr);
        StepFrames(30);
    }
}

// While a film plays, the player is led neither by the automatic fight, which goes on where monsters are left, nor by
// the mount on which he has just set out.
TEST_F(AutomaticActions, FilmStopsAutoFightAndMounting) {
    constexpr int32_t meadow = 1003, stairway = 1015;
    auto goTo = [&](int32_t map, engine::Vec2 position) {
        sample::EnterMap(*game.world, *game.role, {map, position, 0});
        game.Until("the map", [&] { return CurrentMap() == map && game.role->hasLoadedMap; });
        StepFrames(10);
    };
    auto position = [] { return CoreEntry::gActorMgr()->MainPlayer->GetPosition(); };
    // The film stays a Lua global, because the script in begin uses it later, in both halves of
    // the test.
    Run("film = ConfigData.CommonConfig.Animation[1] film.time = 2");
    const std::string begin = "Native.QEND.CutSceneManager.Instance:TryPlayerCutScene(film)";

    goTo(stairway, {20, 28});
    CoreEntry::gAutoAIMgr()->SetAutoFight(true);
    const engine::Vec3 before = position();
    // He must already be on his way when the film begins, or standing still during it would prove
    // nothing.
    game.Until("his way to the monsters", [&] { return position() != before; });
    Run(begin);
    const engine::Vec3 positionAtFilm = position();
    StepFrames(60);
    EXPECT_EQ(position(), positionAtFilm);
    // The first film is ended by hand, so that the second half starts without one.
    CutSceneManager::Instance().SkipCutScene();

    goTo(meadow, {40, 10});
    // Walk and film begin in one script with no frame between them, so the film catches him just
    // as he sets out.
    Run("R.Walk({x = 40, z = 70}, 1003) " + begin);
    StepFrames(60);
    // The film has to be still playing, or the missing mount would say nothing about it.
    EXPECT_NE(CutSceneManager::Instance().CurID(), 0);
    EXPECT_EQ(RideData::Instance().mRideState, 0);
}

}  // namespace
}  // namespace QEND
