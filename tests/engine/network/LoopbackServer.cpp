#include "engine/network/LoopbackServer.h"

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <stdexcept>

std::string LoopbackServer::Connection::ReadUntil(std::string_view end) {
    std::string text;
    char piece[4096];
    while (end.empty() || text.find(end) == text.npos) {
        ssize_t count = recv(handle_, piece, sizeof piece, 0);
        if (count <= 0) break;
        text.append(piece, static_cast<size_t>(count));
    }
    return text;
}

bool LoopbackServer::Connection::Send(std::string_view bytes) {
    while (!bytes.empty()) {
        ssize_t count = send(handle_, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        if (count <= 0) return false;
        bytes.remove_prefix(static_cast<size_t>(count));
    }
    return true;
}

void LoopbackServer::Connection::Reset() {
    sockaddr nowhere{};
    nowhere.sa_family = AF_UNSPEC;
    connect(handle_, &nowhere, sizeof nowhere);
}

LoopbackServer::LoopbackServer(Serve serve, bool ipv6)
    : serve_(std::move(serve)), listener_(socket(ipv6 ? AF_INET6 : AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
    sockaddr_in6 address{};
    socklen_t size = sizeof address;
    if (ipv6) {
        address.sin6_family = AF_INET6;
        address.sin6_addr = in6addr_loopback;
    } else {
        auto& ipv4 = reinterpret_cast<sockaddr_in&>(address);
        ipv4.sin_family = AF_INET;
        ipv4.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        size = sizeof ipv4;
    }
    auto* plain = reinterpret_cast<sockaddr*>(&address);
    if (bind(listener_, plain, size) != 0 || listen(listener_, 64) != 0 || getsockname(listener_, plain, &size) != 0) {
        close(listener_);
        throw std::runtime_error("no loopback server");
    }
    port_ = ntohs(address.sin6_port);
    acceptor_ = std::thread([this] { Accept(); });
}

LoopbackServer::~LoopbackServer() {
    shutdown(listener_, SHUT_RDWR);
    acceptor_.join();
    close(listener_);
    {
        std::lock_guard lock(mutex_);
        for (int handle : handles_) shutdown(handle, SHUT_RDWR);
    }
    for (std::thread& thread : threads_) thread.join();
    for (int handle : handles_) close(handle);
}

int LoopbackServer::ConnectionCount() {
    std::lock_guard lock(mutex_);
    return static_cast<int>(handles_.size());
}

void LoopbackServer::Accept() {
    while (true) {
        int handle = accept4(listener_, nullptr, nullptr, SOCK_CLOEXEC);
        if (handle < 0) return;
        std::lock_guard lock(mutex_);
        handles_.push_back(handle);
        threads_.emplace_back([this, handle] {
            Connection connection(handle);
            serve_(connection);
            shutdown(handle, SHUT_RDWR);
        });
    }
}
