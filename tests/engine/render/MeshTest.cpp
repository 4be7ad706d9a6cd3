/*
 * Checks that built-in shapes are closed and face outwards, that a mesh drops data which doesn't
 * fit its positions, and that skinned vertices move with their bones. Shapes runs its test for
 * each built-in shape and measures triangles with FacingOf. The test on Skins poses, destroys and
 * releases parts of one model in turn, so its later checks depend on the earlier steps.
 */
#include "engine/render/Mesh.h"

#include <gtest/gtest.h>

#include "engine/math/Near.h"
#include "engine/object/Runtime.h"
#include "engine/render/SkinnedMeshRenderer.h"
#include "engine/script/ScriptEnvironment.h"

namespace engine {
namespace {

// The triangle is given by the place of its first corner in the index list, so callers step by 3.
// The result's length is twice the triangle's area, which makes a sum of them weigh each triangle
// by size.
Vec3 FacingOf(const Mesh& mesh, size_t triangle) {
    const Vec3& a = mesh.positions[mesh.triangles[triangle]];
    return Cross(mesh.positions[mesh.triangles[triangle + 1]] - a, mesh.positions[mesh.triangles[triangle + 2]] - a);
}

class Shapes : public testing::TestWithParam<Mesh::Shape> {
protected:
    Runtime runtime;
};

TEST_P(Shapes, AreClosedAndFaceOutwards) {
    Ptr<Mesh> mesh = Mesh::OfShape(GetParam());
    EXPECT_EQ(Mesh::OfShape(GetParam()), mesh);
    Mesh mirrored;
    // One negative factor, -1 * 2 * 0.5 = -1, mirrors the shape and with it the winding. Add has
    // to turn the triangles round again, or they would face against their normals below.
    mirrored.Add(GetParam(), FromPose({1, 2, 3}, FromEuler({10, 20, 30}), {-1, 2, 0.5f}));
    Mesh coarse;
    coarse.shapeTolerance = Mesh::coarseTolerance;
    coarse.Add(GetParam(), FromPose({}, {}, {0.1f, 0.2f, 0.1f}));
    for (Mesh* each : {mesh.Get(), &mirrored, &coarse}) {
        ASSERT_GT(each->triangles.size(), 0u);
        Vec3 sum;
        for (size_t i = 0; i < each->triangles.size(); i += 3) {
            Vec3 facing = FacingOf(*each, i);
            sum += facing;
            ASSERT_GT(Length(facing), 1e-6f);
            for (size_t k = 0; k < 3; ++k) {
                const Vec3& normal = each->normals[each->triangles[i + k]];
                EXPECT_NEAR(Length(normal), 1, 1e-4f);
                // 0.5 is the cosine of 60 degrees: a smooth normal on a round shape may lean that
                // far from its flat triangle.
                ASSERT_GT(Dot(Unit(facing), normal), 0.5f);
            }
        }
        if (GetParam() == Mesh::Shape::Plane) continue;
        EXPECT_THAT(sum, Near({}, 1e-3f)) << "a closed body has as much surface to each side";
    }
}

INSTANTIATE_TEST_SUITE_P(All, Shapes,
                         testing::Values(Mesh::Shape::Box, Mesh::Shape::Sphere, Mesh::Shape::Capsule,
                                         Mesh::Shape::Cylinder, Mesh::Shape::Cone, Mesh::Shape::Plane));

TEST(Meshes, MismatchedDataIsDropped) {
    Runtime runtime;
    ScriptEnvironment scripts;
    auto mesh = FromValue<Ptr<Mesh>>(scripts
                                         .Run(R"(
        local E = Native.engine
        local mesh = E.Mesh()
        mesh.positions = {E.Vec3(0, 0, 0), E.Vec3(0, 0, 2), E.Vec3(4, 0, 0)}
        mesh.colors = {E.Color(1, 0, 0, 1), E.Color(0, 1, 0, 1), E.Color(0, 0, 1, 1)}
        mesh.triangles = {0, 1, 2}
        mesh:Changed()
        return mesh)")
                                         .at(0));
    EXPECT_THAT(mesh->GetBounds().center, Near({2, 0, 1}));
    EXPECT_EQ(mesh->colors.at(1), (Color{0, 1, 0, 1}));
    EXPECT_EQ(mesh->triangles, (std::vector<uint32_t>{0, 1, 2}));

    uint32_t version = mesh->Version();
    // One normal for three positions, and a corner 3 where the last is 2. The part goes along with
    // the triangles it covers, while three colors still fit.
    mesh->normals = {{0, 1, 0}};
    mesh->triangles = {0, 1, 3};
    mesh->parts = {{0, 3}};
    mesh->Changed();
    EXPECT_GT(mesh->Version(), version);
    EXPECT_TRUE(mesh->normals.empty() && mesh->triangles.empty() && mesh->parts.empty());
    EXPECT_EQ(mesh->colors.size(), 3u);
}

class Skins : public testing::Test {
protected:
    Skins() {
        // The hand rests at y = 1, so its pose moves mesh points down by 1. No object is called
        // tail, which leaves that bone without a transform.
        mesh->bones = {{"hip", {}}, {"hand", FromPose({0, -1, 0}, {})}, {"tail", {}}};
        mesh->positions = {{0, 0, 0}, {0, 1, 0}, {0, 2, 0}, {1, 0, 0}};
        mesh->influences = {{{0}, {1}}, {{0, 1}, {0.5f, 0.5f}}, {{1}, {1}}, {{2}, {1}}};
        mesh->Changed();
        auto addBelow = [&](const char* name, Transform& parent, const Vec3& position) {
            Transform& transform = runtime.Create(name)->GetTransform();
            transform.SetParent(&parent, false);
            transform.SetLocalPosition(position);
            return &transform;
        };
        hip = addBelow("hip", model, {});
        hand = addBelow("hand", *hip, {0, 1, 0});
        SceneObject& body = addBelow("body", model, {})->Owner();
        // Inactive until the mesh is set, so the renderer first becomes active with its mesh and
        // bones in place.
        body.SetActive(false);
        skin = body.AddComponent<SkinnedMeshRenderer>();
        skin->SetMesh(mesh);
        body.SetActive(true);
    }

