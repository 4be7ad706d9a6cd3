// A state that holds a character for a while, or until somebody lets it go, and in which something happens again and
// again.
#pragma once

#include "motion/ControlParams.h"
#include "motion/HoldingState.h"

namespace QEND {

class TimerState : public HoldingState {
public:
    static void Describe(engine::Type<TimerState>& type);

    engine::Ptr<TimerStateParam> Param;  // the time, and whether it still holds; set before the state is requested
    float RunFreq = 1;                   // seconds between two calls of OnRun
    float deltime = 0;                   // seconds since the last one

    // Begins the whole time anew, unless more than that is left.
    void ResetTimer();
    // Called when the time is over.
    void ExitingTimer();
    // Lets the character go.
    virtual void PreExiting();
    virtual void OnRun() {}
    // Called when the character was hit and stays held.
    virtual void OnBeHit();
    // For scripts: ends this state if it is the present one and has no time of its own.
    void EndOpenControl();
    void EndHold() override { ExitingTimer(); }

    void FrameUpdate() override;
    void OnNextRefused(const StateParameter& next) override;
    bool IsHolding() const { return Param && Param->iState != 0; }

protected:
    explicit TimerState(ACTOR_STATE state) : HoldingState(state, engine::nameOf<&TimerState::ExitingTimer>) {}
    void Enter() override;
    void Exit(const StateParameter& next) override;
};

}  // namespace QEND
