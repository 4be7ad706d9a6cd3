#include "combat/DamageParam.h"

#include "actor/ActorObj.h"

namespace QEND {

void DamageParam::Describe(engine::Type<DamageParam>& type) {
    type.Constructor<>()
        .State("skillID", &DamageParam::skillID)
        .State("Flags", &DamageParam::Flags)
        .State("DamagaType", &DamageParam::DamagaType)
        .State("Damage", &DamageParam::Damage)
        .State("IsClient", &DamageParam::IsClient)
        .State("attackActor", &DamageParam::attackActor)
        .State("behitActor", &DamageParam::behitActor)
        .State("weight", &DamageParam::weight)
        .State("isNotUseCurveMove", &DamageParam::isNotUseCurveMove)
        .State("moveTime", &DamageParam::moveTime)
        .State("moveScale", &DamageParam::moveScale)
        .State("backScale", &DamageParam::backScale)
        .State("flyScale", &DamageParam::flyScale)
        .State("skyTime", &DamageParam::skyTime)
        .State("isUseDamageTransfer", &DamageParam::isUseDamageTransfer)
        .Method("clean", &DamageParam::clean);
}

}  // namespace QEND
