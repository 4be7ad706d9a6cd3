// A ball, the usual form of a trigger volume.
#pragma once

#include "engine/physics/Collider.h"

namespace engine {

class SphereCollider : public Collider {
public:
    static void Describe(Type<SphereCollider>& type);

    float Radius() const { return radius_; }
    void SetRadius(float radius) { Change(radius_, radius); }

    bool AddTo(Mesh& mesh) const override;

protected:
    // The greatest scale of the three counts, for it stays a sphere.
    std::shared_ptr<btCollisionShape> MakeShape(const Vec3& scale) const override;

private:
    float radius_ = 0.5f;
};

}  // namespace engine
