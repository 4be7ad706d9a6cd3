// Effects of the whole screen, such as the one at a boss's death.
#pragma once

#include "engine/type/Type.h"

namespace QEND {

class GameEffectManager : public engine::Record {
public:
    static void Describe(engine::Type<GameEffectManager>&) {}
};

}  // namespace QEND
