// The sample world's server, started beside the client and ended with it. Its lines go to the client's log.
#pragma once

#include <sys/types.h>

#include <string>
#include <thread>

namespace app {

class ServerProcess {
public:
    // Starts the program and waits until it listens, for ten seconds at the most. `settings` is the file through which
    // the two agree on address and key. Throws std::runtime_error when it does not come up.
    ServerProcess(const std::string& program, const std::string& settings, const std::string& world);
    ~ServerProcess();
    ServerProcess(const ServerProcess&) = delete;
    ServerProcess& operator=(const ServerProcess&) = delete;

private:
    void Stop();

    pid_t process_ = -1;
    std::thread lines_;
};

}  // namespace app
