// Shows a mesh where its object stands.
#pragma once

#include "engine/render/Renderer.h"

namespace engine {

class MeshRenderer : public Renderer {
public:
    static void Describe(Type<MeshRenderer>& type);

    const Ptr<Mesh>& GetMesh() const { return mesh_; }
    void SetMesh(Ptr<Mesh> mesh) {
        mesh_ = std::move(mesh);
        placeSeen_ = 0;
    }
    // One of the built-in bodies in place of a mesh from a file.
    void SetShape(Mesh::Shape shape);
    Mesh::Shape GetShape() const { return shape_; }

    Bounds GetBounds() const override;
    Look LookFrom(const Camera& camera) override;

private:
    Ptr<Mesh> mesh_;
    Mesh::Shape shape_ = Mesh::Shape::None;
    // Most things stand still: worked out when one of these versions has changed.
    mutable Bounds bounds_;
    mutable uint32_t placeSeen_ = 0, meshSeen_ = 0;
};

}  // namespace engine
