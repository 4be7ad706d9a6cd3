// The sample world's story from the first quest to the last: played by hand, and done by the automatic run.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>
#include <set>

#include "actor/ActorMgr.h"
#include "combat/AutoAIMgr.h"
#include "core/LuaMgr.h"
#include "data/PlayerData.h"
#include "data/TaskMgr.h"
#include "sample/EventDescriptionCheck.h"
#include "sample/SampleGame.h"
#include "scene/MapMgr.h"
#include "server/Fight.h"
#include "server/Quests.h"

namespace QEND {
namespace {

class StoryRuns : public testing::Test {
protected:
    StoryRuns() { events.ListenToAllEvents(); }

    // Steps the game until the last quest has ended. Prints the time that each quest took and the player's level, for
    // whoever tunes them. `findObstacle` is called in each frame: it returns why the player can't go on, or an empty
    // text.
    void PlayUntilStoryEnds(const std::function<std::string()>& findObstacle) {
        constexpr double maxQuestSeconds = 900;  // seconds for one quest
        const TaskMgr& tasks = TaskMgr::Instance();
        std::set<int32_t> maps, quests;
        const int32_t last = game.world->data.story.back().id;
        double questStart = 0;
        int32_t deaths = 0, currentQuest = 0;
        bool wasDead = false;
        auto fail = [&](const std::string& why) {
            for (const std::string& line : game.log.Take()) std::cout << line << "\n";
            throw std::runtime_error(
                engine::Format("it stops at quest {0}: {1}; {2}", currentQuest, why, DescribeSituation()));
        };
        do {
            game.Step();
            maps.insert(MapMgr::Instance().GetCurSceneID());
            currentQuest = tasks.GetCurTypeTaskId(OtherTaskType::Quest);
            const bool dead = game.role && game.role->dead;
            deaths += dead && !wasDead;
            wasDead = dead;
            if (currentQuest != 0 && quests.insert(currentQuest).second) {
                std::cout << "quest " << currentQuest << " after "
                          << game.world->now - std::exchange(questStart, game.world->now) << " s, level "
                          << PlayerData::Instance().BaseAttr->Level() << ", " << deaths << " falls" << std::endl;
            }
            if (game.world->now > questStart + maxQuestSeconds) fail("it takes too long");
            if (std::string why = findObstacle(); !why.empty()) fail(why);
        } while (currentQuest != 0 || !quests.contains(last));
        std::cout << "the end after " << game.world->now - questStart << " s, " << deaths << " falls\n";
        EXPECT_EQ(quests.size(), game.world->data.story.size());
        EXPECT_THAT(events.missingParameters, testing::IsEmpty()) << "src/core/GameEvent.def says what events bring";
        for (int32_t map : {1001, 1002, 1003, 1004, 1005, 110100001}) EXPECT_TRUE(maps.contains(map)) << map;
    }

    // Returns where the player is and in which state, as the game and as its server have it.
    std::string DescribeSituation() const {
        if (game.runtime.Ended() || !game.role || !game.role->map) return "he is nowhere";
        const auto& player = CoreEntry::gActorMgr()->MainPlayer;
        if (!player) return "he has no body";
        const engine::Vec3 at = player->GetPosition();
        const sample::Role& role = *game.role;
        return engine::Format(
            "in the game map {0}, {1}, {2}, dead {3}, state {4}; on the server map {5}, {6}, {7}, dead {8}",
            MapMgr::Instance().EnterMapId, at.x, at.z, player->IsDeath(), player->GetCurStateToNumber(), role.place.map,
            role.place.at.x, role.place.at.y, role.dead);
    }

    EventDescriptionCheck events;
    SampleGame game;
};

TEST_F(StoryRuns, AutomaticRunCompletesStoryInEnglish) {
    game.Enter("Anna", 2);
    CoreEntry::gLuaMgr()->DoString("require('Lua/Settings').language.Set('English')");
    game.Until("the first quest", [] { return TaskMgr::Instance().GetCurTypeTaskId(OtherTaskType::Quest) != 0; });
    CoreEntry::gLuaMgr()->DoString(
        "require('Lua/Settings').autoNextQuest.Set(true) require('Lua/Model/QuestRun').Begin(1)");
    // The automatic run leaves a player down who has fallen twice at the same place: that fight is left to his hands.
    // This player gets up with a touch, becomes as strong as with the equipment of the vale's heroes, and is sent on by
    // another touch.
    int idle = 0, touches = 0, stopped = 0;
    PlayUntilStoryEnds([&] {
        if (game.role->dead && !CoreEntry::gAutoAIMgr()->AutoFight()) {
            game.GetUp();
            sample::Role& role = *game.role;
            sample::SetAttributes(role, {{eaAtk, role.Get(eaAtk) * 3}, {eaDef, role.Get(eaDef) * 5}});
            ++stopped;
        }
        idle = TaskMgr::RunTaskType() == 0 && !game.role->dead ? idle + 1 : 0;
        if (idle < 90) return "";
        idle = 0;
        const int32_t quest = TaskMgr::Instance().GetCurTypeTaskId(OtherTaskType::Quest);
        CoreEntry::gLuaMgr()->DoString(engine::Format("require('Lua/Model/QuestRun').Begin({0})", quest));
        return ++touches > 8 ? "he does nothing more by himself" : "";
    });
    EXPECT_EQ(stopped, 1) << "Old Winter wants a player's hands, and nobody before him";
}

TEST_F(StoryRuns, ManualPlayCompletesStoryInChinese) {
    Tour::Instance().wanted = Tour::Instance().story = true;
    PlayUntilStoryEnds([&] {
        if (!game.role && game.world->accounts.contains("story") && !game.world->accounts.at("story").roles.empty())
            game.role = &game.world->accounts.at("story").roles.front();
        return game.runtime.Ended() ? "its player gives up" : "";
    });
}

}  // namespace
}  // namespace QEND
