// The sample world's story from the first quest to the last: played by hand, and done by the automatic run.
#include <gtest/gtest.h>

#include <functional>
#include <set>

#include "core/LuaMgr.h"
#include "data/PlayerData.h"
#include "data/TaskMgr.h"
#include "sample/SampleGame.h"
#include "scene/MapMgr.h"
#include "server/Quests.h"

namespace QEND {
namespace {

class Story : public testing::Test {
protected:
    // Until the last quest has ended. Each one is told with its time and the player's level, for whoever tunes them.
    // `stops` says why it does not go on, if so.
    void Follow(const std::function<std::string()>& stops) {
        constexpr double longest = 900;  // seconds for one quest
        const TaskMgr& tasks = TaskMgr::Instance();
        std::set<int32_t> maps, quests;
        const int32_t last = game.world->data.story.back().id;
        double since = 0;
        int32_t falls = 0, now = 0;
        bool lies = false;
        auto fail = [&](const std::string& why) {
            for (const std::string& line : game.log.Take()) std::cout << line << "\n";
            throw std::runtime_error("it stops at quest " + std::to_string(now) + ": " + why);
        };
        do {
            game.Step();
            std::this_thread::sleep_for(std::chrono::microseconds(100));  // for what other threads do
            maps.insert(MapMgr::Instance().GetCurSceneID());
            now = tasks.GetCurTypeTaskId(OtherTaskType::Quest);
            const bool dead = game.role && game.role->dead;
            falls += dead && !lies;
            lies = dead;
            if (now != 0 && quests.insert(now).second) {
                std::cout << "quest " << now << " after " << game.world->now - std::exchange(since, game.world->now)
                          << " s, level " << PlayerData::Instance().BaseAttr->Level() << ", " << falls << " falls"
                          << std::endl;
            }
            if (game.world->now > since + longest) fail("it takes too long");
            if (std::string why = stops(); !why.empty()) fail(why);
        } while (now != 0 || !quests.contains(last));
        std::cout << "the end after " << game.world->now - since << " s, " << falls << " falls\n";
        EXPECT_EQ(quests.size(), game.world->data.story.size());
        for (int32_t map : {1001, 1002, 1003, 1004, 1005, 110100001}) EXPECT_TRUE(maps.contains(map)) << map;
    }

    SampleGame game;
};

TEST_F(Story, GoesThroughAllMapsByItselfInEnglish) {
    game.Enter("Anna", 2);
    CoreEntry::gLuaMgr()->DoString("require('Lua/Settings').language.Set('English')");
    game.Until("the first quest", [] { return TaskMgr::Instance().GetCurTypeTaskId(OtherTaskType::Quest) != 0; });
    CoreEntry::gLuaMgr()->DoString("require('Lua/Model/QuestRun').Begin(1)");
    Follow([] { return TaskMgr::RunTaskType() == 0 ? "he does nothing more by himself" : ""; });
}

TEST_F(Story, IsPlayedByHandInChinese) {
    Tour::Instance().wanted = Tour::Instance().story = true;
    Follow([&] {
        if (!game.role && game.world->accounts.contains("story") && !game.world->accounts.at("story").roles.empty())
            game.role = &game.world->accounts.at("story").roles.front();
        return game.runtime.Ended() ? "its player gives up" : "";
    });
}

}  // namespace
}  // namespace QEND
