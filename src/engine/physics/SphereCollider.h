// A collider in the form of a ball, as most triggers are.
#pragma once

#include "engine/physics/Collider.h"

namespace engine {

class SphereCollider : public Collider {
public:
    static void Describe(Type<SphereCollider>& type);

    float Radius() const { return radius_; }
    void SetRadius(float radius) { SetShapeValue(radius_, radius); }

    void AddShapeToMesh(Mesh& mesh) const override;

protected:
    // The greatest of the three scales counts, since a sphere has to stay one.
    std::shared_ptr<btCollisionShape> MakeShape(const Vec3& scale) const override;

private:
    float radius_ = 0.5f;
};

}  // namespace engine
