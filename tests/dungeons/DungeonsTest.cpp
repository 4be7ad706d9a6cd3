// The dungeons of the sample world: each kind is entered, won and left; the mine leads past its door and over its gap;
// and however a run or a fight in the arena breaks off, the next map is an ordinary one.
#include <gmock/gmock.h>

#include "actor/ActorMgr.h"
#include "actor/PlayerObj.h"
#include "combat/ArenaMgr.h"
#include "combat/AutoAIMgr.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/GameSwitches.h"
#include "core/LuaMgr.h"
#include "core/TimeMgr.h"
#include "data/DungeonMgr.h"
#include "data/TeamData.h"
#include "engine/input/Input.h"
#include "engine/ui/Button.h"
#include "fx/CameraCircle.h"
#include "fx/CameraMgr.h"
#include "hud/MonsterTips.h"
#include "net/NetMsgDef.h"
#include "net/Send.h"
#include "net/msg/Dungeon.h"
#include "net/msg/Login.h"
#include "sample/SampleGame.h"
#include "scene/DungeonMono.h"
#include "scene/MapMgr.h"
#include "server/Client.h"
#include "server/Dungeons.h"
#include "server/Fight.h"
#include "server/Maps.h"
#include "server/Things.h"
#include "session/NetLogicGame.h"

using namespace QEND;

namespace {

constexpr int32_t home = 1001, mine = 1011, arenaMap = 1006;

class SampleDungeons : public testing::Test {
protected:
    SampleDungeons() {
        game.Enter("Anna", 1);
        Run("D = require 'Lua/Model/Dungeons'");
        // the monsters in the dungeons are as t_monster says, and spare nobody
        sample::SetAttributes(*game.role, {{eaLevel, 5}});
        WaitForMap(home);
    }

    void Run(const std::string& script) {
        engine::Runtime::Scope scope(game.runtime);
        CoreEntry::gLuaMgr()->DoString(script);
    }
    int EvaluateInt(const std::string& question) {
        Run("answer = " + question);
        return CoreEntry::gLuaMgr()->Globals()->Get<int>("answer");
    }
    void WaitForMap(int32_t map) {
        game.Until("map " + std::to_string(map), [&] {
            return MapMgr::Instance().GetCurSceneID() == map && !MapMgr::Instance().IsChangingMap() &&
                   MainPanelMgr::Instance()->IsShow(map == arenaMap ? "UIArenaFight" : "UIMain") &&
                   CoreEntry::gActorMgr()->MainPlayer && game.role->hasLoadedMap;
        });
    }
    void Enter(
        int row, const std::function<void()>& agree = [] {}) {
        Run("D.Enter(t_dungeon[" + std::to_string(row) + "])");
        agree();
        WaitForMap(EvaluateInt("t_dungeon[" + std::to_string(row) + "].map"));
        game.Until("the clock", [&] { return EvaluateInt("D.run and D.run.waves or 0") > 0; });
    }
    // Taps beside the panel. The Escape key does the same.
    void TapOutsidePanel(const char* panel) {
        engine::Runtime::Scope scope(game.runtime);
        engine::Transform* shade = MainPanelMgr::Instance()->GetPanel(panel)->GetTransform().FindChild("Shade");
        shade->GetComponent<engine::Button>()->onClick->Invoke();
        for (int frame = 0; frame < 30; ++frame) game.Step();
    }
    // Removes all monsters of the present wave, as if somebody had beaten them.
    void ClearWave() {
        for (sample::Thing& thing : game.role->map->things) {
            if (thing.monster && !thing.owner) thing.staysUntil = 0;
        }
        game.Step(0.2);
    }
    void WalkTo(engine::Vec3 target) {
        game.Until("a place in the mine", [&] {
            const auto& player = CoreEntry::gActorMgr()->MainPlayer;
            const engine::Vec3 position = player->GetPosition();
            if (std::hypot(position.x - target.x, position.z - target.z) < 1) return true;
            if (!player->IsRunning()) player->MoveToPos(target, true);
            return false;
        });
    }

