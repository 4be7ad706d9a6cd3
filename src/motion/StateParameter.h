// What one asks of a character: to be in another state, or under somebody else's control for a while.
#pragma once

#include <string>

#include "combat/DamageParam.h"
#include "config/SkillDescs.h"

namespace QEND {

enum ACTOR_STATE : int32_t {
    AS_NONE = 0,
    AS_ENTER = 1,
    AS_STAND = 2,
    AS_RUN = 3,
    AS_DEATH = 4,
    AS_ATTACK = 5,
    AS_BEHIT = 6,
    AS_DIZZY = 7,
    AS_LIMIT = 8,
    AS_SHEEP = 9,
    AS_RUN_TO_ATTACK = 10,
    AS_FEAR = 11,
    AS_AIMING = 12,
    AS_STONE = 13,
    AS_COLLECT = 14,
    AS_STORY_STAND = 15,
    AS_STORY_PLAY_ANIM = 16,
    AS_STORY_PLAY_ANIM_LOOP = 17,
    AS_FIT = 18
};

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
    static constexpr int32_t revive = 1;
    static StateParameter Revive() { return StateParameter(AS_STAND, revive); }

    ACTOR_STATE state = AS_NONE;
    bool IsHitBack = false;             // a hit with which the server throws it back
    int32_t skillID = 0;                // cast, or hitting
    engine::Ref<ActorObj> AttackActor;  // who hits or kills
    engine::Ref<ActorObj> HitActor;     // whom the skill is meant for
    bool isComposeSkill = false;        // it goes on from the skill before
    engine::Ptr<ComposeSkillDesc> composeSkillDesc;
    std::string animInStory;  // the clip of a cutscene
};

// --- Under control

// Mind the units: some times are in milliseconds and some in seconds, as those who fill them have them.

struct TimerStateParam : engine::Record {
    static void Describe(engine::Type<TimerStateParam>& type);

    float keepTime = 0;  // milliseconds; 0 or less = until somebody ends it
    int32_t iState = 0;  // not 0 while it holds the character
};

struct LimitParam : TimerStateParam {
    static void Describe(engine::Type<LimitParam>& type);

    // What `iState` says here.
    enum Kind : int32_t {
        None = 0,
        Stunned = 1,
        Stopped = 2,
        Rooted = 4,         // no running
        Disarmed = 5,       // no normal attacks
        StunnedByBuff = 6,  // and the buff goes with it
        Silenced = 7,       // nothing but normal attacks
        Floating = 8,
        Flying = 9
    };

    bool bStopActor = false;
    int32_t buffid = 0;  // the kind of buff that goes with it

    // Whether this limit alone lets the character do so.
    bool TestCanDo(const StateParameter& param) const;
};

struct FearParam : TimerStateParam {
    static void Describe(engine::Type<FearParam>& type);
};

struct SheepParam : TimerStateParam {
    static void Describe(engine::Type<SheepParam>& type);

    int32_t iResID = 0;
};

struct DizzyParam : engine::Record {
    static void Describe(engine::Type<DizzyParam>& type);

    float keepTime = 0;  // seconds
};

struct CharmParam : engine::Record {
    static void Describe(engine::Type<CharmParam>& type);

    float keepTime = 0;  // seconds
    int32_t iState = 0;
    int32_t nTeamType = 0;
};

struct DisarmParam : engine::Record {
    static void Describe(engine::Type<DisarmParam>& type);

    float keepTime = 0;  // seconds
    int32_t iState = 0;
};

// A hit, as the one who takes it keeps it.
struct BehitParam : engine::Record {
    static void Describe(engine::Type<BehitParam>& type);

    int32_t hp = 0;  // by how much they change
    DamageDisplayType displayType = {};
    engine::Ptr<DamageParam> damgageInfo;

    void clean();
};

}  // namespace QEND
