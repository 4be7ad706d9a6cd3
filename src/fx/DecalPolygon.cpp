/*
 * Cuts a triangle down to the part inside a unit box and, if asked, inside a sector of that box.
 * Each cut is one ClipPolygon pass against a plane, so the larger functions only chain passes: box
 * first, then the sides of the sector. A polygon that has become empty passes through later cuts
 * unchanged. No state is kept between calls.
 */
#include "fx/DecalPolygon.h"

#include <algorithm>
#include <cmath>

#include "core/Log.h"
#include "engine/math/Number.h"

namespace QEND {
namespace {

using engine::Vec3;

// The sides of a sector around the x axis; their normals point out of a convex one.
struct Sector {
    // At 90 degrees the normals are about (-0.71, 0, 0.71) and (-0.71, 0, -0.71). For sides
    // through the origin this keeps z <= x and -z <= x, the wedge around +x.
    explicit Sector(float angle) {
        float halfAngle = engine::ToRadians(angle) / 2;
        sides[0].normal = {-std::sin(halfAngle), 0, std::cos(halfAngle)};
        sides[1].normal = {-std::sin(halfAngle), 0, -std::cos(halfAngle)};
    }
    DecalPlane sides[2];
};

}  // namespace

void DecalPlane::Describe(engine::Type<DecalPlane>& type) {
    type.Constructor<>().Constructor<const Vec3&, const Vec3&>().Fields<&DecalPlane::normal, &DecalPlane::point>();
}

void DecalPolygon::Describe(engine::Type<DecalPolygon>& type) {
    type.Constructor<>()
        .Fields<&DecalPolygon::vertices>()
        .Statics<&DecalPolygon::ClipPolygon, &DecalPolygon::LineCast, &DecalPolygon::ClipPolygonBySquare,
                 &DecalPolygon::ClipPolygonByConvexSector, &DecalPolygon::ClipPolygonByNonConvexSector>();
}

Vec3 DecalPolygon::LineCast(const DecalPlane& plane, const Vec3& from, const Vec3& to) {
    float start = plane.Distance(from), end = plane.Distance(to);
    // Distances -1 and 3 give the share -1 / (-1 - 3) = 0.25 of the way. Equal distances would
    // divide by zero, so a parallel line gives back its start.
    return start == end ? from : from + (to - from) * (start / (start - end));
}

DecalPolygon DecalPolygon::ClipPolygon(DecalPolygon polygon, const DecalPlane& plane) {
    const std::vector<Vec3>& corners = polygon.vertices;
    auto isKept = [&](const Vec3& corner) { return plane.Distance(corner) <= 0; };
    if (std::ranges::all_of(corners, isKept)) return polygon;
    DecalPolygon clipped;
    // Walks the edges in order, so the outline stays in order too. A triangle with one corner cut
    // off gets four corners: the two kept ones and two crossings.
    for (size_t i = 0; i < corners.size(); ++i) {
        const Vec3 &corner = corners[i], &next = corners[(i + 1) % corners.size()];
        if (isKept(corner)) clipped.vertices.push_back(corner);
        if (isKept(corner) != isKept(next)) clipped.vertices.push_back(LineCast(plane, corner, next));
    }
    return clipped;
}

DecalPolygon DecalPolygon::ClipPolygonBySquare(const Vec3& c1, const Vec3& c2, const Vec3& c3) {
    // Most triangles of a large surface lie beside the box.
    for (float Vec3::*axis : {&Vec3::x, &Vec3::y, &Vec3::z}) {
        auto [min, max] = std::minmax({c1.*axis, c2.*axis, c3.*axis});
        if (min > 0.5f || max < -0.5f) return {};
    }
    DecalPolygon polygon{{c1, c2, c3}};
    for (const Vec3& normal :
         {Vec3{0, 1, 0}, Vec3{0, -1, 0}, Vec3{1, 0, 0}, Vec3{-1, 0, 0}, Vec3{0, 0, 1}, Vec3{0, 0, -1}})
        polygon = ClipPolygon(std::move(polygon), {normal, normal * 0.5f});
    return polygon;
}

DecalPolygon DecalPolygon::ClipPolygonByConvexSector(float angle, const Vec3& c1, const Vec3& c2, const Vec3& c3) {
    if (!(angle > 0 && angle <= 180)) {
        log::Error(
            "Convex sector angle beyond Range! Must limit it greater than 0 degree and less than or equal to 180 "
            "degree.");
        return {};
    }
    Sector sector(angle);
    // At 180 degrees both sides become nearly the same plane, so the second cut changes next to
    // nothing.
    return ClipPolygon(ClipPolygon(ClipPolygonBySquare(c1, c2, c3), sector.sides[0]), sector.sides[1]);
}

DecalPolygon DecalPolygon::ClipPolygonByNonConvexSector(float angle, const Vec3& c1, const Vec3& c2, const Vec3& c3,
                                                        bool bSecondBlock) {
    if (!(angle > 180 && angle < 360)) {
        log::Error(
            "Non-convex sector angle beyond Range! Must limit it greater than 180 degree and less than 360 degree.");
        return {};
    }
    Sector sector(angle);
    DecalPolygon polygon = ClipPolygonBySquare(c1, c2, c3);
    // Two convex cuts cannot leave a sector over 180 degrees, hence the blocks. At 270 degrees the
    // second block is the half from -45 to 135 degrees; the first flips that side and keeps the
    // remaining quarter from -135 to -45, so the blocks meet without overlapping.
    if (bSecondBlock) return ClipPolygon(std::move(polygon), sector.sides[0]);
    sector.sides[0].normal = -sector.sides[0].normal;
    return ClipPolygon(ClipPolygon(std::move(polygon), sector.sides[0]), sector.sides[1]);
}

}  // namespace QEND
