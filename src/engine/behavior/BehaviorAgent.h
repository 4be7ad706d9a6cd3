// The base of components that behaviour trees steer: the trees call its described methods by name. There is no runtime
// for trees yet, so none loads and the agent stays idle.
#pragma once

#include <string_view>

#include "engine/object/Component.h"

namespace engine {

enum class BehaviorStatus : int32_t { Invalid = 0, Success = 1, Failure = 2, Running = 3 };

class BehaviorAgent : public Component {
public:
    static void Describe(Type<BehaviorAgent>& type);

    virtual void Init() {}

    // False when there is no such tree.
    bool LoadTree(std::string_view name);
    // The one that Step runs; it has to be loaded.
    void SetTree(std::string_view name);
    void UnloadTree(std::string_view name);
    // One step of the present tree; invalid without one.
    BehaviorStatus Step();
};

}  // namespace engine
