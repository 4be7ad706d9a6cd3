// The states in which a character isn't free. ActorHolds::EnterStun, EnterLimit, EnterSheep and EnterFear lead to them;
// only scripts use StoneState.
#pragma once

#include <array>

#include "engine/object/SceneObject.h"
#include "motion/TimerState.h"

namespace QEND {

class BehitState;

// The character is stunned. Hits still show, and the stun goes on.
class DizzyState : public HoldingState {
public:
    static void Describe(engine::Type<DizzyState>& type);
    DizzyState();

    void FrameUpdate() override;
    void OnNextRefused(const StateParameter& next) override;
    void AutoExitState();
    void EndHold() override { AutoExitState(); }
    // Called when a hit has shown long enough: plays the clip of the stun again.
    void ExitBehitState();
    void OnDisabled() override;

protected:
    void Enter() override;
    void Exit(const StateParameter& next) override;

private:
    engine::Ref<engine::SceneObject> efxObj;
    engine::Ref<BehitState> m_beHitState;  // the hit that shows now
};

// The character is rooted, silenced, lifted up or otherwise limited, as its LimitParam says. Entering this state ends a
// walk, even if the limit allows the character to set off again.
class LimitState : public TimerState {
public:
    static void Describe(engine::Type<LimitState>& type);
    LimitState();

    void FrameUpdate() override;
    void OnNextRefused(const StateParameter&) override {}  // a hit shows no clip here
    void PreExiting() override;
    bool TakesControl() const override;
    void InitFloatingPos();

protected:
    void Enter() override;
    void Exit(const StateParameter& next) override;

private:
    LimitParam::Kind Kind() const;
    void PlayLimitAnimation(LimitParam::Kind kind);
    void StartFloating(const std::string& clip);
    void EndFloating();

    LimitParam::Kind m_shownKind = LimitParam::None;
    engine::Vec3 m_lastFloatPosition;         // where this state has put the character last
    int32_t floatingState = 0;                // it rises (0), hovers, falls, has landed (3)
    std::array<engine::Vec3, 3> floatingPos;  // the ground, the top, and where it drifts to
    double floatingTime = -1;                 // game time at which it began to float; -1: it does not float
    double floatingNum = 0;                   // the beat that it bobs to
    float floatingkeepTime = 0;
    float floatingDis = 2.2f;
};

// The character is turned into something else, which strolls about.
class SheepState : public TimerState {
public:
    static void Describe(engine::Type<SheepState>& type);
    SheepState();

    // The character or the object that is seen instead, if a script has set one.
    engine::Ref<ActorObj> m_SheepActor;
    engine::Ref<engine::SceneObject> m_SheepObj;

    bool CanShowSelf() const override { return false; }
    void ShowEffect();
    void OnRun() override;
    void OnBeHit() override;
    void OnDisabled() override;

protected:
    void Enter() override;
    void Exit(const StateParameter& next) override;

private:
    engine::Ptr<LimitParam> m_skillLimit;  // its limit, which forbids skills meanwhile
    int32_t m_previousLimitKind = 0;       // the `iState` that m_skillLimit had before
};

// The character is frightened, and runs to and fro.
class FearState : public TimerState {
public:
    static void Describe(engine::Type<FearState>& type) { type.Base<TimerState>(); }
    FearState();

    void OnRun() override;

protected:
    void Exit(const StateParameter& next) override;
};

class StoneState : public IActorState {
public:
    static void Describe(engine::Type<StoneState>& type) { type.Base<IActorState>(); }
    StoneState();

protected:
    void Enter() override;
};

}  // namespace QEND
