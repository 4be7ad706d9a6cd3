// How a tween gets from its start to its end.
#pragma once

#include "engine/type/Type.h"

namespace engine {

enum class Easing : uint8_t { Linear, QuadraticIn, QuadraticOut, QuadraticInOut };

// From 0 at 0 to 1 at 1.
constexpr float Eased(Easing easing, float share) {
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
