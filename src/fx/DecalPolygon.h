// A flat piece of a surface with straight sides, and how it is cut.
#pragma once

#include "engine/type/Type.h"

namespace QEND {

struct DecalPlane {
    static void Describe(engine::Type<DecalPlane>& type);

    engine::Vec3 normal, point;
    // Above 0 on the side to which the normal points.
    float Distance(const engine::Vec3& place) const { return Dot(normal, place - point); }
};

struct DecalPolygon {
    static void Describe(engine::Type<DecalPolygon>& type);

    std::vector<engine::Vec3> vertices;  // none: nothing was left

    // What does not lie on the side to which the plane's normal points.
    static DecalPolygon ClipPolygon(DecalPolygon polygon, const DecalPlane& plane);
    // Where the line through two corners meets the plane.
    static engine::Vec3 LineCast(const DecalPlane& plane, const engine::Vec3& from, const engine::Vec3& to);

    // What of a triangle lies in the box from -0.5 to 0.5, or in a sector of it. Those over 180 degrees come in two
    // pieces.
    static DecalPolygon ClipPolygonBySquare(const engine::Vec3& c1, const engine::Vec3& c2, const engine::Vec3& c3);
    static DecalPolygon ClipPolygonByConvexSector(float angle, const engine::Vec3& c1, const engine::Vec3& c2,
                                                  const engine::Vec3& c3);
    static DecalPolygon ClipPolygonByNonConvexSector(float angle, const engine::Vec3& c1, const engine::Vec3& c2,
                                                     const engine::Vec3& c3, bool bSecondBlock);
};

}  // namespace QEND
