/*
 * Runs posted work on threads that are added one at a time up to a limit and then kept until the
 * pool ends. Post queues a piece and wakes a thread; the worker loop takes the pieces in order of
 * arrival and runs them with the mutex free. The queue, the idle count and the closing flag are
 * shared and are touched only under the mutex.
 */
#include "engine/thread/ThreadPool.h"

#include <system_error>
#include <utility>

#include "engine/base/Log.h"

namespace engine {

ThreadPool::ThreadPool(std::string name, size_t maxThreads, size_t maxWaiting)
    : name_(std::move(name)), maxThreads_(maxThreads), maxWaiting_(maxWaiting) {
    threads_.reserve(maxThreads);
}

ThreadPool::~ThreadPool() {
    // Destroyed after the lock is released, so that what the dropped work holds isn't destroyed
    // under the mutex.
    std::deque<Work> dropped;
    {
        std::lock_guard lock(mutex_);
        closing_ = true;
        dropped.swap(waitingWork_);
    }
    wake_.notify_all();
    for (Thread& thread : threads_) thread.RequestStop();
    // Joins with the mutex free, because a worker has to lock it again before it can see closing_
    // and return.
    threads_.clear();
}

bool ThreadPool::Post(Work work) {
    std::lock_guard lock(mutex_);
    if (closing_) return false;
    // Pieces up to the number of idle threads have a thread coming. Only the surplus counts
    // against maxWaiting_: with all threads busy and a maxWaiting_ of 2, the third waiting piece
    // is refused.
    if (waitingWork_.size() >= idleThreads_ && !AddThread() &&
        (threads_.empty() || waitingWork_.size() - idleThreads_ >= maxWaiting_))
        return false;
    waitingWork_.push_back(std::move(work));
    wake_.notify_one();
    return true;
}

bool ThreadPool::AddThread() {
    if (threads_.size() == maxThreads_) return false;
    try {
        threads_.emplace_back(name_).Start([this](std::stop_token stop) { RunWorkerLoop(std::move(stop)); });
    } catch (const std::system_error& failure) {
        log::Warning("no further thread for " + name_ + ": " + failure.what());
        threads_.pop_back();
        return false;
    }
    // Counted before the thread runs, so that the next Post doesn't add another one for the same
    // piece.
    ++idleThreads_;
    return true;
}

void ThreadPool::RunWorkerLoop(std::stop_token stop) {
    std::unique_lock lock(mutex_);
    while (true) {
        wake_.wait(lock, [&] { return closing_ || !waitingWork_.empty(); });
        if (closing_) return;
        Work work = std::move(waitingWork_.front());
        waitingWork_.pop_front();
        --idleThreads_;
        lock.unlock();
        try {
            work(stop);
        } catch (...) {
            log::WriteCurrentException(name_);
        }
        // Frees what the work holds before locking: a destructor that called Post would otherwise
        // deadlock.
        work = nullptr;
        lock.lock();
        ++idleThreads_;
    }
}

}  // namespace engine
