// A request for another state of a character. It is passed to ActorObj::RequestChangeState, and the state keeps it.
#pragma once

#include <string>

#include "config/SkillDescs.h"
#include "engine/object/Ref.h"

namespace QEND {

class ActorObj;
enum ACTOR_STATE : int32_t;

struct StateParameter : engine::Record {
    static void Describe(engine::Type<StateParameter>& type);

    static constexpr const char* ANI_NAME_RUN = "run";
    static constexpr const char* ANI_NAME_STAND = "stand";
    static constexpr const char* ANI_NAME_MOUNT_RUN = "mount_run";
    static constexpr const char* ANI_NAME_MOUNT_STAND = "mount_stand";
    static constexpr const char* ANI_NAME_FLY_RUN = "fly_run";
    static constexpr const char* ANI_NAME_FLY_STAND = "fly_stand";
    static constexpr const char* ANI_NAME_MOUNT_BEHIT = "mount_hit001";
    static constexpr const char* ANI_NAME_FLY_BEHIT = "fly_hit001";
    static constexpr const char* ANI_NAME_DIE = "die001";

    StateParameter() = default;
    explicit StateParameter(ACTOR_STATE state, int32_t skillID = 0) : state(state), skillID(skillID) {}

    // The only way out of death: to stand, for this "skill".
    static constexpr int32_t reviveSkillID = 1;
    static StateParameter ForRevival();

    ACTOR_STATE state{};                // AS_NONE
    bool IsHitBack = false;             // a hit with which the server throws it back
    int32_t skillID = 0;                // the skill that is cast, or that has hit
    engine::Ref<ActorObj> AttackActor;  // who hits or kills
    engine::Ref<ActorObj> HitActor;     // whom the skill is meant for
    bool isComposeSkill = false;        // it goes on from the skill before
    engine::Ptr<ComposeSkillDesc> composeSkillDesc;
    std::string animInStory;  // the clip of a cutscene
};

}  // namespace QEND
