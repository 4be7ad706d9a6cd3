/*
 * Registers each event of core/GameEvent.def for scripts, under its own name.
 */
#include "core/GameEvent.h"

#include "core/EventNames.h"

namespace QEND {

void Describe(engine::Type<GameEvent>& type) {
#define GAME_EVENT(name, ...) type.Name(#name, name);
#include "core/GameEvent.def"
#undef GAME_EVENT
}

}  // namespace QEND
