/*
 * Moves the registered players, animators and curves on once per simulation phase, and calls the
 * methods of the events that a clip has passed.
 */
#include "engine/animation/AnimationSteps.h"

#include "engine/animation/Animator.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/animation/CurveAnimation.h"

namespace engine {

AnimationSteps::AnimationSteps() {
    Runtime::Current().OnPhase(Phase::Simulation, 20, [this] {
        double seconds = Runtime::Current().Time().step;
        players.ForEach([&](ClipPlayer& player) { player.Step(seconds); });
        animators.ForEach([&](Animator& animator) { animator.Step(seconds); });
        curves.ForEach([&](CurveAnimation& curve) { curve.Step(); });
    });
}

void CallEventMethods(SceneObject& object, const std::vector<Ptr<AnimationEvent>>& events) {
    if (events.empty()) return;  // in most frames
    // A call may destroy the object. This reference then tests as empty, which `object` can't
    // show.
    Ref<SceneObject> target = &object;
    float now = events.front()->time;
    for (const auto& event : events) {
        // With events at 1, 1 and 2, a first call that deactivates the object still lets the
        // second through, but the one at 2 ends the loop.
        if (!target || (!target->ActiveInHierarchy() && event->time != now)) return;
        now = event->time;
        target->Call(event->method, event->argument, SceneObject::Receivers::Own, event->needsReceiver);
    }
}

}  // namespace engine
