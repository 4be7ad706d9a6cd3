// A worker thread: start, ask to stop, join, or abandon one that hangs in a call. What the body throws is logged and
// ends the thread only. For locks, atomics, sleeping and thread-local values the standard library serves as it is.
#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <stop_token>
#include <string>
#include <thread>

namespace engine {

class Thread {
public:
    // A body that runs long looks at `stop` now and then, or hands it to the calls that block.
    using Body = std::function<void(std::stop_token stop)>;

    // The name, cut after 15 bytes, is what debuggers and the log show.
    explicit Thread(std::string name = "worker") : name_(std::move(name)) {}
    Thread(Thread&&) = default;
    Thread& operator=(Thread&&) = delete;
    // Asks the body to stop and waits for it.
    ~Thread();

    // The body of an earlier start must have ended.
    void Start(Body body);
    bool IsRunning() const { return state_ && state_->running; }
    void RequestStop() { thread_.request_stop(); }
    void Join();

    // Asks to stop and no longer waits. The body must own everything it touches, and leave its results in an object
    // that it shares with the starter: dropping that object is what keeps a late result from counting. Nothing is
    // logged any more.
    void Abandon();

private:
    struct State {
        std::atomic<bool> running = true, abandoned = false;
    };

    std::string name_;
    std::shared_ptr<State> state_;
    std::jthread thread_;
};

}  // namespace engine
