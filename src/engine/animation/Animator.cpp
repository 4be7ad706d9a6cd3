/*
 * Plays one state at a time: the playhead keeps the time and collects passed events, and a mixer
 * with at most one layer turns that time into poses and fields. Enabling registers the animator
 * for stepping and enters the default state; disabling undoes both the registration and the layer.
 */
#include "engine/animation/Animator.h"

#include "engine/animation/AnimationSteps.h"

namespace engine {

void Animator::Describe(Type<Animator>& type) {
    type.Base<Component>()
        .Property("states", &Animator::States, &Animator::SetStates)
        .SettableInContent()
        .Fields<&Animator::speed>()
        .Property("state", &Animator::State)
        .Property("clip", &Animator::Clip)
        .Property("length", &Animator::Length)
        .Property("time", &Animator::Time)
        .Methods<&Animator::Play, &Animator::Restart, &Animator::Advance>();
}

void Animator::SetStates(Ptr<AnimatorStates> states) {
    states_ = std::move(states);
    Enter(states_ ? states_->FindDefaultState() : nullptr);
}

void Animator::Enter(const AnimatorStates::State* state) {
    // A copy, since `state` points into the list of `states_`, which can be replaced while this
    // state plays.
    state_ = state ? *state : AnimatorStates::State();
    playhead_.SetTime(0);
    enteredFrame_ = Runtime::Current().Time().frame;
    auto& layers = mixer_.EditLayers();
    layers.clear();
    // Without a layer `Advance` does nothing, so states set while the animator isn't running wait
    // for `OnEnabled`, which enters the default one.
    if (state_.clip && Running()) layers.push_back({mixer_.FindOrCreateBinding(GetTransform(), state_.clip)});
}

bool Animator::Play(std::string_view state) {
    const AnimatorStates::State* found = states_ ? states_->Find(state) : nullptr;
    // An unknown name leaves the present state playing.
    if (found) Enter(found);
    return found != nullptr;
}

void Animator::Restart() { playhead_.SetTime(0); }

void Animator::OnEnabled() {
    Shared<AnimationSteps>().animators.Add(*this);
    Enter(states_ ? states_->FindDefaultState() : nullptr);
}

void Animator::OnDisabled() {
    Shared<AnimationSteps>().animators.Remove(*this);
    mixer_.EditLayers().clear();
}

// In the frame of entering, a step of 0 still writes the first pose. Later, a step of 0.02 at
// `speed` 2 and a state speed of 0.5 moves the clip by 0.02; a direct call of `Advance` leaves out
// `speed`.
void Animator::Step(double seconds) { Advance(enteredFrame_ == Runtime::Current().Time().frame ? 0 : seconds * speed); }

void Animator::Advance(double seconds) {
    if (!state_.clip || mixer_.Layers().empty()) return;
    std::vector<Ptr<AnimationEvent>> passedEvents;
    // A state holds its last pose until another one is played.
    auto wrap = state_.clip->wrap == AnimationClip::Wrap::Once ? AnimationClip::Wrap::Clamp : state_.clip->wrap;
    playhead_.Advance(*state_.clip, wrap, seconds * state_.speed, passedEvents);
    mixer_.RefreshTargets(GetTransform());
    auto& layer = mixer_.Layers().back();
    layer.time = playhead_.PoseTime(*state_.clip);
    mixer_.UpdatePoses();
    mixer_.WriteFields(layer);
    // Comes last, as a called method may play another state or destroy the object. The events are
    // in a local list, so that doesn't disturb the loop over them.
    CallEventMethods(Owner(), passedEvents);
}

}  // namespace engine
