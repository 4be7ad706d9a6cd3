// Registry of the characters in the scene: players, monsters, NPCs and pets.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class ActorMgr : public engine::Component {
public:
    static void Describe(engine::Type<ActorMgr>& type) { type.Base<engine::Component>(); }
};

}  // namespace QEND
