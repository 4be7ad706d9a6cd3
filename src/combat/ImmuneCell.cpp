/*
 * Protects the caster for keepTime, at once or after startTime; a direct call of StartImmune
 * cancels the waiting one, so protection isn't given twice.
 */
#include "combat/ImmuneCell.h"

#include "actor/ActorHolds.h"
#include "actor/ActorObj.h"

namespace QEND {

void ImmuneCell::Describe(engine::Type<ImmuneCell>& type) {
    type.Base<ISkillCell>().Property("m_immuneCellDesc", &ImmuneCell::Desc).Methods<&ImmuneCell::StartImmune>();
}

void ImmuneCell::StartImmune() {
    CancelScheduled<&ImmuneCell::StartImmune>();
    if (ActorObj* caster = Caster()) caster->Holds().ProtectFromDamage(DescOrDefaults().keepTime);
}

}  // namespace QEND
