// The process of the sample world's server, which is started beside the client and ends with it. Its output goes to the
// client's log.
#pragma once

#include <sys/types.h>

#include <future>
#include <string>
#include <thread>
#include <vector>

namespace app {

class ServerProcess {
public:
    // Starts the program, and doesn't wait for it. Throws std::runtime_error when it can't be started.
    ServerProcess(const std::string& program, const std::vector<std::string>& arguments);
    ~ServerProcess();
    ServerProcess(const ServerProcess&) = delete;
    ServerProcess& operator=(const ServerProcess&) = delete;

    // Waits until the server listens, for half a minute at the most. Gives an empty text then, or else what went wrong.
    // Call it only once.
    std::string WaitUntilListeningOrError();

private:
    pid_t process_ = -1;
    std::future<std::string> startError_;
    std::thread logThread_;
};

}  // namespace app
