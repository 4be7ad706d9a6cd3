/*
 * Drives tweens with hand-fed time and checks what they write, when they call back and how they
 * stop. The fixture owns one runtime with one object. A test starts a tween on that object,
 * advances it with runtime.Step or jumps to its end with Finish, then compares the object's state
 * and the notes that the callbacks left. Time passes only through Step, so the expected values are
 * exact fractions of the way and depend on the steps before them. Tests that start several tweens
 * on the shared object let each one end before the next begins, or cancel it.
 */
#include "engine/tween/Tweens.h"

#include <gtest/gtest.h>

#include "engine/math/Near.h"
#include "engine/object/Runtime.h"
#include "engine/render/MeshRenderer.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"

namespace engine {
namespace {

class TweensTest : public testing::Test {
protected:
    // The callback keeps a pointer to the fixture and a copy of the text. It can therefore run
    // long after this call, but not after the test has ended.
    Callback<void()> RecordCall(std::string what) {
        return [this, what] { notes.push_back(what); };
    }
    // Hands over the notes and leaves the list empty, so each expectation covers only what was
    // noted since the last call.
    std::vector<std::string> TakeNotes() { return std::exchange(notes, {}); }
    using Notes = std::vector<std::string>;

    // Members are initialised in this order: object needs the runtime, and transform needs the
    // object.
    Runtime runtime;
    SceneObject& object = *runtime.Create("object");
    Transform& transform = object.GetTransform();
    Notes notes;
};

TEST_F(TweensTest, ReachTargetAfterDelay) {
    auto tween = Tweens::Position(object, {4, 0, 0}, 1);
    tween->Delay(1).Ease(Easing::Linear).OnStep(RecordCall("step")).OnEnd(RecordCall("end"));
    // Only half of the one-second delay has passed, so the tween has not read its start yet. The
    // move to x = 2 below therefore becomes the start.
    runtime.Step(0.5);
    transform.SetPosition({2, 0, 0});
    EXPECT_TRUE(Tweens::Running(object));
    // Now at 1.5 s, which is 0.5 s after the delay: half of the way from 2 to 4 gives 3. Starting
    // from the position at creation would give 2.
    runtime.Step(1);
    EXPECT_THAT(transform.Position(), Near({3, 0, 0})) << "from where it was at its first step";
    // Goes past the end at 2 s. The target is reached exactly, without overshoot, and the step
    // that fell into the delay left no note.
    runtime.Step(1);
    EXPECT_EQ(transform.Position(), (Vec3{4, 0, 0}));
    EXPECT_FALSE(Tweens::Running(object));
    EXPECT_EQ(TakeNotes(), (Notes{"step", "step", "end"}));
    // The tween has already ended, so finishing it again must not call the callbacks a second
    // time.
    tween->Finish();
    EXPECT_EQ(TakeNotes(), Notes{});

    // With no duration the tween ends without any Step. Its callback is attached only after the
    // tween has been made and is called nevertheless.
    Tweens::Position(object, {9, 0, 0}, 0)->OnEnd(RecordCall("at once"));
    EXPECT_EQ(transform.Position().x, 9);
    EXPECT_EQ(TakeNotes(), Notes{"at once"});
}

TEST_F(TweensTest, ApplyEasingLoopsAndTimeScale) {
    struct Case {
        Easing easing;
        float quarter;
    };
    // The values are the curves at t = 0.25: t, t² = 0.0625, 1 - 0.75² = 0.4375 and 2t² = 0.125.
    for (auto [easing, quarter] : {Case{Easing::Linear, 0.25f}, Case{Easing::QuadraticIn, 0.0625f},
                                   Case{Easing::QuadraticOut, 0.4375f}, Case{Easing::QuadraticInOut, 0.125f}}) {
        transform.SetLocalScale({0, 0, 0});
        Tweens::Scale(object, {1, 1, 1}, 1)->Ease(easing);
        runtime.Step(0.25);
        EXPECT_FLOAT_EQ(transform.LocalScale().x, quarter);
        // Plays the rest, so that no tween of this case is still writing the scale when the next
        // case starts.
        runtime.Step(0.75);
    }
    // The middle key lies above 1. Half way, the value is 0 + 10 × 1.5 = 15, so eased values are
    // not limited to the range between start and target. Only x is written; y keeps its 1.
    auto beyond = New<Curve>(std::vector<CurveKey>{{0, 0}, {0.5f, 1.5f}, {1, 1}});
    transform.SetLocalPosition({0, 1, 0});
    Tweens::LocalPositionX(object, 10, 1)->Ease(beyond).IgnoreTimeScale();
    runtime.SetTimeScale(0);
    runtime.Step(0.5);
    EXPECT_THAT(transform.LocalPosition(), Near({15, 1, 0}));
    runtime.Step(0.5);
    runtime.SetTimeScale(1);

    transform.SetLocalPosition({0, 0, 0});
    auto swing = Tweens::LocalPosition(object, {4, 0, 0}, 1);
    // The second pass runs backwards. After 1.25 s a quarter of the way back is done: 4 × 0.75 =
    // 3. After 2.25 s both passes are over and the object is back at its start.
    swing->Ease(Easing::Linear).Loops(2, true).OnEnd(RecordCall("end"));
    runtime.Step(1.25);
    EXPECT_THAT(transform.LocalPosition(), Near({3, 0, 0}));
    runtime.Step(1);
    EXPECT_THAT(transform.LocalPosition(), Near({0, 0, 0}));
    // A count of -1 repeats without end. After 100.5 s the tween is in the middle of a pass, at 45
    // degrees. The wider tolerance allows for rounding after so long a time.
    Tweens::Rotation(object, {0, 90, 0}, 1)->Ease(Easing::Linear).Loops(-1);
    runtime.Step(100.5);
    EXPECT_THAT(transform.LocalAngles(), Near({0, 45, 0}, 0.01f));
    EXPECT_TRUE(Tweens::Running(object));
    EXPECT_EQ(TakeNotes(), Notes{"end"});
}

TEST_F(TweensTest, EndWithTheirObjectAndWhenCancelled) {
    Tweens::Position(object, {1, 0, 0}, 1)->OnEnd(RecordCall("cancelled"));
    Tweens::Cancel(object);
    SceneObject* child = runtime.Create();
    child->GetTransform().SetParent(&transform);
    Tweens::Position(*child, {1, 0, 0}, 1)->OnEnd(RecordCall("cancelled from above"));
    // Cancel reaches only the tweens of the object itself; the child's tween runs on until
    // CancelBelow.
    Tweens::Cancel(object);
    EXPECT_TRUE(Tweens::Running(*child));
    Tweens::CancelBelow(object);
    EXPECT_FALSE(Tweens::Running(*child));
    auto orphan = Tweens::Position(*child, {1, 0, 0}, 1);
    orphan->OnEnd(RecordCall("without object"));
    // The pointer keeps the tween alive after its object is gone. Neither Finish nor a later Step
    // may then call its callback.
    runtime.DestroyNow(child);
    orphan->Finish();
    runtime.Step(5);
    EXPECT_EQ(TakeNotes(), Notes{});
    EXPECT_FALSE(orphan->Running());
    EXPECT_EQ(transform.Position(), Vec3());
}

// A tween releases its callbacks when it ends. Scripts keep their tweens, and the callbacks of those would keep the
// scripts.
TEST_F(TweensTest, ReleaseCallbacksAtEnd) {
    // Serves as a counter: each of the four callbacks of a tween holds a copy, so the use count
    // tells how many callbacks still exist. The helper below captures it by reference and adds
    // nothing.
    auto held = std::make_shared<int>();
    auto start = [&](float seconds) {
        auto tween = Tweens::Number(
            object, [held] { return 0.0f; }, [held](float) {}, 1, seconds);
        tween->OnStep([held] {}).OnEnd([held] {});
        return tween;
    };
    // Covers three ways to end: at once for 0 s, by a step for 1 s, and by Cancel for 100 s. The
    // array still holds all three tweens at the check, so only the release of their callbacks can
    // bring the count back to 1.
    const Ptr<Tween> tweens[] = {start(0), start(1), start(100)};
    tweens[2]->Cancel();
    runtime.Step(2);
    EXPECT_EQ(held.use_count(), 1);
}

TEST_F(TweensTest, SequencesStartNextAfterEachEnd) {
    float value = 0;
    // Makes a factory, not a tween: a sequence calls it when its turn comes, so the start value is
    // read at that time. The target and duration are copied because the returned lambda outlives
    // this call; value is shared by reference.
    auto number = [&](float to, float seconds) -> Callback<Ptr<Tween>()> {
        return [&, to, seconds] {
            return Tweens::Number(
                object, [&] { return value; }, [&](float now) { value = now; }, to, seconds);
        };
    };
    Tweens::InSequence({number(1, 1), number(5, 0), number(6, 1), number(9, 1)});
    // The first tween ends at 1. The second has no duration and ends within the same step, which
    // leaves 5.
    runtime.Step(1);
    EXPECT_EQ(value, 5);
    runtime.Step(1);
    EXPECT_EQ(value, 6);
    // The tween to 9 is still ahead. Cancelling on the object ends the sequence, so the value
    // stays at 6.
    Tweens::Cancel(object);
    runtime.Step(1);
    EXPECT_EQ(value, 6);
}

TEST_F(TweensTest, AlphaFadesMeshesImagesAndGroups) {
    auto* renderer = object.AddComponent<MeshRenderer>();
    renderer->SetSharedMaterial(New<Material>(Shader::Find("Unlit")));
    Tweens::Alpha(object, 0, 1)->Finish();
    EXPECT_EQ(renderer->SharedMaterial()->MainColor(), (Color{1, 1, 1, 0}));
    SceneObject* icon = runtime.Create();
    auto* image = icon->AddComponent<Image>();
    Tweens::Color(*icon, {1, 0, 0, 1}, 1)->Finish();
    Tweens::Alpha(*icon, 0.5f, 1)->Finish();
    EXPECT_EQ(image->GetColor(), (Color{1, 0, 0, 0.5f}));
    // Once the object has a group, Alpha fades the group's alpha.
    auto* group = icon->AddComponent<CanvasGroup>();
    Tweens::Alpha(*icon, 0.25f, 1)->Finish();
    EXPECT_EQ(group->alpha, 0.25f);
    Tweens::AnchoredPosition(*icon, {3, 4}, 1)->Finish();
    EXPECT_EQ(RectTransform::GetOrConvert(*icon).AnchoredPosition(), (Vec2{3, 4}));

    // An object with neither mesh, image nor group has nothing to change, yet its tween still ends
    // and calls back.
    Tweens::Alpha(*runtime.Create(), 0.5f, 1)->OnEnd(RecordCall("nothing to fade"));
    // Both tweens work on the group that is destroyed below. One is then carried on by a step and
    // the other by Finish, and neither calls back.
    Tweens::Alpha(*icon, 0.5f, 1)->OnEnd(RecordCall("its group went"));
    auto finished = Tweens::Alpha(*icon, 0.5f, 1);
    finished->OnEnd(RecordCall("finished without its group"));
    runtime.DestroyNow(group);
    finished->Finish();
    runtime.Step(1);
    EXPECT_EQ(TakeNotes(), Notes{"nothing to fade"});
}

}  // namespace
}  // namespace engine
