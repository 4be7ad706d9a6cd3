// A relay raises an event that carries the record of a server's message. The tables list the relays, with what some of
// them do before the event; all other messages are handled directly.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "core/GameEvent.h"
#include "net/MsgData.h"
#include "net/MsgId.h"

namespace QEND {

// A function that a relay calls before it raises the event. It returns false when no event shall be raised.
template <class M>
struct BeforeEvent {
    bool (*call)(MsgData& msg) = nullptr;
};

struct Relay {
    template <class M>
    constexpr Relay(std::string_view scriptMethod, MsgId<M> cmd, EventWith<std::type_identity_t<M>> event,
                    std::string_view logTemplate = {}, BeforeEvent<M> beforeEvent = {})
        : scriptMethod(scriptMethod), cmd(cmd), event(event), logTemplate(logTemplate), beforeEvent(beforeEvent.call) {}

    std::string_view scriptMethod;  // the name of this relay as a method of NetLogicGame, for scripts
    int16_t cmd;                    // 0: no message; only scripts call this relay
    GameEvent event;                // GE_NONE: no event
    std::string_view logTemplate;   // see RecordLog.h
    bool (*beforeEvent)(MsgData& msg);
};

// Returns the relays for the login, the world and its fights.
std::span<const Relay> WorldRelays();
// Returns the relays for the features of the game.
std::span<const Relay> FeatureRelays();
// Returns the relays that only scripts call.
std::span<const Relay> RelaysWithoutMessage();

// Logs the message, and raises the relay's event unless `beforeEvent` returns false. The record has to be of the
// message's class.
void HandleRelayMessage(const Relay& relay, engine::Ptr<MsgData> msg);

}  // namespace QEND
