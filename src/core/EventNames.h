// The events by their names, with what they bring, by its place in the EventParameter: `int1` is intParameter1, `text`
// stringParameter, `go` goParameter, `msg` the server's record, MsgData where that is now one, now another. For
// sources: a header that included this would pass it on to everybody.
#pragma once

#include <string_view>

#include "core/GameEvent.h"
#include "engine/type/NameOf.h"

namespace QEND {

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

// Whether the event may bring such a record.
template <class M>
constexpr bool Brings(GameEvent event) {
    return EventRecords[event] == engine::className<M> || EventRecords[event] == "MsgData";
}

inline void TheEventBringsAnotherRecord() {}  // the compiler names it where it refuses one

template <class M>
consteval EventWith<M>::EventWith(GameEvent event) : event(event) {
    if (!Brings<M>(event)) TheEventBringsAnotherRecord();
}

}  // namespace QEND
