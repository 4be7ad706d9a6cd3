// Resumable tasks: functions that wait inside the frame loop.
//
//     Task Door::Open() {
//         PlaySound();
//         co_await Seconds(0.5);
//         SetOpen(true);
//     }
//     StartTask(Open());
//
// `co_await` takes NextFrame(), EndOfFrame(), Seconds(n), a request, or another task.
//
// The life of a task:
// - Made: the function was called, nothing of it has run yet.
// - Started on a component, its host. The first step runs inside the start, later ones once a frame. A task made in
//   `co_await` runs inside the waiting one: on the same host, and no longer than that.
// - Ended, once and for good: when it is through, fails or is stopped; with its host, or when the host's object becomes
//   inactive; and with its maker, the component whose method it is, even if another component is its host.
// - A task that waits for another one goes on when that has ended, for whatever reason.
// The local variables of a task are destroyed when it ends, those of inner tasks first; if the task is in the middle of
// a step, as soon as this step returns.
#pragma once

#include <coroutine>
#include <string>
#include <vector>

#include "engine/base/Record.h"
#include "engine/base/Request.h"
#include "engine/object/Ref.h"
#include "engine/type/ValueType.h"

namespace engine {

class Component;
class Task;

struct NextFrame {};
struct EndOfFrame {};
struct Seconds {
    explicit Seconds(double seconds) : value(seconds) {}
    double value;  // of game time; 0 = next frame
};

struct TaskPromise;

// A task as the scheduler keeps it: its coroutine, the thing that it waits for, and the component where it runs.
class TaskRun : public Record {
public:
    ~TaskRun() override;

private:
    friend class Task;
    friend class TaskScheduler;
    friend struct TaskPromise;

    enum class Wait : uint8_t { Frame, EndOfFrame, Time, Request, OtherTask };

    // The task that runs inside this one, or null.
    TaskRun* InnerTask() const {
        return awaited_.Stored() && awaited_->outer_.Get() == this ? awaited_.Get() : nullptr;
    }

    std::coroutine_handle<TaskPromise> coroutine_;
    Ref<Component> host_, maker_;
    std::string name_;
    Wait wait_ = Wait::Frame;
    double due_ = 0;
    Ptr<Request> request_;
    Ptr<TaskRun> awaited_;        // the task that this one waits for
    Ptr<TaskRun> outer_;          // the task inside which this one runs
    uint64_t lastStepFrame_ = 0;  // the frame of the last step
    bool started_ = false;
    bool ended_ = false;
    bool running_ = false;  // in the middle of a step
};

class Task {
public:
    using promise_type = TaskPromise;

    Task() = default;
    explicit Task(Ptr<TaskRun> run) : run_(std::move(run)) {}

    bool Ended() const { return !run_.Stored() || run_->ended_; }
    const Ptr<TaskRun>& GetTaskRun() const { return run_; }
    bool operator==(const Task&) const = default;

private:
    Ptr<TaskRun> run_;
};

struct TaskPromise {
    TaskPromise() = default;
    // Gets the arguments of the call; for a method, its object comes first.
    template <class First, class... Others>
    explicit TaskPromise(const First& first, const Others&...) {
        using Class = std::remove_cvref_t<First>;
        if constexpr (std::derived_from<Class, Component>) maker = const_cast<Class*>(&first);
    }

    Task get_return_object();
    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    void return_void() {}
    // Logs the exception. Tasks that wait for this one go on.
    void unhandled_exception();

    std::suspend_always await_transform(NextFrame);
    std::suspend_always await_transform(EndOfFrame);
    std::suspend_always await_transform(Seconds wait);
    std::suspend_always await_transform(const Task& task);
    template <std::derived_from<Request> R>
    std::suspend_always await_transform(const Ptr<R>& request) {
        return WaitFor(Ptr<Request>(request));
    }

    std::suspend_always WaitFor(Ptr<Request> request);

    TaskRun* run = nullptr;  // the task that this is the coroutine of
    Ref<Component> maker;
};

// Methods that return a task can be described and started by name.
template <>
struct Convert<Task> {
    static Task From(const Value& value);
    static Value To(const Task& task);
    static ValueType Type();
};

}  // namespace engine
