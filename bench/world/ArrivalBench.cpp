// 200 objects are announced in one burst: one appears in each frame, and none takes more than a millisecond of
// processor time.
#include "Compare.h"
#include "actor/ActorMgr.h"
#include "sample/SampleGame.h"
#include "scene/SceneObjMgr.h"

namespace QEND {
namespace {

TEST(World, BurstOfArrivalsCausesNoSlowFrame) {
    SampleGame game("table.insert(t_map[1001].things, 1, {monster = 101, at = {30, 30}, count = 200, spread = 9})");
    game.Enter("Anna", 1);
    auto CountMonsters = [] { return CoreEntry::gActorMgr()->GetAllMonsterActors().size(); };
    game.Until("the crowd", [&] { return CountMonsters() >= 200; });
    for (int frame = 0; frame < 60; ++frame) game.Step();  // until the others have come, too

    engine::Ref<SceneObjMgr> sceneObjects = CoreEntry::gSceneObjMgr();
    engine::Runtime::Scope scope(game.runtime);
    sceneObjects->SetEnabled(false);  // this bench calls it
    // The same monsters go and come in every round. Other work of the machine hits others each time, so the best time
    // of each counts.
    struct Cost {
        double arrival = 1e9, firstFrame = 1e9, nextFrame = 1e9;
        double All() const { return arrival + std::max(0.0, firstFrame - nextFrame); }
    };
    std::vector<Cost> costs(CountMonsters());
    auto MeasureBest = [](double& best, auto&& act) {
        const double start = CpuMillisecondsSoFar(CLOCK_THREAD_CPUTIME_ID);
        act();
        best = std::min(best, CpuMillisecondsSoFar(CLOCK_THREAD_CPUTIME_ID) - start);
    };
    auto Frame = [&] { game.runtime.Step(1.0 / 60); };
    for (int round = 0; round < 5; ++round) {
        for (const auto& monster : ActorMgr::Actors(CoreEntry::gActorMgr()->GetAllMonsterActors())) {
            auto arrival = sceneObjects->FindRecord(monster->ServerID);
            sceneObjects->RemoveOrPostpone(*monster);
            arrival->stage = SceneObj::Queued;
        }
        Frame();
        sceneObjects->checkCreateObj();  // nobody comes in the first frame after a pause
        for (size_t i = 0; i < costs.size(); ++i) {
            MeasureBest(costs[i].arrival, [&] { sceneObjects->OnFrame(); });
            ASSERT_EQ(CountMonsters(), i + 1);
            MeasureBest(costs[i].firstFrame, Frame);
            MeasureBest(costs[i].nextFrame, Frame);
        }
    }
    std::ranges::sort(costs, {}, &Cost::All);
    std::printf("one who comes: %.3f ms in the middle, %.3f at worst\n", costs[costs.size() / 2].All(),
                costs.back().All());
    EXPECT_LT(costs.back().All(), 1);
}

}  // namespace
}  // namespace QEND
