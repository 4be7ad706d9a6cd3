/*
 * Keeps a ring of mesh copies under the skinned model and takes them anew in turn. OnFrame counts
 * steps; in a step each copy's `tick` grows by one, a copy whose `tick` wraps to 0 is baked from
 * the model's present pose, and its alpha follows its age. ReCreateImageNodes builds the ring, and
 * OnFrame calls it when `frameCount` no longer equals `currentArraySize`.
 */
#include "fx/AfterImage.h"

#include <algorithm>

#include "core/Clock.h"
#include "engine/object/Runtime.h"

namespace QEND {
namespace {

// ReCreateImageNodes finds the old holder by this name, so no other child of the model should bear
// it.
constexpr const char* holderName = "__imagenodes";

}  // namespace

void AfterImage::ImageNode::Describe(engine::Type<ImageNode>& type) {
    type.Constructor<>()
        .ScriptOnlyFields<&ImageNode::go, &ImageNode::mesh>()
        .ScriptOnlyField("meshFilter", &ImageNode::meshRenderer)
        .ScriptOnlyFields<&ImageNode::meshRenderer, &ImageNode::tick>();
}

void AfterImage::Describe(engine::Type<AfterImage>& type) {
    type.Base<engine::Component>()
        .Fields<&AfterImage::frameCount, &AfterImage::transparentShader>()
        .ScriptOnlyFields<&AfterImage::imageNodes, &AfterImage::currentArraySize, &AfterImage::skinnedMeshRenderer>()
        .Methods<&AfterImage::ReCreateImageNodes>();
}

void AfterImage::OnCreated() {
    if (!transparentShader) transparentShader = engine::Shader::Find("Transparent/Diffuse");
}

void AfterImage::OnFirstFrame() { skinnedMeshRenderer = Owner().FindBelow<engine::SkinnedMeshRenderer>(); }

void AfterImage::OnFrame() {
    if (!skinnedMeshRenderer) return;
    if (frameCount != currentArraySize) ReCreateImageNodes();
    // A hidden body leaves no trail.
    if (!skinnedMeshRenderer->Enabled()) {
        for (const ImageNode& node : imageNodes) {
            if (node.go) node.go->SetActive(false);
        }
        return;
    }
    // At most sixty steps a second, however short the frames are.
    constexpr float fullStep = 0.99f;
    m_stepProgress += 60 * FrameTime();
    if (m_stepProgress < fullStep) return;
    // At 30 frames a second progress grows by 2, yet one step is taken and at most 1 is carried
    // over, so a long frame causes no burst. At 144 it grows by about 0.42, and the first step
    // comes in the third frame.
    m_stepProgress = std::min(m_stepProgress - 1, 1.0f);
    for (ImageNode& node : imageNodes) {
        // Copies start at -1, -2, -3 and so on. The first is taken in the first step, the second
        // one step later, which spaces them evenly.
        if (++node.tick < 0 || !node.go) continue;
        node.tick %= currentArraySize;
        if (node.tick == 0) {
            skinnedMeshRenderer->Bake(*node.mesh);
            node.go->SetActive(true);
        }
        // With three copies alpha goes 3/4, 2/4, 1/4 before the copy is taken again.
        float alpha = static_cast<float>(currentArraySize - node.tick) / static_cast<float>(currentArraySize + 1);
        for (const auto& material : node.meshRenderer->OwnMaterials()) {
            if (!material) continue;
            engine::Color color = material->MainColor();
            material->SetMainColor({color.r, color.g, color.b, alpha});
        }
    }
}

void AfterImage::ReCreateImageNodes() {
    constexpr int32_t maxCopies = 100;  // scripts may ask for more than there is memory
    imageNodes.clear();
    // Both get the limited number, or OnFrame would build the copies anew in each frame.
    currentArraySize = frameCount = std::min(frameCount, maxCopies);
    if (!skinnedMeshRenderer) return;
    engine::Runtime& runtime = engine::Runtime::Current();
    engine::Transform& source = skinnedMeshRenderer->GetTransform();
    // Comes before the check for zero, so a `frameCount` of 0 removes the trail.
    if (auto* old = source.FindChild(holderName)) runtime.DestroyNow(&old->Owner());
    if (frameCount <= 0) return;

    engine::Transform& holder = runtime.Create(holderName)->GetTransform();
    holder.SetParent(&source, false);
    for (int32_t i = 0; i < frameCount; ++i) {
        engine::SceneObject* object = runtime.Create(std::to_string(i));
        object->GetTransform().SetParent(&holder, false);
        auto* renderer = object->AddComponent<engine::MeshRenderer>();
        // Baking overwrites the mesh, so the copies cannot share one.
        auto mesh = engine::New<engine::Mesh>();
        renderer->SetMesh(mesh);
        renderer->SetSharedMaterials(skinnedMeshRenderer->SharedMaterials());
        for (const auto& material : renderer->OwnMaterials()) {
            if (material) material->SetShader(transparentShader);
        }
        // Hidden until OnFrame has baked a pose into its empty mesh.
        object->SetActive(false);
        imageNodes.push_back({object, mesh, renderer, -(i + 1)});
    }
}

}  // namespace QEND
