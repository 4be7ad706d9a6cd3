// Threads for work that comes in pieces: transfers, unpacking, files. They are made when work waits and none is free.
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

    // At most `threads` pieces run at a time, and at most `waiting` more wait for their turn.
    ThreadPool(std::string name, size_t threads, size_t waiting);
    ThreadPool(const ThreadPool&) = delete;
    ThreadPool& operator=(const ThreadPool&) = delete;
    // Drops what waits, asks what runs to stop, and joins.
    ~ThreadPool();

    // Any thread. False when too much waits already, no thread can be started or the pool is closing; the work is then
    // dropped. Work that throws is logged, and the thread goes on with the next piece.
    [[nodiscard]] bool Post(Work work);

private:
    bool Grow();
    void Serve(std::stop_token stop);

    const std::string name_;
    const size_t maxThreads_, maxWaiting_;
    std::mutex mutex_;
    std::condition_variable wake_;
    std::deque<Work> waiting_;
    size_t free_ = 0;  // threads without work, those that are just starting included
    bool closing_ = false;
    std::vector<Thread> threads_;
};

}  // namespace engine
