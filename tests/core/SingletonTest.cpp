// Components that exist once, the managers of the hub, and work handed to the main thread.
#include <gmock/gmock.h>

#include <thread>

#include "LogLines.h"
#include "core/CoreEntry.h"
#include "core/MainThreadDispatcher.h"
#include "core/MonoInstance.h"
#include "core/TimeMgr.h"

namespace QEND {
namespace {

using testing::ElementsAre;

// Counts its Init calls, so the tests can tell an instance that was set up once from one that was
// set up twice or not at all.
class Single : public SingletonComponent<Single> {
public:
    static void Describe(engine::Type<Single>& type) { type.Base<SingletonComponent<Single>>(); }
    void Init() override { ++inits; }
    int inits = 0;
};

// Requests the singleton from its own creation hook, possibly before the singleton on the same
// object has had its turn.
class Asking : public engine::Component {
public:
    static void Describe(engine::Type<Asking>& type) { type.Base<engine::Component>(); }
    void OnCreated() override { Single::Instance(); }
};

class Singletons : public testing::Test {
protected:
    engine::Runtime runtime;
};

TEST_F(Singletons, InstanceIsFoundOrCreatedOnlyOnce) {
    EXPECT_FALSE(Single::IsInit());
    auto* placed = runtime.Create("placed")->AddComponent<Single>();
    EXPECT_EQ(&Single::Instance(), placed);
    // The Ref turns false once the object is destroyed, which a plain pointer couldn't show.
    engine::Ref<engine::SceneObject> second = runtime.Create("second");
    auto* late = second->AddComponent<Single>();
    // A second instance isn't initialized, and the next step removes it together with its object.
    EXPECT_EQ(late->inits, 0);
    runtime.Step(0.1);
    EXPECT_FALSE(second) << "it takes its object along";
    EXPECT_EQ(&Single::Instance(), placed);
    {
        LogLines log;
        runtime.DestroyNow(&placed->Owner());
        EXPECT_EQ(log.Take().size(), 1u);
    }
    EXPECT_FALSE(Single::IsInit());
    Single& made = Single::Instance();
    EXPECT_EQ(made.inits, 1);
    EXPECT_TRUE(std::string_view(made.Owner().Name()).ends_with(".Single"));
    EXPECT_EQ(runtime.FindComponents(engine::TypeOf<Single>()).size(), 1u);
}

TEST_F(Singletons, EarlyAccessFindsThePlacedInstance) {
    engine::SceneObject* stage = runtime.Create("stage");
    // While the stage is inactive both components can be added before their hooks run. Asking is
    // added first, so it asks early.
    stage->SetActive(false);
    stage->AddComponent<Asking>();
    auto* placed = stage->AddComponent<Single>();
    stage->SetActive(true);
    runtime.Step(0.1);
    ASSERT_EQ(&Single::Instance(), placed);
    // The early access and the component's own creation must not both initialize it.
    EXPECT_EQ(placed->inits, 1);
}

TEST_F(Singletons, ManagersSurviveScenesButNotDestruction) {
    engine::Ref<TimeMgr> times = CoreEntry::gTimeMgr();
    EXPECT_EQ(times->Owner().Name(), "CoreRoot");
    engine::Ref<MonoInstance> tasks = &MonoInstance::Instance();
    runtime.SwitchScene("next", [] { return std::vector<engine::SceneObject*>(); });
    runtime.Step(0.1);
    EXPECT_TRUE(times);
    EXPECT_EQ(&MonoInstance::Instance(), tasks.Get());
    runtime.DestroyNow(times);
    // Unlike MonoInstance below, a destroyed manager of the hub isn't replaced; using it throws.
    EXPECT_THROW(CoreEntry::gTimeMgr()->TimeScale(), engine::ObjectDestroyed);
    runtime.DestroyNow(tasks);
    MonoInstance::Instance();
}

TEST_F(Singletons, PostedActionsRunOnceInOrderDespiteFailures) {
    auto dispatcher = CoreEntry::gMainThreadDispatcher();
    std::vector<int> executed;
    auto post = [&](int first) {
        // The starting number is captured by value, because post returns while its thread is still
        // running.
        return std::thread([&, first] {
            for (int i = 0; i < 100; ++i)
                dispatcher->AddAction([&, number = first + i] { executed.push_back(number); });
        });
    };
    std::thread a = post(0), b = post(1000);
    a.join();
    b.join();
    // The actions run here on the test's thread, after both producers have ended, so the list
    // needs no lock.
    runtime.Step(0.1);
    EXPECT_EQ(executed.size(), 200u);
    std::vector<int> fromA;
    // The order between the two threads is open, so only the numbers of one thread are compared.
    std::ranges::copy_if(executed, std::back_inserter(fromA), [](int number) { return number < 1000; });
    EXPECT_TRUE(std::ranges::is_sorted(fromA));

    executed.clear();
    LogLines log;
    // An action added while actions are running waits for the next step, so 2 appears after the
    // second step only.
    dispatcher->AddAction([&] { dispatcher->AddAction([&] { executed.push_back(2); }); });
    dispatcher->AddAction([] { throw std::runtime_error("no"); });
    dispatcher->AddAction([&] { executed.push_back(1); });
    runtime.Step(0.1);
    EXPECT_THAT(executed, ElementsAre(1));
    EXPECT_EQ(log.Take().size(), 1u);
    runtime.Step(0.1);
    EXPECT_THAT(executed, ElementsAre(1, 2));
}

}  // namespace
}  // namespace QEND
