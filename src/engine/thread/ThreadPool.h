// Threads for work that comes in pieces: transfers, unpacking, files. A thread is created when work waits and no thread
// is free.
#pragma once

#include <condition_variable>
#include <cstddef>
#include <deque>
#include <mutex>
#include <string>
#include <vector>

#include "engine/thread/Thread.h"

namespace engine {

class ThreadPool {
public:
    using Work = Thread::Body;

    // At most `maxThreads` pieces run at a time, and at most `maxWaiting` more wait for their turn.
    ThreadPool(std::string name, size_t maxThreads, size_t maxWaiting);
    ThreadPool(const ThreadPool&) = delete;
    ThreadPool& operator=(const ThreadPool&) = delete;
    // Drops the waiting work, asks the running work to stop, and waits for that.
    ~ThreadPool();

    // Can be called on any thread. Returns false, and drops the work, when too much waits already, no thread can be
    // started or the pool is closing. An exception of the work is logged, and the thread goes on with the next piece.
    [[nodiscard]] bool Post(Work work);

private:
    bool AddThread();
    void RunWorkerLoop(std::stop_token stop);

    const std::string name_;
    const size_t maxThreads_, maxWaiting_;
    std::mutex mutex_;
    std::condition_variable wake_;
    std::deque<Work> waitingWork_;
    size_t idleThreads_ = 0;  // threads without work, those that are just starting included
    bool closing_ = false;
    std::vector<Thread> threads_;
};

}  // namespace engine
