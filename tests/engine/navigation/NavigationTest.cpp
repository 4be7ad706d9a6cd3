// Ways around walls, agents that walk them, and doors that close them.
#include "engine/navigation/Navigation.h"

#include <gmock/gmock.h>

#include "engine/codec/CodecError.h"
#include "engine/navigation/NavigationAgent.h"
#include "engine/navigation/NavigationGround.h"
#include "engine/navigation/NavigationObstacle.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Layers.h"

namespace engine {
namespace {

// Two rooms of 20 by 20 with a wall between them that has a door of 2 at the far end (z 17 to 19).
class Pathfinding : public testing::Test {
protected:
    // The layer is set before the collider is added. Floors are on ground and barriers on wall.
    SceneObject* AddBox(const char* name, const char* layer, Vec3 center, Vec3 size) {
        SceneObject* object = runtime.Create(name);
        object->SetLayer(LayerNumber(layer));
        object->GetTransform().SetPosition(center);
        object->AddComponent<BoxCollider>()->SetSize(size);
        return object;
    }
    void SetUp() override {
        // The top of the floor is at y = 0, so the tests can use 0 as the height to walk at.
        AddBox("floor", "ground", {20, -1, 10}, {40, 2, 20});
        // Reaches from z 0 to 17; the next box fills 19 to 20 and leaves the door between them.
        AddBox("wall", "wall", {20, 2, 8.5f}, {1, 6, 17});
        AddBox("end", "wall", {20, 2, 19.5f}, {1, 6, 1});
        ground = runtime.Create("ground")->AddComponent<NavigationGround>();
        // The mesh is ready for the tests after this step.
        runtime.Step(0.02);
    }
    NavigationAgent* AddAgent(Vec3 at) {
        SceneObject* object = runtime.Create("agent");
        object->GetTransform().SetPosition(at);
        return object->AddComponent<NavigationAgent>();
    }

