/*
 * Turns boxes, balls and capsules into the shapes that Bullet tests, and into parts of a mesh.
 * Enabling a collider only registers it with the shared Physics; MakeShape runs at the next sync,
 * and again once the scale or a shape value has changed. The scale is therefore built into the
 * shape, while Physics places its center. AddShapeToMesh takes both from the object's matrix
 * instead.
 */
#include "engine/physics/Collider.h"

#include <btBulletCollisionCommon.h>

#include <algorithm>
#include <cmath>

#include "engine/object/Runtime.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/SphereCollider.h"
#include "engine/render/Mesh.h"

namespace engine {
namespace {

// Bullet wants the length between the centers of the caps: radius 0.5 and height 2 give 1. A
// height of 0.6 would give -0.4, so it becomes 0, which leaves a ball.
template <class Shape>
std::shared_ptr<btCollisionShape> MakeCapsule(float radius, float height) {
    return radius > 0 ? std::make_shared<Shape>(radius, std::max(height - radius * 2, 0.0f)) : nullptr;
}

}  // namespace

void Collider::Describe(Type<Collider>& type) {
    type.Base<Component>()
        .Property("isTrigger", &Collider::IsTrigger, &Collider::SetTrigger)
        .SettableInContent()
        .Property("center", &Collider::Center, &Collider::SetCenter)
        .SettableInContent();
}

void Collider::OnEnabled() { Shared<Physics>().Add(*this); }
void Collider::OnDisabled() { Shared<Physics>().Remove(*this); }

void Collider::SetTrigger(bool trigger) {
    if (trigger_ == trigger) return;
    trigger_ = trigger;
    // Physics lists triggers in Add and picks what they collide with when the shape is placed, so
    // a placed collider has to be removed and added again.
    if (!placed_) return;
    OnDisabled();
    OnEnabled();
}

void BoxCollider::Describe(Type<BoxCollider>& type) {
    type.Base<Collider>().Property("size", &BoxCollider::Size, &BoxCollider::SetSize).SettableInContent();
}

// A mirrored object has a negative scale, but half extents must not be negative.
std::shared_ptr<btCollisionShape> BoxCollider::MakeShape(const Vec3& scale) const {
    Vec3 size = size_ * scale;
    return std::make_shared<btBoxShape>(btVector3(std::abs(size.x), std::abs(size.y), std::abs(size.z)) / 2);
}

void BoxCollider::AddShapeToMesh(Mesh& mesh) const {
    mesh.Add(Mesh::Shape::Box, GetTransform().ToWorld() * FromPose(Center(), {}, size_));
}

void SphereCollider::Describe(Type<SphereCollider>& type) {
    type.Base<Collider>().Property("radius", &SphereCollider::Radius, &SphereCollider::SetRadius).SettableInContent();
}

std::shared_ptr<btCollisionShape> SphereCollider::MakeShape(const Vec3& scale) const {
    // A ball can't be stretched, so the largest axis counts: radius 0.5 at scale (1, 2, -3) gives
    // 1.5.
    float radius = radius_ * std::max({std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)});
    return radius > 0 ? std::make_shared<btSphereShape>(radius) : nullptr;
}

void SphereCollider::AddShapeToMesh(Mesh& mesh) const {
    mesh.Add(Mesh::Shape::Sphere, GetTransform().ToWorld() * FromPose(Center(), {}, Vec3{2, 2, 2} * radius_));
}

void CapsuleCollider::Describe(Type<CapsuleCollider>& type) {
    type.Base<Collider>()
        .Property("radius", &CapsuleCollider::Radius, &CapsuleCollider::SetRadius)
        .SettableInContent()
        .Property("height", &CapsuleCollider::Height, &CapsuleCollider::SetHeight)
        .SettableInContent()
        .Property("direction", &CapsuleCollider::Direction, &CapsuleCollider::SetDirection)
        .SettableInContent();
}

std::shared_ptr<btCollisionShape> CapsuleCollider::MakeShape(const Vec3& scale) const {
    // The axis of the capsule scales its height, the larger of the other two its radius. Along X,
    // scale (2, 1, 3) turns 0.5 and 2 into 1.5 and 4.
    Vec3 size{std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)};
    switch (axis_) {
        case Axis::X:
            return MakeCapsule<btCapsuleShapeX>(radius_ * std::max(size.y, size.z), height_ * size.x);
        case Axis::Z:
            return MakeCapsule<btCapsuleShapeZ>(radius_ * std::max(size.x, size.y), height_ * size.z);
        case Axis::Y:
            break;
    }
    return MakeCapsule<btCapsuleShape>(radius_ * std::max(size.x, size.z), height_ * size.y);
}

void CapsuleCollider::AddShapeToMesh(Mesh& mesh) const {
    Quat turn = RotationBetween(axis::Up, axis_ == Axis::X ? axis::Right : axis_ == Axis::Z ? axis::Forward : axis::Up);
    // The height is at least the diameter here too, as in MakeCapsule.
    Vec3 size{radius_ * 2, std::max(height_ / 2, radius_), radius_ * 2};
    mesh.Add(Mesh::Shape::Capsule, GetTransform().ToWorld() * FromPose(Center(), turn, size));
}

}  // namespace engine
