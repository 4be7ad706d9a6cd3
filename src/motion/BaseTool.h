// The questions that fights and movement ask about space: who stands in a skill's sector, circle or rectangle, where
// the ground is, what a ray meets. It also gives every entity its running id. Reached through CoreEntry::gBaseTool.
//
// Hits are judged on the ground plane (x and z); angles are in degrees.
#pragma once

#include "actor/ActorType.h"
#include "core/scripts/Clone.h"
#include "engine/object/SceneObject.h"

namespace QEND {

class BaseTool : public engine::Component {
public:
    using Vec3 = engine::Vec3;
    using Transform = engine::Transform;

    static void Describe(engine::Type<BaseTool>& type);

    // None before the hub has made it.
    static engine::Ref<BaseTool> instance();
    void OnCreated() override;

    // Whether a body of that radius touches the sector of full opening `angle` ahead of the source.
    bool PointInFunXZ(const Vec3& srcPos, const Vec3& srcEulerAngle, float angle, float radius, const Vec3& dstPos,
                      float bodyRadius) const;
    bool IsPointInCircleXZ(const Vec3& srcPos, const Vec3& dstPos, float radius, float bodyRadius) const;
    // The rectangle starts at the source, along its facing.
    bool IsPointInRectangleXZ(const Vec3& srcPos, const Vec3& srcEulerAngle, float srcLength, float srcWidth,
                              const Vec3& dstPos) const;
    bool IsCircleInRectangleXZ(const Vec3& srcPos, const Vec3& srcDir, float length, float width, const Vec3& dstPos,
                               float dstRadius) const;
    // A point a hair outside counts as inside.
    bool IsInTriangle(const Vec3& point, const Vec3& a, const Vec3& b, const Vec3& c) const;
    float TriangleArea(float x1, float z1, float x2, float z2, float x3, float z3) const;
    float GetDistanceInXZ(const Vec3& srcPos, const Vec3& dstPos) const;

    // The ground from 10 above the point down; (0, 0, 0) where there is none.
    Vec3 GetGroundPoint(const Vec3& srcPos) const;
    // Ground between the point and 5 above it, or from there to 25 below it.
    bool IsGroundDown(const Vec3& aimPos) const;
    bool IsAboveTheGround(const Vec3& aimPos) const;
    bool IsWallPoint(const Vec3& dir, const Vec3& srcPos, float distance) const;
    // Where the first monster on the way stands, else the end of the way.
    Vec3 GetMonsterHitPoint(const Vec3& srcPos, const Vec3& dstPos) const;
    // The first actor of that kind on the way, or none; only the main player, monsters, bosses and carts can be
    // looked for.
    engine::SceneObject* GetActorRaycast(const Vec3& srcPos, const Vec3& dstPos, ActorType aimActorType) const;

    // How far a straight way over the walk grid leads; the second name is an old one for the same.
    Vec3 GetLineReachablePos(const Vec3& srcPos, const Vec3& dstPos) const;
    Vec3 GetWallHitPoint(const Vec3& srcPos, const Vec3& dstPos) const { return GetLineReachablePos(srcPos, dstPos); }
    // The radius plays no part.
    bool CanMoveToPos(const Vec3& curPos, const Vec3& nextPos, float curRadius) const;

    // Nothing happens for a missing transform.
    static void ResetTransform(Transform* transform);
    static void CopyTransform(Transform* tr, const Transform* target);
    static void SetPosition(Transform& transform, const Vec3& position) { transform.SetPosition(position); }
    static void SetLocalPosition(Transform& transform, const Vec3& position) { transform.SetLocalPosition(position); }
    Transform* FindChildTransform(const engine::SceneObject& aimObj, const std::string& transformName) const;

    // "red,green,blue,alpha" in numbers up to 255; a missing or unreadable part counts as 255.
    static engine::Color FormatColor(const std::string& col);
    static float FromatColorComponent(const std::string& com);
    template <class T>
    static bool CheckValid(T v, std::type_identity_t<T> min, std::type_identity_t<T> max) {
        return min <= v && v <= max;
    }

    // The record with what it refers to shared; none for a class that scripts cannot make.
    static engine::Ptr<engine::Record> DeepCopy(const engine::Ptr<engine::Record>& src) {
        return Clone::CopyFields(src);
    }

    // 1, 2, 3 ...: the running ids of entities, never used twice.
    int32_t GetIntQueueValue() { return m_intQueueValue++; }

private:
    int32_t m_intQueueValue = 1;
};

}  // namespace QEND
