// A character casts a skill: one pooled SkillBase does the work and asks for the next state when it is through.
#pragma once

#include "combat/SkillBase.h"
#include "config/ConfigTables.h"
#include "motion/IActorState.h"

namespace QEND {

class AttackState : public IActorState {
public:
    static void Describe(engine::Type<AttackState>& type);
    AttackState();

    // Also set by a skill that casts others.
    int32_t m_curSkillID = 0;
    engine::Ref<SkillBase> m_curSkillBase;
    double m_lastestEndTime = 0;  // of the last cast

    const ConfigRow& SkillDesc() const { return m_curSkillDesc; }

    // Ends the cast, unless the skill goes on by itself.
    void BreakSkill(const StateParameter& stateParm);
    bool CanChangeAttack() const { return !m_isEndure; }
    // The last cast ended a moment ago: the next one may go on from it.
    bool IsUseComposeSkill() const;
    // From now on until the skill's stiff time is over, the character goes through with it.
    void StartEndure();
    void EndEndure();

    void FrameUpdate() override;
    bool CanMove() const override;

protected:
    void Enter() override;
    void Exit(const StateParameter& next) override { BreakSkill(next); }

private:
    void AnnounceFlySkill();

    ConfigRow m_curSkillDesc;  // none when the skill can't be cast
};

}  // namespace QEND
