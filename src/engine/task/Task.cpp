#include "engine/task/Task.h"

#include "engine/base/Log.h"
#include "engine/object/Component.h"
#include "engine/task/TaskScheduler.h"

namespace engine {

TaskRun::~TaskRun() {
    for (auto level = levels_.rbegin(); level != levels_.rend(); ++level) level->coroutine.destroy();
}

Task TaskPromise::get_return_object() {
    Ptr<TaskRun> made = New<TaskRun>();
    made->levels_.push_back({std::coroutine_handle<TaskPromise>::from_promise(*this), nullptr});
    run = made.Get();
    return Task(made);
}

void TaskPromise::unhandled_exception() { log::CurrentException(run->name_.empty() ? "task" : "task " + run->name_); }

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
    run->due_ = wait.value;
    return {};
}

std::suspend_always TaskPromise::await_transform(const Task& task) {
    run->wait_ = TaskRun::Wait::Run;
    run->other_ = task.Run();
    return {};
}

std::suspend_always TaskPromise::WaitFor(Ptr<Request> request) {
    run->wait_ = TaskRun::Wait::Request;
    run->request_ = std::move(request);
    return {};
}

Task Convert<Task>::From(const Value& value) { return Task(Convert<Ptr<TaskRun>>::From(value)); }
Value Convert<Task>::To(const Task& task) { return Convert<Ptr<TaskRun>>::To(task.Run()); }
ValueType Convert<Task>::Type() { return PlainValueType<Task>(ValueType::Kind::Record); }

TaskScheduler::~TaskScheduler() {
    for (auto& run : runs_) End(*run);
}

Task TaskScheduler::Start(Component& host, Task task, std::string_view name) {
    const Ptr<TaskRun>& run = task.Run();
    if (!run.Stored() || run->started_) return task;
    run->started_ = true;
    run->host_ = &host;
    run->name_ = name;
    runs_.push_back(run);
    Advance(*run);
    return task;
}

void TaskScheduler::Advance(TaskRun& run) {
    Ptr<TaskRun> keep(&run);
    run.steppedIn_ = frame_;
    run.running_ = true;
    while (!run.ended_) {
        run.levels_.back().coroutine.resume();
        if (run.ended_) break;  // it stopped itself
        if (run.levels_.back().coroutine.done()) {
            TaskRun::Level done = std::move(run.levels_.back());
            run.levels_.pop_back();
            done.coroutine.destroy();
            if (done.inner.Stored()) done.inner->ended_ = true;
            if (!run.levels_.empty()) continue;
            run.ended_ = true;
            break;
        }
        if (run.wait_ == TaskRun::Wait::Run && run.other_.Stored() && !run.other_->started_) {
            // Not started yet: it runs inside this one.
            Ptr<TaskRun> inner = std::move(run.other_);
            inner->started_ = true;
            inner->levels_.back().coroutine.promise().run = &run;
            run.levels_.push_back({inner->levels_.back().coroutine, inner});
            inner->levels_.clear();
            continue;
        }
        if (run.wait_ == TaskRun::Wait::Time) run.due_ += now_;
        break;
    }
    run.running_ = false;
    if (run.ended_) End(run);
}

void TaskScheduler::End(TaskRun& run) {
    run.ended_ = true;
    if (run.running_) return;  // Advance cleans up when the step returns
    auto levels = std::move(run.levels_);
    run.levels_.clear();
    for (auto level = levels.rbegin(); level != levels.rend(); ++level) {
        if (level->inner.Stored()) level->inner->ended_ = true;
        level->coroutine.destroy();
    }
    run.request_ = nullptr;
    run.other_ = nullptr;
}

void TaskScheduler::Stop(const Task& task) {
    if (task.Run().Stored()) End(*task.Run());
}

void TaskScheduler::StopNamed(const Component& host, std::string_view name) {
    for (size_t i = 0; i < runs_.size(); ++i) {
        if (runs_[i]->host_ == &host && runs_[i]->name_ == name) End(*Ptr<TaskRun>(runs_[i]));
    }
}

void TaskScheduler::StopAll(const Component& host) {
    for (size_t i = 0; i < runs_.size(); ++i) {
        if (runs_[i]->host_ == &host) End(*Ptr<TaskRun>(runs_[i]));
    }
}

bool TaskScheduler::WaitOver(const TaskRun& run) const {
    if (run.steppedIn_ == frame_) return false;
    switch (run.wait_) {
        case TaskRun::Wait::Frame:
            return true;
        case TaskRun::Wait::EndOfFrame:
            return false;
        case TaskRun::Wait::Time:
            return now_ >= run.due_;
        case TaskRun::Wait::Request:
            return !run.request_.Stored() || run.request_->Done();
        case TaskRun::Wait::Run:
            return !run.other_.Stored() || run.other_->ended_;
    }
    return true;
}

void TaskScheduler::BeginFrame(uint64_t frame, double now) {
    frame_ = frame;
    now_ = now;
}

void TaskScheduler::Step() {
    size_t count = runs_.size();  // tasks started meanwhile have had their step
    for (size_t i = 0; i < count; ++i) {
        Ptr<TaskRun> run = runs_[i];
        if (run->ended_ || run->running_) continue;
        if (!run->host_) {
            End(*run);
        } else if (!run->host_->Ending() && WaitOver(*run)) {
            Advance(*run);
        }
    }
    std::erase_if(runs_, [](const Ptr<TaskRun>& run) { return run->ended_; });
}

void TaskScheduler::StepEndOfFrame() {
    size_t count = runs_.size();
    for (size_t i = 0; i < count; ++i) {
        Ptr<TaskRun> run = runs_[i];
        if (!run->ended_ && !run->running_ && run->wait_ == TaskRun::Wait::EndOfFrame && run->host_) Advance(*run);
    }
}

}  // namespace engine
