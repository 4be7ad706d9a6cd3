#include "combat/StealthCell.h"

#include "actor/ActorObj.h"
#include "motion/IActorState.h"

namespace QEND {

void StealthCell::Describe(engine::Type<StealthCell>& type) {
    type.Base<ISkillCell>()
        .Property("m_CellData", &StealthCell::Desc)
        .Method("EnterStealth", &StealthCell::EnterStealth)
        .Method("ExitStealth", &StealthCell::ExitStealth);
}

void StealthCell::OnUse() {
    if (Caster()->Visiable) In(D().startTime, "EnterStealth", &StealthCell::EnterStealth);
}

void StealthCell::EnterStealth() {
    CancelScheduled("EnterStealth");
    m_hidden = Caster();
    if (!m_hidden) return;
    m_hidden->HideSelf();
    m_hidden->HideBlobShadow();
    m_hidden->HideEffect();
    In(D().durationTime, "ExitStealth", &StealthCell::ExitStealth);
}

void StealthCell::ExitStealth() {
    CancelScheduled("ExitStealth");
    engine::Ref<ActorObj> caster = std::exchange(m_hidden, nullptr);
    if (!caster || !caster->IsSeen() || (caster->mActorState() && !caster->mActorState()->CanShowSelf())) return;
    caster->ShowSelf();
    caster->ShowBlobShadow();
    caster->ShowEffect();
}

}  // namespace QEND
