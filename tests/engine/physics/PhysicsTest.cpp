// Rays, triggers, walking and falling.
#include "engine/physics/Physics.h"

#include <gmock/gmock.h>

#include "engine/object/Runtime.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/RigidBody.h"
#include "engine/physics/SphereCollider.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

TEST(Layers, NamesGiveNumbersAndMasks) {
    static_assert(LayerNumber("broked") == 13 && LayerNumber("Default") == 0 && LayerNumber("nowhere") == -1);
    // The unknown layer's -1 gives a mask with only bit 31 set, and not an empty mask.
    static_assert(LayerMask(LayerNumber("nowhere")) == std::numeric_limits<int32_t>::min());
    static_assert(LayerMask({"Default", "broked"}) == (1 | 1 << 13));
    // Casts that name no layers therefore pass through whatever is on "ignore".
    static_assert((RaycastLayers & LayerMask({"ignore"})) == 0);
}

class PhysicsTest : public testing::Test {
protected:
    // Layer and position are set before the collider is added, so it begins its life in the right
    // place and on the right layer.
    template <class T = BoxCollider>
    T* AddCollider(const char* name, Vec3 at, const char* layer = "Default") {
        SceneObject* object = runtime.Create(name);
        object->SetLayer(LayerNumber(layer));
        object->GetTransform().SetPosition(at);
        return object->AddComponent<T>();
    }
    // The box is 2 high and its centre lies 1 below top, so its upper face is at top: for 1.25 the
    // centre is at 0.25. It reaches 100 to each side.
    BoxCollider* AddFloor(float top = 0) {
        auto* floor = AddCollider("floor", {0, top - 1, 0}, "ground");
        floor->SetSize({200, 2, 200});
        return floor;
    }
    // Looks straight down without a limit and returns an empty name if nothing is hit.
    std::string ColliderNameBelow(Vec3 point, int32_t layers = RaycastLayers) {
        auto hit = physics.Cast({point, {0, -1, 0}}, Physics::unlimited, layers);
        return hit ? hit->collider->Owner().Name() : "";
    }

    Runtime runtime;
    // Has to stay below runtime, because members are initialized in the order of their
    // declaration.
    Physics& physics = runtime.Shared<Physics>();
};

using Rays = PhysicsTest;

TEST_F(Rays, HitGroundPreciselyFromFarAbove) {
    AddFloor(1.25f)->GetTransform().Rotate({0, 30, 0});
    auto hit = physics.Cast({{3, 10000, 4}, {0, -1, 0}}, Physics::unlimited, LayerMask({"ground"}));
    ASSERT_TRUE(hit);
    // Near 10000 neighbouring floats are about 0.001 apart, so this tolerance is finer than the
    // steps in which the distance can be stored. The distance itself is 10000 - 1.25 = 9998.75.
    EXPECT_NEAR(hit->point.y, 1.25f, 1e-4f);
    EXPECT_NEAR(hit->point.x, 3, 1e-4f);
    EXPECT_NEAR(hit->distance, 9998.75f, 0.01f);
    EXPECT_NEAR(hit->normal.y, 1, 1e-4f);
    EXPECT_FALSE(physics.Cast({{3, 10000, 4}, {0, -1, 0}}, 9998)) << "too short";
    EXPECT_FALSE(physics.Cast({{3, 10, 4}, {0, 0, 0}})) << "no direction";
}

