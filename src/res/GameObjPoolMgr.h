// Effects and skill objects that wait for reuse.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class GameObjPoolMgr : public engine::Component {
public:
    static void Describe(engine::Type<GameObjPoolMgr>& type) { type.Base<engine::Component>(); }
};

}  // namespace QEND
