// Resumable tasks: what they wait for, who ends them, and what a failure does.
#include <gtest/gtest.h>

#include "engine/object/Runtime.h"

namespace engine {
namespace {

// Each task writes letters to the log as it passes its steps, so a test can read from the text
// which parts ran in which frame.
class Worker : public Component {
public:
    // Named is listed as a method so that it can be started and stopped by its name.
    static void Describe(Type<Worker>& type) { type.Base<Component>().Methods<&Worker::Named>(); }

    Task Waits() {
        log += "a";
        co_await NextFrame();
        log += "b";
        co_await EndOfFrame();
        log += "c";
        co_await Seconds(0.5);
        log += "d";
    }
    // Has no end of its own and runs until something stops it.
    Task Named() {
        for (;;) {
            log += "n";
            co_await NextFrame();
        }
    }
    Task Inner() {
        log += "(";
        co_await NextFrame();
        log += ")";
    }
    Task Outer() {
        Task inner = Inner();
        // Inner is not started separately; waiting for it is enough to run it.
        co_await inner;
        log += "!";
    }
    Task Failing() {
        co_await NextFrame();
        throw std::runtime_error("task broke");
    }
    // The task is taken by value, so the coroutine keeps its own handle for as long as it waits.
    Task WaitingFor(Task other) {
        co_await other;
        log += "w";
    }
    Task StopsItself() {
        // Ends this very task too. The current step still runs on to its next wait, and nothing
        // after that follows.
        StopAllTasks();
        log += "s";
        co_await NextFrame();
        log += "never";
    }
    std::string log;
};

struct Slow : Request {
    bool Poll() override { return ready; }
    bool ready = false;
};

class Tasks : public testing::Test {
protected:
    // Returns what was written since the last call, which includes the letters from starting a
    // task.
    std::string Step(double seconds = 0.1) {
        runtime.Step(seconds);
        return std::exchange(worker->log, "");
    }
    Runtime runtime;
    Ref<Worker> worker = runtime.Create("worker")->AddComponent<Worker>();
};

TEST_F(Tasks, WaitingTasksResumeInTheirFrame) {
    // The steps take 0.1 seconds at first, which brings b and, at the end of that frame, c. From
    // there the wait of 0.5 seconds is filled by 0.4 and 0.1.
    Task task = worker->StartTask(worker->Waits());
    EXPECT_EQ(worker->log, "a") << "the first step runs inside the start";
    EXPECT_EQ(Step(), "abc") << "the end of the frame may follow in the same frame";
    EXPECT_EQ(Step(0.4), "");
    EXPECT_EQ(Step(0.1), "d");
    EXPECT_TRUE(task.Ended());
}

TEST_F(Tasks, TaskContinuesAfterAwaitedTaskEnds) {
    worker->StartTask(worker->Outer());
    EXPECT_EQ(Step(), "()!");
    Task failing = worker->StartTask(worker->Failing());
    worker->StartTask(worker->WaitingFor(failing));
    // Keeps the expected error out of the test's output.
    log::SetSink([](Severity, std::string_view) {});
    std::string heard = Step();
    log::SetSink(nullptr);
    // The two steps are added up, so it does not matter in which of them the waiting task goes on.
    EXPECT_EQ(heard + Step(), "w") << "a failed task counts as ended for who waits";
}

TEST_F(Tasks, TasksStartAndStopByName) {
    worker->StartTask("Named");
    worker->StartTask("Named");
    // Two tasks of the same name run side by side: each writes one n at its start and one in this
    // step. Stopping by name ends both.
    EXPECT_EQ(Step(), "nnnn");
    worker->StopTasks("Named");
    EXPECT_EQ(Step(), "");
    worker->StartTask(worker->StopsItself());
    EXPECT_EQ(Step() + Step(), "s");
}

TEST_F(Tasks, TaskStoppedBeforeStartNeverRuns) {
    Task started = worker->Inner(), awaited = worker->Inner();
    for (const Task& task : {started, awaited}) worker->StopTask(task);
    // Starting a stopped task gives back an ended one and writes nothing.
    EXPECT_TRUE(worker->StartTask(started).Ended());
    worker->StartTask(worker->WaitingFor(awaited));
    EXPECT_EQ(Step(), "w") << "the task that waits for it goes on";
}

TEST_F(Tasks, DeactivatedObjectEndsItsTasks) {
    worker->StartTask("Named");
    worker->SetEnabled(false);
    EXPECT_EQ(Step(), "nn") << "the component's own flag does not matter";
    worker->Owner().SetActive(false);
    // Activating the object again does not bring its tasks back.
    worker->Owner().SetActive(true);
    EXPECT_EQ(Step(), "");
    worker->Owner().SetActive(false);
    log::SetSink([](Severity, std::string_view) {});
    // On an inactive object the start is refused: the task has ended at once and its first step
    // has not run.
    EXPECT_TRUE(worker->StartTask("Named").Ended());
    log::SetSink(nullptr);
    EXPECT_EQ(worker->log, "");
}

TEST_F(Tasks, FinishedRequestResumesTaskInSameFrame) {
    auto slow = New<Slow>();
    // Tracking has the request polled in each frame.
    Request::Track(slow);
    struct Waiter {
        static Task Wait(Worker* worker, Ptr<Slow> request) {
            co_await request;
            worker->log += "r";
        }
    };
    worker->StartTask(Waiter::Wait(worker.Get(), slow));
    EXPECT_EQ(Step(), "");
    slow->ready = true;
    // Setting ready is not enough; the request counts as done once the next step has polled it,
    // and the waiting task goes on in that same step.
    EXPECT_FALSE(slow->Done());
    EXPECT_EQ(Step(), "r");
}

}  // namespace
}  // namespace engine
