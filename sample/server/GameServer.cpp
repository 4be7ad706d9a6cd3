/*
 * Runs a world for games that connect over TCP, on one libevent loop. The constructor binds the
 * listening socket, whose callback turns each new connection into a Client. Arriving bytes go to
 * that Client at once, while world time, flushing and the removal of closed clients wait for a
 * tick. Run makes ticks from a timer and measured time; Step makes one with the seconds its caller
 * gives. The callbacks hold raw pointers to the server and its clients, so neither may move while
 * the loop can call them.
 */
#include "server/GameServer.h"

#include <event2/bufferevent.h>
#include <event2/event.h>
#include <event2/listener.h>
#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>

#include <algorithm>
#include <cerrno>
#include <csignal>
#include <stdexcept>
#include <system_error>
#include <utility>

namespace sample {
namespace {

constexpr timeval tick{0, 100'000};
constexpr ptrdiff_t maxStrangers = 50;  // connections that nobody has logged in by

// Small packets are sent at once. A connection that has given no sign for half a minute is closed.
constexpr struct {
    int level, option, value;
} socketOptions[] = {{IPPROTO_TCP, TCP_NODELAY, 1},
                     {SOL_SOCKET, SO_KEEPALIVE, 1},
                     {IPPROTO_TCP, TCP_KEEPIDLE, 10},
                     {IPPROTO_TCP, TCP_KEEPINTVL, 10},
                     {IPPROTO_TCP, TCP_USER_TIMEOUT, 30'000}};

std::string FormatAddress(const sockaddr* address, int size) {
    char host[NI_MAXHOST], port[NI_MAXSERV];
    int failure = getnameinfo(address, static_cast<socklen_t>(size), host, sizeof host, port, sizeof port,
                              NI_NUMERICHOST | NI_NUMERICSERV);
    return failure ? "a game" : std::string(host) + ':' + port;
}

}  // namespace

void GameServer::Free::operator()(event_base* loop) const { event_base_free(loop); }
void GameServer::Free::operator()(evconnlistener* listener) const { evconnlistener_free(listener); }

GameServer::GameServer(World& world, const QEND::PacketUtil& util, const Address& address)
    : world_(world), common_(util), loop_(event_base_new()) {
    sockaddr_storage socketAddress{};
    int size = sizeof socketAddress;
    auto* genericAddress = reinterpret_cast<sockaddr*>(&socketAddress);
    const std::string wrongHostText =
        "--host takes an address of this computer, such as 192.168.1.5, not " + address.host;
    if (evutil_parse_sockaddr_port(address.host.c_str(), genericAddress, &size) != 0)
        throw std::runtime_error(wrongHostText);
    // IPv4 and IPv6 keep the port in different structs. The reference stays bound to the buffer,
    // so it also reads what getsockname writes there later.
    uint16_t& port = socketAddress.ss_family == AF_INET6 ? reinterpret_cast<sockaddr_in6&>(socketAddress).sin6_port
                                                         : reinterpret_cast<sockaddr_in&>(socketAddress).sin_port;
    port = htons(static_cast<uint16_t>(address.port));
    std::signal(SIGPIPE, SIG_IGN);  // a write to a game that has gone must not end the program
    auto accept = [](evconnlistener*, evutil_socket_t handle, sockaddr* peer, int peerSize, void* self) {
        static_cast<GameServer*>(self)->Accept(handle, FormatAddress(peer, peerSize));
    };
    listener_.reset(evconnlistener_new_bind(loop_.get(), accept, this,
                                            LEV_OPT_CLOSE_ON_FREE | LEV_OPT_CLOSE_ON_EXEC | LEV_OPT_REUSEABLE, -1,
                                            genericAddress, size));
    // The text parsed as an address, but no interface of this computer has it. Other failures,
    // such as a port in use, keep their system error.
    if (!listener_ && errno == EADDRNOTAVAIL) throw std::runtime_error(wrongHostText);
    if (!listener_)
        throw std::system_error(errno, std::generic_category(),
                                "cannot listen on " + FormatAddress(genericAddress, size));
    // With port 0 the system has picked one while binding, and only the socket knows which.
    socklen_t length = sizeof socketAddress;
    getsockname(evconnlistener_get_fd(listener_.get()), genericAddress, &length);
    port_ = ntohs(port);
}

// Members go in reverse order of declaration: clients, then the listener, then the loop that both
// were made with. Keep loop_ declared before them.
GameServer::~GameServer() = default;

void GameServer::Run() {
    auto onTick = [](evutil_socket_t, short, void* self) {
        auto* server = static_cast<GameServer*>(self);
        auto now = std::chrono::steady_clock::now();
        // A late tick passes all the time since the last one, so the world doesn't fall behind.
        // With a slowFactor of 2, 0.1 s becomes 0.05 s.
        double passed = std::chrono::duration<double>(now - std::exchange(server->lastTick_, now)).count();
        server->Tick(passed / server->slowFactor);
        // Stop only sets an atomic flag, and the loop's own thread acts on it here, up to about a
        // tick later.
        if (server->stopping_) event_base_loopbreak(server->loop_.get());
    };
    // Without this the first tick would count from whatever lastTick_ held before.
    lastTick_ = std::chrono::steady_clock::now();
    std::unique_ptr<event, void (*)(event*)> timer(event_new(loop_.get(), -1, EV_PERSIST, onTick, this), event_free);
    event_add(timer.get(), &tick);
    event_base_dispatch(loop_.get());
}

void GameServer::Step(double seconds) {
    event_base_loop(loop_.get(), EVLOOP_NONBLOCK);
    Tick(seconds);
}

void GameServer::Tick(double seconds) {
    world_.Tick(seconds);
    for (auto& client : clients_) client->Flush();
    // Closed clients stay in the list until now, so a callback that closes its client doesn't
    // destroy the object it is running in.
    std::erase_if(clients_, [](const auto& client) { return client->IsClosed(); });
}

// Closes the oldest connection that has not logged in, when there are too many of them: they must not keep players out.
void GameServer::LimitUnauthenticatedClients() {
    auto isStranger = [](const auto& client) { return !client->IsClosed() && !client->account; };
    // Runs before the newcomer is added: with 50 strangers one is closed, and the newcomer makes
    // 50 again. New clients are appended, so the first match is the oldest.
    if (std::ranges::count_if(clients_, isStranger) < maxStrangers) return;
    (*std::ranges::find_if(clients_, isStranger))->Close("too many have not logged in");
}

void GameServer::Accept(int handle, const std::string& peer) {
    LimitUnauthenticatedClients();
    for (const auto& [level, option, value] : socketOptions) setsockopt(handle, level, option, &value, sizeof value);
    bufferevent* stream = bufferevent_socket_new(loop_.get(), handle, BEV_OPT_CLOSE_ON_FREE);
    // The callbacks below keep this pointer; it stays valid when the vector grows, because the
    // vector holds only unique_ptrs.
    Client* client = clients_.emplace_back(std::make_unique<Client>(world_, common_, stream, peer)).get();
    auto onRead = [](bufferevent*, void* client) { static_cast<Client*>(client)->HandleArrivedMessages(); };
    auto onEnd = [](bufferevent*, short, void* client) { static_cast<Client*>(client)->Close("the game has gone"); };
    bufferevent_setcb(stream, onRead, nullptr, onEnd, client);
    // The buffer has room for one whole packet; a game that sends more has to wait.
    bufferevent_setwatermark(stream, EV_READ, 0, QEND::PacketHeader::MaxPacketSize);
    bufferevent_enable(stream, EV_READ | EV_WRITE);
}

}  // namespace sample
