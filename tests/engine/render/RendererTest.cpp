/*
 * Checks what renderers hand to a camera: whose material is used, which mesh is drawn and how far
 * the bounds reach. Add puts each component on an object of its own, and DrawDataFor then gives
 * the mesh for the fixture's camera, or null when there is nothing to draw. Trails and particles
 * change with game time, so their tests advance the runtime with Step first.
 */
#include "engine/render/Renderer.h"

#include <gtest/gtest.h>

#include "engine/math/Near.h"
#include "engine/object/Runtime.h"
#include "engine/render/Camera.h"
#include "engine/render/LineRenderer.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/ParticleScaler.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/TrailRenderer.h"

namespace engine {
namespace {

class Renderers : public testing::Test {
protected:
    template <class T>
    T& Add() {
        return *runtime.Create()->AddComponent<T>();
    }

    // Returns whether every triangle shows its front to the camera.
    bool FacesCamera(const Mesh& mesh) const {
        for (size_t i = 0; i < mesh.triangles.size(); i += 3) {
            const Vec3 &a = mesh.positions[mesh.triangles[i]], &b = mesh.positions[mesh.triangles[i + 1]],
                       &c = mesh.positions[mesh.triangles[i + 2]];
            // Zero or less means that the triangle is seen edge-on or from behind. The camera's
            // position matters here, not its direction.
            if (Dot(Cross(b - a, c - a), camera.GetTransform().Position() - a) <= 0) return false;
        }
        return true;
    }

