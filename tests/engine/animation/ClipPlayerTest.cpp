/*
 * Checks the playing of clips from the bottom up: first a bare Playhead, which turns steps of time
 * into passed events and a place in the clip, then a ClipPlayer that runs clips on an object in
 * the scene. The player tests share a fixture with one looping clip and one that ends. Time passes
 * for the player in runtime.Step, so poses are read after a step, if only one of zero seconds.
 * Clips are edited in place through the player's states, so an added track stays for the rest of
 * its test.
 */
#include "engine/animation/ClipPlayer.h"

#include "LogLines.h"
#include "engine/animation/Hearing.h"
#include "engine/math/Near.h"

namespace engine {
namespace {

using Wrap = AnimationClip::Wrap;
using Numbers = std::vector<int32_t>;

// Runs each case on a clip of 2 seconds with events at 0, 1 and 2, whose arguments are the same
// numbers. The events of all steps gather in one list, so a case fixes their order but not the
// step that passed them. goesOn is the answer to the last step alone.
TEST(Playheads, PassEachEventOnceInItsOrder) {
    struct Case {
        const char* what;
        Wrap wrap;
        std::vector<double> steps;
        Numbers passed;
        double time;
        bool goesOn;
        // Where the head is set before the first step; cases that leave it out begin at 0.
        double from = 0;
    };
    // A loop passes both its end and its start at the seam: 4.5 seconds are two rounds of 2 and
    // another 0.5, so 0, 1, 2 come twice and then 0. A ping-pong round takes 4 seconds and passes
    // each turning point once: 5 seconds lead up to 2, back to 0 and on to 1. A head that is set
    // onto an event still passes it: 21 is 1 within its round, so the next step yields event 1.
    Case cases[] = {
        {"small steps that meet the events", Wrap::Once, {0, 1, 0.5, 0.5}, {0, 1, 2}, 2, false},
        {"beyond the end", Wrap::Once, {5}, {0, 1, 2}, 2, false},
        {"clamped, then on", Wrap::Clamp, {5, 5}, {0, 1, 2}, 2, true},
        {"onto the seam", Wrap::Loop, {2, 0.5}, {0, 1, 2, 0}, 0.5, true},
        {"several rounds at once", Wrap::Loop, {4.5}, {0, 1, 2, 0, 1, 2, 0}, 0.5, true},
        {"there and back", Wrap::PingPong, {1.5, 1, 1, 1}, {0, 1, 2, 1, 0}, 0.5, true},
        {"there and back at once", Wrap::PingPong, {5}, {0, 1, 2, 1, 0, 1}, 1, true},
        {"no time at all", Wrap::Loop, {0, 0}, {0}, 0, true},
        {"set far beyond the end", Wrap::Loop, {0.25}, {}, 0.75, true, 20.5},
        {"set onto an event", Wrap::Loop, {0.5}, {1}, 1.5, true, 21},
        {"set before the start", Wrap::PingPong, {0.75}, {0}, 0.25, true, -0.5},
        {"a clip that has ended long ago", Wrap::Once, {1}, {}, 2, false, 9},
    };
    for (const Case& each : cases) {
        auto clip = CallingClip("clip", 2, each.wrap);
        Playhead head;
        head.SetTime(each.from);
        std::vector<Ptr<AnimationEvent>> events;
        bool goesOn = true;
        for (double step : each.steps) goesOn = head.Advance(*clip, each.wrap, step, events);
        Numbers passed;
        for (const auto& event : events) passed.push_back(FromValue<int32_t>(event->argument));
        EXPECT_EQ(passed, each.passed) << each.what;
        EXPECT_DOUBLE_EQ(head.time, each.time) << each.what;
        EXPECT_EQ(goesOn, each.goesOn) << each.what;
    }
    // With a length of zero no number of rounds would use up the second, so Advance has to return
    // without counting them off.
    Playhead head;
    std::vector<Ptr<AnimationEvent>> events;
    EXPECT_TRUE(head.Advance(AnimationClip(), Wrap::Loop, 1, events)) << "a clip without length";
}

class ClipPlayers : public AnimationTest {
protected:
    ClipPlayers() {
        player.AddClip(CallingClip("stand", 2, Wrap::Loop));
        player.AddClip(CallingClip("hit", 1, Wrap::Once));
        // Tests begin with nothing playing and start clips themselves.
        player.playOnStart = false;
    }
    // Adds a track that moves the child "hand" in a straight line during the first second of the
    // clip. It appends, so a second call for the same clip would leave two tracks for one hand.
    void MoveHand(const char* clip, Vec3 from, Vec3 to) {
        auto data = player.State(clip)->Clip();
        data->poses.push_back({"hand",
                               AnimationClip::PoseTrack::Part::Position,
                               {0, 1},
                               {{from.x, from.y, from.z, 0}, {to.x, to.y, to.z, 0}}});
    }

