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

    // Returns null before it was created.
    static engine::Ref<BaseTool> instance();
    void OnCreated() override;

    // Returns whether a body of that radius touches the sector ahead of the source. `angle` is the whole opening of the
    // sector.
    bool PointInFunXZ(const Vec3& srcPos, const Vec3& srcEulerAngle, float angle, float radius, const Vec3& dstPos,
                      float bodyRadius) const;
    bool IsPointInCircleXZ(const Vec3& srcPos, const Vec3& dstPos, float radius, float bodyRadius) const;
    // Returns whether a point is in the rectangle that begins at the source and extends in the direction that it faces.
    bool IsPointInRectangleXZ(const Vec3& srcPos, const Vec3& srcEulerAngle, float srcLength, float srcWidth,
                              const Vec3& dstPos) const;
    bool IsCircleInRectangleXZ(const Vec3& srcPos, const Vec3& srcDir, float length, float width, const Vec3& dstPos,
                               float dstRadius) const;
    // Returns whether the point is in the triangle. A point just outside counts as inside.
    bool IsInTriangle(const Vec3& point, const Vec3& a, const Vec3& b, const Vec3& c) const;
    float TriangleArea(float x1, float z1, float x2, float z2, float x3, float z3) const;
    float GetDistanceInXZ(const Vec3& srcPos, const Vec3& dstPos) const;

    // Returns the first ground below the place 10 above the point; (0, 0, 0) where there is none.
    Vec3 GetGroundPoint(const Vec3& srcPos) const;
    // IsGroundDown returns whether there is ground between the point and 5 above it, IsAboveTheGround whether there is
    // any between 5 above it and 25 below it.
    bool IsGroundDown(const Vec3& aimPos) const;
    bool IsAboveTheGround(const Vec3& aimPos) const;
    bool IsWallPoint(const Vec3& dir, const Vec3& srcPos, float distance) const;
    // Returns the place of the first monster on the way; the end of the way if there is none.
    Vec3 GetMonsterHitPoint(const Vec3& srcPos, const Vec3& dstPos) const;
    // Returns the first actor of this kind on the way; null if there is none. Only the main player, monsters, bosses
    // and carts can be looked for.
    engine::SceneObject* GetActorRaycast(const Vec3& srcPos, const Vec3& dstPos, ActorType aimActorType) const;

    // Returns how far a straight way over the walk grid leads. GetWallHitPoint is an old name for the same.
    Vec3 GetLineReachablePos(const Vec3& srcPos, const Vec3& dstPos) const;
    Vec3 GetWallHitPoint(const Vec3& srcPos, const Vec3& dstPos) const { return GetLineReachablePos(srcPos, dstPos); }
    // Returns whether `nextPos` is free to walk on. `curRadius` plays no part.
    bool CanMoveToPos(const Vec3& curPos, const Vec3& nextPos, float curRadius) const;

    // Does nothing for null.
    static void ResetTransform(Transform* transform);
    static void CopyTransform(Transform* tr, const Transform* target);
    static void SetPosition(Transform& transform, const Vec3& position) { transform.SetPosition(position); }
    static void SetLocalPosition(Transform& transform, const Vec3& position) { transform.SetLocalPosition(position); }
    Transform* FindChildTransform(const engine::SceneObject& aimObj, const std::string& transformName) const;

    // Reads a colour from "red,green,blue,alpha", with numbers up to 255. A missing or unreadable part counts as 255.
    static engine::Color FormatColor(const std::string& col);
    static float FromatColorComponent(const std::string& com);
    template <class T>
    static bool CheckValid(T v, std::type_identity_t<T> min, std::type_identity_t<T> max) {
        return min <= v && v <= max;
    }

    // Returns a copy of a record. The objects to which it refers are shared. Null for a class that scripts can't
    // create.
    static engine::Ptr<engine::Record> DeepCopy(const engine::Ptr<engine::Record>& src) {
        return Clone::CopyShallow(src);
    }

    // Returns the next running id for an entity: 1, 2, 3 and so on, none of them twice.
    int32_t GetIntQueueValue() { return m_intQueueValue++; }

private:
    int32_t m_intQueueValue = 1;
};

}  // namespace QEND
