// The events by their names. For sources: a header that included this would pass it on to everybody.
#pragma once

#include "core/GameEvent.h"

namespace QEND {

enum GameEvent : int32_t {
#define GAME_EVENT(name) name,
#include "core/GameEvent.def"
#undef GAME_EVENT
};

}  // namespace QEND
