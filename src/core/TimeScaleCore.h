// Changes the speed of time for a short stop after a hit. While one caller has changed it, others can't; any reset ends
// that for everybody.
#pragma once

#include "engine/type/Type.h"

namespace QEND {

class TimeScaleCore {
public:
    static void Describe(engine::Type<TimeScaleCore>& type);

    // Sets the speed of time. Returns false, and changes nothing, while an earlier call still holds it, and for speeds
    // that the engine refuses.
    static bool SetValue(float value);
    // Sets the normal speed again, also when nobody has changed it by SetValue.
    static void ResetValue();
};

}  // namespace QEND
