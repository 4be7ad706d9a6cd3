// The states that an Animator can be in, each with the clip that it plays.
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

    // Returns null if there is no state with this name.
    const State* Find(std::string_view name) const;
    // The state with which an animator starts; the first one if none is named.
    const State* FindDefaultState() const;

    std::vector<State> states;
    std::string defaultState;
};

void Describe(Type<AnimatorStates::State>& type);

}  // namespace engine
