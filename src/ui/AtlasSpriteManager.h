// The sprites of the atlases, by atlas and name.
#pragma once

#include "engine/object/Runtime.h"

namespace QEND {

class AtlasSpriteManager : public engine::Record {
public:
    static AtlasSpriteManager& Instance() { return engine::Shared<AtlasSpriteManager>(); }

    void ClearCache() {}
};

}  // namespace QEND
