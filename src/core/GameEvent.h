// The number of an event on the event bus; scripts use the same numbers. Files that use events by name, such as
// GE_PLAYER_VIP, include core/EventNames.h: only these files are compiled again for a new event.
#pragma once

#include "engine/type/Type.h"

namespace QEND {

enum GameEvent : int32_t;

// The type of a parameter that takes only events which carry the record M. One passes the event's name; an event with
// another record doesn't compile.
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
