// Starts the modules behind the UI, for scripts. Further calls do nothing until CoreEntry::leaveFight().
#pragma once

#include "engine/type/Type.h"

namespace QEND {

class UIManager {
public:
    static void Describe(engine::Type<UIManager>& type) { type.Statics<&UIManager::Init>(); }

    static void Init();
};

}  // namespace QEND