    Runtime runtime;
    Ptr<Mesh> mesh = New<Mesh>();
    Transform& model = runtime.Create("model")->GetTransform();
    Transform* hip;
    Transform* hand;
    SkinnedMeshRenderer* skin;
};

TEST_F(Skins, VerticesFollowTheirBones) {
    EXPECT_EQ(skin->Bones(), (std::vector<Ref<Transform>>{hip, hand, nullptr}));
    model.SetPosition({10, 0, 0});
    hand->SetLocalAngles({0, 0, 90});
    Mesh baked;
    skin->Bake(baked);
    EXPECT_THAT(baked.positions[0], Near({0, 0, 0}));
    EXPECT_THAT(baked.positions[1], Near({0, 1, 0}));
    // Seen from the hand this vertex is at (0, 1, 0); 90 degrees about z make that (-1, 0, 0), and
    // the hand's place adds (0, 1, 0). The model's 10 is left out, as baked positions are
    // relative.
    EXPECT_THAT(baked.positions[2], Near({-1, 1, 0}));
    EXPECT_THAT(baked.positions[3], Near({1, 0, 0})) << "a missing bone";
    // Bounds come from the unposed vertices, x 0 to 1 and y 0 to 2, moved by 10. The posed ones
    // would be centred at (10, 0.5, 0).
    EXPECT_THAT(skin->GetBounds().center, Near({10.5f, 1, 0}));
    runtime.DestroyNow(&hand->Owner());
    skin->Bake(baked);
    EXPECT_THAT(baked.positions[2], Near({0, 2, 0}));
    skin->Bake(*mesh);
    EXPECT_EQ(mesh->bones.size(), 3u) << "not into itself";
    mesh->Release();
    skin->Bake(baked);
    EXPECT_TRUE(baked.positions.empty());
}

}  // namespace
}  // namespace engine
