// Decals: pictures on the ground, and which surfaces below take them.
#include <gmock/gmock.h>

#include "engine/object/Runtime.h"
#include "fx/Decal.h"
#include "fx/DecalBuilder.h"

namespace QEND {
namespace {

using engine::Vec3;

// Lays a decal on a flat ground and checks the mesh it builds from the surfaces below. The decal
// writes its result into the renderer on the same object, from where Area and the tests read it. A
// mesh is built during a step or directly by UpdateSelf. The tests compare mesh pointers to tell a
// new mesh from one that was kept.
class Decals : public testing::Test {
protected:
    Decals() {
        engine::SceneObject* ground = runtime.Create("ground");
        ground->GetTransform().SetLocalScale({100, 1, 100});
        ground->AddComponent<engine::MeshRenderer>()->SetBuiltInShape(engine::Mesh::Shape::Plane);
        engine::SceneObject* object = runtime.Create("decal");
        object->GetTransform().SetPosition({5, 0, 5});
        // The decal is 2 wide in the world, but its mesh is in its own units, so full cover is
        // still an area of 1.
        object->GetTransform().SetLocalScale({2, 1, 2});
        renderer = object->AddComponent<engine::MeshRenderer>();
        renderer->SetSharedMaterial(engine::New<engine::Material>());
        decal = object->AddComponent<Decal>();
    }
    // Returns the visible area of the decal, in its own units: its box is 1 wide.
    float Area() const {
        const auto& mesh = renderer->GetMesh();
        float area = 0;
        for (size_t i = 0; mesh && i < mesh->triangles.size(); i += 3) {
            auto corner = [&](size_t at) { return mesh->positions[mesh->triangles[i + at]]; };
            // Half the length of the cross product of two sides is the area of a triangle,
            // whatever its direction.
            area += Length(Cross(corner(1) - corner(0), corner(2) - corner(0))) / 2;
        }
        return area;
    }

    engine::Runtime runtime;
    engine::Ref<engine::MeshRenderer> renderer;
    engine::Ref<Decal> decal;
};

TEST_F(Decals, CoverGroundAndUpdateWhenMoved) {
    runtime.Step(0.1);
    EXPECT_NEAR(Area(), 1, 1e-4);
    auto mesh = renderer->GetMesh();
    for (size_t i = 0; i < mesh->positions.size(); ++i) {
        // Positions run from -0.5 to 0.5, so adding 0.5 spreads the picture from 0 to 1 across the
        // box.
        EXPECT_NEAR(mesh->coordinates[i].x, mesh->positions[i].x + 0.5f, 1e-5);
        EXPECT_NEAR(mesh->positions[i].y, 0.009f, 1e-5) << "above what it lies on";
    }
    runtime.Step(0.1);
    EXPECT_EQ(renderer->GetMesh(), mesh) << "it is made anew only when it moves";
    decal->GetTransform().SetPosition({6, 0, 5});
    runtime.Step(0.1);
    EXPECT_NE(renderer->GetMesh(), mesh);
}

TEST_F(Decals, RespectShapeLayersAndSlope) {
    decal->shapeType = CST_SECTOR;
    // The sector is cut out of the square box: 90 of 360 degrees gives 0.25. A sector of the
    // inscribed circle would have only about 0.196.
    for (auto [angle, area] : {std::pair(90.0f, 0.25f), std::pair(180.0f, 0.5f), std::pair(270.0f, 0.75f)}) {
        decal->sectorShapeAngle = angle;
        decal->UpdateSelf();
        EXPECT_NEAR(Area(), area, 1e-4) << angle;
    }
    decal->sectorShapeAngle = 90;
    decal->UpdateSelf();
    for (const Vec3& corner : renderer->GetMesh()->positions) EXPECT_GE(corner.x, -1e-4f) << "around the x axis";

    auto mesh = renderer->GetMesh();
    decal->shapeType = CST_SQUARE;
    // The mask contains layer 9 alone, and the ground is not on it. With no surface found, the old
    // mesh stays instead of being emptied.
    decal->affectedLayers = 1 << 9;
    decal->UpdateSelf();
    EXPECT_EQ(renderer->GetMesh(), mesh) << "nothing is there";
    decal->affectedLayers = -1;
    decal->maxSlopeAngle = 45;
    // The ground now leans by 60 degrees, more than the allowed 45, so it is left out although all
    // layers count again.
    runtime.Find("ground")->GetTransform().SetAngles({60, 0, 0});
    decal->GetTransform().SetPosition({});
    decal->UpdateSelf();
    EXPECT_EQ(renderer->GetMesh(), mesh) << "too steep";
}

}  // namespace
}  // namespace QEND
