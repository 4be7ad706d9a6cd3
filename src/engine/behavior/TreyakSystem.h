// Does nothing but go on and off with the fight, for scripts that ask for it: behaviour trees run in their agents.
#pragma once

#include "engine/object/Component.h"

namespace engine {

class TreyakSystem : public Component {
public:
    static void Describe(Type<TreyakSystem>& type) { type.Base<Component>(); }
};

}  // namespace engine