// The colliders are stacked along one vertical line, from "ignored" at 5 down to the floor at 0,
// so the name of the first hit tells which of them the ray passed over.
TEST_F(Rays, IgnoreTriggersMaskedLayersAndEnclosingBodies) {
    AddFloor();
    AddCollider("ignored", {0, 5, 0}, "ignore");
    AddCollider("tree", {0, 4, 0}, "tree");
    auto* fog = AddCollider<SphereCollider>("fog", {0, 3, 0});
    fog->SetTrigger(true);
    auto* body = AddCollider<CapsuleCollider>("body", {0, 2, 0}, "player");
    EXPECT_EQ(ColliderNameBelow({0, 10, 0}), "tree");
    EXPECT_EQ(ColliderNameBelow({0, 10, 0}, AllLayers), "ignored");
    EXPECT_EQ(ColliderNameBelow({0, 10, 0}, LayerMask({"player", "ground"})), "body");
    EXPECT_EQ(ColliderNameBelow({0, 2, 0}), "floor") << "out of the body that holds the origin";
    // With the body out of the way, the ray from height 3 starts at the centre of the fog and
    // still has to pass it.
    body->Owner().SetLayer(LayerNumber("ignore"));
    EXPECT_EQ(ColliderNameBelow({0, 3, 0}), "floor");
    auto* house = AddCollider<MeshCollider>("house", {0, 2, 0});
    house->SetMesh(Mesh::OfShape(Mesh::Shape::Box));
    // A negative scale on one axis mirrors the mesh and reverses the winding of its triangles, so
    // the winding alone cannot decide what is inside.
    for (Vec3 scale : {Vec3{4, 4, 4}, Vec3{-4, 4, 4}}) {  // the second turns it inside out
        house->GetTransform().SetLocalScale(scale);
        EXPECT_EQ(ColliderNameBelow({0, 3, 0}), "floor") << "a closed surface holds what is inside";
        EXPECT_EQ(ColliderNameBelow({0, 9, 0}, LayerMask({"Default"})), "house");
    }
    house->Owner().SetActive(false);
    // Two are left, the tree and the floor: "ignored" and the body are on the ignored layer, the
    // fog is a trigger and the house is inactive.
    EXPECT_EQ(physics.FindHitsUnsorted({{0, 10, 0}, {0, -1, 0}}).size(), 2u);
}

// No step is taken in this test, so a cast itself has to see the changes made before it, also
// those made to a parent.
TEST_F(Rays, SeeColliderChangesAtOnce) {
    Transform& parent = runtime.Create("parent")->GetTransform();
    auto* ball = AddCollider<SphereCollider>("ball", {0, 0, 0});
    ball->GetTransform().SetParent(&parent);
    auto hits = [&](float x) { return physics.Cast({{x, 10, 0}, {0, -1, 0}}).has_value(); };
    EXPECT_TRUE(hits(0));
    parent.SetPosition({5, 0, 0});
    EXPECT_TRUE(hits(5) && !hits(0));
    parent.SetPosition({7, 0, 0});
    EXPECT_TRUE(hits(7) && !hits(5));
    EXPECT_FALSE(hits(8));
    // The ball is at 7 and its radius now grows by the factor 4, though only x is scaled.
    parent.SetLocalScale({4, 1, 1});
    EXPECT_TRUE(hits(8)) << "the greatest scale counts";
    // 0.2 times 4 is 0.8, so the ball ends at 7.8 and the ray at 8 misses.
    ball->SetRadius(0.2f);
    EXPECT_FALSE(hits(8));
    // The centre is scaled too: 0.25 times 4 moves the ball by 1, right under the ray at 8.
    ball->SetCenter({0.25f, 0, 0});
    EXPECT_TRUE(hits(8));
    ball->SetEnabled(false);
    EXPECT_FALSE(hits(8));
    ball->SetEnabled(true);
    EXPECT_TRUE(hits(8));
    // The ball stays where it last had a valid position, so the ray at 8 goes on hitting it.
    parent.SetPosition({NAN, 0, 0});
    EXPECT_TRUE(hits(8)) << "a place that is none changes nothing";
    parent.Owner().SetActive(false);
    EXPECT_FALSE(hits(8));
}

// The version is asked for one mask, so that a user of that mask can tell whether its colliders
// changed. Joining the layer and leaving it both count.
TEST_F(Rays, LayerCounterTracksColliderChanges) {
    constexpr int32_t ground = LayerMask({"ground"});
    auto* floor = AddFloor();
    auto* bridge = AddCollider("bridge", {0, 5, 0});
    uint64_t known = physics.CollidersVersion(ground);
    auto changed = [&] { return std::exchange(known, physics.CollidersVersion(ground)) != known; };
    EXPECT_FALSE(changed());
    bridge->Owner().SetLayer(LayerNumber("ground"));
    EXPECT_TRUE(changed());
    bridge->Owner().SetLayer(0);
    EXPECT_TRUE(changed());
    // The bridge is back on layer 0 by now, so its move does not concern the ground.
    bridge->GetTransform().SetPosition({0, 6, 0});
    EXPECT_FALSE(changed());
    // The floor is disabled only after it has left the ground layer, so its leaving has to be
    // noticed, whatever happens to it afterwards.
    floor->Owner().SetLayer(0);
    floor->SetEnabled(false);
    EXPECT_TRUE(changed());
}

