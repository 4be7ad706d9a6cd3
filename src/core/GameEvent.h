// The number of an event on the event bus; scripts use the same numbers. Whoever raises or hears one by its name, such
// as GE_PLAYER_VIP, includes core/EventNames.h: a new event compiles only those again.
#pragma once

#include "engine/type/Type.h"

namespace QEND {

enum GameEvent : int32_t;

// An event that brings the record M of a server's message. Any event by its name becomes one, and that with another
// record does not compile.
template <class M>
struct EventWith {
    consteval EventWith(GameEvent event);  // core/EventNames.h
    constexpr operator GameEvent() const { return event; }

    GameEvent event;
};
// Any event, also one that is known at run time only.
template <>
struct EventWith<void> {
    constexpr EventWith(GameEvent event) : event(event) {}
    constexpr operator GameEvent() const { return event; }

    GameEvent event;
};

void Describe(engine::Type<GameEvent>& type);

}  // namespace QEND
