// A wish to change the state of a character.
#pragma once

#include <cstdint>

namespace QEND {

enum ACTOR_STATE : int32_t { AS_NONE = 0, AS_STAND = 2, AS_RUN = 3, AS_DEATH = 4 };

struct StateParameter {
    ACTOR_STATE state = AS_NONE;
    int32_t skillID = 0;
};

}  // namespace QEND