TEST_F(Rays, HitMeshSurfaceOrConvexHull) {
    auto valley = New<Mesh>();  // two slopes that meet at x 0
    // The slopes rise from height 0 at x 0 to height 10 at x -10 and x 10.
    valley->positions = {{-10, 10, -10}, {-10, 10, 10}, {0, 0, -10}, {0, 0, 10}, {10, 10, -10}, {10, 10, 10}};
    valley->triangles = {0, 1, 2, 1, 3, 2, 2, 3, 4, 3, 5, 4};
    auto* collider = AddCollider<MeshCollider>("valley", {100, 0, 0});
    collider->GetTransform().SetLocalScale({1, 0.5f, 1});
    collider->SetMesh(valley);
    auto heights = [&](float x) {
        std::vector<float> found;
        // One entry is expected for the collider even when the ray also leaves the hull through
        // its underside.
        for (const RayHit& hit : physics.FindHitsUnsorted({{100 + x, 10000, 1}, {0, -1, 0}}))
            found.push_back(hit.point.y);
        return found;
    };
    // At x -4 the slope is 4 high, and the scale of 0.5 makes that 2.
    EXPECT_THAT(heights(-4), ElementsAre(testing::FloatNear(2, 1e-4f)));
    EXPECT_THAT(heights(11), IsEmpty());
    collider->SetConvex(true);
    // The hull closes the valley with a flat lid between the two upper edges, at 10 times 0.5 = 5.
    EXPECT_THAT(heights(-4), ElementsAre(testing::FloatNear(5, 1e-3f)));

    // Index 99 points past the six positions. Three of them keep the list in whole triangles, and
    // this one bad triangle costs the mesh its good ones as well.
    valley->triangles.push_back(99);
    valley->triangles.push_back(99);
    valley->triangles.push_back(99);
    collider->SetConvex(false);
    EXPECT_THAT(heights(-4), IsEmpty()) << "broken content is no surface";
}

// --- Triggers

class Listener : public Component {
public:
    static void Describe(Type<Listener>& type) { type.Base<Component>(); }
    // A plus sign marks an entry and a minus sign an exit, so one list shows both and their order.
    void OnTriggerEnter(Collider& other) override { heard.push_back("+" + other.Owner().Name()); }
    void OnTriggerExit(Collider& other) override { heard.push_back("-" + other.Owner().Name()); }
    std::vector<std::string> heard;
};

class Triggers : public PhysicsTest {
protected:
    void SetUp() override {
        // Makes the volume a trigger that reaches 2 from the origin along each axis.
        volume->SetTrigger(true);
        volume->SetSize({4, 4, 4});
    }
    // Hands over what was heard in this one step and empties the list for the next.
    std::vector<std::string> TriggerCallsInNextFrame() {
        runtime.Step(0.02);
        return std::exchange(listener->heard, {});
    }
    BoxCollider* volume = AddCollider("volume", {0, 0, 0});
    Listener* listener = volume->Owner().AddComponent<Listener>();
};

TEST_F(Triggers, ReportEnterAndExit) {
    auto* actor = AddCollider<CapsuleCollider>("actor", {10, 0, 0});
    EXPECT_THAT(TriggerCallsInNextFrame(), IsEmpty());
    // The centre at 2.4 lies outside the face at 2; it is the capsule's side that reaches in, so
    // touching is enough to enter.
    actor->GetTransform().SetPosition({2.4f, 0, 0});
    EXPECT_THAT(TriggerCallsInNextFrame(), ElementsAre("+actor"));
    actor->GetTransform().SetPosition({0, 0, 0});
    EXPECT_THAT(TriggerCallsInNextFrame(), IsEmpty()) << "still inside, now wholly";
    listener->SetEnabled(false);
    // The box now begins at z 0.6 and has left the actor behind, although the actor itself did not
    // move.
    volume->GetTransform().SetPosition({0, 0, 2.6f});
    EXPECT_THAT(TriggerCallsInNextFrame(), ElementsAre("-actor"))
        << "the volume may move, and a disabled listener hears it";
}

