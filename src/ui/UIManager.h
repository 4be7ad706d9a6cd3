// For scripts: brings up the modules behind the UI, once for each stay in the world.
#pragma once

#include "engine/type/Type.h"

namespace QEND {

class UIManager {
public:
    static void Describe(engine::Type<UIManager>& type) { type.Statics<&UIManager::Init>(); }

    static void Init();
};

}  // namespace QEND
