// Leads the main player to a place in another map.
#pragma once

#include "engine/object/Runtime.h"

namespace QEND {

class MulScenesPathFinder : public engine::Record {
public:
    static MulScenesPathFinder& Instance() { return engine::Shared<MulScenesPathFinder>(); }

    bool bUserMul = false;  // such a way is being walked
};

}  // namespace QEND
