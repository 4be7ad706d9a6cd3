// The skill and map data files. Runs in fight mode only.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class GameDBMgr : public engine::Component {
public:
    static void Describe(engine::Type<GameDBMgr>& type) { type.Base<engine::Component>(); }
};

}  // namespace QEND
