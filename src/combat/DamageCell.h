// Lands the blows of a skill at their time: on the targets that the cast has chosen, or, for a skill with a single
// target, on that one if it is in reach. Such a hit only shows: the server decides how much health it takes, except in
// an arena fight that this client decides (ArenaMgr).
#pragma once

#include "combat/ISkillCell.h"
#include "config/ConfigTables.h"

namespace QEND {

class EfxAttachActionPool;
class WarningDecel;

class DamageCell : public SkillCell<OneDamageInfo> {
public:
    static void Describe(engine::Type<DamageCell>& type);

    // Lands the blow that is due, and schedules the next one.
    void CalculateDamage() override;
    // Marks on the ground how far the skill reaches, while the player holds its button.
    void ShowSkillScope() override;
    // Removes the mark of ShowSkillScope, unless the skill was cast. Raises GE_BOSS_SKILL_END if the caster is a boss.
    void HideScopeAndRaiseEvent();
    void Preload(const Data& cellData, SkillBase* skillBase) override;

    engine::Ptr<OneDamageInfo> GetOneDamageInfo() const { return Desc(); }
    // Cancels all further blows.
    void EndDamage();
    bool IsAimActorType(ActorType) const { return true; }

protected:
    void OnUse() override;
    void OnUseEnd() override;

    void HitTarget(ActorObj& target);
    // Schedules the next blow, if one is left.
    void ScheduleNextBlow();
    // Adds the cell of this template to show the hit: FrameStopCell plays the target's clip faster for a moment,
    // FrameStopCellEx holds the whole game.
    void AddFrameStopCell(const std::string& cellPath, ActorObj& target);

    int32_t m_repeateKeep = 0;  // blows still to come
    bool m_isHadLoadFrameStop = false;

private:
    bool HitChosenTargets(ActorObj& caster, const ConfigRow& skill);
    // Shows testers the area that a blow of the main player or of a boss hits.
    void ShowAreaForTesters(const ActorObj& caster);
    void HideAreaForTesters();
    void ShakeCamera(const ActorObj& caster, bool hit);
    bool IsInEffectArea(engine::Transform& target, float targetRadius);

    engine::Ref<WarningDecel> m_areaMark;
    engine::Ref<EfxAttachActionPool> m_RemainEfx;
};

}  // namespace QEND
