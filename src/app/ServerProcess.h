// The sample world's server, started beside the client and ended with it. Its lines go to the client's log.
#pragma once

#include <sys/types.h>

#include <future>
#include <string>
#include <thread>
#include <vector>

namespace app {

class ServerProcess {
public:
    // Starts the program and goes on. Throws std::runtime_error when that cannot be done.
    ServerProcess(const std::string& program, const std::vector<std::string>& arguments);
    ~ServerProcess();
    ServerProcess(const ServerProcess&) = delete;
    ServerProcess& operator=(const ServerProcess&) = delete;

    // Waits until it listens, for half a minute at the most. Empty then; else what it has said last. Once only.
    std::string WhyNotUp();

private:
    pid_t process_ = -1;
    std::future<std::string> failure_;
    std::thread lines_;
};

}  // namespace app
