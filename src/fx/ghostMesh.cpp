/*
 * Bakes the current pose of skinned meshes into separate objects at intervals. Enabling empties
 * the sources and schedules Restart, which zeroes the clock and schedules bakeMesh; OnFrame counts
 * the time and ends the baking after stopTime. Each copy carries its own destroyClone, which
 * colours and removes it, so copies go on fading when ghostMesh is disabled.
 */
#include "fx/ghostMesh.h"

#include "core/Clock.h"
#include "engine/object/Runtime.h"
#include "engine/render/MeshRenderer.h"

namespace QEND {

void ghostMesh::Describe(engine::Type<ghostMesh>& type) {
    using Self = ghostMesh;
    type.Base<engine::Component>()
        .Fields<&Self::characterMesh, &Self::delayTime, &Self::intervalTime, &Self::ghostLife, &Self::stopTime,
                &Self::ghostMat, &Self::alphaKey>()
        .ScriptOnlyFields<&Self::m_fCurrentTime>()
        .Methods<&Self::bakeMesh, &Self::Restart>();
}

void ghostMesh::OnEnabled() {
    StopAndForgetMeshes();
    Schedule<&ghostMesh::Restart>(0);
}

void ghostMesh::OnDisabled() { StopAndForgetMeshes(); }

void ghostMesh::StopAndForgetMeshes() {
    CancelAllScheduled();
    // The slots are emptied but kept, so that others can go on writing to characterMesh[0].
    for (auto& mesh : characterMesh) mesh = nullptr;
}

void ghostMesh::Restart() {
    m_fCurrentTime = 0;
    CancelScheduled<&ghostMesh::bakeMesh>();
    // With the default times, this leaves roughly twenty copies in a second, of which about four
    // exist at once.
    Schedule<&ghostMesh::bakeMesh>(delayTime, std::max(intervalTime, 0.f));
}

void ghostMesh::OnFrame() {
    // The clock runs from Restart, so delayTime counts towards stopTime.
    if (m_fCurrentTime > stopTime) CancelScheduled<&ghostMesh::bakeMesh>();
    m_fCurrentTime += FrameTime();
}

void ghostMesh::bakeMesh() {
    for (const auto& source : characterMesh) {
        if (!source) continue;
        auto mesh = engine::New<engine::Mesh>();
        source->Bake(*mesh);
        // The copy may be drawn before its own first frame.
        if (alphaKey) mesh->colors.assign(mesh->positions.size(), alphaKey->Evaluate(0));
        engine::SceneObject* clone = engine::Runtime::Current().Create("cloneMesh");
        engine::Transform& transform = clone->GetTransform();
        transform.SetPosition(GetTransform().Position());
        // The tilt comes from the mesh, the heading from the body; any roll is dropped.
        transform.SetAngles({source->GetTransform().Angles().x, GetTransform().Angles().y, 0});
        transform.SetLocalScale(source->GetTransform().WorldScale());
        auto* renderer = clone->AddComponent<engine::MeshRenderer>();
        renderer->SetMesh(mesh);
        renderer->SetSharedMaterials(std::vector(source->SharedMaterials().size(), ghostMat));
        auto* fading = clone->AddComponent<destroyClone>();
        fading->destroyTime = fading->lifeTime = ghostLife;
        fading->getKey = alphaKey;
    }
}

void destroyClone::Describe(engine::Type<destroyClone>& type) {
    using Self = destroyClone;
    type.Base<engine::Component>()
        .Fields<&Self::destroyTime, &Self::lifeTime, &Self::getKey>()
        .ScriptOnlyField("setKey", &Self::getKey)
        .ScriptOnlyFields<&Self::cloneMesh, &Self::rgba, &Self::getTime, &Self::tTime>();
}

void destroyClone::OnFirstFrame() {
    // Comes first, so that a copy without a mesh or gradient goes away as well.
    engine::Runtime::Current().Destroy(&Owner(), destroyTime);
    getTime = GameTime();
    if (auto* renderer = GetComponent<engine::MeshRenderer>()) cloneMesh = renderer->GetMesh();
}

void destroyClone::OnFrame() {
    if (!cloneMesh || !getKey) return;
    auto age = static_cast<float>(GameTime() - getTime);
    // With a life of 0.2 seconds, an age of 0.05 gives 0.25. A life of 0 goes straight to the end
    // of the gradient instead of dividing by zero.
    tTime = lifeTime > 0 ? age / lifeTime : 1;
    rgba = getKey->Evaluate(tTime);
    cloneMesh->colors.assign(cloneMesh->positions.size(), rgba);
    cloneMesh->Changed();
}

}  // namespace QEND