TEST_F(Triggers, ReenabledCollidersEnterAgain) {
    auto* actor = AddCollider<SphereCollider>("actor", {0, 0, 0});
    EXPECT_THAT(TriggerCallsInNextFrame(), ElementsAre("+actor"));
    // No step lies between the two calls, and still the contact is ended and begun anew, so the
    // overlap alone, which is the same before and after, does not decide.
    volume->SetEnabled(false);
    volume->SetEnabled(true);
    EXPECT_THAT(TriggerCallsInNextFrame(), ElementsAre("-actor", "+actor"));
    actor->Owner().SetActive(false);
    EXPECT_THAT(TriggerCallsInNextFrame(), ElementsAre("-actor")) << "switched off";
    actor->Owner().SetActive(true);
    EXPECT_THAT(TriggerCallsInNextFrame(), ElementsAre("+actor"));
    // Unlike switching off, destroying the actor brings no exit call, so a listener must not rely
    // on one.
    runtime.DestroyNow(&actor->Owner());
    EXPECT_THAT(TriggerCallsInNextFrame(), IsEmpty()) << "destroyed";
}

TEST_F(Triggers, DetectMeshSurfaces) {
    auto* ground = AddCollider<MeshCollider>("ground", {0, 3, 0});
    ground->SetMesh(Mesh::OfShape(Mesh::Shape::Plane));
    ground->GetTransform().SetLocalScale({50, 1, 50});
    EXPECT_THAT(TriggerCallsInNextFrame(), IsEmpty());
    // The edge that now points up is at 2 times the root of 2, about 2.83, still short of the
    // plane at 3.
    volume->GetTransform().SetAngles({45, 0, 0});
    EXPECT_THAT(TriggerCallsInNextFrame(), IsEmpty());
    // Raised by 0.2 the edge reaches about 3.03 and cuts the plane, here well away from the
    // plane's middle.
    volume->GetTransform().SetPosition({20, 0.2f, 0});
    EXPECT_THAT(TriggerCallsInNextFrame(), ElementsAre("+ground")) << "with the edge that points up";
}

TEST_F(Triggers, MayBeDestroyedInEnterHook) {
    struct Bomb : Component {
        static void Describe(Type<Bomb>& type) { type.Base<Component>(); }
        void OnTriggerEnter(Collider& other) override { Runtime::Current().DestroyNow(&other.Owner()); }
    };
    auto* bomb = AddCollider("bomb", {1, 1, 1});
    bomb->Owner().AddComponent<Bomb>();
    bomb->SetTrigger(true);
    // The enter hook destroys the volume, so the pointers of the fixture must not be used after
    // the step; the Ref can still be asked.
    Ref<SceneObject> volumeObject = &volume->Owner();
    runtime.Step(0.02);
    EXPECT_FALSE(volumeObject);
    // A further step shows that nothing kept from the first one still reaches for the destroyed
    // collider.
    runtime.Step(0.02);
}

// --- Moving

class Walking : public PhysicsTest {
protected:
    Vec3 Walk(Vec3 velocity, float seconds, double step = 1 / 60.0) {
        // Half a step is taken off the end so that rounding cannot add a frame: one second in
        // steps of 0.3 gives three frames.
        for (double t = 0; t < seconds - step / 2; t += step) {
            walker->Move(velocity);
            runtime.Step(step);
        }
        return walker->GetTransform().Position();
    }
    CharacterController* walker = AddCollider<CharacterController>("walker", {0, 1, 0});
};

TEST_F(Walking, KeepsSpeedOnGroundAndFallsOffEdge) {
    AddFloor()->SetSize({20, 2, 20});
    // The upward 5 has no effect, since the walker stays at height 1; along x it covers 3 times 2
    // = 6.
    Vec3 at = Walk({3, 5, 0}, 2);
    EXPECT_NEAR(at.x, 6, 0.01f);
    EXPECT_NEAR(at.y, 1, 0.01f);
    // A velocity that is not a number leaves the position exactly as it was.
    EXPECT_EQ(Walk({NAN, 0, 0}, 0.1), at);
    EXPECT_TRUE(walker->Grounded());
    runtime.Step(1);
    EXPECT_NEAR(walker->GetTransform().Position().x, 6, 0.01f) << "only while it is told to";
    // From x 6 the edge at 10 is reached after about two thirds of a second, and the rest of the
    // time is spent falling.
    at = Walk({6, 0, 0}, 2);
    EXPECT_FALSE(walker->Grounded());
    EXPECT_LT(at.y, -3);
}

