// Registry of everything that the server placed in the scene.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class EntityMgr : public engine::Component {
public:
    static void Describe(engine::Type<EntityMgr>& type) { type.Base<engine::Component>(); }

    // Forgets all of them.
    void ClearObjs() {}
};

}  // namespace QEND
