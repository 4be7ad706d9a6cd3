// The connections to web servers that one game has: transfers that follow each other share them, and no server gets
// more than the limit at a time. For any thread; outlives the streams that use it.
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

    // Transfers beyond the limit wait for their turn. It is 16 at the start.
    void SetLimit(size_t perServer);

private:
    friend class HttpStream;
    struct Line;
    struct Server {
        size_t busy = 0;
        std::vector<std::unique_ptr<Line>> idle;
    };

    // None when no line became free until then.
    [[nodiscard]] std::unique_ptr<Line> Take(const std::string& server, std::chrono::steady_clock::time_point until,
                                             const std::stop_token& stop);
    void GiveBack(const std::string& server, std::unique_ptr<Line> line);

    std::mutex mutex_;
    std::condition_variable_any freed_;
    size_t limit_ = 16;
    std::map<std::string, Server> servers_;
};

}  // namespace engine
