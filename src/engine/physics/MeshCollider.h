// The surface of a mesh, for ground, walls and everything that stands still. With `convex`, it is the hull around the
// mesh, and may also belong to a moving body.
#pragma once

#include "engine/physics/Collider.h"
#include "engine/render/Mesh.h"

namespace engine {

class MeshCollider : public Collider {
public:
    static void Describe(Type<MeshCollider>& type);

    const Ptr<Mesh>& GetMesh() const { return mesh_; }
    // Takes the mesh as it is now. After a change of its corners, set it again.
    void SetMesh(const Ptr<Mesh>& mesh);
    bool IsConvex() const { return convex_; }
    void SetConvex(bool convex) { SetShapeValue(convex_, convex); }

    void AddShapeToMesh(Mesh& mesh) const override;
    bool IsFilled() const override { return convex_; }

protected:
    std::shared_ptr<btCollisionShape> MakeShape(const Vec3& scale) const override;

private:
    Ptr<Mesh> mesh_;
    bool convex_ = false;
};

}  // namespace engine
