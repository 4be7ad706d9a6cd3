// The height at which a character stands on the ground of a map.
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Physics.h"
#include "motion/WalkGrid.h"

namespace QEND {
namespace {

// Builds small scenes out of ground boxes and checks which surface is taken as the ground at a
// point. Each test draws a grid, adds boxes whose tops give known heights, then asks for the
// ground there. A box's top lies at its middle plus half its height.
class GroundHeights : public WalkGrid {
protected:
    void AddBox(engine::Vec3 middle, engine::Vec3 size, engine::Vec3 angles = {}) {
        auto* box = runtime.Create("box");
        box->SetLayer(engine::LayerNumber("ground"));
        box->GetTransform().SetPosition(middle);
        box->GetTransform().SetAngles(angles);
        box->AddComponent<engine::BoxCollider>()->SetSize(size);
    }
};

TEST_F(GroundHeights, IgnoreRoofsOfAdjacentCells) {
    Draw({"....", "..#.", "....", "...."});
    EXPECT_EQ(ground.GetHeight(1, 1), 0) << "the scene is not there yet";
    AddBox({2, 0.5f, 2}, {8, 1, 8});
    AddBox({2.5f, 4, 2.5f}, {1, 8, 1});  // a house on the blocked cell
    // The house covers 2 to 3 in x and z, so 1.9 and 3.1 are 0.1 beside its wall and must give the
    // floor's 1, not the roof's 8.
    for (float x : {0.2f, 1.9f, 3.1f}) EXPECT_NEAR(ground.GetHeight(x, 2.5f), 1, 0.001f) << x;
    EXPECT_NEAR(ground.GetHeight(2.5f, 2.5f), 8, 0.001f);
    EXPECT_NEAR(ground.GetHeight(-1, 1), 1, 0.001f) << "beside the grid";
    // Its top is at 2.5 + 0.5 = 3, above a point already asked for, so the earlier answer of 1
    // must not be kept.
    AddBox({2, 2.5f, 2}, {8, 1, 8});
    EXPECT_NEAR(ground.GetHeight(0.2f, 2.5f), 3, 0.001f) << "a lift has come";
}

TEST_F(GroundHeights, LiftIsGroundOnlyFromAbove) {
    Draw({"........", "........"});
    AddBox({2, -0.5f, 1}, {20, 1, 20});
    AddBox({3, 2.9f, 1}, {2, 0.2f, 4});
    for (float x = 0.2f; x < 6; x += 0.2f)
        EXPECT_NEAR(*ground.FindGroundHeight({x, 0, 1}), 0, 0.001f) << "he walks below it";
    EXPECT_NEAR(*ground.FindGroundHeight({3, 3, 1}), 3, 0.001f);
    EXPECT_NEAR(ground.GetHeight(3, 1), 3, 0.001f) << "who comes there stands on top";
}

TEST_F(GroundHeights, FollowASlope) {
    Draw({"........", "........", "........", "........"});
    // Heights are compared with the one at x = 1, so the slab's thickness cancels out.
    AddBox({4, 0, 2}, {20, 0.01f, 20}, {0, 0, 20});
    const float rise = std::tan(engine::ToRadians(20));
    for (float x = 1; x < 7; x += 0.3f)
        EXPECT_NEAR(ground.GetHeight(x, 1.3f) - ground.GetHeight(1, 1.3f), (x - 1) * rise, 0.01f);
}

}  // namespace
}  // namespace QEND
