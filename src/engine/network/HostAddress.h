// Internet addresses as text, and the look-up of host names.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/network/SocketError.h"

namespace engine {

// The numbers are those the game and its scripts know.
enum class AddressFamily : int32_t { IPv4 = 2, IPv6 = 23 };

struct HostAddress {
    std::string text;
    AddressFamily family = AddressFamily::IPv4;

    bool operator==(const HostAddress&) const = default;
};

// All addresses of a host, the system's favourite first; an address as text gives itself. Blocks, for many seconds when
// the network hangs: keep it off the main thread.
std::vector<HostAddress> Resolve(const std::string& host);

}  // namespace engine
