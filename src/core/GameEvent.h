// The numbered events that the event bus carries; scripts use the same numbers and names.
#pragma once

#include "engine/type/Type.h"

namespace QEND {

enum GameEvent : int32_t {
#define GAME_EVENT(name) name,
#include "core/GameEvent.def"
#undef GAME_EVENT
};

void Describe(engine::Type<GameEvent>& type);

}  // namespace QEND
