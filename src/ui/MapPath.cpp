/*
 * Replaces a graphic's mesh by copies of its first six vertices, one set per dot. SetPath stores
 * the points and marks the vertices dirty, which leads to ModifyMesh.
 */
#include "ui/MapPath.h"

#include <algorithm>
#include <cmath>

namespace QEND {

using engine::Vec2;

void MapPath::Describe(engine::Type<MapPath>& type) {
    using Self = MapPath;
    type.Base<engine::MeshEffect>()
        .Fields<&Self::PointSize, &Self::MiddleRatio, &Self::MaxGap, &Self::PointList>()
        .Methods<&Self::SetPath>()
        .Method("SetPathForLua", &Self::SetPath)
        .Methods<&Self::ClearPath, &Self::ModifyMesh>()
        .Statics<&Self::AddPointVertex>();
}

void MapPath::SetPath(const std::vector<Vec2>& path) {
    PointList = path;
    SetVerticesDirty();
}

void MapPath::ModifyMesh(engine::UiMesh& mesh) {
    constexpr float minGap = 5, minSize = 0.0001f, maxDots = 10000;
    // Sizes are halved, as AddPointVertex wants them. With the defaults, point is 10, middle 8 and
    // gap 30.
    float point = PointSize / 2, middle = point * MiddleRatio, gap = std::max({minGap, middle, MaxGap});
    engine::UiMesh dots;
    for (size_t i = 0; i < PointList.size(); ++i) {
        AddPointVertex(PointList[i], point, mesh, dots);
        if (middle <= minSize || i + 1 == PointList.size()) continue;
        // For 100 units and a gap of 30, steps is 3.33: four dots at shares 0.08, 0.31, 0.54 and
        // 0.77.
        float steps = std::min(maxDots, engine::Length(PointList[i + 1] - PointList[i]) / gap);
        for (float step = 0; step < steps; ++step) {
            float share = (steps - std::trunc(steps) + step) / (steps + 1);
            AddPointVertex(engine::Lerp(PointList[i], PointList[i + 1], share), middle, mesh, dots);
        }
    }
    // Replaced last, because `mesh` is the pattern for every dot until here.
    mesh = std::move(dots);
}

void MapPath::AddPointVertex(const Vec2& center, float halfSize, const engine::UiMesh& pointv, engine::UiMesh& allv) {
    constexpr Vec2 corners[] = {{-1, -1}, {-1, 1}, {1, 1}, {1, 1}, {1, -1}, {-1, -1}};
    // Two triangles are needed; a shorter pattern draws nothing.
    if (pointv.size() < std::size(corners)) return;
    for (size_t k = 0; k < std::size(corners); ++k) {
        allv.push_back(pointv[k]);
        allv.back().position = {center.x + corners[k].x * halfSize, center.y + corners[k].y * halfSize, 0};
    }
}

}  // namespace QEND
