// Somebody or something else has the character in its power. ActorHolds::EnterStun, EnterLimit, EnterSheep and
// EnterFear lead here, and scripts to StoneState.
#pragma once

#include <array>

#include "engine/object/SceneObject.h"
#include "motion/TimerState.h"

namespace QEND {

class BehitState;

// Stunned. Hits show, and the stun goes on.
class DizzyState : public HoldingState {
public:
    static void Describe(engine::Type<DizzyState>& type);
    DizzyState();

    void FrameUpdate() override;
    void OnRefused(const StateParameter& next) override;
    void AutoExitState();
    void TimeOver() override { AutoExitState(); }
    // The hit is over.
    void ExitBehitState();
    void OnDisabled() override;

protected:
    void Enter() override;
    void Exit(const StateParameter& next) override;

private:
    engine::Ref<engine::SceneObject> efxObj;
    engine::Ref<BehitState> m_beHitState;  // the hit that shows now
};

// Rooted, silenced, lifted up: what LimitParam says.
class LimitState : public TimerState {
public:
    static void Describe(engine::Type<LimitState>& type);
    LimitState();

    void FrameUpdate() override;
    void OnRefused(const StateParameter&) override {}
    void PreExiting() override;
    bool TakesControl() const override;
    void InitFloatingPos();

protected:
    void Enter() override;
    void Exit(const StateParameter& next) override;

private:
    LimitParam::Kind Kind() const;
    void Show(LimitParam::Kind kind);
    void Float(const std::string& clip);
    void ComeDown();

    LimitParam::Kind m_shown = LimitParam::None;
    engine::Vec3 m_place;                     // where it has put the character last
    int32_t floatingState = 0;                // it rises, hovers, falls, has landed
    std::array<engine::Vec3, 3> floatingPos;  // the ground, the top, and where it drifts to
    double floatingTime = -1;                 // since when; -1 = it does not float
    double floatingNum = 0;                   // the beat that it bobs to
    float floatingkeepTime = 0;
    float floatingDis = 2.2f;
};

// Turned into something else, which strolls about.
class SheepState : public TimerState {
public:
    static void Describe(engine::Type<SheepState>& type);
    SheepState();

    // What is seen instead, if a script has set anything.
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
    engine::Ptr<LimitParam> m_ban;  // its limit, which forbids skills meanwhile
    int32_t m_before = 0;           // and the `iState` that this one had before
};

// Runs to and fro.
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
