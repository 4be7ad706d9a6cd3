// An upright or lying cylinder with round ends: the body of an actor.
#pragma once

#include "engine/physics/Collider.h"

namespace engine {

class CapsuleCollider : public Collider {
public:
    enum class Axis : uint8_t { X, Y, Z };

    static void Describe(Type<CapsuleCollider>& type);

    float Radius() const { return radius_; }
    void SetRadius(float radius) { SetShapeValue(radius_, radius); }
    // The whole length with both caps. Less than twice the radius counts as that.
    float Height() const { return height_; }
    void SetHeight(float height) { SetShapeValue(height_, height); }
    Axis Direction() const { return axis_; }
    void SetDirection(Axis axis) { SetShapeValue(axis_, axis); }

    void AddShapeToMesh(Mesh& mesh) const override;

protected:
    std::shared_ptr<btCollisionShape> MakeShape(const Vec3& scale) const override;

private:
    float radius_ = 0.5f;
    float height_ = 2;
    Axis axis_ = Axis::Y;
};

}  // namespace engine
