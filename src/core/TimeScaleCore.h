// The hold on the time scale that a hit-stop takes: the first one freezes the game, others meanwhile get nothing, and
// any reset ends it for everybody.
#pragma once

#include "engine/type/Type.h"

namespace QEND {

class TimeScaleCore {
public:
    static void Describe(engine::Type<TimeScaleCore>& type);

    // False, and nothing changes, while somebody holds the scale.
    static bool SetValue(float value);
    // Normal speed; also without a hold.
    static void ResetValue();
};

}  // namespace QEND
