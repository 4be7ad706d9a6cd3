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

// Calls the method that each event names. Once a call has made the object inactive, only events of the same time still
// follow; once it is destroyed, none.
void CallEventMethods(SceneObject& object, const std::vector<Ptr<AnimationEvent>>& events);

}  // namespace engine
