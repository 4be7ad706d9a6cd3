// The player lets the game fight for him on the winter field of the sample world: he clears it, drinks, picks up,
// falls, gets up again and goes on. FIGHT_MINUTES=10 watches longer than the tests have time for.
#include <gmock/gmock.h>

#include "actor/ActorMgr.h"
#include "combat/AutoAIMgr.h"
#include "combat/SkillCastMgr.h"
#include "core/CommonTools.h"
#include "core/EventNames.h"
#include "core/ModuleServer.h"
#include "data/PlayerData.h"
#include "engine/diagnostics/Memory.h"
#include "engine/ui/Text.h"
#include "motion/SceneDataMgr.h"
#include "net/NetMsgDef.h"
#include "net/msg/Player.h"
#include "net/msg/Skill.h"
#include "sample/SampleGame.h"
#include "scene/CutSceneManager.h"
#include "scene/MapMgr.h"
#include "server/Fight.h"
#include "server/Growth.h"
#include "server/Maps.h"

namespace QEND {
namespace {

class LongFights : public testing::Test, protected SampleGame {
protected:
    using SampleGame::SampleGame;
    // Without guests: they might ask the player something, or pick up what falls.
    LongFights() : SampleGame("t_guest = {}") {}

    // Takes a warrior to the border of the field, and switches the automatic fight on.
    void SetUp() override {
        Enter("Anna", 1);
        Until("the village", [this] { return role->hasLoadedMap; });
        sample::EnterMap(*world, *role, {1002, {30, 7}, 0});
        Until("the field", [this] { return role->hasLoadedMap && !MapMgr::Instance().IsChangingMap(); });
        // He is as strong as a player who has done the quests up to here.
        sample::AddAttributes(*world, *role, {{eaMaxHp, 1100}, {eaAtk, 100}, {eaDef, 60}});
        role->attributes[eaHp] = role->Get(eaMaxHp);
        Count(GE_MONSTER_DEATH, kills);
        Count(GE_Drop_Item, pickUps);
        Count(GE_PLAYER_DEATH, deaths, [](const EventParameter& death) {
            return death.intParameter == CoreEntry::gActorMgr()->MainPlayer->EntityID;
        });
        Count(GE_BAG_USE_ITEM, potions, [](const EventParameter& used) { return used.intParameter == 0; });
        Count(GE_SC_REVIVE, revivals, [](const EventParameter& revival) {
            auto word = revival.msgParameter.As<MsgData_sRevive>();
            return word && word->Result == 0 && CoreEntry::gActorMgr()->IsMainPlayer(word->RoleID);
        });
        Tap("UIMain", "FunctionBarHolder/Bag/Auto");
        ASSERT_TRUE(CoreEntry::gAutoAIMgr()->AutoFight());
    }

    void Count(GameEvent event, int& number, bool (*counts)(const EventParameter&) = nullptr) {
        auto handler = [&number, counts](GameEvent, EventParameter* parameter) {
            number += !counts || (parameter && counts(*parameter));
        };
        CoreEntry::gEventMgr()->AddListener(event, EventMgr::EventFunction(handler), false);
    }
    bool HasEnemies() {
        return std::ranges::any_of(role->map->things, [](const sample::Thing& thing) {
            return thing.monster && !thing.owner && thing.isPresent && !thing.dead;
        });
    }
    // Runs the game for `seconds`, and notes the longest time that the player stood idle among living enemies.
    void Fight(double seconds) {
        for (double end = runtime.Time().time + seconds; runtime.Time().time < end && !HasFatalFailure();) {
            Step(0.05);
            CutSceneManager::Instance().SkipCutScene();  // the film about the boss
            const auto& player = CoreEntry::gActorMgr()->MainPlayer;
            const bool idle = player && player->IsStanding() && HasEnemies();
            idleTime = idle ? idleTime + runtime.Time().step : 0;
            longestIdle = std::max(longestIdle, idleTime);
        }
    }

