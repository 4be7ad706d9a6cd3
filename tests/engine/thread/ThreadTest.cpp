/*
 * Checks the life of a restartable thread and of a pool with a bounded queue. Bodies get a stop
 * token and are expected to end when it is triggered. An exception that leaves a body is logged
 * instead of ending the program, so the fixture collects log lines to compare. Promises and
 * futures fix the order of events between threads, so the tests need no sleeping.
 */
#include "engine/thread/Thread.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>
#include <future>
#include <mutex>
#include <stdexcept>
#include <vector>

#include "Threads.h"
#include "engine/base/Log.h"
#include "engine/thread/ThreadPool.h"

namespace engine {
namespace {

using testing::ElementsAre;

// Bounds the waits that could otherwise hang, so that a lost signal fails the test and does not
// block the run.
constexpr std::chrono::seconds Limit{20};

// Collects what any thread logs.
class ThreadTest : public testing::Test {
protected:
    // The sink is called on the thread that logs, so the lines need the lock.
    ThreadTest() {
        log::SetSink([this](Severity, std::string_view line) {
            std::lock_guard lock(mutex_);
            lines_.emplace_back(line);
        });
    }
    // The sink refers to this fixture and must be gone before the members are destroyed.
    ~ThreadTest() override { log::SetSink({}); }

    std::vector<std::string> Lines() {
        // Returns a copy made under the lock, so callers can inspect it while threads go on
        // logging.
        std::lock_guard lock(mutex_);
        return lines_;
    }

private:
    std::mutex mutex_;
    std::vector<std::string> lines_;
};

// Blocks until the thread is asked to stop.
void WaitForStop(const std::stop_token& stop) {
    std::promise<void> stopped;
    // If the stop was already requested, the callback runs at once, right here. It must be
    // declared after the promise: its destructor waits for a callback still running on another
    // thread, which may not have left set_value yet.
    std::stop_callback callback(stop, [&] { stopped.set_value(); });
    stopped.get_future().wait();
}

TEST_F(ThreadTest, RestartsAfterEndOrFailure) {
    Thread thread("loader");
    EXPECT_FALSE(thread.IsRunning());
    thread.Start([](std::stop_token) { throw std::runtime_error("no more data"); });
    thread.Join();
    EXPECT_FALSE(thread.IsRunning());
    EXPECT_THAT(Lines(), ElementsAre("thread loader: no more data"));

    thread.Start(WaitForStop);
    EXPECT_TRUE(thread.IsRunning());
    EXPECT_THROW(thread.Start(WaitForStop), std::logic_error);
    thread.RequestStop();
    thread.Join();
    // A second Join finds nothing to wait for and returns.
    thread.Join();
    EXPECT_FALSE(thread.IsRunning());
}

TEST_F(ThreadTest, DestructionStopsAndJoins) {
    std::atomic<bool> ended = false;
    {
        Thread thread;
        thread.Start([&](std::stop_token stop) {
            WaitForStop(stop);
            ended = true;
        });
    }
    // The body sets this only after a stop request, so leaving the block must have asked for the
    // stop and also waited for the end.
    EXPECT_TRUE(ended);
}

TEST_F(ThreadTest, AbandonedThreadReportsNothing) {
    std::promise<void> hanging, over;
    // The objects that the body owns are released when the thread has really ended.
    std::shared_ptr<void> owned(nullptr, [&](void*) { over.set_value(); });
    {
        Thread thread;
        // The shared future keeps the lambda copyable, which a plain future would not.
        thread.Start([owned = std::move(owned), wait = hanging.get_future().share()](std::stop_token) {
            wait.wait();
            throw std::runtime_error("too late");
        });
        // After this the object no longer waits for the old body and can start another. If its
        // destructor still joined, the test would hang, since the gate opens only after the block.
        thread.Abandon();
        EXPECT_FALSE(thread.IsRunning());
        thread.Start([](std::stop_token) {});
    }
    hanging.set_value();
    ASSERT_EQ(over.get_future().wait_for(Limit), std::future_status::ready);
    // The body did throw "too late", but nobody is listening to an abandoned thread.
    EXPECT_THAT(Lines(), ElementsAre());
}

TEST_F(ThreadTest, BodyMayDropItsOwnThread) {
    std::promise<void> over;
    auto thread = std::make_shared<Thread>();
    Thread& started = *thread;
    std::promise<std::shared_ptr<Thread>> last;
    // The body receives a shared pointer to the thread it runs on. If it drops the last one, the
    // Thread is destroyed on its own thread, where joining would mean waiting for itself.
    started.Start([&, owner = last.get_future().share()](std::stop_token) mutable {
        std::shared_ptr<Thread> mine = owner.get();
        // The shared state of the future holds a pointer too, so it must be let go before mine can
        // be the last.
        owner = {};
        mine.reset();
        over.set_value();
    });
    // From here the body may destroy the Thread at any moment, so started must not be used any
    // more.
    last.set_value(std::move(thread));
    last = {};
    EXPECT_EQ(over.get_future().wait_for(Limit), std::future_status::ready);
}

TEST_F(ThreadTest, FullPoolRefusesWorkAndSurvivesFailures) {
    ThreadPool pool("download", 2, 3);
    std::promise<void> gate;
    std::atomic<int> done = 0;
    std::promise<void> all;
    auto work = [&, open = gate.get_future().share()](std::stop_token) {
        open.wait();
        // The count is raised before the throw, so the signal can come before the failure is
        // logged.
        if (++done == 5) all.set_value();
        throw std::runtime_error("broken archive");
    };
    // Two run, three wait, whether or not the threads have taken theirs yet.
    for (int i = 0; i < 5; ++i) EXPECT_TRUE(pool.Post(work)) << i;
    // Two threads and three waiting places are taken, and the closed gate keeps them so; the sixth
    // job is refused, not queued.
    EXPECT_FALSE(pool.Post(work));
    gate.set_value();
    ASSERT_EQ(all.get_future().wait_for(Limit), std::future_status::ready);

    LetOthersRun();
    std::promise<void> next;
    while (!pool.Post([&](std::stop_token) { next.set_value(); })) std::this_thread::yield();
    ASSERT_EQ(next.get_future().wait_for(Limit), std::future_status::ready);
    // Each of the two threads may have one failure not yet logged when the signal comes. The
    // thread that ran the next job has logged its own by then, so at least four of the five lines
    // are there.
    EXPECT_THAT(Lines(), testing::SizeIs(testing::Ge(4u)));
    EXPECT_THAT(Lines(), testing::Each("download: broken archive"));
}

TEST_F(ThreadTest, ClosingPoolStopsRunningAndDropsWaitingWork) {
    std::atomic<int> stopped = 0, late = 0;
    std::promise<void> started;
    {
        ThreadPool pool("work", 1, 10);
        EXPECT_TRUE(pool.Post([&](std::stop_token stop) {
            started.set_value();
            WaitForStop(stop);
            // Runs while the pool is being closed: its destructor waits for this job, so pool is
            // still valid but takes no more work.
            EXPECT_FALSE(pool.Post([&](std::stop_token) { ++late; }));
            ++stopped;
        }));
        EXPECT_TRUE(pool.Post([&](std::stop_token) { ++late; }));
        // Without this wait the pool could close before the first job starts and drop it along
        // with the second.
        started.get_future().wait();
    }
    EXPECT_EQ(stopped, 1);
    EXPECT_EQ(late, 0);
}

}  // namespace
}  // namespace engine
