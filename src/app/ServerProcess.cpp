#include "app/ServerProcess.h"

#include <fcntl.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <memory>
#include <stdexcept>

#include "engine/base/Log.h"

namespace app {
namespace {

constexpr const char* noAnswerMessage = "the sample server does not come up";

// Logs the server's lines until it ends. `startError` becomes an empty text once a line says that the server listens;
// if it ends before, its last message.
void LogServerLines(int output, std::promise<std::string> startError) {
    std::unique_ptr<FILE, int (*)(FILE*)> stream(fdopen(output, "r"), std::fclose);
    char line[4096];
    bool isStarting = true;
    std::string lastMessage = noAnswerMessage;
    while (std::fgets(line, sizeof line, stream.get())) {
        std::string text(line);
        while (!text.empty() && text.back() == '\n') text.pop_back();
        engine::log::Info(text);
        // Only messages count: the call stack of a failed script, which follows its message, has no "server: ".
        if (text.starts_with("server: ")) lastMessage = text;
        if (isStarting && text.starts_with("server: listens")) {
            startError.set_value("");
            isStarting = false;
        }
    }
    if (isStarting) startError.set_value(lastMessage);
}

}  // namespace

ServerProcess::ServerProcess(const std::string& program, const std::vector<std::string>& arguments) {
    std::vector<char*> argv{const_cast<char*>(program.c_str())};
    for (const std::string& argument : arguments) argv.push_back(const_cast<char*>(argument.c_str()));
    argv.push_back(nullptr);
    int output[2];
    if (pipe2(output, O_CLOEXEC) != 0) throw std::runtime_error("the sample server cannot be started: no pipe");
    process_ = fork();
    if (process_ == 0) {
        prctl(PR_SET_PDEATHSIG, SIGTERM);  // ends the server also when the client is killed
        for (int stream : {STDOUT_FILENO, STDERR_FILENO}) dup2(output[1], stream);
        execv(program.c_str(), argv.data());
        _exit(127);
    }
    close(output[1]);
    if (process_ < 0) {
        close(output[0]);
        throw std::runtime_error("the sample server cannot be started");
    }
    std::promise<std::string> startError;
    startError_ = startError.get_future();
    logThread_ = std::thread(LogServerLines, output[0], std::move(startError));
}

ServerProcess::~ServerProcess() {
    kill(process_, SIGTERM);
    // The server still saves its players' progress, which takes seconds on a busy disk. If it hangs, the game ends all
    // the same, after ten seconds.
    bool ended = false;
    for (int i = 0; i < 500 && !ended; ++i) {
        ended = waitpid(process_, nullptr, WNOHANG) != 0;
        if (!ended) std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
    if (!ended) {
        kill(process_, SIGKILL);
        waitpid(process_, nullptr, 0);
    }
    logThread_.join();
}

std::string ServerProcess::WaitUntilListeningOrError() {
    const bool isKnown = startError_.wait_for(std::chrono::seconds(30)) == std::future_status::ready;
    return isKnown ? startError_.get() : noAnswerMessage;
}

}  // namespace app
