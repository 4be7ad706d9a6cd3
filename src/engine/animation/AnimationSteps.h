// Steps everything that moves by clips and curves, in the simulation of each frame: clip players, then animators, then
// timed effects.
#pragma once

#include "engine/animation/AnimationClip.h"
#include "engine/object/ComponentList.h"

namespace engine {

class Animator;
class ClipPlayer;
class CurveAnimation;

struct AnimationSteps {
    AnimationSteps();

    ComponentList<ClipPlayer> players;
    ComponentList<Animator> animators;
    ComponentList<CurveAnimation> curves;
};

// Calls what each event names on the object, until one of them destroys it, or hides it: then those of the same time
// still come.
void CallEvents(SceneObject& object, const std::vector<Ptr<AnimationEvent>>& events);

}  // namespace engine
