// The switches of a game's log. The game gives them to the threads of its connection, so that their lines follow the
// same settings:
//
//     thread.Start([log = LogSwitches::GetGameSwitches()](std::stop_token stop) {
//         LogSwitches::ThreadScope logging(log);
//         ...
#pragma once

#include <atomic>
#include <deque>
#include <mutex>
#include <string>

#include "engine/base/Record.h"

namespace QEND {

class LogSwitches : public engine::Record {
public:
    static engine::Ptr<LogSwitches> GetGameSwitches();
    // Returns the switches for the calling thread; null on a thread that belongs to no game.
    static LogSwitches* FindGameSwitches();

    class ThreadScope {
    public:
        explicit ThreadScope(engine::Ptr<LogSwitches> switches);
        ~ThreadScope();
        ThreadScope(const ThreadScope&) = delete;
        ThreadScope& operator=(const ThreadScope&) = delete;
    };

    std::atomic<bool> mGMSwitch = true;  // for the tools of game masters, not for the log
    std::atomic<bool> mDebugInfo = true;
    std::atomic<bool> ShowAILog = false;
    // Whether the sinks write.
    std::atomic<bool> log = true, error = true, warning = true;

    std::mutex queueLock;
    std::deque<std::string> sQueueMsg;
};

}  // namespace QEND
