/*
 * Keeps the end of a hold as a point in game time, with at most one scheduled call to end it.
 */
#include "motion/HoldingState.h"

#include <cmath>

#include "core/Clock.h"
#include "engine/object/Runtime.h"

namespace QEND {
double HoldingState::SecondsLeft() const { return std::max(m_holdEndTime - GameTime(), 0.0); }

void HoldingState::ScheduleEnd() {
    // Without this, the call for an earlier, shorter hold would cut the new one short.
    CancelScheduled(m_endMethod);
    // An endless hold schedules nothing.
    if (std::isfinite(m_holdEndTime)) Schedule(m_endMethod, SecondsLeft());
}

void HoldingState::HoldFor(double seconds) {
    m_holdEndTime = GameTime() + seconds;
    ScheduleEnd();
}

void HoldingState::HoldAtLeast(double seconds) {
    if (seconds > SecondsLeft()) HoldFor(seconds);
}

void HoldingState::MarkHoldEnded() {
    CancelScheduled(m_endMethod);
    m_holdEndTime = 0;
}

void HoldingState::OnDisabled() {
    IActorState::OnDisabled();
    m_holdEndTime = 0;
}

}  // namespace QEND
