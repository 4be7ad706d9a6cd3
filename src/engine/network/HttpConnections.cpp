#include "engine/network/HttpConnections.h"

#include <csignal>
#include <stdexcept>
#include <utility>

#include "engine/network/HttpLine.h"

namespace engine {
namespace {

// The most unused connections that are kept for a server. More are rarely needed again soon.
constexpr size_t MaxIdle = 4;

}  // namespace

HttpConnections::HttpConnections() {
    static const bool ready = [] {
        std::signal(SIGPIPE, SIG_IGN);  // a server that hangs up while it is written to does not end the program
        return curl_global_init(CURL_GLOBAL_DEFAULT) == CURLE_OK;
    }();
    if (!ready) throw std::runtime_error("curl does not start");
}

HttpConnections::~HttpConnections() = default;

void HttpConnections::SetLimit(size_t perServer) {
    {
        std::lock_guard lock(mutex_);
        limit_ = perServer;
    }
    freed_.notify_all();
}

std::unique_ptr<HttpConnections::Connection> HttpConnections::Take(const std::string& server,
                                                                   std::chrono::steady_clock::time_point until,
                                                                   const std::stop_token& stop) {
    std::unique_lock lock(mutex_);
    Server& wanted = servers_[server];
    if (!freed_.wait_until(lock, stop, until, [&] { return wanted.busy < limit_; })) return nullptr;
    std::unique_ptr<Connection> line;
    if (wanted.idle.empty()) {
        line = std::make_unique<Connection>();
    } else {
        line = std::move(wanted.idle.back());
        wanted.idle.pop_back();
    }
    ++wanted.busy;
    return line;
}

void HttpConnections::GiveBack(const std::string& server, std::unique_ptr<Connection> line) {
    {
        std::lock_guard lock(mutex_);
        Server& used = servers_[server];
        --used.busy;
        if (used.idle.size() < MaxIdle) used.idle.push_back(std::move(line));
    }
    // Wakes all waiting threads, since they may wait for different servers.
    freed_.notify_all();
}

}  // namespace engine
