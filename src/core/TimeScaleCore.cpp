/*
 * Lends control of the speed of time to one caller at a time, through a shared flag that SetValue
 * takes and ResetValue clears.
 */
#include "core/TimeScaleCore.h"

#include <cmath>

#include "core/CoreEntry.h"
#include "core/TimeMgr.h"
#include "engine/object/Runtime.h"

namespace QEND {
namespace {

struct Hold {
    bool m_isBeSet = false;
};

}  // namespace

void TimeScaleCore::Describe(engine::Type<TimeScaleCore>& type) {
    type.Statics<&TimeScaleCore::SetValue, &TimeScaleCore::ResetValue>();
}

bool TimeScaleCore::SetValue(float value) {
    bool& isHeld = engine::Shared<Hold>().m_isBeSet;
    // The negated comparison refuses NaN too, since no comparison with NaN holds.
    if (isHeld || !(std::abs(value) <= engine::Runtime::FastestTimeScale)) return false;
    isHeld = true;
    CoreEntry::gTimeMgr()->SetTimeScale(value);
    return true;
}

void TimeScaleCore::ResetValue() {
    engine::Shared<Hold>().m_isBeSet = false;
    CoreEntry::gTimeMgr()->SetTimeScale(1);
}

}  // namespace QEND
