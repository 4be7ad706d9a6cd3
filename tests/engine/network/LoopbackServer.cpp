/*
 * One thread accepts connections and starts another thread for each, which runs the serve
 * function. Handles and threads are collected under the mutex, and the sockets stay open until the
 * destructor, so a handle's number can't pass to another socket while it is in the list.
 */
#include "engine/network/LoopbackServer.h"

#include <sys/socket.h>
#include <unistd.h>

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
        // MSG_NOSIGNAL turns a lost peer into an error instead of a SIGPIPE, which would end the
        // test program.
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
    : serve_(std::move(serve)), listener_(64, 0, ipv6), acceptor_([this] { Accept(); }) {}

LoopbackServer::~LoopbackServer() {
    listener_.Stop();
    acceptor_.join();
    {
        std::lock_guard lock(mutex_);
        for (int handle : handles_) shutdown(handle, SHUT_RDWR);
    }
    // Joined without the lock, since a serve function may still call ConnectionCount. The lists no
    // longer change once the acceptor has ended.
    for (std::thread& thread : threads_) thread.join();
    for (int handle : handles_) close(handle);
}

int LoopbackServer::ConnectionCount() {
    std::lock_guard lock(mutex_);
    return static_cast<int>(handles_.size());
}

void LoopbackServer::Accept() {
    while (true) {
        int handle = listener_.Accept();
        if (handle < 0) return;
        std::lock_guard lock(mutex_);
        handles_.push_back(handle);
        threads_.emplace_back([this, handle] {
            Connection connection(handle);
            serve_(connection);
            // Tells the peer that the answer is over, but leaves closing to the destructor.
            shutdown(handle, SHUT_RDWR);
        });
    }
}
