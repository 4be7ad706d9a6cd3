// Something has the character in its power for a while. That goes on while another such state shows: who is stunned and
// then frightened is still stunned when the fear is over. ActorHolds::GoOn leads from one to the next.
#pragma once

#include <limits>

#include "motion/IActorState.h"

namespace QEND {

class HoldingState : public IActorState {
public:
    static void Describe(engine::Type<HoldingState>& type) { type.Base<IActorState>(); }

    static constexpr double forever = std::numeric_limits<double>::infinity();

    // From now on, in seconds.
    void HoldFor(double seconds);
    // The same, unless it lasts longer anyway.
    void HoldAtLeast(double seconds);
    // This hold is over. Another one may still have the character in its power.
    void EndHold();
    // Its time is over, or whoever holds the character lets go.
    virtual void TimeOver() = 0;
    // Whether the character can do nothing of its own accord meanwhile.
    virtual bool TakesControl() const { return true; }
    // Also in the frame in which one hold has ended and the next one is yet to show.
    bool IsNonControl() const override { return m_isNonControl || TakesControl(); }
    // The seconds that are left of it; 0 when it holds nobody.
    double Left() const;

    void OnDisabled() override;

protected:
    // `end` is the method that is called when the time is over.
    HoldingState(ACTOR_STATE state, std::string_view end) : IActorState(state), m_end(end) {}
    // Has `end` called when its time is over.
    void GoOn();

private:
    std::string_view m_end;
    double m_until = 0;
};

}  // namespace QEND
