// Defines the events' names. Include it in sources only: a header that includes it has all its users compiled again for
// each new event.
#pragma once

#include <string_view>

#include "core/GameEvent.h"
#include "engine/type/NameOf.h"

namespace QEND {

// The events of the event bus, which EventMgr raises. Short names tell what an event carries in its EventParameter:
// `msg` is msgParameter, with the class of the record, `int` is intParameter, `int1` intParameter1, `text`
// stringParameter, `go` goParameter, and so on. Where the record is MsgData, its class isn't always the same.
enum GameEvent : int32_t {
#define GAME_EVENT(name, ...) name,
#include "core/GameEvent.def"
#undef GAME_EVENT
};

inline constexpr std::string_view EventRecords[] = {
#define GAME_EVENT(name, ...) #__VA_ARGS__,
#include "core/GameEvent.def"
#undef GAME_EVENT
};

// Returns whether the event may carry a record of the class M.
template <class M>
constexpr bool CanCarryRecord(GameEvent event) {
    return EventRecords[event] == engine::className<M> || EventRecords[event] == "MsgData";
}

template <class M>
consteval EventWith<M>::EventWith(GameEvent event) : event(event) {
    if (!CanCarryRecord<M>(event)) throw "the event carries another record";
}

}  // namespace QEND
