// A described method of some component, named by a content file to answer a UI event.
#pragma once

#include <span>
#include <string>

#include "engine/object/SceneObject.h"

namespace engine {

struct MethodBinding {
    Ref<SceneObject> object;
    const TypeInfo* component = nullptr;  // none = the first component that has the method
    std::string method;

    // Leaves out the arguments that the method does not take. Logs when nobody has the method.
    void Call(std::span<const Value> arguments) const;
};

void Describe(Type<MethodBinding>& type);

}  // namespace engine
