/*
 * Checks how an Animator plays the clip of its current state and how a CurveAnimation scales and
 * colours its object. The Animator tests move time on with runtime.Step, which applies the speed,
 * or with Advance directly, and then read the passed events from hearing. Take also empties
 * hearing, so a check sees only what came since the last one. The CurveAnimation test reads the
 * transform and the material after each step instead.
 */
#include "engine/animation/Animator.h"

#include "engine/animation/CurveAnimation.h"
#include "engine/animation/Hearing.h"
#include "engine/math/Near.h"
#include "engine/render/MeshRenderer.h"

namespace engine {
namespace {

using Wrap = AnimationClip::Wrap;
using Numbers = std::vector<int32_t>;

class Animators : public AnimationTest {
protected:
    Animators() {
        auto states = New<AnimatorStates>();
        states->states = {{"closed", CallingClip("rest", 1, Wrap::Loop)}, {"open", CallingClip("turn", 2, Wrap::Once)}};
        // The default is chosen by name: "open" is second in the list.
        states->defaultState = "open";
        animator.SetStates(states);
    }
    Animator& animator = *object.AddComponent<Animator>();
};

TEST_F(Animators, HoldLastPoseUntilRestarted) {
    EXPECT_EQ(animator.State(), "open");
    EXPECT_EQ(animator.Length(), 2);
    EXPECT_EQ(animator.Clip()->Name(), "turn");
    animator.speed = 0;
    runtime.Step(1);
    EXPECT_EQ(animator.Time(), 0);
    // Advance takes its seconds as they are, so even at speed 0 it runs to the end, passes 0, 1
    // and 2 and holds at 2.
    animator.Advance(10);
    EXPECT_EQ(hearing.Take(), (Numbers{0, 1, 2})) << "inside the call";
    animator.speed = 1;
    runtime.Step(1);
    EXPECT_EQ(animator.Time(), 2);
    EXPECT_EQ(hearing.Take(), Numbers{});
    animator.Restart();
    runtime.Step(1);
    EXPECT_EQ(hearing.Take(), (Numbers{0, 1}));
    EXPECT_FALSE(animator.Play("none"));
    EXPECT_EQ(animator.State(), "open");
    EXPECT_TRUE(animator.Play("closed"));
}

TEST_F(Animators, EventsAddedWhilePlayingStayOnTheClip) {
    auto event = New<AnimationEvent>();
    event->time = 1.5f;
    event->method = "Bell";
    animator.Clip()->AddEvent(event);
    animator.Advance(2);
    animator.Restart();
    // 1.75 lies past the bell at 1.5 but short of the event at 2, so the second run ends with -1.
    animator.Advance(1.75);
    EXPECT_EQ(hearing.Take(), (Numbers{0, 1, -1, 2, 0, 1, -1}));
}

class CurveAnimations : public AnimationTest {};

TEST_F(CurveAnimations, RunAfterDelayOnEachActivation) {
    auto& renderer = *object.AddComponent<MeshRenderer>();
    auto material = New<Material>(Shader::Find("Unlit"));
    renderer.SetSharedMaterial(material);
    auto& part = *object.AddComponent<CurveAnimation>();
    object.SetActive(false);
    object.GetTransform().SetLocalScale({2, 2, 2});
    part.delay = 1;
    part.duration = 2;
    part.scale = New<Curve>(std::vector<CurveKey>{{0, 1, -1, -1}, {1, 0, -1, -1}});
    part.color = New<Gradient>(std::vector<GradientKey>{{0, {1, 0, 0, 1}}, {1, {1, 0, 0, 0}}});
    SceneObject* below = runtime.Create();
    below->GetTransform().SetParent(&object.GetTransform());
    below->SetActive(false);
    below->AddComponent<CurveAnimation>()->delay = 2.5f;
    // The longest part counts, even below an inactive object: the object's own takes 1 + 2 = 3,
    // the child's 2.5 and a default duration of 1, which is 3.5.
    EXPECT_EQ(CurveAnimation::LengthOf(object), 3.5f);
    for (int round = 0; round < 2; ++round) {
        object.SetActive(true);
        runtime.Step(1);
        EXPECT_THAT(object.GetTransform().LocalScale(), Near({2, 2, 2}));
        EXPECT_EQ(renderer.SharedMaterial()->MainColor(), (Color{1, 0, 0, 1})) << "it waits as it begins";
        runtime.Step(1);
        // One second past the delay is half the duration, where the curve gives 0.5: the scale is
        // 2 * 0.5 = 1 and the alpha 0.5.
        EXPECT_THAT(object.GetTransform().LocalScale(), Near({1, 1, 1}));
        EXPECT_EQ(renderer.SharedMaterial()->MainColor(), (Color{1, 0, 0, 0.5f}));
        runtime.Step(5);
        EXPECT_THAT(object.GetTransform().LocalScale(), Near({0, 0, 0}));
        object.SetActive(false);
    }
    EXPECT_EQ(material->MainColor(), (Color{1, 1, 1, 1})) << "others keep the shared one";
}

}  // namespace
}  // namespace engine
