// A collider in the form of a box, which turns with its object.
#pragma once

#include "engine/physics/Collider.h"

namespace engine {

class BoxCollider : public Collider {
public:
    static void Describe(Type<BoxCollider>& type);

    const Vec3& Size() const { return size_; }
    void SetSize(const Vec3& size) { SetShapeValue(size_, size); }

    void AddShapeToMesh(Mesh& mesh) const override;

protected:
    std::shared_ptr<btCollisionShape> MakeShape(const Vec3& scale) const override;

private:
    Vec3 size_{1, 1, 1};
};

}  // namespace engine
