/*
 * Checks how a pool hands out copies of a template object, takes them back and gives them out
 * again. A test registers the template with CreatePool, gets instances by name from Spawn and
 * returns them with Despawn; what was changed in between shows what a reused instance keeps and
 * what is reset. Further tests cover the limit on instances in use and who survives when the pool,
 * its object or a temporary parent is destroyed. The template lives outside the scene, so the
 * fixture itself has to destroy it.
 */
#include "engine/spawn/SpawnPool.h"

#include <gtest/gtest.h>

#include "engine/object/Runtime.h"

namespace engine {
namespace {

class Counted : public Component {
public:
    static void Describe(Type<Counted>& type) { type.Base<Component>(); }
    void OnCreated() override { ++created; }
    void OnEnabled() override { ++enabled; }
    void OnDisabled() override { ++disabled; }
    int created = 0, enabled = 0, disabled = 0;
};

class SpawnPools : public testing::Test {
protected:
    // The members below are initialised before this body runs, so source exists by then.
    SpawnPools() { source->AddComponent<Counted>(); }

    Runtime runtime;
    SceneObject* source = runtime.CreateDetached("spark", TypeOf<Transform>());
    SpawnPool* pool = runtime.Create("pool")->AddComponent<SpawnPool>();
    // The body of a destructor runs before the members go, so the runtime is still there to
    // destroy the template.
    ~SpawnPools() override { runtime.DestroyNow(source); }
};

TEST_F(SpawnPools, ReturnedInstancesAreReused) {
    // One instance is made in advance.
    pool->CreatePool(*source, {.preparedCount = 1});
    EXPECT_EQ(pool->Spawn("smoke"), nullptr);
    Ref<SceneObject> first = pool->Spawn("spark");
    auto* counted = first->GetComponent<Counted>();
    EXPECT_EQ(counted->created, 1) << "not before the first use";
    first->SetTag("used");
    pool->Despawn(first);
    // Returning an object twice changes nothing: the count of disabled calls below stays at one.
    pool->Despawn(first);
    EXPECT_FALSE(pool->IsOut(first));
    EXPECT_FALSE(first->ActiveInHierarchy());
    EXPECT_EQ(pool->Spawn("spark"), first.Get());
    // The tag is not reset on reuse, unlike the state of the tree in the next test.
    EXPECT_EQ(first->Tag(), "used");
    EXPECT_EQ(counted->enabled, 2);
    EXPECT_EQ(counted->disabled, 1);
    EXPECT_NE(pool->Spawn("spark"), first.Get()) << "never the same one twice";
}

TEST_F(SpawnPools, ReusedInstancesRegainTemplateTree) {
    SceneObject* part = runtime.CreateDetached("part", TypeOf<Transform>());
    // The template gets its child before the pool is created from it.
    part->GetTransform().SetParent(&source->GetTransform());
    part->GetTransform().SetLocalPosition({0, 2, 0});
    pool->CreatePool(*source, {});
    const Ref<SceneObject> spark = pool->Spawn("spark"), below = spark->Children().front();
    below->SetActive(false);
    below->SetLayer(5);
    below->GetTransform().SetLocalPosition({9, 9, 9});
    spark->GetTransform().SetLocalScale({3, 3, 3});
    pool->Despawn(spark);
    ASSERT_EQ(pool->Spawn("spark"), spark.Get());
    EXPECT_TRUE(below->ActiveInHierarchy());
    EXPECT_EQ(below->Layer(), 0);
    // This is a world position, so it also shows that the parent's scale went back from 3 to 1;
    // otherwise y would be 6.
    EXPECT_EQ(below->GetTransform().Position(), Vec3(0, 2, 0));
}

// Spawns another object from the pool below itself while it is enabled.
class Carrier : public Component {
public:
    static void Describe(Type<Carrier>& type) { type.Base<Component>(); }
    // Calls back into the pool while the pool is still busy enabling this object, so Spawn and
    // Despawn have to cope with nested calls.
    void OnEnabled() override { glow = pool->Spawn("glow", &GetTransform()); }
    void OnDisabled() override { pool->Despawn(glow); }
    static inline SpawnPool* pool;
    Ref<SceneObject> glow;
};

TEST_F(SpawnPools, ReusedInstanceLeavesFormerChildAlone) {
    SceneObject* lamp = runtime.CreateDetached("lamp", TypeOf<Transform>());
    lamp->AddComponent<Carrier>();
    // Set before the first spawn, because OnEnabled uses it.
    Carrier::pool = pool;
    pool->CreatePool(*lamp, {});
    pool->CreatePool(*source, {}, "glow");
    const Ref<SceneObject> first = pool->Spawn("lamp");
    pool->Despawn(first);
    // The glow that was below the lamp is now in use elsewhere. Spawning the lamp again restores
    // the lamp's tree, but must not put this former child back to its first position, so x stays
    // 5.
    const Ref<SceneObject> glow = pool->Spawn("glow");
    glow->GetTransform().SetLocalPosition({5, 0, 0});
    ASSERT_EQ(pool->Spawn("lamp"), first.Get());
    pool->Despawn(first);
    EXPECT_EQ(glow->GetTransform().LocalPosition(), Vec3(5, 0, 0));
    // The fixture knows nothing of this template, so the test destroys it.
    runtime.DestroyNow(lamp);
}

TEST_F(SpawnPools, FullPoolReturnsNullOrReusesOldest) {
    pool->CreatePool(*source, {.limit = 2});
    Ref<SceneObject> first = pool->Spawn("spark");
    pool->Spawn("spark");
    // Both places are taken, so a third request gets null instead of a new object.
    EXPECT_EQ(pool->Spawn("spark"), nullptr);
    runtime.DestroyNow(first);
    EXPECT_NE(pool->Spawn("spark"), nullptr) << "one that somebody destroyed does not count";
    // Two objects are out at this point, yet with reuseOldest the request is met.
    pool->CreatePool(*source, {.limit = 2, .reuseOldest = true});
    EXPECT_NE(pool->Spawn("spark"), nullptr);
}

TEST_F(SpawnPools, DestroyedPoolKeepsInstancesInUse) {
    pool->CreatePool(*source, {.preparedCount = 3});
    Ref<SceneObject> out = pool->Spawn("spark");
    // Moves the instance out from under any parent, so that it stands on its own.
    out->GetTransform().SetParent(nullptr);
    // Destroys the component, not its object, which is why that object still counts below. The two
    // instances that were not in use are gone.
    runtime.DestroyNow(pool);
    runtime.Step(0);
    EXPECT_TRUE(out);
    EXPECT_EQ(runtime.ObjectCount(), 2u) << "the pool's object and the one that is out";
}

TEST_F(SpawnPools, DestroyedOwnerRemovesAllInstances) {
    pool->CreatePool(*source, {.preparedCount = 3});
    // Destroying the whole object leaves neither objects nor components. The template is still
    // there but, being outside the scene, does not count.
    runtime.DestroyNow(&pool->Owner());
    runtime.Step(0);
    EXPECT_EQ(runtime.ObjectCount(), 0u);
    EXPECT_EQ(runtime.ComponentCount(), 0u);
}

TEST_F(SpawnPools, ReturnedInstancesSurviveFormerParent) {
    // The limit applies to instances in use: although three are made in advance, a second one is
    // refused.
    pool->CreatePool(*source, {.preparedCount = 3, .limit = 1});
    SceneObject* panel = runtime.Create("panel");
    Ref<SceneObject> first = pool->Spawn("spark", &panel->GetTransform());
    EXPECT_EQ(pool->Spawn("spark"), nullptr) << "made in advance or not";
    // Returning the instance takes it out from under the panel, so the panel's end does not take
    // it along.
    pool->Despawn(first);
    runtime.DestroyNow(panel);
    ASSERT_TRUE(first);
    EXPECT_EQ(pool->Spawn("spark"), first.Get());
    EXPECT_TRUE(first->ActiveInHierarchy());
}

}  // namespace
}  // namespace engine
