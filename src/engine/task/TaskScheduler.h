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
    void StopAll(const Component& host);

    void BeginFrame(uint64_t frame, double now);
    // Steps the tasks whose wait is over.
    void Step();
    void StepEndOfFrame();

private:
    void Advance(TaskRun& run);
    void End(TaskRun& run);
    bool WaitOver(const TaskRun& run) const;

    std::vector<Ptr<TaskRun>> runs_;
    uint64_t frame_ = 0;
    double now_ = 0;
};

}  // namespace engine