    std::vector<std::string> Errors() {
        std::vector<std::string> lines = log.Take();
        std::erase_if(lines, [](const std::string& line) { return line[0] == 'W' || line[0] == 'L'; });
        return lines;
    }

    int kills = 0, pickUps = 0, deaths = 0, potions = 0, revivals = 0;
    double idleTime = 0, longestIdle = 0;
};

TEST_F(LongFights, AutoFightContinuesUntilBossWinsTwice) {
    const char* minutes = std::getenv("FIGHT_MINUTES");
    const double seconds = minutes ? std::atof(minutes) * 60 : 150;
    auto startTime = std::chrono::steady_clock::now();
    Fight(60);
    EXPECT_THAT(Errors(), testing::IsEmpty());
    const size_t memory = engine::Memory::Now().heapUsed;
    // The test wounds him until he drinks, and then until he falls, however well he fights.
    for (double end = runtime.Time().time + 60; potions == 0 && runtime.Time().time < end;) {
        role->attributes[eaHp] = std::min(role->attributes[eaHp], role->Get(eaMaxHp) / 4);
        Fight(1);
    }
    for (double end = runtime.Time().time + 60; deaths == 0 && runtime.Time().time < end;) {
        role->attributes[eaHp] = 1;
        Fight(1);
    }
    Fight(seconds - 60);
    EXPECT_THAT(Errors(), testing::IsEmpty());
    const size_t memoryAtEnd = engine::Memory::Now().heapUsed;
    std::cout << engine::Format(
        "{0:F0} s of fighting in {1:F0} s: {2} kills, {3} potions, {4} pick-ups, {5} deaths, {6} revivals, longest "
        "idle {7:F1} s, {8:F1} MB after a minute, {9:F1} MB at the end\n",
        seconds, std::chrono::duration<double>(std::chrono::steady_clock::now() - startTime).count(), kills, potions,
        pickUps, deaths, revivals, longestIdle, memory / 1e6, memoryAtEnd / 1e6);
    EXPECT_TRUE(CoreEntry::gAutoAIMgr()->AutoFight());
    EXPECT_GT(kills, 5);
    EXPECT_GT(potions, 0);
    EXPECT_GT(pickUps, 0);
    EXPECT_GT(deaths, 0);
    EXPECT_GE(revivals, deaths - 1);  // he may lie there at the end
    EXPECT_LT(longestIdle, 3);
    EXPECT_LE(memoryAtEnd, memory * 1.1);

    // The boss beats him twice: then the automatic fight ends, rather than lose again and again, and he stays down.
    const int deathsBefore = deaths;
    role->attributes[eaMaxHp] = role->attributes[eaHp] = 250;
    role->attributes[eaAtk] = 1;  // he cannot win
    sample::EnterMap(*world, *role, {1004, {25, 8}, 0});
    Until("the throne", [this] { return role->hasLoadedMap && !MapMgr::Instance().IsChangingMap(); });
    Tap("UIMain", "FunctionBarHolder/Bag/Auto");
    Fight(90);
    EXPECT_EQ(deaths - deathsBefore, 2);
    EXPECT_EQ(deaths - revivals, 1);
    EXPECT_FALSE(CoreEntry::gAutoAIMgr()->AutoFight());
    Tap("UICommonTk", "Frame/Single");
    Until("his revival", [this] { return revivals == deaths; });
}

// The player has nothing to drink, and no room in his bag.
class HardFights : public LongFights {
protected:
    HardFights() : LongFights("ConfigData.ItemConfig.Start = {{item = 1}, {item = 2001}, {item = 4, count = 600}}") {}

