// The interactive objects of a map: doors, portals, traps, statues.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class SceneObjMgr : public engine::Component {
public:
    static void Describe(engine::Type<SceneObjMgr>& type) { type.Base<engine::Component>(); }
};

}  // namespace QEND
