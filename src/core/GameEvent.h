// The number of an event on the event bus; scripts use the same numbers. Whoever raises or hears one by its name, such
// as GE_PLAYER_VIP, includes core/EventNames.h: a new event compiles only those again.
#pragma once

#include "engine/type/Type.h"

namespace QEND {

enum GameEvent : int32_t;

void Describe(engine::Type<GameEvent>& type);

}  // namespace QEND
