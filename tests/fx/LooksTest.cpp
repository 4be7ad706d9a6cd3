// Trails behind bodies, the order in which effects are drawn, and the fog of a scene.
#include <gmock/gmock.h>

#include "engine/object/Runtime.h"
#include "engine/render/MeshRenderer.h"
#include "fx/AfterImage.h"
#include "fx/RenderManager.h"
#include "fx/SetRanderQueue.h"
#include "fx/ghostMesh.h"
#include "types.h"

namespace QEND {
namespace {

using testing::Each;
using testing::ElementsAre;
using testing::UnorderedElementsAre;

// Has a runtime but no camera or painter: these tests read materials, renderers and keywords after
// a step and draw nothing.
class Visuals : public testing::Test {
protected:
    Visuals() { AddGameTypes(runtime.Types()); }

    // Adds a body with one triangle to the model.
    engine::SkinnedMeshRenderer* AddBody(engine::SceneObject& model) {
        auto mesh = engine::New<engine::Mesh>();
        mesh->positions = {{0, 0, 0}, {0, 1, 0}, {1, 0, 0}};
        mesh->triangles = {0, 1, 2};
        engine::SceneObject* body = runtime.Create("body");
        body->GetTransform().SetParent(&model.GetTransform());
        auto* renderer = body->AddComponent<engine::SkinnedMeshRenderer>();
        renderer->SetMesh(mesh);
        // Each body gets a material of its own. Bodies share one only where a test arranges it.
        renderer->SetSharedMaterials({engine::New<engine::Material>(engine::Shader::Find("Diffuse"))});
        return renderer;
    }

