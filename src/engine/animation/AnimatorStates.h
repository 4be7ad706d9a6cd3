// The states that an animator can be in, each with the clip that it plays.
#pragma once

#include <vector>

#include "engine/animation/AnimationClip.h"

namespace engine {

class AnimatorStates : public Asset {
public:
    static void Describe(Type<AnimatorStates>& type);
    static void AddReaders(AssetReaders& readers);

    struct State {
        std::string name;
        Ptr<AnimationClip> clip;
        float speed = 1;
    };

    // The named one, or none.
    const State* Find(std::string_view name) const;
    // The one that an animator starts with; the first unless told.
    const State* Default() const;

    std::vector<State> states;
    std::string defaultState;
};

void Describe(Type<AnimatorStates::State>& type);

}  // namespace engine
