#include "engine/network/HttpConnections.h"

#include <csignal>
#include <stdexcept>
#include <utility>

#include "engine/network/HttpConnection.h"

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

void HttpConnections::SetTransferLimit(size_t perServer) {
    {
        std::lock_guard lock(mutex_);
        transferLimit_ = perServer;
    }
    connectionFreed_.notify_all();
}

std::unique_ptr<HttpConnections::Connection> HttpConnections::TryAcquireConnection(
    const std::string& server, std::chrono::steady_clock::time_point deadline, const std::stop_token& stop) {
    std::unique_lock lock(mutex_);
    Server& entry = servers_[server];
    if (!connectionFreed_.wait_until(lock, stop, deadline, [&] { return entry.busyCount < transferLimit_; }))
        return nullptr;
    std::unique_ptr<Connection> connection;
    if (entry.idle.empty()) {
        connection = std::make_unique<Connection>();
    } else {
        connection = std::move(entry.idle.back());
        entry.idle.pop_back();
    }
    ++entry.busyCount;
    return connection;
}

void HttpConnections::ReleaseConnection(const std::string& server, std::unique_ptr<Connection> connection) {
    {
        std::lock_guard lock(mutex_);
        Server& entry = servers_[server];
        --entry.busyCount;
        if (entry.idle.size() < MaxIdle) entry.idle.push_back(std::move(connection));
    }
    // Wakes all waiting threads, since they may wait for different servers.
    connectionFreed_.notify_all();
}

}  // namespace engine
