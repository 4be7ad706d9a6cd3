// The sample world's story, done by the automatic run from the first quest to the last.
#include <gtest/gtest.h>

#include "core/LuaMgr.h"
#include "data/PlayerData.h"
#include "data/TaskMgr.h"
#include "sample/SampleGame.h"
#include "scene/MapMgr.h"
#include "server/Quests.h"

namespace QEND {
namespace {

TEST(Story, GoesThroughAllMapsByItself) {
    SampleGame game;
    game.Enter("Anna", 2);
    const TaskMgr& tasks = TaskMgr::Instance();
    game.Until("the first quest", [&] { return tasks.GetCurTypeTaskId(OtherTaskType::Quest) != 0; });
    CoreEntry::gLuaMgr()->DoString("require('Lua/Model/QuestRun').Begin(1)");
    std::set<int32_t> maps, quests;
    const int32_t last = game.world->data.story.back().id;
    double at = 0;
    game.Until(
        "the end of the story",
        [&] {
            maps.insert(MapMgr::Instance().GetCurSceneID());
            const int32_t now = tasks.GetCurTypeTaskId(OtherTaskType::Quest);
            if (now != 0 && quests.insert(now).second)
                std::cout << "quest " << now << " after " << game.world->now - std::exchange(at, game.world->now)
                          << " s, level " << PlayerData::Instance().BaseAttr->Level() << "\n";
            if (TaskMgr::RunTaskType() == 0 && now != 0) {
                for (const std::string& line : game.log.Take()) std::cout << line << "\n";
                throw std::runtime_error("he has stopped at quest " + std::to_string(now));
            }
            return now == 0 && quests.contains(last);
        },
        90000);
    EXPECT_EQ(quests.size(), game.world->data.story.size());
    for (int32_t map : {1001, 1002, 1003, 1004, 1005, 110100001}) EXPECT_TRUE(maps.contains(map)) << map;
}

}  // namespace
}  // namespace QEND
