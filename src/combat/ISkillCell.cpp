#include "combat/ISkillCell.h"

#include "actor/ActorObj.h"
#include "combat/SkillBase.h"
#include "core/Log.h"

namespace QEND {

void ISkillCell::Describe(engine::Type<ISkillCell>& type) {
    type.Base<engine::Component>()
        .State("m_bIsAoe", &ISkillCell::m_bIsAoe)
        .State("m_skillBase", &ISkillCell::m_skillBase)
        .Method<ISkillCell, void, const Data&, SkillBase*>("Init", &ISkillCell::Init)
        .Method<ISkillCell, void, const Data&, SkillBase*, ActorObj*>("Init", &ISkillCell::Init)
        .Method("OnEvent", &ISkillCell::OnEvent)
        .Method("ShowSkillScope", &ISkillCell::ShowSkillScope)
        .Method("Preload", &ISkillCell::Preload)
        .Method("SetAoeState", &ISkillCell::SetAoeState)
        .Method("StartUse", &ISkillCell::StartUse);
}

void ISkillCell::Init(const Data& cellData, SkillBase* skillBase) {
    m_skillBase = skillBase;
    m_cellData = cellData && Takes(*cellData) ? cellData : nullptr;
    if (cellData && !m_cellData)
        log::Error(Owner().Name() + " cannot be made from a " +
                   (cellData->RuntimeType() ? cellData->RuntimeType()->Name() : "description"));
}

void ISkillCell::Init(const Data& cellData, SkillBase* skillBase, ActorObj*) { Init(cellData, skillBase); }

void ISkillCell::StartUse() {
    CancelScheduled("StartUse");
    if (m_cellData && Caster() && !m_skillBase->m_onlyShowSkillScope) OnUse();
}

void ISkillCell::StrikeAt(float time) {
    m_hitTime = time;
    CancelScheduled("CalculateDamage");
    Schedule("CalculateDamage", time - m_skillBase->Passed());
}

void ISkillCell::OnSkillOver() {
    constexpr float rounding = 1e-3f;
    while (m_skillBase && IsScheduled("CalculateDamage") && m_hitTime <= m_skillBase->SkillOverTime + rounding)
        CalculateDamage();
}

void ISkillCell::OnDisabled() {
    CancelAllScheduled();
    OnUseEnd();
    m_skillBase = nullptr;
}

ActorObj* ISkillCell::Caster() const { return m_skillBase ? m_skillBase->Caster() : nullptr; }

ActorObj* ISkillCell::Rival() const {
    ActorObj *caster = Caster(), *rival = caster ? caster->GetAttackObj(false) : nullptr;
    return rival && rival->ListedAs() == ActorList::Players && caster->IsCanAttack(rival) ? rival : nullptr;
}

}  // namespace QEND