TEST_F(Walking, ClimbsStepsAndSlidesAlongWalls) {
    AddFloor();
    AddCollider("step", {2, -0.4f, 0})->SetSize({1, 1.2f, 50});  // 0.2 high
    AddCollider("wall", {6, 0, 0})->SetSize({1, 10, 200});
    // 3 times 0.6 is 1.8, which is on the step that spans x 1.5 to 2.5, so the walker stands 0.2
    // higher.
    Vec3 at = Walk({3, 0, 0}, 0.6f);
    EXPECT_NEAR(at.y, 1.2f, 0.01f);
    // The wall's face is at 5.5 and stops x at 5, while z still covers the full 3 times 2 = 6.
    at = Walk({3, 0, 3}, 2);
    EXPECT_NEAR(at.x, 5, 0.02f) << "the wall less the radius";
    EXPECT_NEAR(at.z, 6, 0.1f);
    EXPECT_NEAR(at.y, 1, 0.01f);
    at = Walk({3, 0, 0}, 1, 0.3);
    EXPECT_NEAR(at.x, 5, 0.02f) << "long frames do not lead through walls";
}

TEST_F(PhysicsTest, BodiesFallRestAndFly) {
    AddFloor();
    auto* box = AddCollider("box", {0, 3, 0});
    auto* body = box->Owner().AddComponent<RigidBody>();
    auto height = [&] { return box->GetTransform().Position().y; };
    body->SetKinematic(true);
    runtime.Step(1);
    EXPECT_EQ(height(), 3);
    // Set while the body is kinematic, this speed is lost: after its release the body falls from
    // rest, half of 9.81 times 0.5 squared, about 1.23.
    body->SetVelocity({0, 5, 0});
    body->SetKinematic(false);
    runtime.Step(0.5);
    EXPECT_NEAR(height(), 3 - 9.81f / 8, 0.2f) << "only its transform moved it before";
    EXPECT_LT(body->Velocity().y, -4);
    for (int i = 0; i < 200; ++i) runtime.Step(0.02);
    EXPECT_NEAR(height(), 0.5f, 0.05f);
    EXPECT_LT(Length(body->Velocity()), 0.01f);
    EXPECT_TRUE(physics.Cast({{0, 5, 0}, {0, -1, 0}})->collider == box) << "its colliders go with it";

    body->SetUseGravity(false);
    body->SetMass(2);
    // 200 on a mass of 2 accelerates by 100, and the speed of 2 means that one call acts for 0.02
    // seconds.
    body->AddForce({0, 200, 0});
    EXPECT_NEAR(body->Velocity().y, 2, 1e-4f);
    runtime.Step(1);
    EXPECT_NEAR(height(), 2.5f, 0.1f);
    body->Sleep();
    runtime.Step(1);
    EXPECT_NEAR(height(), 2.5f, 0.1f);
    // Moves the sleeping body by its transform. The force then wakes it with a speed of 2, which
    // adds 1 in half a second.
    box->GetTransform().SetPosition({0, 50, 0});
    body->AddForce({0, 200, 0});
    runtime.Step(0.5);
    EXPECT_NEAR(height(), 51, 0.1f) << "from where the game put it";
    box->Owner().SetActive(false);
    // Given while inactive and kept: 4 for half a second adds 2 to the 51.
    body->SetVelocity({0, 4, 0});
    box->Owner().SetActive(true);
    runtime.Step(0.5);
    EXPECT_NEAR(height(), 53, 0.2f) << "the speed that it got while it was inactive";

    // The three invalid values are dropped one by one, so the speed of 4 carries the body another
    // 2, from 53 to 55.
    body->SetVelocity({NAN, 0, 0});
    body->AddForce({0, INFINITY, 0});
    box->GetTransform().SetPosition({0, NAN, 0});
    runtime.Step(0.5);
    EXPECT_NEAR(height(), 55, 0.4f) << "it goes on as if nothing had been said";
}

}  // namespace
}  // namespace engine
