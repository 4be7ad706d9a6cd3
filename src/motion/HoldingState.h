// The base of the states that hold a character for a while. A hold goes on while another one shows: a character that is
// stunned and then frightened is still stunned when the fear is over. ActorHolds::EnterNextHoldOrStand enters the next
// one.
#pragma once

#include <limits>

#include "motion/IActorState.h"

namespace QEND {

class HoldingState : public IActorState {
public:
    static void Describe(engine::Type<HoldingState>& type) { type.Base<IActorState>(); }

    static constexpr double forever = std::numeric_limits<double>::infinity();

    // Holds the character for `seconds` from now on.
    void HoldFor(double seconds);
    // Holds the character for `seconds` from now on, unless its present hold lasts longer anyway.
    void HoldAtLeast(double seconds);
    // Notes that this hold is over. The character stays in its state.
    void MarkHoldEnded();
    // Ends this hold. A character that is in this state enters the next one that still lasts, or stands.
    virtual void EndHold() = 0;
    // Returns whether the character can do nothing of its own accord during this hold.
    virtual bool TakesControl() const { return true; }
    // Also true in the frame in which one hold has ended and the next one is yet to show.
    bool IsNonControl() const override { return m_isNonControl || TakesControl(); }
    // Returns the seconds that are left; 0 if it holds nobody.
    double SecondsLeft() const;

    void OnDisabled() override;

protected:
    // `endMethod` is the name of the method that is called when the time is over.
    HoldingState(ACTOR_STATE state, std::string_view endMethod) : IActorState(state), m_endMethod(endMethod) {}
    // Schedules the end method for the time when the hold is over.
    void ScheduleEnd();

private:
    std::string_view m_endMethod;
    double m_holdEndTime = 0;
};

}  // namespace QEND
