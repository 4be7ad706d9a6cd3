// A wave of 60 monsters comes into a dungeon at once, and no frame takes longer than 4 ms.
#include "Compare.h"
#include "actor/ActorMgr.h"
#include "core/LuaMgr.h"
#include "sample/SampleGame.h"

namespace QEND {
namespace {

constexpr size_t waveSize = 60;

// The first monsters are beaten at once, and then the wave comes.
constexpr const char* tableChanges = R"(
    local waves = t_dungeon[1].waves
    t_dungeon[1].grown = {}  -- without the stronger waves for higher levels, which would come instead
    table.insert(waves, 2, {{monster = 101, at = waves[1][1].at, count = 60, spread = 9}})
)";

TEST(Wave, SixtyMonstersCauseNoSlowFrame) {
    SampleGame game(tableChanges);
    game.Enter("Anna", 1);
    CoreEntry::gLuaMgr()->DoString("require('Lua/Model/Dungeons').Enter(t_dungeon[1])");
    auto CountMonsters = [] { return CoreEntry::gActorMgr()->GetAllMonsterActors().size(); };
    game.Until("the dungeon", [&] { return game.role->map->data->start.map == 1011 && CountMonsters() == 4; });
    game.role->attributes[eaMaxHp] = game.role->attributes[eaHp] = 1e9;
    for (int frame = 0; frame < 60; ++frame) game.Step();
    for (sample::Thing& thing : game.role->map->things) {
        if (thing.monster && !thing.owner) thing.staysUntil = 0;
    }
    FrameCosts costs;
    auto PlayFrame = [&] {
        game.server->Step(1.0 / 30);
        LetOthersRun();
        costs.Measure([&] { game.runtime.Step(1.0 / 30); });
        engine::SkipRealTime(1.0 / 30);
    };
    for (int frame = 0; frame < 600; ++frame) PlayFrame();  // they come, and fall upon him
    EXPECT_GE(CountMonsters(), waveSize);
    EXPECT_LT(costs.PrintSummary("a frame").worst, 4);
}

}  // namespace
}  // namespace QEND