    // Has to be declared before navigation, which is initialised from it.
    Runtime runtime;
    Navigation& navigation = runtime.Shared<Navigation>();
    NavigationGround* ground = nullptr;
};

// Adds up the straight pieces between the corners; no corner or a single one gives 0.
float PathLength(const std::vector<Vec3>& corners) {
    float length = 0;
    for (size_t i = 1; i < corners.size(); ++i) length += Distance(corners[i - 1], corners[i]);
    return length;
}

TEST_F(Pathfinding, PathLeadsThroughDoor) {
    auto path = navigation.FindPath({10, 0, 2}, {30, 0, 2});
    EXPECT_TRUE(path.complete);
    // Two straight lines by way of the middle of the door at (20, 18), together about 37.7. A path
    // may cut the corner a little, hence the small allowance below it.
    float shortest = 2 * std::hypot(10.0f, 16.0f);
    EXPECT_GT(PathLength(path.corners), shortest - 0.5f);
    EXPECT_LT(PathLength(path.corners), shortest + 2);
    EXPECT_LT(Distance(path.corners.front(), {10, 0, 2}), 0.3f);
    EXPECT_LT(Distance(path.corners.back(), {30, 0, 2}), 0.3f);

    auto wall = navigation.Obstruction({10, 0, 2}, {30, 0, 2});
    ASSERT_TRUE(wall);
    // The wall's face is at x = 19.5, but the walkable area ends one actor radius before it.
    EXPECT_NEAR(wall->x, 19.5f - NavigationMesh::actorRadius, 0.3f);
    // This line stays in the first room.
    EXPECT_FALSE(navigation.Obstruction({10, 0, 2}, {18, 0, 18}));
    EXPECT_THAT(navigation.FindPath({10, 0, 2}, {60, 0, 2}).corners, testing::IsEmpty()) << "off the map";
    EXPECT_FALSE(navigation.FindPath({10, 0, 2}, {20, 5, 8}).complete) << "no way onto the wall";
}

TEST_F(Pathfinding, SavedMeshReloadsAndDamageIsDetected) {
    std::string file = ground->mesh->ToBytes();
    EXPECT_LT(file.size(), 20000u);
    auto before = navigation.FindPath({10, 0, 2}, {30, 0, 2}).corners;
    // Disabling the ground withdraws its mesh from navigation, so the one read from the bytes can
    // take its place before it is enabled again.
    ground->SetEnabled(false);
    EXPECT_FALSE(navigation.HasMesh());
    ground->mesh = NavigationMesh::Read(file);
    ground->SetEnabled(true);
    // The very same corners, not just near ones: saving must not change the mesh.
    EXPECT_EQ(navigation.FindPath({10, 0, 2}, {30, 0, 2}).corners, before);

    EXPECT_THROW(NavigationMesh::Read(file.substr(0, file.size() - 1)), CodecError);
    // One flipped bit leaves the length right, so the content itself must be checked as well.
    file[file.size() / 2] ^= 1;
    EXPECT_THROW(NavigationMesh::Read(file), CodecError);
    EXPECT_THROW(NavigationMesh::Read("NAVMESH1"), CodecError);
}

TEST_F(Pathfinding, NewSceneReplacesNavigationMesh) {
    runtime.SwitchScene("island", [] {
        std::vector<SceneObject*> roots;
        // The ground comes before the floor and gets its component before the floor has a
        // collider, so the mesh can't be built as early as that.
        for (const char* name : {"ground", "floor"})
            roots.push_back(Runtime::Current().CreateDetached(name, TypeOf<Transform>()));
        roots[0]->AddComponent<NavigationGround>();
        roots[1]->SetLayer(LayerNumber("ground"));
        // This floor covers x from 95 to 105, far from the old rooms.
        roots[1]->GetTransform().SetPosition({100, 0, 0});
        roots[1]->AddComponent<BoxCollider>()->SetSize({10, 1, 10});
        return roots;
    });
    runtime.Step(0.02);
    EXPECT_TRUE(navigation.FindPath({97, 0, 0}, {103, 0, 3}).complete) << "ready before the first frame";
    // Nothing of the first scene's mesh is left.
    EXPECT_FALSE(navigation.FindPath({10, 0, 2}, {11, 0, 2}).complete);
    // A scene without a ground has no mesh, rather than keeping the previous one.
    runtime.SwitchScene("void", [] { return std::vector<SceneObject*>(); });
    runtime.Step(0.02);
    EXPECT_FALSE(navigation.HasMesh());
}

TEST_F(Pathfinding, AgentWalksAtItsSpeedAndArrives) {
    auto* agent = AddAgent({10, 0, 2});
    agent->speed = 6;
    // Full speed from the first step, so that the distance walked can be calculated.
    agent->acceleration = std::numeric_limits<float>::max();
    EXPECT_TRUE(agent->SetDestination({30, 0, 2}));
    EXPECT_TRUE(agent->PathComplete());
    float distance = agent->RemainingDistance();
    // 50 steps of 0.02 are one second, which makes 6 units at this speed.
    for (int i = 0; i < 50; ++i) runtime.Step(0.02);
    EXPECT_NEAR(agent->RemainingDistance(), distance - 6, 0.05f);
    EXPECT_NEAR(agent->GetTransform().Position().y, 0, 1e-3f) << "on the ground itself";
    // The agent faces the way it walks: towards the door that is (10, 16) / 18.9, so z is about
    // 0.85.
    EXPECT_GT(agent->GetTransform().ForwardAxis().z, 0.8f);
    // Another 7 seconds are enough for 42 units, more than the 32 or so that remain.
    for (int i = 0; i < 350; ++i) runtime.Step(0.02);
    EXPECT_EQ(agent->RemainingDistance(), 0);
    EXPECT_LT(Distance(agent->GetTransform().Position(), {30, 0, 2}), 0.1f);

    // A destination is set first, so that only the disabling can keep the agent in place.
    agent->SetDestination({10, 0, 2});
    agent->SetEnabled(false);
    runtime.Step(1);
    EXPECT_LT(Distance(agent->GetTransform().Position(), {30, 0, 2}), 0.1f) << "disabled";
    // More than a start and an end, as the path bends at the door.
    EXPECT_GT(agent->FindPath({10, 0, 2}).size(), 2u) << "but still a guide";
    EXPECT_FALSE(agent->SetDestination({10, 0, 2}));
    agent->SetEnabled(true);
    ground->SetEnabled(false);
    EXPECT_FALSE(agent->SetDestination({10, 0, 2})) << "no mesh";
}

TEST_F(Pathfinding, CarvingObstaclesBlockPaths) {
    SceneObject* door = runtime.Create("door");
    door->GetTransform().SetPosition({20, 0, 18});
    auto* obstacle = door->AddComponent<NavigationObstacle>();
    // Covers z from 16.5 to 19.5, more than the whole door.
    obstacle->radius = 1.5f;
    // Steps once before asking, because changed obstacles take effect in a step.
    auto isPathOpen = [&] {
        runtime.Step(0.02);
        return navigation.FindPath({10, 0, 2}, {30, 0, 2}).complete;
    };
    EXPECT_FALSE(isPathOpen());
    auto* agent = AddAgent({10, 0, 2});
    agent->SetDestination({30, 0, 2});
    // The destination is accepted, but the path to it ends early.
    EXPECT_FALSE(agent->PathComplete());
    obstacle->carving = false;
    EXPECT_TRUE(isPathOpen());
    EXPECT_TRUE(agent->PathComplete()) << "it looks again when the ways change";
    obstacle->carving = true;
    EXPECT_FALSE(isPathOpen());
    door->SetActive(false);
    EXPECT_TRUE(isPathOpen());
    door->SetActive(true);
    EXPECT_FALSE(isPathOpen());
    // The hole left behind closes at once, while an obstacle at a new place has to stand still for
    // a while before it blocks.
    door->GetTransform().SetPosition({5, 0, 5});
    EXPECT_TRUE(isPathOpen());
    door->GetTransform().SetPosition({20, 0, 18});
    EXPECT_TRUE(isPathOpen()) << "it has only just moved";
    // Long enough for the obstacle to count as resting again.
    runtime.Step(0.6);
    EXPECT_FALSE(isPathOpen());
    // Only a parent for the door, without a collider; switching it off switches off the obstacle
    // below it too.
    SceneObject* wall = runtime.Create("wall");
    door->GetTransform().SetParent(&wall->GetTransform());
    wall->SetActive(false);
    // Asked without a step in between, unlike isPathOpen: a path must not be blocked by an
    // obstacle that is already inactive.
    EXPECT_TRUE(navigation.FindPath({10, 0, 2}, {30, 0, 2}).complete) << "in the same frame";
}

TEST_F(Pathfinding, ManyObstaclesBlockPathUntilDestroyed) {
    for (int i = 0; i < 200; ++i) {
        SceneObject* object = runtime.Create("pillar");
        // Ten rows of 20, one unit apart, from z 2 to 11. Number 45 is at x = 1 + 5 and z = 2 + 2.
        object->GetTransform().SetPosition({1 + float(i % 20), 0, 2 + float(i / 20)});
        object->AddComponent<NavigationObstacle>();
    }
    runtime.Step(0.02);
    // The goal at z 6 stands amid the pillars, and the start at z 18 is clear of them.
    EXPECT_FALSE(navigation.FindPath({10, 0, 18}, {10, 0, 6}).complete);
    for (SceneObject* object : runtime.Objects()) {
        if (object->Name() == "pillar") runtime.Destroy(object);
    }
    runtime.Step(0.02);
    runtime.Step(0.02);
    // Every hole has to be gone again, or the goal would still be cut off.
    EXPECT_TRUE(navigation.FindPath({10, 0, 18}, {10, 0, 6}).complete);
}

}  // namespace
}  // namespace engine
