/*
 * Passes Speed on to the game's time scale in each frame while IsTakeEffect is set, and puts the
 * scale back once afterwards.
 */
#include "fx/TimeSpeedAnimation.h"

#include "core/CoreEntry.h"
#include "core/TimeMgr.h"

namespace QEND {

void TimeSpeedAnimation::Describe(engine::Type<TimeSpeedAnimation>& type) {
    type.Base<engine::Component>().Fields<&TimeSpeedAnimation::Speed, &TimeSpeedAnimation::IsTakeEffect>();
}

void TimeSpeedAnimation::OnFrame() {
    if (IsTakeEffect) {
        // Zero, negative and NaN are skipped; the last scale stays.
        if (!(Speed > 0)) return;
        m_isSpeedSet = true;
        CoreEntry::gTimeMgr()->SetTimeScale(Speed);
    } else {
        Speed = 1;
        OnDisabled();
    }
}

void TimeSpeedAnimation::OnDisabled() {
    if (std::exchange(m_isSpeedSet, false)) CoreEntry::gTimeMgr()->SetTimeScale(1);
}

}  // namespace QEND
