// How many of the server's messages reach the game: each raises an event that carries its record. Tables list them,
// with what little some of them do besides; the others are heard directly.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "core/GameEvent.h"
#include "net/MsgData.h"
#include "net/MsgId.h"

namespace QEND {

// What a relay does before the event of its message with the record M; false when that was all.
template <class M>
struct Work {
    bool (*call)(MsgData& msg) = nullptr;
};

struct Relay {
    template <class M>
    constexpr Relay(std::string_view handler, MsgId<M> cmd, EventWith<std::type_identity_t<M>> event,
                    std::string_view log = {}, Work<M> before = {})
        : handler(handler), cmd(cmd), event(event), log(log), before(before.call) {}

    std::string_view handler;  // its name as a method of NetLogicGame, for scripts
    int16_t cmd;               // 0 when no message comes here: only scripts call it
    GameEvent event;           // GE_NONE when it raises none
    std::string_view log;      // see RecordLog.h
    bool (*before)(MsgData& msg);
};

// The relays of the login, the world and its fights, and those of the single features.
std::span<const Relay> WorldRelays();
std::span<const Relay> FeatureRelays();
// The relays whose messages have no record.
std::span<const Relay> ScriptRelays();

// The record has to be of the message's class.
void Pass(const Relay& relay, engine::Ptr<MsgData> msg);

}  // namespace QEND
