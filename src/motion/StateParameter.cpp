#include "motion/StateParameter.h"

#include "actor/ActorObj.h"
#include "motion/ActorState.h"

namespace QEND {

void StateParameter::Describe(engine::Type<StateParameter>& type) {
    type.Constructor<>()
        .State("state", &StateParameter::state)
        .State("IsHitBack", &StateParameter::IsHitBack)
        .State("skillID", &StateParameter::skillID)
        .State("AttackActor", &StateParameter::AttackActor)
        .State("HitActor", &StateParameter::HitActor)
        .State("isComposeSkill", &StateParameter::isComposeSkill)
        .State("composeSkillDesc", &StateParameter::composeSkillDesc)
        .State("animInStory", &StateParameter::animInStory)
        .Constant("ANI_NAME_RUN", ANI_NAME_RUN)
        .Constant("ANI_NAME_STAND", ANI_NAME_STAND)
        .Constant("ANI_NAME_MOUNT_RUN", ANI_NAME_MOUNT_RUN)
        .Constant("ANI_NAME_MOUNT_STAND", ANI_NAME_MOUNT_STAND)
        .Constant("ANI_NAME_FLY_RUN", ANI_NAME_FLY_RUN)
        .Constant("ANI_NAME_FLY_STAND", ANI_NAME_FLY_STAND)
        .Constant("ANI_NAME_MOUNT_BEHIT", ANI_NAME_MOUNT_BEHIT)
        .Constant("ANI_NAME_FLY_BEHIT", ANI_NAME_FLY_BEHIT)
        .Constant("ANI_NAME_DIE", ANI_NAME_DIE);
}

StateParameter StateParameter::Revive() { return StateParameter(AS_STAND, revive); }

}  // namespace QEND
