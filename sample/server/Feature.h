// A feature of the game beside walking and fighting (guilds, letters, mounts...), whole in files of its own: what it
// keeps, which requests it answers, what a game is sent at the start. Features.cpp lists them all.
//
//     using Letters = std::vector<Letter>;                     // any plain type
//     role.featureData.GetOrAdd<Letters>().push_back(letter);  // made on first use
//
//     constexpr Handler letterHandlers[] = {{NetMsgDef::C_OpenMail, Needs::Role, Call<OpenLetter>}};
//     const Feature letters{.name = "letters", .handlers = letterHandlers, .onConnected = SendLettersOnConnect,
//                           .write = SaveLetters, .read = LoadLetters};
#pragma once

#include <span>
#include <string_view>

#include "engine/text/Json.h"
#include "net/MsgId.h"
#include "server/World.h"

namespace QEND {
class NetReadBuffer;
}

namespace sample {

class Client;

// The state of a player that a request needs.
enum class Needs { Nothing, Login, Role };

// The request is null when its body is empty.
using HandlerFunction = void (*)(World& world, Client& client, const QEND::MsgData* request);

// An answer to requests with the record M.
template <class M>
struct TypedHandlerFunction {
    HandlerFunction call;
};

struct Handler {
    template <class M>
    constexpr Handler(QEND::MsgId<M> cmd, Needs needs, TypedHandlerFunction<M> answer)
        : Handler(cmd, needs, answer.call) {}
    // Makes a handler whose answer does not look at the request.
    constexpr Handler(int16_t cmd, Needs needs, HandlerFunction answer) : cmd(cmd), needs(needs), call(answer) {}

    int16_t cmd;
    Needs needs;
    HandlerFunction call;
};

// Answers a request that only scripts of the game know: the protocol has no record for it.
struct ScriptHandler {
    int16_t cmd;
    void (*call)(World& world, Client& client, QEND::NetReadBuffer& body);  // its client plays a role
};

namespace detail {
template <class T>
T RequestOf(void (*)(World&, Client&, const T&));
}

// Makes an answer of a function that takes the record of its request.
template <auto handler, class M = decltype(detail::RequestOf(handler))>
constexpr TypedHandlerFunction<M> Call = {[](World& world, Client& client, const QEND::MsgData* request) {
    handler(world, client, static_cast<const M&>(*request));
}};

// A feature leaves out what it doesn't need.
struct Feature {
    std::string_view name;  // of its section in the accounts file
    std::span<const Handler> handlers = {};
    std::span<const ScriptHandler> scriptHandlers = {};
    // The player has chosen the role; not after a lost connection.
    void (*onRoleChosen)(World& world, Role& role) = nullptr;
    // The role's game comes in, at the start or after a lost connection. It has to be sent all that it should know of
    // this feature, also what has ended, as it may have missed that.
    void (*onConnected)(World& world, Role& role) = nullptr;
    // The role stops playing, or a new game doesn't go on where it stood. Not called when it only changes the map.
    void (*onRoleLeft)(World& world, Role& role) = nullptr;
    void (*onStep)(World& world) = nullptr;  // ten times a second
    // Write and read the data that a role and the world keep from one run of the server to the next. Data that was
    // written as an empty object is not read again.
    engine::Json (*write)(const Role& role) = nullptr;
    void (*read)(World& world, Role& role, const engine::Json& json) = nullptr;
    engine::Json (*writeWorld)(const World& world) = nullptr;
    void (*readWorld)(World& world, const engine::Json& json) = nullptr;
};

std::span<const Feature* const> Features();

}  // namespace sample
