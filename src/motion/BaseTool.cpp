/*
 * Answers questions about space in three ways: by arithmetic on x and z, by physics rays, and by
 * the walk grid. The area tests work on flattened offsets or on triangles in x and z, so height
 * plays no part in them. The ray methods share Cast, which looks at a single layer; GroundBelow
 * and CastBetween choose its start and reach. Questions about walking go to SceneDataMgr instead
 * of physics. OnCreated fills the shared Slot from which instance() reads.
 */
#include "motion/BaseTool.h"

#include "core/CommonTools.h"
#include "engine/math/Rotation.h"
#include "engine/object/Runtime.h"
#include "engine/physics/Physics.h"
#include "engine/text/Numbers.h"
#include "engine/text/Text.h"
#include "motion/SceneDataMgr.h"

namespace QEND {
namespace {

using engine::Vec3;

struct Slot {
    engine::Ref<BaseTool> m_Instance;
};

// Drops the height, or replaces it with the given one.
Vec3 Flat(const Vec3& point, float height = 0) { return {point.x, height, point.z}; }

std::optional<engine::RayHit> Cast(const Vec3& from, const Vec3& direction, float distance, std::string_view layer) {
    return engine::Shared<engine::Physics>().Cast({from, direction}, distance, engine::LayerMask({layer}));
}

// The ray starts 5 above the point, so `distance` counts from there. With 5 and a point at height
// 2 it runs from 7 down to 1.999; with 30 it reaches 25 below the point.
bool GroundBelow(const Vec3& point, float distance) {
    constexpr float touch = 0.001f;  // who stands on the ground has it below him
    return Cast(point + engine::axis::Up * 5, -engine::axis::Up, distance + touch, "ground").has_value();
}

std::optional<engine::RayHit> CastBetween(const Vec3& from, const Vec3& to, std::string_view layer) {
    return Cast(from, engine::Unit(to - from), engine::Distance(from, to), layer);
}

// Carts share the layer of the monsters. A kind without a layer here gives an empty name, which
// GetActorRaycast answers with null.
std::string_view LayerOf(ActorType type) {
    switch (type) {
        case AT_LOCAL_PLAYER:
            return "mainplayer";
        case AT_MONSTER:
        case AT_MECHANICS:
            return "monster";
        case AT_BOSS:
            return "boss";
        default:
            return {};
    }
}

}  // namespace

void BaseTool::Describe(engine::Type<BaseTool>& type) {
    using Self = BaseTool;
    type.Base<engine::Component>()
        .StaticProperties<&Self::instance>()
        .Methods<&Self::PointInFunXZ, &Self::IsPointInCircleXZ, &Self::IsPointInRectangleXZ,
                 &Self::IsCircleInRectangleXZ, &Self::IsInTriangle, &Self::TriangleArea, &Self::GetDistanceInXZ,
                 &Self::GetGroundPoint, &Self::IsGroundDown, &Self::IsAboveTheGround, &Self::IsWallPoint,
                 &Self::GetMonsterHitPoint, &Self::GetActorRaycast, &Self::GetLineReachablePos, &Self::GetWallHitPoint,
                 &Self::CanMoveToPos>()
        .Statics<&Self::ResetTransform, &Self::CopyTransform, &Self::SetPosition, &Self::SetLocalPosition>()
        .Methods<&Self::FindChildTransform>()
        .Statics<&Self::FormatColor, &Self::FromatColorComponent>()
        .Static("CheckValid", &Self::CheckValid<double>)
        .Static(
            "DeepCopy", +[](const engine::Value& src) { return Clone::CopyValue(src, Clone::CopyShallow); })
        .Methods<&Self::GetIntQueueValue>();
}

engine::Ref<BaseTool> BaseTool::instance() { return engine::Shared<Slot>().m_Instance; }

// A tool that is created later takes the place of the earlier one.
void BaseTool::OnCreated() { engine::Shared<Slot>().m_Instance = this; }

// --- Areas of skills

bool BaseTool::PointInFunXZ(const Vec3& srcPos, const Vec3& srcEulerAngle, float angle, float radius,
                            const Vec3& dstPos, float bodyRadius) const {
    // The cheap test comes first: what is out of reach needs no angles.
    if (!IsPointInCircleXZ(srcPos, dstPos, radius, bodyRadius)) return false;
    Vec3 toTarget = Flat(dstPos - srcPos);
    float distance = engine::Length(toTarget);
    // A body that covers the source is hit from whatever side. For the others with a radius,
    // bodyRadius / distance is at most 1 from here on, as asin needs.
    if (distance < bodyRadius) return true;
    // The body is seen under an angle of its own, which widens the sector.
    float spread = engine::ToDegrees(std::asin(bodyRadius / distance));
    // Half the widened opening, at most 180. A body of radius 1 at distance 2 has a spread of 30
    // degrees, so a sector of 60 reaches (2 * 30 + 60) / 2 = 60 degrees to each side instead of
    // 30.
    float limit = std::min(2 * spread + angle, 360.0f) / 2;
    Vec3 facing = engine::FromEuler(srcEulerAngle) * engine::axis::Forward;
    // Rounding can push the product slightly past 1, for which acos gives no number; the
    // comparison below would then fail for a target straight ahead.
    float cosine = engine::Clamp(engine::Dot(engine::Unit(toTarget), facing), -1, 1);
    return engine::ToDegrees(std::acos(cosine)) < limit;
}

bool BaseTool::IsPointInCircleXZ(const Vec3& srcPos, const Vec3& dstPos, float radius, float bodyRadius) const {
    // Compares squares to save the root. A body that only touches the edge is out: with radius 3
    // and body radius 1, a distance of 4 fails, as 16 < 16 is false.
    float reach = radius + bodyRadius;
    return engine::SquaredLength(Flat(dstPos - srcPos)) < reach * reach;
}

bool BaseTool::IsPointInRectangleXZ(const Vec3& srcPos, const Vec3& srcEulerAngle, float srcLength, float srcWidth,
                                    const Vec3& dstPos) const {
    // Finds a corner by turning the source's facing about the y axis and going that far along it.
    auto corner = [&](float turn, float distance) {
        Vec3 angles = srcEulerAngle + Vec3{0, turn, 0};
        return srcPos + engine::FromEuler(angles) * engine::axis::Forward * distance;
    };
    float half = srcWidth / 2;
    // The far corners lie at this angle to both sides of the facing. For length 4 and width 6,
    // half is 3, beta about 36.9 degrees and the diagonal 5.
    float beta = engine::ToDegrees(std::atan2(half, srcLength));
    float diagonal = std::hypot(srcLength, half);
    Vec3 nearA = corner(-90, half), nearB = corner(90, half);
    Vec3 farA = corner(-beta, diagonal), farB = corner(beta, diagonal);
    // The two triangles share the line from nearB to farA and together fill the rectangle.
    return IsInTriangle(dstPos, nearA, nearB, farA) || IsInTriangle(dstPos, farB, nearB, farA);
}

bool BaseTool::IsCircleInRectangleXZ(const Vec3& srcPos, const Vec3& srcDir, float length, float width,
                                     const Vec3& dstPos, float dstRadius) const {
    Vec3 toTarget = Flat(dstPos - srcPos);
    float theta = engine::Angle(srcDir, toTarget);
    // A centre beside or behind the source doesn't count, however large its radius is.
    if (theta >= 90) return false;
    float distance = engine::Length(toTarget);
    // Splits the offset into a part along srcDir and one across it: distance 5 at 36.9 degrees
    // gives about 4 and 3. With length 3, width 4 and radius 1.5 this is a hit, as 4 < 4.5 and 3 <
    // 3.5.
    float along = distance * std::cos(engine::ToRadians(theta));
    float across = distance * std::sin(engine::ToRadians(theta));
    return along < length + dstRadius && across < width / 2 + dstRadius;
}

bool BaseTool::IsInTriangle(const Vec3& point, const Vec3& a, const Vec3& b, const Vec3& c) const {
    // Seen from the point: far from the map's origin the products of its coordinates are too coarse.
    auto area = [&](const Vec3& p, const Vec3& q, const Vec3& r) {
        return TriangleArea(p.x - point.x, p.z - point.z, q.x - point.x, q.z - point.z, r.x - point.x, r.z - point.z);
    };
    // From inside, the three triangles that the point forms with the sides add up to the whole.
    // For (0, 0), (4, 0), (0, 4) and the point (1, 1) that is 2 + 2 + 4 = 8; for (4, 4) it is 24
    // against 8. The tolerance is an area and absorbs rounding.
    return std::abs(area(a, b, c) - (area(a, b, point) + area(a, point, c) + area(point, b, c))) <= 0.01f;
}

float BaseTool::TriangleArea(float x1, float z1, float x2, float z2, float x3, float z3) const {
    // Half the cross product of two sides. Its sign depends on the order of the corners, so it is
    // dropped.
    return std::abs(z1 * x3 + x1 * z2 + x2 * z3 - z1 * x2 - z2 * x3 - x1 * z3) / 2;
}

float BaseTool::GetDistanceInXZ(const Vec3& srcPos, const Vec3& dstPos) const {
    return engine::Length(Flat(dstPos - srcPos));
}

// --- Rays

Vec3 BaseTool::GetGroundPoint(const Vec3& srcPos) const {
    // Starting above the point also finds the ground for one that has sunk into it.
    auto hit = Cast(srcPos + engine::axis::Up * 10, -engine::axis::Up, engine::Physics::unlimited, "ground");
    return hit ? hit->point : Vec3();
}

bool BaseTool::IsGroundDown(const Vec3& aimPos) const { return GroundBelow(aimPos, 5); }
bool BaseTool::IsAboveTheGround(const Vec3& aimPos) const { return GroundBelow(aimPos, 30); }

bool BaseTool::IsWallPoint(const Vec3& dir, const Vec3& srcPos, float distance) const {
    // Runs 0.2 above the point. The length of `dir` doesn't matter, as `distance` alone sets the
    // reach.
    return Cast(srcPos + engine::axis::Up * 0.2f, engine::Unit(dir), distance, "wall").has_value();
}

Vec3 BaseTool::GetMonsterHitPoint(const Vec3& srcPos, const Vec3& dstPos) const {
    auto hit = CastBetween(srcPos, dstPos, "monster");
    // Gives the place of the monster's root object, not the spot where the ray met the collider.
    return hit ? hit->collider->Owner().Root().GetTransform().Position() : dstPos;
}

engine::SceneObject* BaseTool::GetActorRaycast(const Vec3& srcPos, const Vec3& dstPos, ActorType aimActorType) const {
    std::string_view layer = LayerOf(aimActorType);
    if (layer.empty()) return nullptr;
    auto hit = CastBetween(srcPos, dstPos, layer);
    return hit ? &hit->collider->Owner() : nullptr;
}

// --- Transforms and values

void BaseTool::ResetTransform(Transform* transform) {
    if (transform) CommonTools::ResetTransform(*transform);
}

void BaseTool::CopyTransform(Transform* tr, const Transform* target) {
    if (!tr || !target) return;
    // Copies the values relative to the parent, so under different parents the two still end up in
    // different places.
    tr->SetLocalPosition(target->LocalPosition());
    tr->SetLocalRotation(target->LocalRotation());
    tr->SetLocalScale(target->LocalScale());
}

engine::Transform* BaseTool::FindChildTransform(const engine::SceneObject& aimObj,
                                                const std::string& transformName) const {
    return CommonTools::FindComponentDeepSearch<Transform>(aimObj.GetTransform(), transformName);
}

engine::Color BaseTool::FormatColor(const std::string& col) {
    auto parts = engine::Split(col, ',');
    // Pads missing parts with empty ones and cuts off extra ones: "255,128" gives 1, about 0.5, 1
    // and 1.
    parts.resize(4);
    auto part = [&](size_t index) { return FromatColorComponent(std::string(parts[index])); };
    return {part(0), part(1), part(2), part(3)};
}

float BaseTool::FromatColorComponent(const std::string& com) {
    // The result isn't limited to 1: "510" gives 2.
    return static_cast<float>(engine::ParseOr<int32_t>(com, 255)) / 255;
}

Vec3 BaseTool::GetLineReachablePos(const Vec3& srcPos, const Vec3& dstPos) const {
    // The call wants this flag, but nothing here reads it afterwards.
    bool slides = false;
    return SceneDataMgr::Instance().LineSegementDection(srcPos, dstPos, false, slides);
}

bool BaseTool::CanMoveToPos(const Vec3& curPos, const Vec3& nextPos, float) const {
    Vec3 next = Flat(nextPos, curPos.y);
    // The height of nextPos is ignored. A step that leads practically nowhere is allowed even on a
    // blocked cell, so standing still doesn't fail.
    return engine::NearlyEqual(next, curPos) || !SceneDataMgr::Instance().IsBlocked(next);
}

}  // namespace QEND
