/*
 * Connects coroutines with the scheduler: a `co_await` in a task only notes in its TaskRun what to
 * wait for, and then suspends. The scheduler reads this note once `resume` has returned. The
 * TaskRun owns the coroutine, while the promise inside the coroutine points back to it without
 * owning it.
 */
#include "engine/task/Task.h"

#include "engine/base/Log.h"

namespace engine {

TaskRun::~TaskRun() {
    if (coroutine_) coroutine_.destroy();
}

Task TaskPromise::get_return_object() {
    Ptr<TaskRun> taskRun = New<TaskRun>();
    taskRun->coroutine_ = std::coroutine_handle<TaskPromise>::from_promise(*this);
    taskRun->maker_ = maker;
    run = taskRun.Get();
    return Task(taskRun);
}

void TaskPromise::unhandled_exception() {
    // The exception is not thrown on, so the coroutine reaches its end as if it had returned, and
    // `done()` is true.
    log::WriteCurrentException(run->name_.empty() ? "task" : "task " + run->name_);
}

std::suspend_always TaskPromise::await_transform(NextFrame) {
    run->wait_ = TaskRun::Wait::Frame;
    return {};
}

std::suspend_always TaskPromise::await_transform(EndOfFrame) {
    run->wait_ = TaskRun::Wait::EndOfFrame;
    return {};
}

std::suspend_always TaskPromise::await_transform(Seconds wait) {
    // The scheduler adds the present time.
    run->wait_ = TaskRun::Wait::Time;
    // A negative wait counts as 0.
    run->due_ = wait.value > 0 ? wait.value : 0;
    return {};
}

std::suspend_always TaskPromise::await_transform(const Task& task) {
    run->wait_ = TaskRun::Wait::OtherTask;
    run->awaited_ = task.GetTaskRun();
    return {};
}

std::suspend_always TaskPromise::WaitFor(Ptr<Request> request) {
    run->wait_ = TaskRun::Wait::Request;
    run->request_ = std::move(request);
    return {};
}

Task Convert<Task>::From(const Value& value) { return Task(Convert<Ptr<TaskRun>>::From(value)); }
Value Convert<Task>::To(const Task& task) { return Convert<Ptr<TaskRun>>::To(task.GetTaskRun()); }
ValueType Convert<Task>::Type() { return PlainValueType<Task>(ValueType::Kind::Record); }

}  // namespace engine
