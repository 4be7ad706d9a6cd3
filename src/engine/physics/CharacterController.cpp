#include "engine/physics/CharacterController.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Find.h"
#include "engine/object/Runtime.h"
#include "engine/physics/Physics.h"

namespace engine {
namespace {

constexpr float maxStepHeight = 0.3f;
constexpr float minGroundNormalY = 0.64f;  // the height part of the normal of a slope of 50 degrees
constexpr float gap = 0.001f;  // the distance that is kept to everything, so that no sweep starts inside something

}  // namespace

void CharacterController::Describe(Type<CharacterController>& type) {
    type.Base<CapsuleCollider>()
        .Property("isGrounded", &CharacterController::Grounded)
        .Methods<&CharacterController::Move>();
}

void CharacterController::Move(const Vec3& velocity) {
    if (!std::isfinite(SquaredLength(velocity))) return;
    velocity_ = {velocity.x, 0, velocity.z};
    auto& walking = Shared<Physics>().movingControllers_;
    if (!Contains(walking, Ref<CharacterController>(this))) walking.push_back(this);
}

void CharacterController::Walk(float seconds) {
    fallSpeed_ = grounded_ ? 0 : fallSpeed_;
    fallSpeed_ += Physics::gravity * seconds;
    // In stretches that are shorter than the capsule is thick, so that it doesn't miss steps and slopes.
    int strides = std::max(1, static_cast<int>(std::ceil(Length(velocity_) * seconds / Radius())));
    Vec3 start = GetTransform().PointToWorld(Center());
    Vec3 middle = start;
    for (int i = 0; i < strides; ++i)
        middle = MoveAndSlide(middle, velocity_ * (seconds / strides), fallSpeed_ * seconds / strides);
    GetTransform().SetPosition(GetTransform().Position() + middle - start);
}

// Moves up by a step, then ahead, and then down again as far as the fall goes.
Vec3 CharacterController::MoveAndSlide(Vec3 middle, Vec3 offset, float fallDistance) {
    auto& physics = Shared<Physics>();
    auto moveBy = [&](const Vec3& step) {
        auto hit = physics.Sweep(*this, middle, step);
        middle += hit ? Unit(step) * std::max(hit->distance - gap, 0.0f) : step;
        return hit;
    };
    Vec3 start = middle;
    moveBy(axis::Up * maxStepHeight);
    float raised = middle.y - start.y;
    for (int slides = 0; slides < 3 && offset != Vec3{}; ++slides) {
        Vec3 before = middle;
        auto wall = moveBy(offset);
        if (!wall) break;
        // The rest of the way goes along the wall.
        offset -= middle - before;
        Vec3 normal = Unit(Vec3{wall->normal.x, 0, wall->normal.z});
        offset -= normal * Dot(offset, normal);
    }
    // An actor that stood on the ground keeps to it downhill and down steps. Where the ground ends, the actor just
    // falls.
    float reach = grounded_ ? std::max(maxStepHeight - fallDistance, 0.0f) : 0;
    auto ground = moveBy(axis::Up * -(raised + fallDistance + reach));
    if (!ground) middle.y += reach;
    grounded_ = ground.has_value();
    if (ground && ground->normal.y < minGroundNormalY && middle.y > start.y + gap) return start;
    return middle;
}

}  // namespace engine
