// The time that 200 moving characters take for their states, clips and steps, compared with the plainest way to move as
// many objects.
#include "Compare.h"
#include "actor/ActorObj.h"
#include "core/CoreEntry.h"
#include "core/LuaMgr.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Physics.h"
#include "motion/SceneDataMgr.h"
#include "motion/ServerMoveAgent.h"

namespace QEND {
namespace {

// Measures walkers against bare transforms that are only set to new positions. The test first
// builds a ground, a grid and one looping clip, then gives each walker an actor and an agent that
// point at each other. `walk` calls their OnFrame directly, without a step of the runtime, so
// nothing else is in the measured time. The order matters: the walkers go both ways once before
// times and allocations are counted.
constexpr int32_t crowd = 200;
constexpr int16_t side = 200;

// Builds the grid's file in memory: a header of 20 bytes with both side lengths at 12 and 14 and
// the cell size at 16, then one zero byte for each of the 40,000 cells.
Grid FreeGround() {
    std::string file(20, '\0');
    constexpr float cell = 1;
    std::memcpy(file.data() + 12, &side, 2);
    std::memcpy(file.data() + 14, &side, 2);
    std::memcpy(file.data() + 16, &cell, 4);
    return Grid(file + std::string(size_t{side} * side, '\0'));
}

TEST(Characters, TwoHundredWalkersCostLessThanAMillisecond) {
    engine::log::SetSink([](engine::Severity, std::string_view) {});
    engine::Runtime runtime;
    // Init below asks for model 11, and its walk names the clip "run" that each body gets.
    CoreEntry::gLuaMgr()->DoString(
        "ConfigData = {NpcConfig = {Model = {[11] = {size = 10000, type = 10, san_born = '', san_idle = '', "
        "san_walk = 'run', castShadow = ''}}}}");
    auto* ground = runtime.Create("ground");
    ground->SetLayer(engine::LayerNumber("ground"));
    ground->AddComponent<engine::BoxCollider>()->SetSize({1000, 1, 1000});
    SceneDataMgr::Instance().SetGrid(FreeGround());
    auto clip = engine::New<engine::AnimationClip>();
    clip->SetName("run");
    clip->length = 1;
    clip->wrap = engine::AnimationClip::Wrap::Loop;

    std::vector<ActorObj*> actors;
    std::vector<ServerMoveAgent*> agents;
    std::vector<engine::Transform*> plain;
    for (int32_t i = 0; i < crowd; ++i) {
        auto* body = runtime.Create("walker");
        body->AddComponent<engine::ClipPlayer>()->AddClip(clip);
        auto* actor = actors.emplace_back(body->AddComponent<ActorObj>());
        actor->m_shadowType = 0;
        actor->Init(11, 1, i + 1, "", false);
        actor->mBaseAttr->SetSpeed(5);
        auto* agent = agents.emplace_back(body->AddComponent<ServerMoveAgent>());
        actor->m_move = agent;
        agent->DoInit(actor);
        plain.push_back(&runtime.Create("plain")->GetTransform());
    }
    runtime.Step(0.02);

    // The plain objects go to and fro between about 1 and 198, each in its own row, as `crowd`
    // isn't larger than `side`.
    float x = 1, step = 0.1f;
    auto move = [&] {
        x += step;
        if (x > side - 2 || x < 1) step = -step;
        for (size_t i = 0; i < plain.size(); ++i) plain[i]->SetPosition({x, 0.5f, float(i % side)});
    };
    int frame = 0;
    auto walk = [&] {
        // The server names another place now and then.
        if (frame++ % 200 == 0) {
            for (size_t i = 0; i < agents.size(); ++i)
                agents[i]->OnMonsterMoveTo({frame % 400 == 1 ? float(side - 2) : 2, float(i % side)});
        }
        for (ActorObj* actor : actors) actor->OnFrame();
        for (ServerMoveAgent* agent : agents) agent->OnFrame();
    };
    for (int i = 0; i < 400; ++i) walk();
    EXPECT_LE(MeasureRatio("states and steps of 200 characters", move, walk), 20);
    EXPECT_EQ(CountAllocations(walk), 0);
    FrameCosts costs;
    for (int i = 0; i < 4000; ++i) costs.Measure(walk);  // with all that the server names
    const auto cost = costs.PrintSummary("a frame of theirs");
    // The 4000 frames hold 20 with new targets. Even if those are the slowest, they lie within the
    // one percent left out here, so the limit for the worst frame is what holds them.
    EXPECT_LT(cost.percentile99, 1);
    EXPECT_LT(cost.worst, 8);
}

}  // namespace
}  // namespace QEND
