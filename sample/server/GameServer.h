// Lets games connect to a sample world. One event loop serves all of it; a program may run several servers, also one
// after the other for the same world.
#pragma once

#include <atomic>
#include <chrono>
#include <memory>
#include <string>
#include <vector>

#include "server/Client.h"
#include "server/World.h"

struct event_base;
struct evconnlistener;

namespace sample {

struct Address {
    std::string host = "127.0.0.1";
    int port = 0;  // 0 takes any free one
};

class GameServer {
public:
    GameServer(World& world, const QEND::PacketUtil& util, const Address& address = {});
    ~GameServer();

    int Port() const { return port_; }
    // Other services of the same program, such as the web site, use this event loop, too.
    event_base* Loop() const { return loop_.get(); }

    // In `Run` the world's time passes this many times slower.
    double slowFactor = 1;
    // Serves until Stop, which any thread may call.
    void Run();
    void Stop() { stopping_ = true; }
    // Call this in a program with a loop of its own: handles what has come in, without waiting, and lets `seconds` pass
    // in the world.
    void Step(double seconds);

    // Sets how messages are delivered, also those that already wait.
    void SetDelivery(const Delivery& delivery) { common_.delivery = delivery; }

    // The connections now open.
    const std::vector<std::unique_ptr<Client>>& Clients() const { return clients_; }

private:
    struct Free {
        void operator()(event_base* loop) const;
        void operator()(evconnlistener* listener) const;
    };

    void Tick(double seconds);
    void LimitUnauthenticatedClients();
    void Accept(int handle, const std::string& peer);

    World& world_;
    ConnectionCommon common_;
    std::unique_ptr<event_base, Free> loop_;
    std::unique_ptr<evconnlistener, Free> listener_;
    int port_ = 0;
    std::vector<std::unique_ptr<Client>> clients_;
    std::chrono::steady_clock::time_point lastTick_;
    std::atomic<bool> stopping_ = false;
};

}  // namespace sample
