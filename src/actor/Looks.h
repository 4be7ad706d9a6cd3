// The parts of a player's look: where his figures have each of them, and what is seen of it.
#pragma once

#include "actor/BaseAttr.h"

namespace QEND {

class ActorObj;

struct Look {
    EModelChange type;
    int32_t BaseAttr::*figure;
    void (*show)(ActorObj& actor, const BaseAttr& looks);
};

// None for what nobody sees.
const Look* FindLook(int32_t type);

}  // namespace QEND
