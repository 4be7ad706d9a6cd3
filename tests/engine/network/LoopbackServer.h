// A server inside the test: every connection to its port runs one function on a thread of its own. The function may
// wait on the peer for as long as it likes; the server's end wakes and joins it.
#pragma once

#include <cstdint>
#include <functional>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "Listener.h"

class LoopbackServer {
public:
    class Connection {
    public:
        explicit Connection(int handle) : handle_(handle) {}

        // Returns the bytes that have arrived, as soon as `end` is among them or the peer has closed the connection.
        std::string ReadUntil(std::string_view end);
        // Returns false if the peer has gone.
        bool Send(std::string_view bytes);
        void WaitForPeer() { ReadUntil({}); }
        // Ends the connection with a reset, so that the peer's next call fails.
        void Reset();

    private:
        int handle_;
    };
    using Serve = std::function<void(Connection& connection)>;

    explicit LoopbackServer(Serve serve, bool ipv6 = false);
    ~LoopbackServer();

    int Port() const { return listener_.port; }
    int ConnectionCount();

private:
    void Accept();

    const Serve serve_;
    const Listener listener_;
    std::mutex mutex_;
    std::vector<int> handles_;
    std::vector<std::thread> threads_;
    std::thread acceptor_;  // the last member, since it uses the others
};
