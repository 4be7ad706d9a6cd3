// A callable that one thread may replace while others call it: log sinks, hooks of worker threads. A call that is under
// way ends with the callable it began with; no lock is held meanwhile, so the callable may even replace itself.
#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <utility>

namespace engine {

template <class Signature>
class ReplaceableCall;

template <class Result, class... Arguments>
class ReplaceableCall<Result(Arguments...)> {
public:
    using Function = std::function<Result(Arguments...)>;

    ReplaceableCall() = default;
    explicit ReplaceableCall(Function function) { Set(std::move(function)); }

    // An empty function switches the call off.
    void Set(Function function) {
        auto next = function ? std::make_shared<const Function>(std::move(function)) : nullptr;
        std::lock_guard lock(mutex_);
        function_.swap(next);
    }

    explicit operator bool() const { return Current() != nullptr; }

    // Without a function it does nothing and returns an empty result.
    Result operator()(Arguments... arguments) const {
        auto function = Current();
        return function ? (*function)(std::forward<Arguments>(arguments)...) : Result();
    }

private:
    std::shared_ptr<const Function> Current() const {
        std::lock_guard lock(mutex_);
        return function_;
    }

    mutable std::mutex mutex_;
    std::shared_ptr<const Function> function_;
};

}  // namespace engine
