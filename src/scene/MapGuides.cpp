/*
 * Draws guides for the makers of maps: red lines from points to an object, the closed outline of
 * an area, and a box with green crosses on blocked cells. The editing tools fill the fields
 * directly or through SetArea and the clearing methods. OnDrawGuides then reads these fields
 * afresh and stores nothing, so the next drawing shows a change.
 */
#include "scene/MapGuides.h"

#include <algorithm>

#include "engine/base/Find.h"
#include "engine/diagnostics/Guides.h"
#include "engine/object/Transform.h"

namespace QEND {
namespace {

constexpr engine::Color red{1, 0, 0, 1}, green{0, 1, 0, 1};

}  // namespace

void PointMapArea::Describe(engine::Type<PointMapArea>& type) {
    type.Base<engine::Component>()
        .ScriptOnlyFields<&PointMapArea::points>()
        .Methods<&PointMapArea::SetArea, &PointMapArea::ClearAll>();
}

void PointMapArea::OnDrawGuides(engine::Guides& guides) {
    for (const auto& [index, point] : points) guides.AddLine(point, GetTransform().Position(), red);
}

void MonsterMapArea::Describe(engine::Type<MonsterMapArea>& type) {
    using Area = MonsterMapArea;
    type.Base<engine::Component>()
        .ScriptOnlyFields<&Area::points, &Area::points2>()
        .Method("SetArea",
                static_cast<void (Area::*)(int32_t, const engine::Vec3&, const engine::Vec3&)>(&Area::SetArea))
        .Method("SetArea", static_cast<void (Area::*)(int32_t, const engine::Vec3&)>(&Area::SetArea))
        .Methods<&Area::CleadLastPoint, &Area::ClearList>();
}

void MonsterMapArea::SetArea(int32_t index, const engine::Vec3& pointOne, const engine::Vec3& pointTwo) {
    // Half of the way from the first place to the second, and 1 up: (0, 0, 0) and (4, 0, 2) give
    // (2, 1, 1).
    points[index] = pointOne + (pointTwo - pointOne) * 0.5f + engine::Vec3{0, 1, 0};
}

void MonsterMapArea::SetArea(int32_t index, const engine::Vec3& point) {
    auto& list = points2[index];
    // The whole list is searched, not just its end, so the first point can't be added again to
    // close the outline. OnDrawGuides closes it.
    if (!engine::Contains(list, point)) list.push_back(point);
}

void MonsterMapArea::CleadLastPoint(int32_t index) {
    // Find adds no entry for an unknown index, and pop_back must not be called on an empty list.
    if (auto* list = engine::Find(points2, index); list && !list->empty()) list->pop_back();
}

void MonsterMapArea::ClearList(int32_t index) {
    if (auto* list = engine::Find(points2, index)) list->clear();
}

void MonsterMapArea::OnDrawGuides(engine::Guides& guides) {
    // Lists under other indexes than 1 are kept but not drawn.
    const auto* outline = engine::Find(points2, 1);
    if (!outline || outline->empty()) return;
    engine::Vec3 last;
    for (const engine::Vec3& point : *outline) {
        guides.AddLine(last == engine::Vec3() ? point : last, point, red);
        last = point;
    }
    // The loop joins neighbours; this line leads from the last point back to the first.
    guides.AddLine(outline->front(), last, red);
}

void MapObstacleGizmos::Describe(engine::Type<MapObstacleGizmos>& type) {
    type.Base<engine::Component>()
        .ScriptOnlyFields<&MapObstacleGizmos::MapPoints, &MapObstacleGizmos::MapSizeX, &MapObstacleGizmos::MapSizeZ,
                          &MapObstacleGizmos::X, &MapObstacleGizmos::Z, &MapObstacleGizmos::Size>();
}

void MapObstacleGizmos::OnDrawGuides(engine::Guides& guides) {
    const float y = GetTransform().Position().y;
    const auto x = static_cast<float>(X), z = static_cast<float>(Z);
    // The centre lies at half the size, so one corner is at the origin: X = 10 and Z = 6 give a
    // box from 0 to 10 and from 0 to 6.
    if (X > 0 && Z > 0) guides.AddBox({x / 2, y, z / 2}, {x, 1, z}, red);
    if (Size <= 0 || MapSizeX <= 0 || MapSizeZ <= 0) return;
    // A partial cell at the edge is dropped: 11 units with cells of 2 give 5 columns. If a cell is
    // larger than the map, there are 0 columns and the loop below, which divides by them, does not
    // run.
    const auto columns = static_cast<size_t>(static_cast<float>(MapSizeX) / Size);
    const auto rows = static_cast<size_t>(static_cast<float>(MapSizeZ) / Size);
    for (size_t cell = 0; cell < std::min(columns * rows, MapPoints.size()); ++cell) {
        if (MapPoints[cell] != 0) continue;
        // With 5 columns and cells of 2, cell 7 is in column 2 and row 1, so cx = 4 and cz = 2.
        const float cx = static_cast<float>(cell % columns) * Size, cz = static_cast<float>(cell / columns) * Size;
        guides.AddLine({cx - Size / 2, y, cz - Size}, {cx + Size / 2, y, cz + Size}, green);
        guides.AddLine({cx - Size / 2, y, cz + Size}, {cx + Size / 2, y, cz - Size}, green);
    }
}

}  // namespace QEND
