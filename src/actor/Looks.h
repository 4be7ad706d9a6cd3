// For each part of a player's look: the member of BaseAttr that holds it, and the function that shows it.
#pragma once

#include "actor/BaseAttr.h"

namespace QEND {

class ActorObj;

struct LookPart {
    EModelChange type;
    int32_t BaseAttr::*attribute;
    void (*show)(ActorObj& actor, const BaseAttr& looks);
};

// Returns the part of the look for this EModelChange; null if nobody sees it.
const LookPart* FindLookPart(int32_t modelChange);

}  // namespace QEND
