// A worker thread: start it, ask it to stop, join it, or abandon one that hangs in a call. An exception of its body is
// logged and ends only the thread. For locks, atomics, sleeping and thread-local values use the standard library.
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
    // A body that runs long has to check `stop` now and then, or pass it to the calls that block.
    using Body = std::function<void(std::stop_token stop)>;

    // The name, cut after 15 bytes, is what debuggers and the log show.
    explicit Thread(std::string name = "worker") : name_(std::move(name)) {}
    Thread(Thread&&) = default;
    Thread& operator=(Thread&&) = delete;
    // Asks the body to stop and waits for it.
    ~Thread();

    // Runs `body` in the thread. Throws when the body of an earlier start has not ended.
    void Start(Body body);
    bool IsRunning() const { return state_ && state_->running; }
    void RequestStop() { thread_.request_stop(); }
    void Join();

    // Asks the body to stop and no longer waits for it. The body must own everything that it uses, and leave its
    // results in an object that it shares with the caller: the caller drops that object, and a late result is ignored.
    // Exceptions of the body are no longer logged.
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
