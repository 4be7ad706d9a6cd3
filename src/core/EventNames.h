// The events by their names, with what they bring, by its place in the EventParameter: `int1` is intParameter1, `text`
// stringParameter, `go` goParameter, `msg` the server's record. For sources: a header that included this would pass it
// on to everybody.
#pragma once

#include "core/GameEvent.h"

namespace QEND {

enum GameEvent : int32_t {
#define GAME_EVENT(name) name,
#include "core/GameEvent.def"
#undef GAME_EVENT
};

}  // namespace QEND