    SampleGame game;
};

TEST_F(SampleDungeons, EachKindCanBeWonAndLeft) {
    const int64_t today = sample::Today();
    const int kinds = EvaluateInt("#t_dungeon");
    EXPECT_EQ(kinds, 8);
    for (int row = 1; row <= kinds; ++row) {
        SCOPED_TRACE(row);
        Enter(row);
        game.Until("its end", [&] {
            ClearWave();
            CoreEntry::gAutoAIMgr()->StartStrikingBack();
            return EvaluateInt("D.run.stars or 0") == 3;
        });
        game.Until("what he hears of it", [] { return MainPanelMgr::Instance()->IsShow("UIDungeonEnd"); });
        TapOutsidePanel("UIDungeonEnd");
        EXPECT_TRUE(MainPanelMgr::Instance()->IsShow("UIDungeonEnd")) << "only its buttons close it";
        if (EvaluateInt("D.State(t_dungeon[" + std::to_string(row) + "]).layer or 0") == 2) {
            game.Tap("UIDungeonEnd", "Frame/Buttons/1");  // there is another layer, on the same ground
            game.Until("the next layer", [&] { return EvaluateInt("D.run.stars and 0 or D.run.monstersLeft") > 0; });
            EXPECT_FALSE(CoreEntry::gAutoAIMgr()->AutoFight()) << "he has only struck back";
        }
        Run("D.Leave()");
        WaitForMap(home);
    }
    // A dungeon that was won with three stars can be swept: he gets its reward without a fight.
    const double gold = game.role->Get(eaUnbindGold);
    Run("D.Kind(t_dungeon[1]).sweep(t_dungeon[1])");
    game.Until("the reward", [&] { return game.role->Get(eaUnbindGold) > gold; });
    game.Until("the day's work", [&] {
        const bool isDone = EvaluateInt("Native.QEND.DailyMgr.Instance:GetActivyData(44).count") == 0;
        return isDone || sample::Today() != today;  // a new day begins with new work
    });
    // Sweeping a secret dungeon takes time. The player gets the reward also if he loses his connection meanwhile.
    const double before = game.role->Get(eaUnbindGold);
    sample::DungeonsOf(*game.role).sweep = {1, 1, game.world->now + 1};
    game.role->client->Close("the test");
    game.Until("the reward after his return", [&] { return game.role->Get(eaUnbindGold) > before; });
    // The stars of the secret dungeon open its chests, each of them once.
    for (int chest : {1, 2, 0}) {
        game.Until("chest " + std::to_string(chest), [&] { return EvaluateInt("D.OpenableChest() or 0") == chest; });
        Run("D.OpenChest()");
    }
    game.Step(1);
    EXPECT_THAT(sample::DungeonsOf(*game.role).chests, testing::ElementsAre(1, 2));
}

TEST_F(SampleDungeons, MonstersAndRewardsGrowWithPlayerLevel) {
    constexpr int flood = 3;
    double before = 0;
    for (int level : {3, 12}) {
        SCOPED_TRACE(level);
        sample::SetAttributes(*game.role, {{eaLevel, level}});
        Enter(flood);
        const auto& things = game.role->map->things;
        const auto monster =
            std::ranges::find_if(things, [](const sample::Thing& thing) { return thing.monster && !thing.owner; });
        ASSERT_NE(monster, things.end());
        EXPECT_NEAR(monster->Get(eaLevel), level, 4);
        const double gold = game.role->Get(eaUnbindGold);
        game.Until("its end", [&] {
            ClearWave();
            return EvaluateInt("D.run.stars or 0") == 3;
        });
        EXPECT_EQ(game.role->Get(eaUnbindGold) - gold, EvaluateInt("D.run.reward.gold")) << "what its panel says";
        EXPECT_GT(game.role->Get(eaUnbindGold) - gold, before);
        before = game.role->Get(eaUnbindGold) - gold;
        Run("D.Leave()");
        WaitForMap(home);
    }
}

TEST_F(SampleDungeons, MineDoorAndLiftLeadToWarden) {
    Enter(1);
    game.Until("the first wave", [] { return CoreEntry::gActorMgr()->GetAllMonsterActors().size() >= 4; });
    auto player = [] { return CoreEntry::gActorMgr()->MainPlayer->GetPosition(); };
    sample::SetAttributes(*game.role, {{eaMaxHp, 1e6}, {eaHp, 1e6}});
    // NotePlayerInputTime keeps the player from striking back by himself, which would move him to other places.
    const auto step = [&] {
        CoreEntry::gAutoAIMgr()->NotePlayerInputTime();
        game.Step();
    };
    // The door is shut, for the game and for the server.
    for (int frame = 0; frame < 300; ++frame) {
        const auto& body = CoreEntry::gActorMgr()->MainPlayer;
        if (!body->IsRunning()) body->MoveToPos({20, 0, 34}, true);
        step();
    }
    EXPECT_LT(player().z, 31.5f);
    EXPECT_LT(game.role->place.at.y, 31.5f);
    EXPECT_TRUE(sample::IsBehindShutGate(*game.role->map, {20, 34}));
    // No arrow leads to the door while he stands among the monsters that he has to beat first.
    sample::PlaceRole(*game.world, *game.role, {20, 20});
    for (int frame = 0; frame < 30; ++frame) step();
    EXPECT_FALSE(MonsterTips::myself()->m_active);
    // GE_CHANGE_POS is raised once each time that the server puts the player elsewhere: behind the door, and back.
    int positionChanges = 0;
    CoreEntry::gEventMgr()->AddListener(GE_CHANGE_POS, [&](GameEvent, EventParameter*) { ++positionChanges; });
    for (engine::Vec2 place : {engine::Vec2{20, 34}, {20, 30}}) {
        sample::PlaceRole(*game.world, *game.role, place);
        for (int frame = 0; frame < 30; ++frame) step();
    }
    EXPECT_EQ(positionChanges, 2);
    // The door also opens for a player who has lost his connection meanwhile.
    ClearWave();
    for (int frame = 0; frame < 30; ++frame) game.Step();
    game.role->client->Close("the test");
    ClearWave();
    game.Until("his return", [&] { return game.role->client != nullptr; });
    WalkTo({20, 0, 34});
    // A player who walks straight on gets onto the lift, which takes him up.
    auto& input = game.runtime.Shared<engine::Input>();
    input.ReportKey(engine::Key::W, true);
    game.Until(
        "the upper hall", [&] { return player().z > 68 && player().y > 2.9f; }, 30 * 20);
    input.ReportKey(engine::Key::W, false);
    WalkTo({20, 3, 70});
    EXPECT_NEAR(player().y, 3, 0.3);
    EXPECT_NEAR(game.role->place.at.y, 70, 2);
}

// A player who comes into a dungeon in the middle of the fight, after a restart or later than his mates, finds it
// started and sees the boss.
TEST_F(SampleDungeons, ReturningPlayerFindsFightRunning) {
    Enter(1);
    sample::SetAttributes(*game.role, {{eaMaxHp, 1e6}, {eaHp, 1e6}});
    game.Until("the Warden", [&] {
        if (game.role->map->wavesBeaten < 2) ClearWave();
        return game.role->map->wavesBeaten == 2;
    });
    for (sample::Thing& thing : game.role->map->things) {
        if (thing.monster && !thing.owner) sample::SetAttributes(thing, {{eaHp, thing.Get(eaMaxHp) / 2}});
    }
    game.role->disconnectedAt = game.world->now += 10;
    sample::Visit(*game.role, {mine, {20, 71.5f}, 0}, *game.role->map);
    game.Until("his way back", [&] { return !game.role->hasLoadedMap; });
    WaitForMap(mine);
    for (int frame = 0; frame < 30; ++frame) {
        game.Step();
        EXPECT_FALSE(CoreEntry::gCameraMgr()->MainCamera()->GetComponent<CameraCircle>()) << "he has come in long ago";
    }
    EXPECT_TRUE(DungeonMono::instance()->bStart);
    EXPECT_TRUE(CoreEntry::gActorMgr()->GetBoss());
    EXPECT_FALSE(MonsterTips::myself()->m_active) << "whom he looks for stands before him";
}

// A dungeon also starts if the server tells its clock only once, before the map is loaded. Other servers may do so.
TEST_F(SampleDungeons, CountdownBeforeLoadingStartsDungeon) {
    Enter(1);
    game.Until("the fight", [] { return DungeonMono::instance()->bStart; });
    sample::Visit(*game.role, {mine, {20, 20}, 0}, *game.role->map);
    game.Until("his way back", [] { return MapMgr::Instance().IsChangingMap() && !DungeonMono::instance(); });
    MsgData_sDungeonCountDown clock;
    clock.id = 1;
    clock.time = 100;
    game.role->client->Send(NetMsgDef::S_DungeonCountDown, clock);
    WaitForMap(mine);
    for (int frame = 0; frame < 30; ++frame) game.Step();
    EXPECT_TRUE(DungeonMono::instance()->bStart);
}

TEST_F(SampleDungeons, TeamWinsAndLosesTogether) {
    SampleGame other(OnServerOf{game});
    {
        engine::Runtime::Scope scope(other.runtime);
        other.Enter("Bert", 4);
    }
    engine::Runtime::Scope scope(game.runtime);
    const auto agree = [&] {
        engine::Runtime::Scope asked(other.runtime);
        other.Tap("UIAsk", "Frame/Yes");
    };
    game.Until("the other", [&] { return other.role->hasLoadedMap; });
    TeamData::Instance().SendInviteRequest(other.role->id, 0);
    agree();
    game.Until("a team", [&] { return other.role->team == game.role->id; });
    auto stars = [](SampleGame& player) {
        engine::Runtime::Scope scope(player.runtime);
        CoreEntry::gLuaMgr()->DoString(
            "local run = require('Lua/Model/Dungeons').run answer = run and run.stars or -1");
        return CoreEntry::gLuaMgr()->Globals()->Get<int>("answer");
    };
    for (bool wins : {true, false}) {
        Enter(1, agree);
        game.Until("both", [&] { return other.role->hasLoadedMap && other.role->map == game.role->map; });
        if (!wins) game.world->now += 1000;  // the time of the dungeon runs out
        game.Until("the end for both", [&] {
            if (wins) ClearWave();
            return stars(game) == (wins ? 3 : 0) && stars(other) == (wins ? 3 : 0);
        });
        Run("D.Leave()");
        WaitForMap(home);
        game.world->now += 100;  // nobody stays for long
        game.Until("the other, too", [&] { return other.role->hasLoadedMap && other.role->map == game.role->map; });
    }
}

// --- Runs and fights that break off

class Interruptions : public SampleDungeons {
protected:
    void ExpectOrdinaryMap() {
        for (int frame = 0; frame < 60; ++frame) game.Step();
        const ArenaMgr& arena = ArenaMgr::Instance();
        EXPECT_FALSE(arena.IsArena() || arena.IsArenaFight() || arena.ArenaEnemyIds || !arena.isFightOver);
        EXPECT_TRUE(DungeonMgr::Instance().monsterList.empty());
        EXPECT_FALSE(DungeonMono::instance());
        EXPECT_FALSE(CoreEntry::gAutoAIMgr()->AutoFight());
        EXPECT_TRUE(CoreEntry::GameStart());
        EXPECT_EQ(EvaluateInt("D.run and 1 or 0"), 0);
        for (const char* panel : {"UIDungeonEnd", "UICommonTk", "UIArenaFail", "UIArenaSuccess"})
            EXPECT_FALSE(MainPanelMgr::Instance()->IsShow(panel)) << panel;
        EXPECT_FALSE(game.role->dead || game.role->placeBeforeVisit);
        EXPECT_EQ(game.role->map->data->start.map, home);
        // He can walk, and nobody is in his way. A transformation of the fight may stop him late: then he sets off
        // again.
        const engine::Vec3 from = CoreEntry::gActorMgr()->MainPlayer->GetPosition();
        game.Until("a step", [&] {
            PlayerObj& player = *CoreEntry::gActorMgr()->MainPlayer;
            if (player.IsStanding()) player.MoveToPos({30, 0, from.z < 24 ? 26.0f : 22.0f}, true);
            return Length(player.GetPosition() - from) > 1;
        });
    }

