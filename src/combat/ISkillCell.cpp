/*
 * Takes a skill part through one use, from its description to its return to the pool. Init has to
 * store the cast and the description before the scheduled StartUse runs, because that checks both
 * before it calls OnUse. Blows are timed by the clock of the cast, and OnDisabled ends whatever is
 * left.
 */
#include "combat/ISkillCell.h"

#include "actor/ActorObj.h"
#include "combat/SkillBase.h"
#include "core/Log.h"

namespace QEND {

void ISkillCell::Describe(engine::Type<ISkillCell>& type) {
    using Self = ISkillCell;
    type.Base<engine::Component>()
        .ScriptOnlyFields<&Self::m_bIsAoe, &Self::m_skillBase>()
        .Method<ISkillCell, void, const Data&, SkillBase*>("Init", &Self::Init)
        .Method<ISkillCell, void, const Data&, SkillBase*, ActorObj*>("Init", &Self::Init)
        .Methods<&Self::OnEvent, &Self::ShowSkillScope, &Self::Preload, &Self::SetAoeState, &Self::StartUse>();
}

void ISkillCell::Init(const Data& cellData, SkillBase* skillBase) {
    m_skillBase = skillBase;
    // A description of the wrong kind is stored as null. This keeps OnUse from running and lets
    // SkillCell cast the pointer statically.
    m_cellData = cellData && AcceptsData(*cellData) ? cellData : nullptr;
    if (cellData && !m_cellData)
        log::Error(Owner().Name() + " cannot be made from a " +
                   (cellData->RuntimeType() ? cellData->RuntimeType()->Name() : "description"));
}

void ISkillCell::Init(const Data& cellData, SkillBase* skillBase, ActorObj*) { Init(cellData, skillBase); }

void ISkillCell::StartUse() {
    CancelScheduled<&ISkillCell::StartUse>();
    if (m_cellData && Caster() && !m_skillBase->m_onlyShowSkillScope) OnUse();
}

void ISkillCell::ScheduleBlow(float secondsSinceCast) {
    m_hitTime = secondsSinceCast;
    CancelScheduled<&ISkillCell::CalculateDamage>();
    // With a blow due at 0.5 and 0.32 seconds gone, the wait is 0.18.
    Schedule<&ISkillCell::CalculateDamage>(secondsSinceCast - m_skillBase->SecondsSinceCast());
}

void ISkillCell::LandDueBlows() {
    constexpr float rounding = 1e-3f;
    // Each CalculateDamage must cancel its schedule or set a later m_hitTime, or this never ends.
    // A blow may also end the cast, hence the check of m_skillBase in each round.
    while (m_skillBase && IsScheduled<&ISkillCell::CalculateDamage>() &&
           m_hitTime <= m_skillBase->SkillOverTime + rounding)
        CalculateDamage();
}

void ISkillCell::OnDisabled() {
    CancelAllScheduled();
    // Runs while m_skillBase is still set, so overrides can reach the cast.
    OnUseEnd();
    m_skillBase = nullptr;
}

ActorObj* ISkillCell::Caster() const { return m_skillBase ? m_skillBase->Caster() : nullptr; }

ActorObj* ISkillCell::FindAttackedPlayer() const {
    ActorObj *caster = Caster(), *target = caster ? caster->GetAttackObj() : nullptr;
    return target && target->ListedAs() == ActorList::Players && caster->IsCanAttack(target) ? target : nullptr;
}

}  // namespace QEND
