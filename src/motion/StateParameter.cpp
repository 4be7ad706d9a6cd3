/*
 * Describes the parameter of a state change to the type system, its fields for scripts and the
 * animation names as constants, and builds the one for a revival.
 */
#include "motion/StateParameter.h"

#include "actor/ActorObj.h"
#include "motion/ActorState.h"

namespace QEND {

void StateParameter::Describe(engine::Type<StateParameter>& type) {
    using Self = StateParameter;
    type.Constructor<>()
        .ScriptOnlyFields<&Self::state, &Self::IsHitBack, &Self::skillID, &Self::AttackActor, &Self::HitActor,
                          &Self::isComposeSkill, &Self::composeSkillDesc, &Self::animInStory>()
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

// A revival is a change to AS_STAND that carries reviveSkillID, which sets it apart from a change
// to AS_STAND without that id.
StateParameter StateParameter::ForRevival() { return StateParameter(AS_STAND, reviveSkillID); }

}  // namespace QEND
