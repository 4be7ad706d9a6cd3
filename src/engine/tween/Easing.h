// How the speed of a tween changes between its start and its end.
#pragma once

#include "engine/type/Type.h"

namespace engine {

enum class Easing : uint8_t { Linear, QuadraticIn, QuadraticOut, QuadraticInOut };

// Returns how much of the way is done after this share of the time. Both are 0 at the start and 1 at the end.
constexpr float ApplyEasing(Easing easing, float share) {
    switch (easing) {
        case Easing::QuadraticIn:
            return share * share;
        case Easing::QuadraticOut:
            return share * (2 - share);
        case Easing::QuadraticInOut:
            return share < 0.5f ? 2 * share * share : 1 - 2 * (1 - share) * (1 - share);
        default:
            return share;
    }
}

}  // namespace engine
