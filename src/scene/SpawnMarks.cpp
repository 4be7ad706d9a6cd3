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
    type.Base<engine::Component>()
        .Field("minPoint", &RectangleZone::minPoint)
        .Field("maxPoint", &RectangleZone::maxPoint)
        .Field("rectangleColor", &RectangleZone::rectangleColor)
        .State("bShowState", &RectangleZone::bShowState)
        .Method("SetZonePoint", &RectangleZone::SetZonePoint)
        .Method("Show", &RectangleZone::Show)
        .Method("Hide", &RectangleZone::Hide)
        .Method("SetShowState", &RectangleZone::SetShowState)
        .Method("IsShown", &RectangleZone::IsShown)
        .Method("CreateMesh", &RectangleZone::CreateMesh)
        .Method("UpdateMeshData", &RectangleZone::UpdateMeshData)
        .Method("DestoryMesh", &RectangleZone::DestoryMesh);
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
    type.Base<engine::Component>()
        .Constant("DEFAULT_TRIGTYPE", DEFAULT_TRIGTYPE)
        .Constant("DEFAULT_INTERVALTIME", DEFAULT_INTERVALTIME)
        .Field("sequence", &SpawnWave::sequence)
        .Field("triggerType", &SpawnWave::triggerType)
        .Field("turbulenceTime", &SpawnWave::turbulenceTime)
        .Field("loopType", &SpawnWave::loopType)
        .Field("loopMonsterID", &SpawnWave::loopMonsterID)
        .Field("loopMonsterIntervalTime", &SpawnWave::loopMonsterIntervalTime)
        .Field("loopTimeRange", &SpawnWave::loopTimeRange)
        .Field("arg1", &SpawnWave::arg1)
        .Field("arg2", &SpawnWave::arg2)
        .Field("arg3", &SpawnWave::arg3)
        .Field("arg4", &SpawnWave::arg4)
        .Field("arg5", &SpawnWave::arg5)
        .Field("arg6", &SpawnWave::arg6)
        .Field("selectInEditor", &SpawnWave::selectInEditor);
}

void SpawnWave::OnFirstFrame() { ShowZone(*this, false, {}, {}); }
void SpawnWave::OnFrame() {
    ShowZone(*this, selectInEditor && triggerType == WTC_TYPE::ZONE, {arg1, arg2, arg3}, {arg4, arg5, arg6});
}

void SpawnZone::Describe(engine::Type<SpawnZone>& type) {
    type.Base<engine::Component>()
        .Field("zoneID", &SpawnZone::zoneID)
        .Field("doorID", &SpawnZone::doorID)
        .Field("minimumPos", &SpawnZone::minimumPos)
        .Field("maximumPos", &SpawnZone::maximumPos)
        .Field("selectInEditor", &SpawnZone::selectInEditor);
}

void SpawnZone::OnFirstFrame() { ShowZone(*this, false, {}, {}); }
void SpawnZone::OnFrame() { ShowZone(*this, selectInEditor, minimumPos, maximumPos); }

}  // namespace QEND

void WayPoint::Describe(engine::Type<WayPoint>& type) {
    type.Base<engine::Component>().Field("Index", &WayPoint::Index);
}

void WayPoint::OnFirstFrame() {
    if (Index != -1) return;
    for (const engine::SceneObject* object : engine::Runtime::Current().Objects()) Index += object->Tag() == "WayPoint";
}
