// Plays the clip of one state at a time on its object and what lies below: small films, effects, pages of a panel.
#pragma once

#include "engine/animation/AnimatorStates.h"
#include "engine/animation/ClipMixer.h"
#include "engine/animation/Playhead.h"

namespace engine {

class Animator : public Component {
public:
    static void Describe(Type<Animator>& type);

    float speed = 1;  // 0 holds

    const Ptr<AnimatorStates>& States() const { return states_; }
    // Starts with the default state.
    void SetStates(Ptr<AnimatorStates> states);

    // From its beginning, also when it is the present one. False when there is no such state.
    bool Play(std::string_view state);
    void Restart();
    // Moves on at once, calling every event on the way.
    void Advance(double seconds);

    // Of the present state: all empty or 0 without one.
    std::string State() const { return state_.name; }
    const Ptr<AnimationClip>& Clip() const { return state_.clip; }
    float Length() const { return state_.clip ? state_.clip->length : 0; }
    float Time() const { return float(head_.time); }
    // Seconds from its beginning to its end.
    double Duration() const { return state_.speed > 0 ? double(Length()) / state_.speed : 0; }

    void OnEnabled() override;
    void OnDisabled() override;
    void Step(double seconds);

private:
    void Enter(const AnimatorStates::State* state);

    Ptr<AnimatorStates> states_;
    AnimatorStates::State state_;
    Playhead head_;
    uint64_t enteredIn_ = 0;  // the frame; time passes from the next one on
    ClipMixer mixer_;
};

}  // namespace engine
