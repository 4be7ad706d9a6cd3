// Marks for makers of maps: where a wave of monsters is triggered, and the zones of a map. A mark with `selectInEditor`
// shows its area as a coloured rectangle.
#pragma once

#include "engine/math/Vector.h"
#include "engine/object/Component.h"
#include "engine/render/Mesh.h"
#include "scene/WaveTriggerDesc.h"

namespace QEND {

// Shows a coloured rectangle. Needs a MeshRenderer on its object.
class RectangleZone : public engine::Component {
public:
    static void Describe(engine::Type<RectangleZone>& type);

    engine::Vec3 minPoint, maxPoint{1, 1, 1};
    engine::Color rectangleColor{0, 1, 0, 1};
    bool bShowState = true;

    void SetZonePoint(const engine::Vec3& min, const engine::Vec3& max);
    void Show() { SetShowState(true); }
    void Hide() { SetShowState(false); }
    void SetShowState(bool bShow);
    bool IsShown() const { return bShowState; }
    void CreateMesh();
    void UpdateMeshData();
    void DestoryMesh();

    void OnFirstFrame() override;
    void OnDestroyed() override { DestoryMesh(); }

private:
    engine::Ptr<engine::Mesh> trigZoneMesh;
};

class SpawnWave : public engine::Component {
public:
    static constexpr WTC_TYPE DEFAULT_TRIGTYPE = WTC_TYPE::LASTWAVEOVER;
    static constexpr float DEFAULT_INTERVALTIME = 1;

    static void Describe(engine::Type<SpawnWave>& type);

    int32_t sequence = 0;
    WTC_TYPE triggerType = WTC_TYPE::DEFAULT;
    float turbulenceTime = 0;
    WTL_TYPE loopType = WTL_TYPE::NONE;
    int32_t loopMonsterID = 0;
    float loopMonsterIntervalTime = 0, loopTimeRange = 0;
    float arg1 = 0, arg2 = 0, arg3 = 0, arg4 = 0, arg5 = 0, arg6 = 0;  // as in WaveTriggerDesc
    bool selectInEditor = false;                                       // shows its area, in the running game, too

    void OnFirstFrame() override;
    void OnFrame() override;
};

class SpawnZone : public engine::Component {
public:
    static void Describe(engine::Type<SpawnZone>& type);

    int32_t zoneID = 0, doorID = 0;
    engine::Vec3 minimumPos, maximumPos;
    bool selectInEditor = false;

    void OnFirstFrame() override;
    void OnFrame() override;
};

}  // namespace QEND

// A place that a scene marks. An `Index` of -1 is replaced in the first frame: it is then one less than the number of
// objects with the tag "WayPoint".
class WayPoint : public engine::Component {
public:
    static void Describe(engine::Type<WayPoint>& type);

    int32_t Index = -1;

    void OnFirstFrame() override;
};
