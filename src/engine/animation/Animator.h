// Plays clips on its object and the objects below it, one state at a time: for small films, effects and pages of a
// panel.
#pragma once

#include "engine/animation/AnimatorStates.h"
#include "engine/animation/ClipMixer.h"
#include "engine/animation/Playhead.h"

namespace engine {

class Animator : public Component {
public:
    static void Describe(Type<Animator>& type);

    float speed = 1;  // of all states; 1 = normal, 0 = paused

    const Ptr<AnimatorStates>& States() const { return states_; }
    // Sets the states and enters the default one.
    void SetStates(Ptr<AnimatorStates> states);

    // Plays the clip of this state from its beginning, also if the animator is in that state already. Returns false if
    // there is no such state.
    bool Play(std::string_view state);
    // Sets the time of the present clip to 0.
    void Restart();
    // Moves the clip on by so many seconds at once, and calls the events on the way.
    void Advance(double seconds);

    // The name of the present state. Without a state it is empty, `clip` is none, and `length` and `time` are 0.
    std::string State() const { return state_.name; }
    const Ptr<AnimationClip>& Clip() const { return state_.clip; }
    float Length() const { return state_.clip ? state_.clip->length : 0; }
    float Time() const { return float(playhead_.time); }
    // Returns how many seconds the clip of the present state takes at `speed` 1; 0 if the state's own speed is 0.
    double Duration() const { return state_.speed > 0 ? double(Length()) / state_.speed : 0; }

    void OnEnabled() override;
    void OnDisabled() override;
    void Step(double seconds);

private:
    void Enter(const AnimatorStates::State* state);

    Ptr<AnimatorStates> states_;
    AnimatorStates::State state_;
    Playhead playhead_;
    uint64_t enteredFrame_ = 0;  // the frame in which the state was entered; its time passes from the next one on
    ClipMixer mixer_;
};

}  // namespace engine
