#include "fx/ghostMesh.h"

#include "core/Clock.h"
#include "engine/object/Runtime.h"
#include "engine/render/MeshRenderer.h"

namespace QEND {

void ghostMesh::Describe(engine::Type<ghostMesh>& type) {
    type.Base<engine::Component>()
        .Field("characterMesh", &ghostMesh::characterMesh)
        .Field("delayTime", &ghostMesh::delayTime)
        .Field("intervalTime", &ghostMesh::intervalTime)
        .Field("ghostLife", &ghostMesh::ghostLife)
        .Field("stopTime", &ghostMesh::stopTime)
        .Field("ghostMat", &ghostMesh::ghostMat)
        .Field("alphaKey", &ghostMesh::alphaKey)
        .State("m_fCurrentTime", &ghostMesh::m_fCurrentTime)
        .Method("bakeMesh", &ghostMesh::bakeMesh)
        .Method("Restart", &ghostMesh::Restart);
}

void ghostMesh::OnEnabled() {
    Rest();
    Schedule("Restart", 0);
}

void ghostMesh::OnDisabled() { Rest(); }

void ghostMesh::Rest() {
    CancelAllScheduled();
    for (auto& mesh : characterMesh) mesh = nullptr;
}

void ghostMesh::Restart() {
    m_fCurrentTime = 0;
    CancelScheduled("bakeMesh");
    Schedule("bakeMesh", delayTime, std::max(intervalTime, 0.f));
}

void ghostMesh::OnFrame() {
    if (m_fCurrentTime > stopTime) CancelScheduled("bakeMesh");
    m_fCurrentTime += FrameTime();
}

void ghostMesh::bakeMesh() {
    for (const auto& source : characterMesh) {
        if (!source) continue;
        auto mesh = engine::New<engine::Mesh>();
        source->Bake(*mesh);
        // It may be drawn before its own first frame.
        if (alphaKey) mesh->colors.assign(mesh->positions.size(), alphaKey->Evaluate(0));
        engine::SceneObject* clone = engine::Runtime::Current().Create("cloneMesh");
        engine::Transform& place = clone->GetTransform();
        place.SetPosition(GetTransform().Position());
        place.SetAngles({source->GetTransform().Angles().x, GetTransform().Angles().y, 0});
        place.SetLocalScale(source->GetTransform().WorldScale());
        auto* renderer = clone->AddComponent<engine::MeshRenderer>();
        renderer->SetMesh(mesh);
        renderer->SetSharedMaterials(std::vector(source->SharedMaterials().size(), ghostMat));
        auto* end = clone->AddComponent<destroyClone>();
        end->destroyTime = end->lifeTime = ghostLife;
        end->getKey = alphaKey;
    }
}

void destroyClone::Describe(engine::Type<destroyClone>& type) {
    type.Base<engine::Component>()
        .Field("destroyTime", &destroyClone::destroyTime)
        .Field("lifeTime", &destroyClone::lifeTime)
        .Field("getKey", &destroyClone::getKey)
        .State("setKey", &destroyClone::getKey)
        .State("cloneMesh", &destroyClone::cloneMesh)
        .State("rgba", &destroyClone::rgba)
        .State("getTime", &destroyClone::getTime)
        .State("tTime", &destroyClone::tTime);
}

void destroyClone::OnFirstFrame() {
    engine::Runtime::Current().Destroy(&Owner(), destroyTime);
    getTime = GameTime();
    if (auto* renderer = GetComponent<engine::MeshRenderer>()) cloneMesh = renderer->GetMesh();
}

void destroyClone::OnFrame() {
    if (!cloneMesh || !getKey) return;
    auto age = static_cast<float>(GameTime() - getTime);
    tTime = lifeTime > 0 ? age / lifeTime : 1;
    rgba = getKey->Evaluate(tTime);
    cloneMesh->colors.assign(cloneMesh->positions.size(), rgba);
    cloneMesh->Changed();
}

}  // namespace QEND
