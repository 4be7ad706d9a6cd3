// The events by their names, with what they bring, by its place in the EventParameter: `int1` is intParameter1, `text`
// stringParameter, `go` goParameter, `msg` the server's record, MsgData where that is now one, now another. For sources:
// a header that included this would pass it on to everybody.
#pragma once

#include "core/GameEvent.h"

namespace QEND {

class MsgData;

enum GameEvent : int32_t {
#define GAME_EVENT(name, ...) name,
#include "core/GameEvent.def"
#undef GAME_EVENT
};

// Its address stands for the class of a record.
template <class M = void>
inline constexpr char RecordClass = 0;

inline constexpr const char* EventRecords[] = {
#define GAME_EVENT(name, ...) &RecordClass<__VA_OPT__(struct) __VA_ARGS__>,
#include "core/GameEvent.def"
#undef GAME_EVENT
};

// Whether the event may bring such a record.
template <class M>
constexpr bool Brings(GameEvent event) {
    const char* record = EventRecords[event];
    return record == &RecordClass<M> || record == &RecordClass<MsgData>;
}

inline void TheEventBringsAnotherRecord() {}  // the compiler names it where it refuses one

template <class M>
consteval EventWith<M>::EventWith(GameEvent event) : event(event) {
    if (!Brings<M>(event)) TheEventBringsAnotherRecord();
}

}  // namespace QEND
