// Does nothing: behaviour trees run in their agents. It is switched on and off with the fight, for scripts that look
// for it.
#pragma once

#include "engine/object/Component.h"

namespace engine {

class TreyakSystem : public Component {
public:
    static void Describe(Type<TreyakSystem>& type) { type.Base<Component>(); }
};

}  // namespace engine