    // This initialiser runs before the body of the constructor, which can therefore already add
    // clips to the player.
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
    // A clip that has ended is back at 0, so the next Play starts it from the beginning.
    EXPECT_EQ(player.State("hit")->Time(), 0);
    EXPECT_EQ(hearing.Take(), (Numbers{0, 1}));

    player.Play("hit");
    EXPECT_TRUE(player.Queue("stand"));
    player.State("stand")->speed = 2;
    // "hit" takes the whole second and "stand" begins at its end. At speed 2 the next 0.75 seconds
    // are 1.5 in "stand", which passes its events 0 and 1 but not 2.
    runtime.Step(1);
    EXPECT_TRUE(player.IsPlaying("stand"));
    runtime.Step(0.75);
    EXPECT_EQ(hearing.Take(), (Numbers{0, 1, 0, 1}));
    player.Stop("stand");
    EXPECT_FALSE(player.IsPlaying());
    // Play doesn't rewind a state that was set by hand: from 0.5 the event at 0 already lies
    // behind, and only 1 is heard.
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
    // A quarter of the fade has passed, so the hand is at 4 * 0.1 / 0.4 = 1.
    runtime.Step(0.1);
    EXPECT_THAT(hand.LocalPosition(), Near({1, 0, 0}, 0.01f));
    EXPECT_TRUE(player.IsPlaying("stand"));
    // The way back starts from the weights reached so far. "stand" still has 0.75, and 0.1 of 0.4
    // seconds adds the missing 0.25, so one step completes it.
    player.CrossFade("stand", 0.4f);
    runtime.Step(0.1);
    EXPECT_THAT(hand.LocalPosition(), Near({0, 0, 0}, 0.01f)) << "back before it had gone";
    player.Play("hit");
    EXPECT_FALSE(player.IsPlaying("stand"));
    // The track of "hit" loses its target while the clip plays; the next step has to cope with
    // that.
    runtime.DestroyNow(&hand.Owner());
    runtime.Step(0.1);
}

TEST_F(ClipPlayers, EventCanDestroyAnimatedObject) {
    LogLines log;
    // The object is destroyed in the middle of the player's own step, so the player must not touch
    // itself or the object once the event returns. From then on the test can't use player or
    // hearing either.
    hearing.onHear = [this] { runtime.DestroyNow(&object); };
    player.Play("hit");
    runtime.Step(1);
    EXPECT_EQ(runtime.ObjectCount(), 0u);
    EXPECT_THAT(log.Take(), testing::IsEmpty());
}

TEST_F(ClipPlayers, ActiveCopyPlaysDefaultClip) {
    player.playOnStart = true;
    player.SetDefaultClip("hit");
    ClipPlayer* copy = runtime.Copy(&object)->GetComponent<ClipPlayer>();
    // The copy is active from the start and plays within Copy, before any step.
    EXPECT_TRUE(copy->IsPlaying("hit"));
    EXPECT_FALSE(player.IsPlaying());
    copy->Owner().SetActive(false);
    EXPECT_FALSE(copy->IsPlaying());
    EXPECT_FALSE(copy->Play("hit"));
}

TEST_F(ClipPlayers, MissingClipIsLoggedOnceForAllCopies) {
    LogLines log;
    // Two copies with two calls each make four misses, yet only one line may be logged.
    for (int i = 0; i < 2; ++i) {
        ClipPlayer& copy = *runtime.Copy(&object)->GetComponent<ClipPlayer>();
        EXPECT_FALSE(copy.Play("wave"));
        EXPECT_FALSE(copy.Queue("wave"));
    }
    EXPECT_THAT(log.Take(), testing::ElementsAre(testing::HasSubstr("has no clip \"wave\"")));
}

TEST_F(ClipPlayers, WriteFieldsByName) {
    auto clip = player.State("stand")->Clip();
    auto line = New<Curve>(std::vector<CurveKey>{{0, 0, 2, 2}, {2, 4, 2, 2}});
    // The line is worth 2 * time, so 1.5 at 0.75 seconds. The whole number count rounds it to 2,
    // and color.a takes it unclamped while the other channels keep their values. The list "heard"
    // and the missing child can't take a number, and must not keep the other fields from being
    // written.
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

TEST_F(ClipPlayers, FadeStartsFromCurrentPose) {
    Transform& hand = runtime.Create("hand")->GetTransform();
    hand.SetParent(&object.GetTransform());
    MoveHand("stand", {0, 0, 0}, {0, 0, 0});
    struct Case {
        const char* what;
        std::function<void()> before;
    };
    Case cases[] = {
        {"a clip that ends on the way", [&] { runtime.Step(0.9); }},
        {"a clip that has ended", [&] { runtime.Step(5); }},
        {"a clip that was stopped", [&] { runtime.Step(0.5), player.StopAll(); }},
        {"a hand that was moved since",
         [&] {
             runtime.Step(5), hand.SetLocalPosition({8, 0, 0});
         }},
        {"another fade",
         [&] { runtime.Step(0.5), player.CrossFade("stand", 0.4f), runtime.Step(0.1), player.Play("hit"); }},
    };
    // In the first round "hit" has no track for the hand, in the second it has one. The fade must
    // start from where the hand is in both.
    for (int moved = 0; moved < 2; ++moved) {
        for (const Case& each : cases) {
            player.Play("hit");
            runtime.Step(0);
            each.before();
            float before = hand.LocalPosition().x;
            player.CrossFade("stand", 0.4f);
            for (int step = 0; step < 5; ++step) {
                runtime.Step(0.1);
                float now = hand.LocalPosition().x;
                // The longest way is from 8 to 0: in 0.4 seconds that is 2 for each step of 0.1. A
                // fade that started from any far-off pose would jump by more.
                EXPECT_NEAR(now, before, 2.1f) << each.what;
                before = now;
            }
            EXPECT_NEAR(before, 0, 1e-5f) << each.what;
            EXPECT_FALSE(player.IsPlaying("hit"));
            player.StopAll();
        }
        // In the first round only "stand" moved the hand.
        if (moved == 0) MoveHand("hit", {4, 0, 0}, {4, 0, 0});
        hand.SetLocalPosition({4, 0, 0});
    }
}

// "stand" moves the hand and, by its empty path, the player's own object; "hit" moves neither.
// When "hit" takes over, the hand goes back to the 2 it had before any clip, but the object itself
// stays where others put it.
TEST_F(ClipPlayers, UnanimatedPartsReturnToOriginalPose) {
    Transform& hand = runtime.Create("hand")->GetTransform();
    hand.SetParent(&object.GetTransform());
    hand.SetLocalPosition({2, 0, 0});
    MoveHand("stand", {6, 0, 0}, {6, 0, 0});
    player.State("stand")->Clip()->poses.push_back({"", AnimationClip::PoseTrack::Part::Position, {0}, {{0, 5, 0, 0}}});
    auto at = [&] { return std::pair(hand.LocalPosition().x, object.GetTransform().LocalPosition().y); };
    using Places = std::pair<float, float>;
    for (float fade : {0.0f, 0.4f}) {
        player.Play("stand");
        runtime.Step(0.1);
        EXPECT_EQ(at(), Places(6, 5));
        player.CrossFade("hit", fade);
        runtime.Step(0);
        object.GetTransform().SetLocalPosition({0, 8, 0});
        if (fade > 0) {
            runtime.Step(0.2);
            // Half of the fade has passed, so the hand is midway between 6 from "stand" and its
            // original 2.
            EXPECT_FLOAT_EQ(hand.LocalPosition().x, 4);
            runtime.Step(0.3);
            object.GetTransform().SetLocalPosition({0, 8, 0});
        }
        runtime.Step(0.1);
        EXPECT_EQ(at(), Places(2, 8)) << "others place the body itself";
        hand.SetLocalPosition({9, 0, 0});
        runtime.Step(0.1);
        EXPECT_EQ(at(), Places(9, 8)) << "what no clip moves is free";
        player.StopAll();
        // The return isn't tied to a clip having moved the hand: 7 is set from outside while
        // nothing plays, and the start of "hit" still leads it back to 2.
        hand.SetLocalPosition({7, 0, 0});
        player.CrossFade("hit", fade);
        runtime.Step(0);
        runtime.Step(0.5);
        EXPECT_EQ(at(), Places(2, 8)) << "whatever has moved it";
    }
}

TEST_F(ClipPlayers, QueuedClipStartsAfterCurrentClip) {
    player.Queue("hit");
    player.Queue("stand", 0.5f);
    for (int i = 0; i < 9; ++i) {
        // Playing the current clip again must neither rewind it nor clear the queue. If each call
        // rewound it, "hit" would be at 0.3 after the step of 0.2 below, instead of past its end
        // at 1.
        player.Play("hit");  // as characters do in each frame
        runtime.Step(0.1);
        EXPECT_TRUE(player.IsPlaying("hit"));
    }
    runtime.Step(0.2);
    EXPECT_TRUE(player.IsPlaying("stand"));
    EXPECT_FALSE(player.IsPlaying("hit"));

    player.Play("hit");
    player.Queue("stand");
    // Stopping the current clip by name lets the queue go on, while StopAll further down empties
    // it as well.
    player.Stop("hit");
    runtime.Step(0.1);
    EXPECT_TRUE(player.IsPlaying("stand"));
    player.Queue("hit");
    // Releasing the clip removes its state from the player in the middle of playing; the queued
    // "hit" must still get its turn.
    player.State("stand")->Clip()->Release();
    EXPECT_FALSE(player.IsPlaying("stand"));
    EXPECT_EQ(player.State("stand"), nullptr);
    runtime.Step(0.1);
    EXPECT_TRUE(player.IsPlaying("hit"));
    player.Queue("hit");
    player.StopAll();
    runtime.Step(0.1);
    EXPECT_FALSE(player.IsPlaying());
}

TEST_F(ClipPlayers, ClipsMoveOnlyAttachedParts) {
    auto add = [&](Vec3 at) {
        Transform& hand = runtime.Create("hand")->GetTransform();
        hand.SetParent(&object.GetTransform());
        hand.SetLocalPosition(at);
        return Ref<Transform>(&hand);
    };
    auto hand = add({1, 0, 0});
    MoveHand("stand", {4, 0, 0}, {4, 0, 0});
    MoveHand("hit", {5, 0, 0}, {5, 0, 0});
    // Plays a clip for one step and checks where it puts the current hand; it captures by
    // reference, so it follows each new hand.
    auto shows = [&](const char* clip, float x) {
        player.Play(clip);
        runtime.Step(0.1);
        EXPECT_EQ(hand->LocalPosition().x, x) << clip;
    };
    shows("stand", 4);
    shows("hit", 5);
    // A hand that hangs elsewhere, even on the same body, isn't moved by any clip.
    const auto lost = hand;
    Transform& saddle = runtime.Create("saddle")->GetTransform();
    saddle.SetParent(&object.GetTransform());
    // Null makes the lost hand a root. The cast is needed because all elements of a braced list in
    // a range-for must have the same type.
    for (Transform* elsewhere : {&saddle, static_cast<Transform*>(nullptr)}) {
        lost->SetParent(elsewhere);
        lost->SetLocalPosition({9, 0, 0});
        for (const char* clip : {"stand", "hit"}) {
            player.Play(clip);
            runtime.Step(0.1);
            EXPECT_EQ(lost->LocalPosition().x, 9) << clip;
        }
    }
    hand = add({2, 0, 0});
    shows("hit", 5);
    shows("stand", 4);
    // A new hand in the place of a destroyed one is moved by every clip, from the first on.
    player.StopAll();
    runtime.DestroyNow(&hand->Owner());
    hand = add({3, 0, 0});
    shows("stand", 4);
    shows("hit", 5);
    EXPECT_EQ(lost->LocalPosition().x, 9);
}

TEST_F(ClipPlayers, PosesAreComputedOnlyWhenRead) {
    Transform& hand = runtime.Create("hand")->GetTransform();
    hand.SetParent(&object.GetTransform());
    Transform& ring = runtime.Create("ring")->GetTransform();
    ring.SetParent(&hand);
    MoveHand("stand", {0, 0, 0}, {4, 0, 0});
    player.Play("stand");
    runtime.Step(0.25);
    // An equal version after the next step shows that the step left the new pose uncomputed.
    // Asking the ring for its position then needs the hand's, and brings it up to date: 4 * 0.5 =
    // 2.
    uint32_t version = hand.PoseVersion();
    runtime.Step(0.25);
    EXPECT_EQ(hand.PoseVersion(), version) << "nobody has looked";
    EXPECT_EQ(ring.Position(), (Vec3{2, 0, 0}));
    runtime.Step(0.25);
    EXPECT_EQ(ring.Position(), (Vec3{3, 0, 0}));
    runtime.Step(0.1);
    hand.SetLocalScale({2, 2, 2});
    hand.SetLocalPosition({9, 0, 0});
    EXPECT_EQ(ring.Position(), (Vec3{9, 0, 0})) << "what is written after the clip counts";

    runtime.Step(0.05);
    // The hand is renamed while its pose for 0.9 seconds is still unread. It must keep that pose,
    // 4 * 0.9 = 3.6, although the clip moves the other object from the next step on.
    hand.Owner().SetName("old");
    Transform& other = runtime.Create("hand")->GetTransform();
    other.SetParent(&object.GetTransform());
    runtime.Step(0.1);
    EXPECT_EQ(other.Position(), (Vec3{4, 0, 0})) << "it has taken the other's place";
    EXPECT_THAT(hand.Position(), Near({3.6f, 0, 0}));
    // Poses that were already handed out must outlive the player: the other hand stays at 4 after
    // it is gone.
    runtime.DestroyNow(&player);
    runtime.Step(0.1);
    EXPECT_EQ(other.Position(), (Vec3{4, 0, 0}));
}

}  // namespace
}  // namespace engine