    engine::Runtime runtime;
};

TEST_F(Visuals, AfterImagesFadeAndHideWithBody) {
    engine::SceneObject *model = runtime.Create("model"), *part = runtime.Create("part");
    // The body hangs two levels below the model, so the effect has to search deeper than the
    // direct children.
    part->GetTransform().SetParent(&model->GetTransform());
    auto* body = AddBody(*part);
    model->AddComponent<AfterImage>();
    auto shownAlphas = [&] {
        std::vector<float> alphas;
        // The body has a skinned renderer and is not listed here; the images of the trail are
        // plain mesh renderers.
        for (auto* image : model->FindAllBelow<engine::MeshRenderer>())
            alphas.push_back(image->SharedMaterial()->MainColor().a);
        return alphas;
    };
    for (int i = 0; i < 7; ++i) runtime.Step(0.02);
    // Three images, each a quarter fainter than the one before, and the oldest does not linger at
    // 0.
    EXPECT_THAT(shownAlphas(), UnorderedElementsAre(0.75f, 0.5f, 0.25f));
    EXPECT_EQ(body->SharedMaterial()->MainColor().a, 1) << "the trail has materials of its own";
    body->SetEnabled(false);
    runtime.Step(0.02);
    EXPECT_THAT(shownAlphas(), ElementsAre());
    body->SetEnabled(true);
    // Three steps are enough to fill the trail again after the body was hidden.
    for (int i = 0; i < 3; ++i) runtime.Step(0.02);
    EXPECT_EQ(shownAlphas().size(), 3u);
    // No step follows, so the new scale has to reach the images through their parent transforms.
    part->GetTransform().SetLocalScale({2, 2, 2});
    EXPECT_EQ(model->FindBelow<engine::MeshRenderer>()->GetTransform().WorldScale().x, 2) << "it grows with its body";
}

TEST_F(Visuals, GhostMeshesDisappearAfterStopTime) {
    engine::SceneObject* effect = runtime.Create("effect");
    auto* trail = effect->AddComponent<ghostMesh>();
    // The second place stays empty, and the effect must pass over it.
    trail->characterMesh.resize(2);
    trail->characterMesh[0] = AddBody(*runtime.Create("caster"));
    trail->stopTime = 0.3f;
    trail->alphaKey = engine::New<engine::Gradient>();
    auto countGhosts = [&] {
        size_t count = 0;
        // Adds 1 for a matching name and 0 for others. Only enabled renderers are searched, so a
        // ghost that is merely hidden does not count.
        for (engine::Renderer* renderer : engine::Renderer::AllEnabled())
            count += renderer->Owner().Name() == "cloneMesh";
        return count;
    };
    // At 0.21 s the trail is still being laid, as stopTime is 0.3. The range leaves room for a
    // ghost more or less through rounding of the time.
    for (int i = 0; i < 21; ++i) runtime.Step(0.01);
    EXPECT_THAT(countGhosts(), testing::AllOf(testing::Ge(3u), testing::Le(5u)));
    // At 0.61 s both the laying and the fading of the last ghost are over.
    for (int i = 0; i < 40; ++i) runtime.Step(0.01);
    EXPECT_EQ(countGhosts(), 0u) << "none comes after the time is over";
}

TEST_F(Visuals, RenderQueueIsSharedUnlessOverridden) {
    engine::SceneObject *effect = runtime.Create("effect"), *other = runtime.Create("other");
    auto *body = AddBody(*effect), *twin = AddBody(*other);
    // Both bodies now have the same material, so a change made through one shows on the other.
    twin->SetSharedMaterials(body->SharedMaterials());
    effect->SetActive(false);
    // Set while the object sleeps, so that the delay counts from the activation.
    effect->AddComponent<SetRanderQueue>()->delayTime = 0.1f;
    effect->SetActive(true);
    runtime.Step(0.05);
    EXPECT_EQ(body->SharedMaterial()->Queue(), 2000);
    runtime.Step(0.1);
    runtime.Step(0.1);
    // The queue is written into the shared material, which is why the twin in another object moves
    // along from 2000 to 3000.
    EXPECT_EQ(twin->SharedMaterial()->Queue(), 3000);
    // A queue of -1 gives the material back the queue of its shader, here 2000.
    SetRanderQueue::ChangeAllChild(-1, &effect->GetTransform());
    EXPECT_EQ(twin->SharedMaterial()->Queue(), 2000);
    // This component gives its renderer a material of its own, so 2200 stays with the twin and the
    // body keeps 2000.
    twin->Owner().AddComponent<RendererQueueEdit>();
    runtime.Step(0.05);
    EXPECT_EQ(twin->SharedMaterial()->Queue(), 2200);
    EXPECT_EQ(body->SharedMaterial()->Queue(), 2000);

    // A renderer has its own queue again after a stay in the pool.
    for (bool active : {false, true}) other->SetActive(active);
    // Puts the twin back to its shader's queue. The component has to notice and set 2200 again in
    // the next step.
    SetRanderQueue::ChangeAllChild(-1, &other->GetTransform());
    runtime.Step(0.05);
    EXPECT_EQ(twin->SharedMaterial()->Queue(), 2200);
}

TEST_F(Visuals, FogKeywordFollowsRenderManager) {
    auto* fog = runtime.Create("fog")->AddComponent<RenderManager>();
    // The tag is there without a step, so others can find the manager right after it was added.
    EXPECT_EQ(fog->Owner().Tag(), "fogManager");
    const engine::Material& globalProperties = engine::Shader::GlobalMaterial();
    runtime.Step(0.02);
    EXPECT_TRUE(globalProperties.HasKeyword("_FOG_ON"));
    EXPECT_EQ(globalProperties.GetVector("_FogParam"), engine::Vec4(10, 0, 10, 100));
    fog->bFog = false;
    runtime.Step(0.02);
    EXPECT_FALSE(globalProperties.HasKeyword("_FOG_ON"));
    // The fog is switched on again, so that the last check shows the effect of the destruction and
    // not of the flag.
    fog->bFog = true;
    runtime.Step(0.02);
    runtime.Destroy(&fog->Owner());
    runtime.Step(0.02);
    EXPECT_FALSE(globalProperties.HasKeyword("_FOG_ON"));
}

}  // namespace
}  // namespace QEND
