#include "engine/animation/ClipPlayer.h"

#include "engine/animation/Hearing.h"
#include "engine/math/Near.h"

namespace engine {
namespace {

using Wrap = AnimationClip::Wrap;
using Numbers = std::vector<int32_t>;

TEST(Playheads, PassEachEventOnceInItsOrder) {
    struct Case {
        const char* what;
        Wrap wrap;
        std::vector<double> steps;
        Numbers passed;
        double time;
        bool goesOn;
    };
    Case cases[] = {
        {"small steps that meet the events", Wrap::Once, {0, 1, 0.5, 0.5}, {0, 1, 2}, 2, false},
        {"beyond the end", Wrap::Once, {5}, {0, 1, 2}, 2, false},
        {"clamped, then on", Wrap::Clamp, {5, 5}, {0, 1, 2}, 2, true},
        {"onto the seam", Wrap::Loop, {2, 0.5}, {0, 1, 2, 0}, 0.5, true},
        {"several rounds at once", Wrap::Loop, {4.5}, {0, 1, 2, 0, 1, 2, 0}, 0.5, true},
        {"there and back", Wrap::PingPong, {1.5, 1, 1, 1}, {0, 1, 2, 1, 0}, 0.5, true},
        {"there and back at once", Wrap::PingPong, {5}, {0, 1, 2, 1, 0, 1}, 1, true},
        {"no time at all", Wrap::Loop, {0, 0}, {0}, 0, true},
    };
    for (const Case& each : cases) {
        auto clip = CallingClip("clip", 2, each.wrap);
        Playhead head;
        std::vector<Ptr<AnimationEvent>> events;
        bool goesOn = true;
        for (double step : each.steps) goesOn = head.Advance(*clip, each.wrap, step, events);
        Numbers passed;
        for (const auto& event : events) passed.push_back(FromValue<int32_t>(event->argument));
        EXPECT_EQ(passed, each.passed) << each.what;
        EXPECT_DOUBLE_EQ(head.time, each.time) << each.what;
        EXPECT_EQ(goesOn, each.goesOn) << each.what;
    }
    Playhead head;
    std::vector<Ptr<AnimationEvent>> events;
    EXPECT_TRUE(head.Advance(AnimationClip(), Wrap::Loop, 1, events)) << "a clip without length";
}

class ClipPlayers : public AnimationTest {
protected:
    ClipPlayers() {
        player.AddClip(CallingClip("stand", 2, Wrap::Loop));
        player.AddClip(CallingClip("hit", 1, Wrap::Once));
        player.playOnStart = false;
    }
    void MoveHand(const char* clip, Vec3 from, Vec3 to) {
        auto data = player.State(clip)->Clip();
        data->poses.push_back({"hand",
                               AnimationClip::PoseTrack::Part::Position,
                               {0, 1},
                               {{from.x, from.y, from.z, 0}, {to.x, to.y, to.z, 0}}});
    }

    ClipPlayer& player = *object.AddComponent<ClipPlayer>();
};

TEST_F(ClipPlayers, OneShotsEndAndLoopsGoOn) {
    EXPECT_FALSE(player.Play("none"));
    EXPECT_EQ(player.LengthOf("none"), 0);
    hearing.nextFrame = [this] { EXPECT_TRUE(player.Play("hit")); };
    runtime.Step(0.5);
    EXPECT_EQ(player.State("hit")->Time(), 0) << "the frame's time had passed before";
    runtime.Step(0.5);
    EXPECT_TRUE(player.Play("hit"));
    EXPECT_EQ(player.State("hit")->Time(), 0.5f) << "playing on changes nothing";
    runtime.Step(0.5);
    EXPECT_FALSE(player.IsPlaying());
    EXPECT_EQ(player.State("hit")->Time(), 0);
    EXPECT_EQ(hearing.Take(), (Numbers{0, 1}));

    player.Play("hit");
    EXPECT_TRUE(player.Queue("stand"));
    player.State("stand")->speed = 2;
    runtime.Step(1);
    EXPECT_TRUE(player.IsPlaying("stand"));
    runtime.Step(0.75);
    EXPECT_EQ(hearing.Take(), (Numbers{0, 1, 0, 1}));
    player.Stop("stand");
    EXPECT_FALSE(player.IsPlaying());
    player.State("hit")->SetTime(0.5f);
    player.Play("hit");
    runtime.Step(0.5);
    EXPECT_EQ(hearing.Take(), Numbers{1}) << "from the time that was set";
}

TEST_F(ClipPlayers, FadesMixPoses) {
    Transform& hand = runtime.Create("hand")->GetTransform();
    hand.SetParent(&object.GetTransform());
    MoveHand("stand", {0, 0, 0}, {0, 0, 0});
    MoveHand("hit", {4, 0, 0}, {4, 0, 0});
    player.Play("stand");
    runtime.Step(0.1);
    player.CrossFade("hit", 0.4f);
    runtime.Step(0);
    EXPECT_THAT(hand.LocalPosition(), Near({0, 0, 0}, 0.01f));
    runtime.Step(0.1);
    EXPECT_THAT(hand.LocalPosition(), Near({1, 0, 0}, 0.01f));
    EXPECT_TRUE(player.IsPlaying("stand"));
    player.CrossFade("stand", 0.4f);
    runtime.Step(0.1);
    EXPECT_THAT(hand.LocalPosition(), Near({0, 0, 0}, 0.01f)) << "back before it had gone";
    player.Play("hit");
    EXPECT_FALSE(player.IsPlaying("stand"));
    runtime.DestroyNow(&hand.Owner());
    runtime.Step(0.1);
}

TEST_F(ClipPlayers, SurviveWhatTheirEventsDo) {
    hearing.onHear = [this] { runtime.DestroyNow(&object); };
    player.Play("hit");
    runtime.Step(1);
    EXPECT_EQ(runtime.ObjectCount(), 0u);
}

TEST_F(ClipPlayers, CopiesAndDefaultClips) {
    player.playOnStart = true;
    player.SetDefaultClip("hit");
    ClipPlayer* copy = runtime.Copy(&object)->GetComponent<ClipPlayer>();
    EXPECT_TRUE(copy->IsPlaying("hit"));
    EXPECT_FALSE(player.IsPlaying());
    copy->Owner().SetActive(false);
    EXPECT_FALSE(copy->IsPlaying());
    EXPECT_FALSE(copy->Play("hit"));
}

TEST_F(ClipPlayers, WriteFieldsByName) {
    auto clip = player.State("stand")->Clip();
    auto line = New<Curve>(std::vector<CurveKey>{{0, 0, 2, 2}, {2, 4, 2, 2}});
    clip->fields = {{"", "Hearing", "level", line},
                    {"", "Hearing", "count", line},
                    {"", "Hearing", "color.a", line},
                    {"", "Hearing", "heard", line},
                    {"missing", "Hearing", "level", line}};
    hearing.color = {1, 0.5f, 0, 0};
    player.Play("stand");
    runtime.Step(0.75);
    EXPECT_EQ(hearing.level, 1.5f);
    EXPECT_EQ(hearing.count, 2);
    EXPECT_EQ(hearing.color, (Color{1, 0.5f, 0, 1.5f}));
}

}  // namespace
}  // namespace engine
