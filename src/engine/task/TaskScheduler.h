// Runs the tasks of one game: first steps at the start, later steps in the order of starting.
#pragma once

#include "engine/task/Task.h"

namespace engine {

class TaskScheduler {
public:
    ~TaskScheduler();

    Task Start(Component& host, Task task, std::string_view name = {});
    void Stop(const Task& task);
    void StopNamed(const Component& host, std::string_view name);
    // Those that run on it.
    void StopHosted(const Component& host);
    // Those that end with it: also what it made for others.
    void StopAll(Component& component);

    void BeginFrame(uint64_t frame, double now);
    // Steps the tasks whose wait is over.
    void Step();
    void StepEndOfFrame();

private:
    // Makes it one of the running tasks, unless its maker is gone.
    bool Enter(const Ptr<TaskRun>& run, Component& host);
    void Note(Component& component, const Ptr<TaskRun>& run);
    // One step, which goes on into tasks made in it and out of those that are through.
    void Advance(Ptr<TaskRun> run);
    void End(const Ptr<TaskRun>& run);
    // Whether it gets no step now.
    bool Held(const TaskRun& run) const;
    bool WaitOver(const TaskRun& run) const;

    std::vector<Ptr<TaskRun>> runs_;
    uint64_t frame_ = 0;
    double now_ = 0;
};

}  // namespace engine
