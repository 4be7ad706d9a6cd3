// A character dies, and its body goes out of sight. SceneObjMgr takes it away once IsDeathEnd() is true.
#pragma once

#include <optional>

#include "engine/object/SceneObject.h"
#include "engine/tween/TweenPosition.h"
#include "motion/IActorState.h"

namespace QEND {

class DeathState : public IActorState {
public:
    static void Describe(engine::Type<DeathState>& type);
    DeathState();

    const std::string& DieAction() const { return m_dieAction; }

    void PlayDieSound();
    void AutoDestoryBody();
    void DelayHideModle();
    void DeathEnd();
    void PlayerDeathEventDelay();

    // Called by the clips of dying bodies.
    void TimeScaleEnd();
    void TaskKillBoss();
    void CheckRigidbodyStop();
    void PlayDownSound() {}
    void AutoDestory() {}

    void OnDisabled() override;

protected:
    void Enter() override;
    void Exit(const StateParameter& next) override;

private:
    std::string ChooseClipAndKnockBack();
    void RaiseMonsterDeathEvents();
    void ShowCorpseThenHide();
    // Switches the colliders and the obstacles of the body off, or on again.
    void SetPassable(bool passable);
    engine::Task ShowBossChestAndRaiseEvents();
    void CleanUpDeath();

    double m_beginDeathTime = 0;
    std::string m_dieAction;
    engine::Ref<engine::SceneObject> m_efxObj;  // stands where a body without a death clip stood
    engine::Ref<engine::TweenPosition> tp;      // sinks the body
    std::optional<engine::Vec3> m_sinksFrom;
};

}  // namespace QEND
