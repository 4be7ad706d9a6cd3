// Internet addresses as text, and the look-up of host names.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/network/SocketError.h"

namespace engine {

// The numbers are those that the game and its scripts know.
enum class AddressFamily : int32_t { IPv4 = 2, IPv6 = 23 };

struct HostAddress {
    std::string text;
    AddressFamily family = AddressFamily::IPv4;

    bool operator==(const HostAddress&) const = default;
};

// Returns all addresses of a host, the one that the system prefers first; for a text that is an address already, that
// address. Throws SocketError when the host can't be found. Blocks, for many seconds when the network hangs, so don't
// call it on the main thread.
std::vector<HostAddress> ResolveHost(const std::string& host);

}  // namespace engine
