// A described method of a component that answers a UI event; content files write it as {"target": "Frame:Shop",
// "method": "Close"}.
#pragma once

#include <span>
#include <string>

#include "engine/object/SceneObject.h"

namespace engine {

struct MethodBinding {
    Ref<Component> target;
    std::string method;

    // Calls the method with as many of the arguments as it takes. Logs a warning when the target has no such method.
    void Call(std::span<const Value> arguments) const;
};

void Describe(Type<MethodBinding>& type);

}  // namespace engine
