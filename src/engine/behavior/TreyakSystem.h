// The host of the runtime for behaviour trees, switched on and off with the fight. Idle like the agents.
#pragma once

#include "engine/object/Component.h"

namespace engine {

class TreyakSystem : public Component {
public:
    static void Describe(Type<TreyakSystem>& type) { type.Base<Component>(); }
};

}  // namespace engine
