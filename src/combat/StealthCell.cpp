/*
 * Hides the skill's caster once startTime has passed and shows him again when durationTime runs
 * out or the use ends, whichever comes first. m_hiddenCaster carries him from EnterStealth to
 * ExitStealth.
 */
#include "combat/StealthCell.h"

#include "actor/ActorObj.h"
#include "motion/IActorState.h"

namespace QEND {

void StealthCell::Describe(engine::Type<StealthCell>& type) {
    type.Base<ISkillCell>()
        .Property("m_CellData", &StealthCell::Desc)
        .Methods<&StealthCell::EnterStealth, &StealthCell::ExitStealth>();
}

void StealthCell::OnUse() {
    if (Caster()->Visiable) CallAfter<&StealthCell::EnterStealth>(DescOrDefaults().startTime);
}

void StealthCell::EnterStealth() {
    CancelScheduled<&StealthCell::EnterStealth>();
    m_hiddenCaster = Caster();
    if (!m_hiddenCaster) return;
    m_hiddenCaster->HideSelf();
    m_hiddenCaster->HideBlobShadow();
    m_hiddenCaster->HideEffect();
    CallAfter<&StealthCell::ExitStealth>(DescOrDefaults().durationTime);
}

void StealthCell::ExitStealth() {
    CancelScheduled<&StealthCell::ExitStealth>();
    // Emptying the field makes a second call, by the timer or by OnUseEnd, do nothing.
    engine::Ref<ActorObj> caster = std::exchange(m_hiddenCaster, nullptr);
    // Someone who may not be visible now stays hidden.
    if (!caster || !caster->IsSeen() || (caster->mActorState() && !caster->mActorState()->CanShowSelf())) return;
    caster->ShowSelf();
    caster->ShowBlobShadow();
    caster->ShowEffect();
}

}  // namespace QEND