    Runtime runtime;
    // Declared after runtime because Add needs it to create the camera's object.
    Camera& camera = Add<Camera>();
};

TEST_F(Renderers, OwnMaterialsAreCopiedSharedMaterialsAreNot) {
    auto material = New<Material>(Shader::Find("Diffuse"));
    auto &first = Add<MeshRenderer>(), &second = Add<MeshRenderer>();
    EXPECT_EQ(first.OwnMaterial(), nullptr);
    first.SetSharedMaterials({material, nullptr, material});
    second.SetSharedMaterial(material);
    first.SharedMaterial()->SetFloat("_Glow", 1);
    EXPECT_EQ(second.SharedMaterial()->GetFloat("_Glow"), 1);

    Ptr<Material> own = first.OwnMaterial();
    EXPECT_FALSE(own == material);
    EXPECT_EQ(first.OwnMaterial(), own) << "copied once";
    // OwnMaterial copied the first slot only. The third still holds the shared material, although
    // both slots began with the same one; OwnMaterials then copies it as well.
    EXPECT_EQ(first.SharedMaterials()[2], material);
    EXPECT_FALSE(first.OwnMaterials()[2] == material);
    own->SetFloat("_Glow", 2);
    EXPECT_EQ(material->GetFloat("_Glow"), 1);
    // Setting a shared material replaces the renderer's own copy, so the value 2 written to that
    // copy is no longer seen.
    first.SetSharedMaterial(material);
    EXPECT_EQ(first.SharedMaterial(), material);

    SceneObject* copy = runtime.Copy(&second.Owner());
    EXPECT_EQ(copy->GetComponent<MeshRenderer>()->SharedMaterial(), material);
}

TEST_F(Renderers, DrawTheirShapeWhileEnabled) {
    auto& renderer = Add<MeshRenderer>();
    renderer.SetBuiltInShape(Mesh::Shape::Box);
    renderer.GetTransform().SetPosition({5, 0, 0});
    renderer.GetTransform().SetAngles({0, 45, 0});
    ASSERT_EQ(Renderer::AllEnabled(), std::vector<Renderer*>{&renderer});
    EXPECT_EQ(renderer.DrawDataFor(camera).mesh, Mesh::OfShape(Mesh::Shape::Box).Get());
    // Turned by 45 degrees, the unit box reaches half its diagonal along x and z, 0.5 * 1.4142 =
    // 0.7071, while y stays at 0.5.
    EXPECT_THAT(renderer.GetBounds().extent, Near({0.7071f, 0.5f, 0.7071f}));
    renderer.SetBuiltInShape(Mesh::Shape::Capsule);
    EXPECT_THAT(renderer.GetBounds().extent.y, testing::FloatNear(1, 1e-3f));
    renderer.SetBuiltInShape(Mesh::Shape::Box);
    renderer.GetTransform().SetPosition({1, 2, 3});
    EXPECT_THAT(renderer.GetBounds().center, Near({1, 2, 3}));
    renderer.SetEnabled(false);
    EXPECT_TRUE(Renderer::AllEnabled().empty());
    SceneObject* copy = runtime.Copy(&renderer.Owner());
    copy->GetComponent<MeshRenderer>()->SetEnabled(true);
    // The copied renderer was disabled and the first one still is, so the front entry can only be
    // the copy. It has to bring the built-in shape with it.
    EXPECT_EQ(Renderer::AllEnabled().front()->DrawDataFor(camera).mesh, Mesh::OfShape(Mesh::Shape::Box).Get());
}

TEST_F(Renderers, LinesFaceTheCamera) {
    auto& line = Add<LineRenderer>();
    line.GetTransform().SetPosition({0, 0, 10});
    line.points = {{-1, 0, 0}};
    EXPECT_EQ(line.DrawDataFor(camera).mesh, nullptr);
    line.points = {{-1, 0, 0}, {0, 0, 0}, {1, 0, 0}};
    const Mesh& mesh = *line.DrawDataFor(camera).mesh;
    // Three points make two segments of 2 triangles each, so 2 * 2 * 3 = 12 indices.
    ASSERT_EQ(mesh.triangles.size(), 12u);
    EXPECT_TRUE(FacesCamera(mesh));
    EXPECT_THAT(mesh.positions[0], Near({-1, 0.05f, 10}, 1e-2f));
    EXPECT_THAT(mesh.positions[1], Near({-1, -0.05f, 10}, 1e-2f));
}

TEST_F(Renderers, TrailsDropOldPoints) {
    auto& trail = Add<TrailRenderer>();
    trail.duration = 0.5f;
    for (int i = 0; i < 20; ++i) {
        trail.GetTransform().SetPosition({float(i), 0, 10});
        runtime.Step(0.1);
    }
    // The object stands at 19 after the last step. At 10 units a second, 0.5 seconds of trail
    // reach back 5 units, to about 14.
    EXPECT_THAT(trail.GetBounds().MinCorner(), Near({14, -0.5f, 9.5f}, 1));
    EXPECT_NE(trail.DrawDataFor(camera).mesh, nullptr);
    trail.Clear();
    EXPECT_EQ(trail.DrawDataFor(camera).mesh, nullptr);
}

TEST_F(Renderers, ParticlesPlayByGameTimeAndStopEmitting) {
    auto& particles = Add<ParticleSystem>();
    particles.GetTransform().SetPosition({0, 0, 10});
    particles.loops = false;
    particles.lifetime = 0.5f;
    particles.variation = 0;
    particles.rate = 100;
    EXPECT_TRUE(particles.IsPlaying()) << "from the moment it is active";
    runtime.Step(0.4);
    const Mesh* mesh = particles.DrawDataFor(camera).mesh;
    ASSERT_NE(mesh, nullptr);
    // 0.4 seconds at 100 a second make about 40 particles, each drawn with 4 corners. None has
    // reached the lifetime of 0.5 yet.
    EXPECT_NEAR(double(mesh->positions.size()) / 4, 40, 3);
    EXPECT_TRUE(FacesCamera(*mesh));
    particles.SetEmissionEnabled(false);
    runtime.Step(0.2);
    // At 0.6 seconds, those born in the first 0.1 are gone and no new ones came: 40 - 10 = 30.
    EXPECT_NEAR(double(particles.DrawDataFor(camera).mesh->positions.size()) / 4, 30, 3);
    runtime.Step(1);
    EXPECT_EQ(particles.DrawDataFor(camera).mesh, nullptr);
    EXPECT_FALSE(particles.IsPlaying());
    particles.Owner().SetActive(false);
    particles.Owner().SetActive(true);
    EXPECT_TRUE(particles.IsPlaying());
    particles.Stop();
    runtime.Step(0.6);
    EXPECT_FALSE(particles.IsPlaying());
}

TEST_F(Renderers, BoundsIncludeParticlesLeftBehind) {
    auto& particles = Add<ParticleSystem>();
    particles.staysBehind = true;
    particles.lifetime = 5;
    particles.rate = 100;
    runtime.Step(0.4);
    ASSERT_NE(particles.DrawDataFor(camera).mesh, nullptr);
    particles.GetTransform().SetPosition({100, 0, 0});
    // The particles are still near x = 0 while their system is at 100, so the bounds have to span
    // both; bounds around the system alone would miss what is drawn.
    EXPECT_LT(particles.GetBounds().MinCorner().x, 1);
    EXPECT_GT(particles.GetBounds().MaxCorner().x, 100);
}

TEST_F(Renderers, ParticleScalerReachesInactiveSystems) {
    auto& particles = Add<ParticleSystem>();
    SceneObject* root = runtime.Create();
    particles.GetTransform().SetParent(&root->GetTransform());
    // A search that skips inactive objects would not find the system, and it would keep its old
    // scale.
    particles.Owner().SetActive(false);
    const Member* scale = TypeOf<ParticleScaler>().Find("particleScale");
    scale->Write(static_cast<Object*>(root->AddComponent<ParticleScaler>()), 2.5);
    EXPECT_EQ(particles.Scale(), 2.5f);
}

}  // namespace
}  // namespace engine
