/*
 * Asks the system's resolver for a host and returns its addresses in numeric form, in the order
 * found.
 */
#include "engine/network/HostAddress.h"

#include <netdb.h>
#include <sys/socket.h>

#include <memory>

namespace engine {

std::vector<HostAddress> ResolveHost(const std::string& host) {
    addrinfo hints{};
    // Without a socket type, the same address can come back once for each type.
    hints.ai_socktype = SOCK_STREAM;
    addrinfo* found = nullptr;
    int failure = getaddrinfo(host.c_str(), nullptr, &hints, &found);
    if (failure != 0) throw SocketError("cannot find " + host + ": " + gai_strerror(failure), failure);
    // Holds the head of the list, because the loop moves `found` on.
    std::unique_ptr<addrinfo, void (*)(addrinfo*)> owner(found, freeaddrinfo);

    std::vector<HostAddress> addresses;
    for (; found; found = found->ai_next) {
        char text[NI_MAXHOST];
        if (getnameinfo(found->ai_addr, found->ai_addrlen, text, sizeof text, nullptr, 0, NI_NUMERICHOST) == 0)
            addresses.push_back({text, found->ai_family == AF_INET6 ? AddressFamily::IPv6 : AddressFamily::IPv4});
    }
    return addresses;
}

}  // namespace engine
