// Resumable tasks: functions that wait inside the frame loop.
//
//     Task Door::Open() {
//         PlaySound();
//         co_await Seconds(0.5);
//         SetOpen(true);
//     }
//     StartTask(Open());
//
// A task belongs to the component it is started on and ends with it. `co_await` takes NextFrame(), EndOfFrame(),
// Seconds(n), a request, or another task: one not started yet runs inside this one, a running one is waited for.
// A task waited for that fails or is stopped counts as ended.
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

// One run of a task: its coroutine, what it waits for and where it belongs.
class TaskRun : public Record {
public:
    ~TaskRun() override;

private:
    friend class Task;
    friend class TaskScheduler;
    friend struct TaskPromise;

    enum class Wait : uint8_t { Frame, EndOfFrame, Time, Request, Run };

    // The task and, above it, the tasks that run inside it.
    struct Level {
        std::coroutine_handle<TaskPromise> coroutine;
        Ptr<TaskRun> inner;  // what others know the inner task by; none at the bottom
    };
    std::vector<Level> levels_;
    Ref<Component> host_;
    std::string name_;
    Wait wait_ = Wait::Frame;
    double due_ = 0;
    Ptr<Request> request_;
    Ptr<TaskRun> other_;
    uint64_t steppedIn_ = 0;  // the frame of the last step
    bool started_ = false;
    bool ended_ = false;
    bool running_ = false;
};

class Task {
public:
    using promise_type = TaskPromise;

    Task() = default;
    explicit Task(Ptr<TaskRun> run) : run_(std::move(run)) {}

    bool Ended() const { return !run_.Stored() || run_->ended_; }
    const Ptr<TaskRun>& Run() const { return run_; }
    bool operator==(const Task&) const = default;

private:
    Ptr<TaskRun> run_;
};

struct TaskPromise {
    Task get_return_object();
    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    void return_void() {}
    // The failure is logged; whoever waits for this task goes on.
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

    TaskRun* run = nullptr;  // the run that this coroutine works for
};

// Methods that return a task can be described and started by name.
template <>
struct Convert<Task> {
    static Task From(const Value& value);
    static Value To(const Task& task);
    static ValueType Type();
};

}  // namespace engine
