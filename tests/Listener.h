// A port of this machine that takes connections and says nothing by itself.
#pragma once

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <stdexcept>

class Listener {
public:
    // Listens on the port `requestedPort`, or on any free one for 0. One connection more than `backlog` can wait to be
    // accepted; the next gets no answer at all. With a negative `backlog` the port is only reserved, and refuses all
    // connections.
    explicit Listener(int backlog = 8, int requestedPort = 0, bool ipv6 = false)
        : socket_(socket(ipv6 ? AF_INET6 : AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
        sockaddr_in6 address{};
        address.sin6_family = ipv6 ? AF_INET6 : AF_INET;
        address.sin6_port = htons(static_cast<uint16_t>(requestedPort));  // also the port of an IPv4 address
        if (ipv6)
            address.sin6_addr = in6addr_loopback;
        else
            reinterpret_cast<sockaddr_in&>(address).sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        const int reuse = requestedPort != 0;
        setsockopt(socket_, SOL_SOCKET, SO_REUSEADDR, &reuse, sizeof reuse);
        socklen_t size = ipv6 ? sizeof address : sizeof(sockaddr_in);
        auto* genericAddress = reinterpret_cast<sockaddr*>(&address);
        if (bind(socket_, genericAddress, size) != 0 || (backlog >= 0 && listen(socket_, backlog) != 0) ||
            getsockname(socket_, genericAddress, &size) != 0)
            throw std::runtime_error("no port");
        port = ntohs(address.sin6_port);
    }
    Listener(const Listener&) = delete;
    Listener& operator=(const Listener&) = delete;
    ~Listener() { close(socket_); }

    // Waits for the next connection and returns it; the caller closes it. Returns -1 after Stop, which also ends a call
    // that waits already.
    int Accept() const { return accept4(socket_, nullptr, nullptr, SOCK_CLOEXEC); }
    void Stop() const { shutdown(socket_, SHUT_RDWR); }

    int port = 0;

private:
    const int socket_;
};
