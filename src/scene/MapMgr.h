// The map that the player is in or enters.
#pragma once

#include "engine/object/Runtime.h"

namespace QEND {

class MapMgr : public engine::Record {
public:
    static MapMgr& Instance() { return engine::Shared<MapMgr>(); }

    int32_t EnterMapId = 0;  // its row in t_map
};

}  // namespace QEND
