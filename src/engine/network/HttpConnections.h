// The connections of one game to web servers. Transfers that follow each other share them, and no server has more
// transfers than the limit at a time. Any thread may use it. It has to live longer than the streams that use it.
#pragma once

#include <chrono>
#include <condition_variable>
#include <cstddef>
#include <map>
#include <memory>
#include <mutex>
#include <stop_token>
#include <string>
#include <vector>

namespace engine {

class HttpConnections {
public:
    HttpConnections();
    HttpConnections(const HttpConnections&) = delete;
    HttpConnections& operator=(const HttpConnections&) = delete;
    ~HttpConnections();

    // Sets how many transfers a server may have at a time; others wait for their turn. 16 at the start.
    void SetTransferLimit(size_t perServer);

private:
    friend class HttpStream;
    struct Connection;
    struct Server {
        size_t busyCount = 0;
        std::vector<std::unique_ptr<Connection>> idle;
    };

    // Returns null if no connection became free until then.
    [[nodiscard]] std::unique_ptr<Connection> TryAcquireConnection(const std::string& server,
                                                                   std::chrono::steady_clock::time_point deadline,
                                                                   const std::stop_token& stop);
    void ReleaseConnection(const std::string& server, std::unique_ptr<Connection> connection);

    std::mutex mutex_;
    std::condition_variable_any connectionFreed_;
    size_t transferLimit_ = 16;
    std::map<std::string, Server> servers_;
};

}  // namespace engine