    // Lets a summoned monster beat the player. If his fox has beaten the monster first, another one is summoned.
    void LetPlayerDie() {
        int64_t killer = 0;
        game.Until("his fall", [&] {
            sample::Entity* entity = sample::FindEntity(*game.role->map, killer);
            if (!entity || entity->dead) {
                killer = sample::Summon(*game.world, *game.role->map, game.world->data.dungeons.front().waves[0][0]);
            } else {
                sample::SetAttributes(*game.role, {{eaHp, 1}, {eaDodge, -1000}});  // he would recover
                while (!game.role->buffs.empty()) sample::EndBuff(*game.role, 0);
                entity->place.at = game.role->place.at;
                sample::StartCast(*game.world, *entity,
                                  {.skill = &game.world->data.skills.at(1101), .target = game.role->id});
            }
            return game.role->dead;
        });
    }
    void Challenge(
        bool steered, const std::function<void()>& before = [] {}) {
        game.world->now += 100;  // he has rested
        game.role->featureData = {};
        const auto& fighters = game.world->data.arena.fighters;
        size_t rank = fighters.size();
        while (fighters[rank - 1].steered != steered) --rank;
        game.Step();
        ArenaMgr::Instance().SendReqArenaList(0);
        game.Until("the list", [] { return !ArenaMgr::Instance().mChallengeList.empty(); });
        before();
        Run("for _, one in ipairs(Native.QEND.ArenaMgr.Instance.ChallengeList) do if one.Rank == " +
            std::to_string(rank) + " then require('Lua/Model/Arena').Challenge(one) end end");
        WaitForMap(arenaMap);
    }
    void ReenterGame() {
        game.Until("the roles", [] { return MainPanelMgr::Instance()->IsShow("UIRoleSelect"); });
        game.Tap("UIRoleSelect", "Frame/PageRoleSelect/Start/Play");
    }
};

// An arena fight that is only shown goes on after a lost connection, though the server doesn't know the opponent, whom
// the game has made.
TEST_F(Interruptions, ShownArenaFightContinuesAfterReconnect) {
    Challenge(false);
    game.Until("the fight", [] { return !ArenaMgr::Instance().isFightOver; });
    game.role->client->Close("the test");
    game.Until("his return", [&] { return game.role->client && !game.role->client->IsClosed(); });
    game.Until("its end", [] { return ArenaMgr::Instance().isFightOver; });
    const char* result = ArenaMgr::Instance().mFightResult == 0 ? "UIArenaSuccess" : "UIArenaFail";
    TapOutsidePanel(result);
    EXPECT_TRUE(MainPanelMgr::Instance()->IsShow(result)) << "it has the only way out";
    game.Tap(result, "Frame/Buttons/1");
    WaitForMap(home);
}

TEST_F(Interruptions, ReconnectDoesNotReopenDungeonResult) {
    Enter(1);
    game.Until("its end", [&] {
        ClearWave();
        return MainPanelMgr::Instance()->IsShow("UIDungeonEnd");
    });
    game.Tap("UIDungeonEnd", "Frame/Buttons/2");
    game.role->client->Close("the test");
    game.Until("his return", [&] { return game.role->client && !game.role->client->IsClosed(); });
    for (int frame = 0; frame < 120; ++frame) {
        game.Step();
        ASSERT_FALSE(MainPanelMgr::Instance()->IsShow("UIDungeonEnd")) << frame;
    }
    Run("D.Leave()");
    WaitForMap(home);
}

// A player who has fallen in the mine, or was put back there, is led to the lift, and the automatic fight takes him
// back to the warden. A mate has stayed there.
TEST_F(Interruptions, AutoFightReturnsFallenPlayerToWarden) {
    Enter(1);
    sample::Role mate = game.world->MakeRole("Mate", 1);
    mate.map = game.role->map;
    mate.place = {mine, {20, 72}, 0};
    game.role->map->roles.push_back(&mate);
    constexpr int32_t warden = 480;
    game.Until("the warden", [&] {
        if (std::ranges::count(game.role->map->things, warden, &sample::Thing::configId)) return true;
        ClearWave();
        return false;
    });
    const auto isFar = [] { return CoreEntry::gActorMgr()->MainPlayer->GetPosition().z < 60; };
    const auto isLed = [] { return MonsterTips::myself()->m_active; };
    for (bool fallen : {false, true}) {
        SCOPED_TRACE(fallen);
        for (float z : {20, 46, 75}) {
            sample::PlaceRole(*game.world, *game.role, {20, z});
            for (int frame = 0; frame < 10; ++frame) game.Step();
        }
        EXPECT_FALSE(isFar() || isLed());
        if (fallen) {
            LetPlayerDie();
            for (sample::Thing& thing : game.role->map->things)
                if (thing.monster && thing.configId != warden) thing.staysUntil = 0;  // the monster that has beaten him
            Run("CommonRevive()");
        } else {
            sample::PlaceRole(*game.world, *game.role, {20, 40});
        }
        game.Until(
            "the arrow", [&] { return !game.role->dead && isFar() && isLed(); }, 300);
        EXPECT_LT(MonsterTips::myself()->monsterPos.z, 50) << "to the lift";
        Run("Native.QEND.CoreEntry.gAutoAIMgr.AutoFight = true");
        game.Until(
            "his return", [&] { return !isFar(); }, 30 * 80);  // he may miss the lift once
        Run("Native.QEND.CoreEntry.gAutoAIMgr.AutoFight = false");
    }
    std::erase(game.role->map->roles, &mate);
}

TEST_F(Interruptions, ArenaFightStartsDuringMapChange) {
    constexpr int32_t meadow = 1003;
    Challenge(false, [&] {
        sample::EnterMap(*game.world, *game.role, game.world->FindMap(meadow)->data->start);
        for (int step = 0; step < 2; ++step) game.server->Step(0.1);  // the change of the map is on its way to the game
        game.serves = false;
        CoreEntry::gEventMgr()->AddListener(GE_BEGIN_LOADSCENE,
                                            [&](GameEvent, EventParameter*) { game.serves = true; });
    });
    game.Until("the fight", [] { return !ArenaMgr::Instance().isFightOver; });
}

TEST_F(Interruptions, NextMapKeepsNoDungeonOrArenaState) {
    struct Place {
        const char* name;
        std::function<void()> enter, leave;
    };
    auto leaveArena = [] { ArenaMgr::Instance().SendReqExitArena(); };
    const Place places[] = {{"the mine", [&] { Enter(1); }, [&] { Run("D.Leave()"); }},
                            {"a steered fight", [&] { Challenge(true); }, leaveArena},
                            {"a shown fight", [&] { Challenge(false); }, leaveArena}};
    struct End {
        const char* name;
        std::function<void(const Place&)> come;
    };
    const End ends[] = {
        {"left", [](const Place& place) { place.leave(); }},
        {"thrown out",
         [&](const Place&) { sample::EnterMap(*game.world, *game.role, game.world->FindMap(home)->data->start); }},
        {"dead",
         [&](const Place& place) {
             LetPlayerDie();
             for (int frame = 0; frame < 60; ++frame) game.Step();
             place.leave();
         }},
        {"logged out",
         [&](const Place&) {
             Send<MsgData_cLeaveGame>();
             ReenterGame();
         }},
        {"gone on as another",
         [&](const Place&) {
             auto& roles = game.world->accounts.at("Anna").roles;
             Send<MsgData_cLeaveGame>();
             if (roles.size() == 1) {
                 game.Tap("UIRoleSelect", "Frame/PageRoleSelect/New");
                 game.Type("UIRoleSelect", "Frame/Create/Name", "Cara");
                 game.Tap("UIRoleSelect", "Frame/Create/Make");
             } else {
                 const char* other = game.role == &roles.front() ? "2" : "1";
                 game.Tap("UIRoleSelect", std::string("Frame/PageRoleSelect/List/Content/") + other);
             }
             game.Tap("UIRoleSelect", "Frame/PageRoleSelect/Start/Play");
             game.role = game.role == &roles.front() ? &roles.back() : &roles.front();
             game.Until("the map", [] { return MainPanelMgr::Instance()->IsShow("UIMain"); });
             // Skips the films that a new role is shown first.
             for (int calm = 0; calm < 60; ++calm) {
                 if (CutSceneManager::Instance().CurID() != 0) calm = 0;
                 CutSceneManager::Instance().SkipCutScene();
                 game.Step();
             }
         }},
        {"disconnected for good",
         [&](const Place& place) {
             sample::Account& account = game.world->accounts.at("Anna");
             account.loginKey = 0;  // nobody knows him when he comes back
             account.client->Close("the test");
             game.Until(
                 "a way on",
                 [&] {
                     if (MainPanelMgr::Instance()->IsShow("LoginPanel")) return true;
                     for (const char* button : {"Frame/Single", "Frame/Ok"}) {
                         engine::Runtime::Scope scope(game.runtime);
                         auto panel = MainPanelMgr::Instance()->IsShow("UICommonTk")
                                          ? MainPanelMgr::Instance()->GetPanel("UICommonTk")
                                          : nullptr;
                         engine::Transform* part = panel ? panel->GetTransform().FindChild(button) : nullptr;
                         if (part) Tour::Instance().Tap(&part->Owner());
                     }
                     return false;
                 },
                 20000);
             game.Tap("LoginPanel", "Frame/Account/Play");
             ReenterGame();
             game.Until("his return", [] {
                 return MainPanelMgr::Instance()->IsShow("UIMain") && !MapMgr::Instance().IsChangingMap();
             });
             if (game.role->place.map != home) place.leave();  // he goes on where he was
         }},
    };
    for (const Place& place : places) {
        for (const End& end : ends) {
            for (int seconds : {0, 8}) {
                SCOPED_TRACE(std::string(place.name) + ", " + end.name + " after " + std::to_string(seconds) + " s");
                sample::SetAttributes(*game.role, {{eaHp, game.role->Get(eaMaxHp)}});
                sample::DungeonsOf(*game.role).records.clear();  // he has all his tries
                place.enter();
                for (int frame = 0; frame < 30 * seconds; ++frame) game.Step();
                end.come(place);
                WaitForMap(home);
                ExpectOrdinaryMap();
                if (HasFailure()) return;
            }
        }
    }
}

}  // namespace
