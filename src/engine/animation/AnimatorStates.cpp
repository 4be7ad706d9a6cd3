/*
 * Looks up states by name and picks the one to start with; the pointers returned lead into
 * `states`, so they hold only until that list changes.
 */
#include "engine/animation/AnimatorStates.h"

#include "engine/base/Find.h"

namespace engine {

void Describe(Type<AnimatorStates::State>& type) {
    type.Fields<&AnimatorStates::State::name, &AnimatorStates::State::clip, &AnimatorStates::State::speed>();
}

void AnimatorStates::Describe(Type<AnimatorStates>& type) {
    type.Base<Asset>().Fields<&AnimatorStates::states>().Field("default", &AnimatorStates::defaultState);
}

const AnimatorStates::State* AnimatorStates::Find(std::string_view name) const {
    return engine::Find(states, name, &State::name);
}

const AnimatorStates::State* AnimatorStates::FindDefaultState() const {
    // A default that is named but doesn't exist gives null, not the first state.
    if (!defaultState.empty()) return Find(defaultState);
    return states.empty() ? nullptr : &states.front();
}

}  // namespace engine
