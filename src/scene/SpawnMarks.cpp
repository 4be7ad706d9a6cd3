#include "scene/SpawnMarks.h"

#include "engine/object/SceneObject.h"
#include "engine/render/MeshRenderer.h"

namespace QEND {
namespace {

void ShowZone(const engine::Component& mark, bool shown, const engine::Vec3& min, const engine::Vec3& max) {
    auto* zone = mark.GetComponent<RectangleZone>();
    if (!zone) return;
    zone->SetShowState(shown);
    if (shown) zone->SetZonePoint(min, max);
}

}  // namespace

void RectangleZone::Describe(engine::Type<RectangleZone>& type) {
    using Self = RectangleZone;
    type.Base<engine::Component>()
        .Fields<&Self::minPoint, &Self::maxPoint, &Self::rectangleColor>()
        .ScriptOnlyFields<&Self::bShowState>()
        .Methods<&Self::SetZonePoint, &Self::Show, &Self::Hide, &Self::SetShowState, &Self::IsShown, &Self::CreateMesh,
                 &Self::UpdateMeshData, &Self::DestoryMesh>();
}

void RectangleZone::OnFirstFrame() {
    if (auto* renderer = GetComponent<engine::MeshRenderer>())
        renderer->SetSharedMaterials({engine::New<engine::Material>(engine::Shader::Find("VertexColor"))});
    CreateMesh();
    UpdateMeshData();
}

void RectangleZone::CreateMesh() {
    auto* renderer = GetComponent<engine::MeshRenderer>();
    if (trigZoneMesh || !renderer) return;
    trigZoneMesh = engine::New<engine::Mesh>();
    trigZoneMesh->SetName("RectangleZoneMesh");
    renderer->SetMesh(trigZoneMesh);
}

void RectangleZone::UpdateMeshData() {
    if (!trigZoneMesh) return;
    const auto& [min, max] = std::tie(minPoint, maxPoint);
    trigZoneMesh->positions = {min, {min.x, min.y, max.z}, {max.x, max.y, min.z}, max};
    trigZoneMesh->triangles = {0, 1, 2, 1, 3, 2};
    trigZoneMesh->colors.assign(4, rectangleColor);
    trigZoneMesh->Changed();
}

void RectangleZone::DestoryMesh() {
    if (auto* renderer = GetComponent<engine::MeshRenderer>(); renderer && trigZoneMesh) renderer->SetMesh(nullptr);
    trigZoneMesh = nullptr;
}

void RectangleZone::SetZonePoint(const engine::Vec3& min, const engine::Vec3& max) {
    minPoint = min;
    maxPoint = max;
    UpdateMeshData();
}

void RectangleZone::SetShowState(bool bShow) {
    auto* renderer = GetComponent<engine::MeshRenderer>();
    if (std::exchange(bShowState, bShow) != bShow && renderer) renderer->SetEnabled(bShow);
}

void SpawnWave::Describe(engine::Type<SpawnWave>& type) {
    using Self = SpawnWave;
    type.Base<engine::Component>()
        .Constant("DEFAULT_TRIGTYPE", DEFAULT_TRIGTYPE)
        .Constant("DEFAULT_INTERVALTIME", DEFAULT_INTERVALTIME)
        .Fields<&Self::sequence, &Self::triggerType, &Self::turbulenceTime, &Self::loopType, &Self::loopMonsterID,
                &Self::loopMonsterIntervalTime, &Self::loopTimeRange, &Self::arg1, &Self::arg2, &Self::arg3,
                &Self::arg4, &Self::arg5, &Self::arg6, &Self::selectInEditor>();
}

void SpawnWave::OnFirstFrame() { ShowZone(*this, false, {}, {}); }
void SpawnWave::OnFrame() {
    ShowZone(*this, selectInEditor && triggerType == WTC_TYPE::ZONE, {arg1, arg2, arg3}, {arg4, arg5, arg6});
}

void SpawnZone::Describe(engine::Type<SpawnZone>& type) {
    type.Base<engine::Component>()
        .Fields<&SpawnZone::zoneID, &SpawnZone::doorID, &SpawnZone::minimumPos, &SpawnZone::maximumPos,
                &SpawnZone::selectInEditor>();
}

void SpawnZone::OnFirstFrame() { ShowZone(*this, false, {}, {}); }
void SpawnZone::OnFrame() { ShowZone(*this, selectInEditor, minimumPos, maximumPos); }

}  // namespace QEND

void WayPoint::Describe(engine::Type<WayPoint>& type) { type.Base<engine::Component>().Fields<&WayPoint::Index>(); }

void WayPoint::OnFirstFrame() {
    if (Index != -1) return;
    for (const engine::SceneObject* object : engine::Runtime::Current().Objects()) Index += object->Tag() == "WayPoint";
}
