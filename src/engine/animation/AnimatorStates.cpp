#include "engine/animation/AnimatorStates.h"

#include "engine/base/Find.h"

namespace engine {

void Describe(Type<AnimatorStates::State>& type) {
    type.Field("name", &AnimatorStates::State::name)
        .Field("clip", &AnimatorStates::State::clip)
        .Field("speed", &AnimatorStates::State::speed);
}

void AnimatorStates::Describe(Type<AnimatorStates>& type) {
    type.Base<Asset>().Field("states", &AnimatorStates::states).Field("default", &AnimatorStates::defaultState);
}

const AnimatorStates::State* AnimatorStates::Find(std::string_view name) const {
    return FindIf(states, [&](const State& state) { return state.name == name; });
}

const AnimatorStates::State* AnimatorStates::Default() const {
    if (!defaultState.empty()) return Find(defaultState);
    return states.empty() ? nullptr : &states.front();
}

}  // namespace engine
