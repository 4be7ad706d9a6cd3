// A flat piece of a surface with straight sides, and functions that cut it.
#pragma once

#include "engine/type/Type.h"

namespace QEND {

struct DecalPlane {
    static void Describe(engine::Type<DecalPlane>& type);

    engine::Vec3 normal, point;
    // Returns the distance from the plane; above 0 on the side to which the normal points.
    float Distance(const engine::Vec3& place) const { return Dot(normal, place - point); }
};

struct DecalPolygon {
    static void Describe(engine::Type<DecalPolygon>& type);

    std::vector<engine::Vec3> vertices;  // empty: nothing was left

    // Returns the polygon without the part that lies on the side to which the plane's normal points.
    static DecalPolygon ClipPolygon(DecalPolygon polygon, const DecalPlane& plane);
    // Returns the point where the line through two corners meets the plane.
    static engine::Vec3 LineCast(const DecalPlane& plane, const engine::Vec3& from, const engine::Vec3& to);

    // Returns the part of a triangle that lies in the box from -0.5 to 0.5. The functions below return its part in a
    // sector of the box; a sector over 180 degrees comes in two pieces.
    static DecalPolygon ClipPolygonBySquare(const engine::Vec3& c1, const engine::Vec3& c2, const engine::Vec3& c3);
    static DecalPolygon ClipPolygonByConvexSector(float angle, const engine::Vec3& c1, const engine::Vec3& c2,
                                                  const engine::Vec3& c3);
    static DecalPolygon ClipPolygonByNonConvexSector(float angle, const engine::Vec3& c1, const engine::Vec3& c2,
                                                     const engine::Vec3& c3, bool bSecondBlock);
};

}  // namespace QEND
