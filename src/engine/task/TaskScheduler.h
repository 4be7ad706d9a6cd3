// Runs the tasks of one game. The first step of a task runs inside `Start`, later ones once a frame, in the order in
// which the tasks were started.
#pragma once

#include "engine/task/Task.h"

namespace engine {

class TaskScheduler {
public:
    ~TaskScheduler();

    Task Start(Component& host, Task task, std::string_view name = {});
    void Stop(const Task& task);
    void StopTasksNamed(const Component& host, std::string_view name);
    // Ends the tasks that run on this component.
    void StopTasksHostedBy(const Component& host);
    // Ends the tasks that run on this component, and those of its methods that run on other components.
    void StopTasksHostedOrMadeBy(Component& component);

    void SetFrame(uint64_t frame, double now);
    // Runs one step of each task whose wait is over.
    void Step();
    void StepEndOfFrame();

private:
    // Lets a task begin on `host`. Returns false, and ends the task, when its maker is gone.
    bool AttachOrEndIfMakerGone(const Ptr<TaskRun>& run, Component& host);
    void AddToTaskList(Component& component, const Ptr<TaskRun>& run);
    // Runs one step of a task. A new task that it waits for begins at once; when it has ended, the task around it goes
    // on at once.
    void RunUntilWait(Ptr<TaskRun> run);
    void End(const Ptr<TaskRun>& run);
    // Whether the task must not run now: it has ended or is in the middle of a step, or its host or maker is about to
    // end.
    bool MustNotRun(const TaskRun& run) const;
    // Returns whether `Step` may go on with the task now: never with one that waits for the end of the frame.
    bool HasWaitEnded(const TaskRun& run) const;

    std::vector<Ptr<TaskRun>> runs_;
    uint64_t frame_ = 0;
    double now_ = 0;
};

}  // namespace engine
