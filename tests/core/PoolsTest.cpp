// Pools of idle objects, and the queue that hands items to background threads.
#include <gmock/gmock.h>

#include <condition_variable>

#include "LogLines.h"
#include "core/CachePool.h"
#include "core/ThreadQueue.h"

namespace QEND {
namespace {

using testing::ElementsAre;

// The hooks below write into whichever string this points to, so a test has to set it before the
// first Item is made.
std::string* journal;

struct Item : CacheObject {
    void OnCreate() override { *journal += 'c'; }
    void OnUse(const engine::Value& data) override { *journal += data.ToText(); }
    void OnRecycle() override { *journal += 'r'; }
    void OnRelease() override { *journal += 'x'; }
};

TEST(CachePools, ReuseObjectsAndCallTheirHooks) {
    std::string calls;
    journal = &calls;
    CachePool<Item> pool(2);
    auto a = pool.Get("1"), b = pool.Get("2"), c = pool.Get("3");
    EXPECT_EQ(std::exchange(calls, ""), "c1c2c3");
    // The pool has room for two: a and b are recycled and kept, c is recycled and then released.
    // The second return of a and the null pointer leave no trace in the journal.
    pool.Cache(a);
    pool.Cache(a);
    pool.Cache(b);
    pool.Cache(c);
    pool.Cache(nullptr);
    EXPECT_EQ(std::exchange(calls, ""), "rrrx");
    // The object returned last is handed out first, so b comes before a.
    EXPECT_EQ(pool.Get("4"), b);
    EXPECT_EQ(pool.Get("5"), a);
    EXPECT_EQ(std::exchange(calls, ""), "45");

    pool.SetSize(5);
    for (const auto& item : {a, b, c}) pool.Cache(item);
    pool.SetSize(1);
    EXPECT_EQ(pool.Count(), 1);
    EXPECT_EQ(pool.Get(), a) << "the last ones back are released first";
    pool.SetSize(-3);
    EXPECT_EQ(pool.Size(), 0);

    CachePool<Item> poolWithoutObjects(2, [] { return engine::Ptr<Item>(); });
    calls.clear();
    EXPECT_FALSE(poolWithoutObjects.Get("6"));
    EXPECT_EQ(calls, "");
}

class ThreadQueues : public testing::TestWithParam<bool> {};

TEST_P(ThreadQueues, EveryItemIsHandledOnceDespiteFailures) {
    LogLines log;
    std::mutex lock;
    std::condition_variable changed;
    std::vector<int> handled;
    // Declared after everything its handler captures, so the queue is destroyed before the lock,
    // the condition and the list.
    ThreadQueue<int> queue;
    queue.SetWorkSequential(GetParam());
    queue.AddWorkHandler([&](ThreadQueue<int>&, const ThreadQueue<int>::EnqueueEventArgs& arguments) {
        std::lock_guard guard(lock);
        handled.push_back(arguments.Item);
        changed.notify_one();
        // The throw has to follow the push and the notification, or item 7 would be missing and
        // the wait below would never see 1000 items.
        if (arguments.Item == 7) throw std::runtime_error("no");
    });
    auto produce = [&](int first) {
        return std::jthread([&queue, first] {
            for (int i = 0; i < 500; ++i) queue.EnqueueItem(first + i);
        });
    };
    { auto a = produce(0), b = produce(1000); }
    // The producers were joined at the brace above, so 1000 items have been enqueued by now.
    std::unique_lock guard(lock);
    ASSERT_TRUE(changed.wait_for(guard, std::chrono::seconds(30), [&] { return handled.size() == 1000; }));
    if (GetParam()) {
        // Items of both producers may interleave. The stable partition moves 0 to 499 to the front
        // without reordering them, so the whole list is sorted only if both producers' orders were
        // kept.
        std::ranges::stable_partition(handled, [](int item) { return item < 1000; });
        EXPECT_TRUE(std::ranges::is_sorted(handled)) << "each producer's items in their order";
    } else {
        std::ranges::sort(handled);
    }
    EXPECT_EQ(std::ranges::unique(handled).size(), 0u);
}

INSTANTIATE_TEST_SUITE_P(ThreadQueue, ThreadQueues, testing::Bool());

}  // namespace
}  // namespace QEND
