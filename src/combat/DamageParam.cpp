/*
 * Makes a hit available to scripts, which can create one, read its fields and call clean() to let
 * go of both actors without touching the numbers of the hit.
 */
#include "combat/DamageParam.h"

#include "actor/ActorObj.h"

namespace QEND {

void DamageParam::Describe(engine::Type<DamageParam>& type) {
    using Self = DamageParam;
    type.Constructor<>()
        .ScriptOnlyFields<&Self::skillID, &Self::Flags, &Self::DamagaType, &Self::Damage, &Self::IsClient,
                          &Self::attackActor, &Self::behitActor, &Self::weight, &Self::isNotUseCurveMove,
                          &Self::moveTime, &Self::moveScale, &Self::backScale, &Self::flyScale, &Self::skyTime,
                          &Self::isUseDamageTransfer>()
        .Methods<&Self::clean>();
}

}  // namespace QEND
