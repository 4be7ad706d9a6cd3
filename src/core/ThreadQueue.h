// Hands items from any thread to handlers in the background: one after the other, or each on a thread of its own.
// Nothing in the game uses it.
#pragma once

#include <deque>
#include <memory>
#include <mutex>
#include <vector>

#include "core/Log.h"
#include "engine/thread/ThreadPool.h"
#include "engine/type/Callback.h"

namespace QEND {

template <class T>
class ThreadQueue {
public:
    struct EnqueueEventArgs {
        T Item;
    };
    using UserWorkEventHandler = engine::Callback<void(ThreadQueue& sender, const EnqueueEventArgs& arguments)>;

    // Adds a handler; any thread may do so. A handler that is removed may still get items that are being handled.
    void AddWorkHandler(UserWorkEventHandler handler) {
        std::lock_guard lock(lockObj);
        auto changed = std::make_shared<Handlers>(*UserWork);
        changed->push_back(std::move(handler));
        UserWork = std::move(changed);
    }
    void RemoveWorkHandler(const UserWorkEventHandler& handler) {
        std::lock_guard lock(lockObj);
        auto changed = std::make_shared<Handlers>(*UserWork);
        std::erase(*changed, handler);
        UserWork = std::move(changed);
    }

    // When on, one worker handles all items in their order. Off at first.
    bool WorkSequential() const { return isOneThread; }
    void SetWorkSequential(bool sequential) { isOneThread = sequential; }

    bool IsEmpty() const {
        std::lock_guard lock(lockObj);
        return queue.empty();
    }

    // Hands over an item; any thread may do so.
    void EnqueueItem(T item) {
        std::lock_guard lock(lockObj);
        queue.push_back(std::move(item));
        if (!IsWorking) IsWorking = workers.Post([this](std::stop_token stop) { Drain(stop); });
    }

private:
    using Handlers = std::vector<UserWorkEventHandler>;

    void Drain(const std::stop_token& stop) {
        while (!stop.stop_requested()) {
            EnqueueEventArgs arguments;
            std::shared_ptr<const Handlers> handlers;
            {
                std::lock_guard lock(lockObj);
                if (queue.empty()) {
                    IsWorking = false;
                    return;
                }
                arguments.Item = std::move(queue.front());
                queue.pop_front();
                handlers = UserWork;
            }
            if constexpr (requires { arguments.Item == nullptr; }) {
                if (arguments.Item == nullptr) continue;
            }
            auto handle = [this, handlers, arguments](std::stop_token) {
                CallHandlersUntilFailure(*handlers, arguments);
            };
            if (isOneThread || !workers.Post(handle)) handle(stop);
        }
    }

    // A failure ends the handling of this item only.
    void CallHandlersUntilFailure(const Handlers& handlers, const EnqueueEventArgs& arguments) {
        try {
            for (const auto& handler : handlers) handler(*this, arguments);
        } catch (...) {
            log::WriteCurrentException("thread queue");
        }
    }

    mutable std::mutex lockObj;
    std::deque<T> queue;
    std::shared_ptr<const Handlers> UserWork = std::make_shared<Handlers>();
    bool IsWorking = false;
    std::atomic<bool> isOneThread = false;
    // The last member, so that its threads end before the others are destroyed.
    engine::ThreadPool workers{"queue", 4, static_cast<size_t>(-1)};
};

}  // namespace QEND