    // Fights for `seconds` with a third of his health: he is always badly wounded, but never falls, as the automatic
    // fight ends after two defeats.
    void FightWounded(int seconds) {
        for (; seconds > 0; --seconds) {
            role->attributes[eaHp] = role->Get(eaMaxHp) / 3;
            Fight(1);
        }
    }
};

TEST_F(HardFights, AutoFightContinuesAfterReconnectAndTeleport) {
    role->attributes[eaMaxHp] = 3000;
    // An enemy stands where no way leads.
    auto& map = *role->map;
    auto enemy = std::ranges::find_if(map.things, [](const sample::Thing& thing) { return thing.configId == 102; });
    while (!SceneDataMgr::Instance().IsBlocked({enemy->place.at.x, 0, enemy->place.at.y}))
        enemy->place.at = {world->random.Range(20.0f, 40.0f), world->random.Range(12.0f, 30.0f)};
    const int64_t unreachable = enemy->id;
    enemy->attributes[eaSpeed] = 0;
    enemy->goal.reset();
    FightWounded(60);
    EXPECT_GT(kills, 3);
    EXPECT_EQ(potions, 0);
    // A blow may have thrown this enemy out of there. Without speed it couldn't go home, and would heal without end.
    if (sample::Entity* being = sample::FindEntity(map, unreachable)) being->attributes[eaSpeed] = 2;

    // The connection is lost.
    int killsBefore = kills;
    server->Clients().front()->Close("the line is cut");
    Until("the loss", [this] { return !role->client; });
    Until("the way back", [this] { return role->client && role->hasLoadedMap; });
    FightWounded(60);
    EXPECT_GT(kills, killsBefore + 1);
    log.Take();  // the log tells of the lost connection

    // The server puts him elsewhere, and then into another map.
    killsBefore = kills;
    sample::PlaceRole(*world, *role, {30, 46});  // within sight of the next ones
    FightWounded(60);
    EXPECT_GT(kills, killsBefore + 1);
    EXPECT_LT(longestIdle, 3);
    sample::EnterMap(*world, *role, {1001, {30, 22}, 0});
    Until("the journey", [] { return MapMgr::Instance().IsChangingMap(); });
    Until("its end", [] { return !MapMgr::Instance().IsChangingMap(); });
    EXPECT_FALSE(CoreEntry::gAutoAIMgr()->AutoFight());
    EXPECT_THAT(Errors(), testing::IsEmpty());
}

// A player in peace mode who is attacked by another player is asked whether he wants to fight, and can strike back
// then.
TEST(PlayerFights, AttackedPeacefulPlayerCanFightBack) {
    SampleGame ben;
    ben.Enter("Ben", 1);
    SampleGame anna(OnServerOf{ben});
    anna.Enter("Anna", 1);
    sample::World& world = *ben.world;
    for (SampleGame* player : {&ben, &anna}) sample::EnterMap(world, *player->role, {1003, {40, 8}, 0});
    anna.Until("both", [&] { return ben.role->hasLoadedMap && anna.role->hasLoadedMap; });
    sample::PlaceRole(world, *anna.role, ben.role->place.at + engine::Vec2{1, 0});
    anna.role->pkMode = PKMode::PK_MODE_TEAM;
    ben.role->attributes[eaDodge] = -1000;
    engine::Runtime::Scope scope(ben.runtime);
    ben.Until("Anna beside him", [&] {
        const ActorObj* other = CoreEntry::gActorMgr()->GetActorByServerID(anna.role->id);
        return other && engine::Distance(other->GetPosition(), CoreEntry::gActorMgr()->MainPlayer->GetPosition()) < 3;
    });
    // After some real seconds without a touch the game strikes back for him, at whom it may.
    bool aims = false;
    ben.Until("the question", [&] {
        ben.role->attributes[eaHp] = ben.role->Get(eaMaxHp);  // he lives to see it
        sample::StartCast(world, *anna.role,
                          {.skill = &world.data.skills.at(3000001), .target = ben.role->id, .aim = ben.role->place.at});
        const auto& target = CoreEntry::gActorMgr()->MainPlayer->m_SelectTargetObject;
        aims |= CoreEntry::gAutoAIMgr()->AutoFight() || (target && target->ServerID == anna.role->id);
        return aims && MainPanelMgr::Instance()->IsShow("TipSwitchPKNote");
    });
    const auto* title = CommonTools::FindComponent<engine::Text>(
        MainPanelMgr::Instance()->GetPanel("TipSwitchPKNote")->GetTransform(), "Frame/Title");
    EXPECT_THAT(title->GetText(), testing::HasSubstr("Anna"));
    ben.Tap("TipSwitchPKNote", "Frame/Ok");
    ben.Until("the fight", [&] { return PlayerData::Instance().CurPKMode != PKMode::PK_MODE_PEACE; });
    const double health = anna.role->Get(eaHp);
    ben.Until("an answer", [&] {
        ModuleServer::MS().GSkillCastMgr->CastSkill(3000001);
        return anna.role->Get(eaHp) < health;
    });
}

// The player presses all skill buttons in each frame, while the server's answers arrive late, in bursts or out of
// order.
class RapidCasts : public testing::TestWithParam<const char*>, protected SampleGame {};

TEST_P(RapidCasts, DelayedAnswersNeitherLoseNorRepeatCasts) {
    Enter("Anna", 3);
    Until("the village", [this] { return role->hasLoadedMap; });
    for (const auto& [id, skill] : world->data.skills) {
        if (skill.job == role->job && skill.price > 0) role->learnedSkills.push_back(id);
    }
    sample::EnterMap(*world, *role, {110100001, {30, 19}, 0});
    Until("the hall", [this] { return role->hasLoadedMap && !MapMgr::Instance().IsChangingMap(); });
    sample::SendSkills(*world, *role);
    server->SetDelivery(sample::Delivery::Parse(GetParam()));

    std::map<int32_t, std::vector<double>> requestTimes;
    world->onRequest = [&](int16_t cmd, const MsgData* request) {
        if (cmd == NetMsgDef::C_CASTSKILL)
            requestTimes[static_cast<const MsgData_cCastMagic*>(request)->SkillID].push_back(world->now);
    };
    std::vector<std::string> refused;
    CoreEntry::gEventMgr()->AddListener(
        GE_SC_CASTSKILL, EventMgr::EventFunction([&](GameEvent, EventParameter* parameter) {
            auto refusal = parameter->msgParameter.As<MsgData_sCastMagic>();
            if (refusal->ResultCode == sample::CAST_NO_TARGET) return;  // the straw men are out of reach for a moment
            refused.push_back(engine::Format("{0}: {1}", refusal->SkillID, refusal->ResultCode));
        }),
        false);
    std::vector<int32_t> buttons = {1031, 1032, 2033, 1034, 2035};
    engine::Random fingers{7};
    const double seconds = 60;
    for (double end = runtime.Time().time + seconds; runtime.Time().time < end;) {
        std::ranges::rotate(buttons, buttons.begin() + fingers.Range(0, 5));
        for (int32_t skill : buttons) ModuleServer::MS().GSkillCastMgr->CastSkill(skill);
        Step();
    }
    // The last casts may have blows to come.
    Until(
        "the end of all casts", [] { return CoreEntry::gActorMgr()->MainPlayer->IsStanding(); }, 90);
    size_t tooEarly = 0;
    for (const auto& [skill, times] : requestTimes) {
        const double cooldown = world->data.skills.at(skill).cooldown;
        for (size_t i = 1; i < times.size(); ++i) tooEarly += times[i] - times[i - 1] < cooldown - 0.25;
    }
    EXPECT_EQ(tooEarly, 0u);
    EXPECT_THAT(refused, testing::IsEmpty());
    for (int32_t skill : buttons) EXPECT_GE(requestTimes[skill].size(), 3u) << skill;
    EXPECT_EQ(requestTimes[2101].size(), requestTimes[2033].size()) << "each dance has all of its cuts";
    EXPECT_EQ(requestTimes[2103].size(), requestTimes[2033].size());
}

INSTANTIATE_TEST_SUITE_P(Orders, RapidCasts, testing::Values("", "burst", "late", "burst,late,shuffle"));

}  // namespace
}  // namespace QEND
