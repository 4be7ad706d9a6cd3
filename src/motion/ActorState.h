// The states of characters. A file that only passes a state on declares the type ahead: `enum ACTOR_STATE : int32_t;`.
#pragma once

#include <cstdint>

namespace QEND {

// The states of characters by their numbers. ActorObj has functions for the usual questions and changes: IsStanding,
// Run, FallDead.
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

}  // namespace QEND
