/*
 * Drives tasks from the frame loop through `runs_`, which holds the tasks given to `Start`; inner
 * tasks are not in it and are reached through the task that awaits them. `SetFrame` has to come
 * before `Step`, which holds back a task that has already had a step in the present frame.
 * `RunUntilWait` resumes a coroutine and follows the chain of tasks inwards and outwards until one
 * has to wait. Stopping a task leads to `End`, which destroys the coroutines of a chain from the
 * innermost outwards.
 */
#include "engine/task/TaskScheduler.h"

#include <utility>

#include "engine/object/SceneObject.h"
#include "engine/object/TimedCalls.h"

namespace engine {

TaskScheduler::~TaskScheduler() {
    for (const auto& run : std::exchange(runs_, {})) End(run);
}

Task TaskScheduler::Start(Component& host, Task task, std::string_view name) {
    const Ptr<TaskRun>& run = task.GetTaskRun();
    if (!run.Stored() || run->started_) return task;
    run->name_ = name;
    if (AttachOrEndIfMakerGone(run, host)) {
        runs_.push_back(run);
        RunUntilWait(run);
    }
    return task;
}

bool TaskScheduler::AttachOrEndIfMakerGone(const Ptr<TaskRun>& run, Component& host) {
    run->started_ = true;
    run->host_ = &host;
    if (run->maker_.Stored() && !run->maker_) {
        End(run);
        return false;
    }
    AddToTaskList(host, run);
    if (run->maker_ && run->maker_ != &host) AddToTaskList(*run->maker_, run);
    return true;
}

void TaskScheduler::AddToTaskList(Component& component, const Ptr<TaskRun>& run) {
    auto& tasks = component.tasks_;
    // When the list is full, tasks that have ended are removed before it grows.
    if (tasks.size() == tasks.capacity()) {
        std::erase_if(tasks, [](const Ptr<TaskRun>& other) { return other->ended_; });
        // A full list of four live tasks gets room for nine; if three of them had ended, one stays
        // and the old room is kept.
        tasks.reserve(tasks.size() * 2 + 1);
    }
    tasks.push_back(run);
}

// Takes the pointer by value, since the step may remove the task from the lists that held it.
void TaskScheduler::RunUntilWait(Ptr<TaskRun> run) {
    for (;;) {
        run->lastStepFrame_ = frame_;
        // While this is set, `End` only marks the task, because a coroutine must not be destroyed
        // while it runs.
        run->running_ = true;
        run->coroutine_.resume();
        run->running_ = false;
        if (run->ended_) return End(run);  // stopped within this step; the task around it goes on in the next frame
        if (run->coroutine_.done()) {
            Ptr<TaskRun> outer = run->outer_;
            End(run);
            if (!outer.Stored()) return;
            run = outer;
        } else if (run->wait_ == TaskRun::Wait::OtherTask && run->awaited_.Stored() && !run->awaited_->started_) {
            Ptr<TaskRun> inner = run->awaited_;
            inner->outer_ = run;
            inner->name_ = run->name_;
            // An inner task whose maker is gone has ended here, so the outer one can go on in the
            // next frame.
            if (!AttachOrEndIfMakerGone(inner, *run->host_)) return;
            run = inner;
        } else {
            // Seconds(0.5) at time 12 is due at 12.5.
            if (run->wait_ == TaskRun::Wait::Time) run->due_ += now_;
            return;
        }
    }
}

void TaskScheduler::End(const Ptr<TaskRun>& given) {
    Ptr<TaskRun> run = given;
    run->started_ = run->ended_ = true;  // a task that is stopped before its start never begins
    while (TaskRun* inner = run->InnerTask()) {
        run = Ptr<TaskRun>(inner);
        run->ended_ = true;
    }
    // Inner tasks are destroyed first, as far as they have ended, since they may use variables of the outer ones.
    if (run->running_) return;
    // Stops at the first task that has not ended: when only an inner task was stopped, the outer
    // one lives on.
    while (run.Stored() && run->ended_) {
        Ptr<TaskRun> outer = std::exchange(run->outer_, nullptr);
        run->request_ = nullptr;
        run->awaited_ = nullptr;
        // The handle is cleared before the destruction, so that neither a second `End` nor the
        // destructor of the TaskRun destroys it again.
        if (auto coroutine = std::exchange(run->coroutine_, nullptr)) coroutine.destroy();
        run = outer;
    }
}

void TaskScheduler::Stop(const Task& task) {
    if (task.GetTaskRun().Stored()) End(task.GetTaskRun());
}

void TaskScheduler::StopTasksNamed(const Component& host, std::string_view name) {
    // Goes through a copy, because destructors of a task's variables may start tasks and so change
    // the list.
    for (const auto& run : std::vector(host.tasks_)) {
        if (run->host_ == &host && run->name_ == name) End(run);
    }
}

void TaskScheduler::StopTasksHostedBy(const Component& host) {
    if (host.tasks_.empty()) return;
    for (const auto& run : std::vector(host.tasks_)) {
        if (run->host_ == &host) End(run);
    }
}

void TaskScheduler::StopTasksHostedOrMadeBy(Component& component) {
    for (const auto& run : std::exchange(component.tasks_, {})) End(run);
}

bool TaskScheduler::HasWaitEnded(const TaskRun& run) const {
    // Without this, a wait of 0 seconds could end in the frame in which it began.
    if (run.lastStepFrame_ == frame_) return false;
    switch (run.wait_) {
        case TaskRun::Wait::Frame:
            return true;
        case TaskRun::Wait::EndOfFrame:
            return false;
        case TaskRun::Wait::Time:
            return IsDue(run.due_, now_);
        case TaskRun::Wait::Request:
            return !run.request_.Stored() || run.request_->Done();
        case TaskRun::Wait::OtherTask:
            return !run.awaited_.Stored() || run.awaited_->ended_;
    }
    return true;
}

void TaskScheduler::SetFrame(uint64_t frame, double now) {
    frame_ = frame;
    now_ = now;
}

bool TaskScheduler::MustNotRun(const TaskRun& run) const {
    return run.ended_ || run.running_ || run.host_->WillBeDestroyed() || (run.maker_ && run.maker_->WillBeDestroyed());
}

void TaskScheduler::Step() {
    size_t count = runs_.size();  // tasks started meanwhile have had their step
    for (size_t i = 0; i < count; ++i) {
        // A step may add to `runs_` and move its elements, so the loop goes by index and holds its
        // own pointer.
        Ptr<TaskRun> run = runs_[i];
        if (run->ended_) continue;
        // The host's object was moved out of a tree that was ending, to an inactive place.
        if (!run->host_->Owner().ActiveInHierarchy()) {
            End(run);
            continue;
        }
        // The innermost task runs in the turn of the outer one.
        while (TaskRun* inner = run->InnerTask()) run = Ptr<TaskRun>(inner);
        if (!MustNotRun(*run) && HasWaitEnded(*run)) RunUntilWait(run);
    }
    std::erase_if(runs_, [](const Ptr<TaskRun>& run) { return run->ended_; });
}

void TaskScheduler::StepEndOfFrame() {
    size_t count = runs_.size();
    for (size_t i = 0; i < count; ++i) {
        Ptr<TaskRun> run = runs_[i];
        while (TaskRun* inner = run->InnerTask()) run = Ptr<TaskRun>(inner);
        // Unlike `Step`, this does not look at `lastStepFrame_`: a task that began this wait in
        // the present frame goes on in the same frame.
        if (run->wait_ == TaskRun::Wait::EndOfFrame && !MustNotRun(*run)) RunUntilWait(run);
    }
}

}  // namespace engine
