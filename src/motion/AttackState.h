// The state of a character that casts a skill. A SkillBase from the pool does the work, and asks for the next state
// when it is through.
#pragma once

#include "combat/SkillBase.h"
#include "config/ConfigTables.h"
#include "motion/IActorState.h"

namespace QEND {

class AttackState : public IActorState {
public:
    static void Describe(engine::Type<AttackState>& type);
    AttackState();

    // The present cast. A skill that casts others sets both, too.
    int32_t m_curSkillID = 0;
    engine::Ref<SkillBase> m_curSkillBase;
    double m_lastestEndTime = 0;  // game time at which the last cast has ended

    const ConfigRow& SkillDesc() const { return m_curSkillDesc; }

    // Ends the cast, unless the skill goes on by itself.
    void BreakSkill(const StateParameter& stateParm);
    bool CanChangeAttack() const { return !m_isEndure; }
    // Returns whether the last cast has ended less than 0.1 seconds ago, so that the next one may continue it.
    bool IsUseComposeSkill() const;
    // Keeps the character from walking out of its attack for the skill's "stiff_time"; without one, for about as long
    // as the clip takes.
    void StartEndure();
    void EndEndure();

    void FrameUpdate() override;
    bool CanMove() const override;

protected:
    void Enter() override;
    void Exit(const StateParameter& next) override { BreakSkill(next); }

private:
    // A spirit skill raises the event only if the main player or his pet casts it, and if it isn't an UnannouncedSkill.
    void RaiseEventIfSpiritSkill();

    ConfigRow m_curSkillDesc;  // none for an unknown skill
};

}  // namespace QEND
