// The interactive objects of a map: doors, portals, traps, statues.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class SceneObjMgr : public engine::Component {
public:
    static void Describe(engine::Type<SceneObjMgr>& type) { type.Base<engine::Component>(); }

    // Somebody who waits to be seen has stopped there, in the server's units.
    void UpdateObjMove(int64_t roleID, int32_t x, int32_t y, int32_t dir) { (void)roleID, (void)x, (void)y, (void)dir; }
};

}  // namespace QEND
