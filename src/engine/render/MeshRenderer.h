// Shows a mesh where its object stands.
#pragma once

#include "engine/render/Renderer.h"

namespace engine {

class MeshRenderer : public Renderer {
public:
    static void Describe(Type<MeshRenderer>& type);

    const Ptr<Mesh>& GetMesh() const { return mesh_; }
    void SetMesh(Ptr<Mesh> mesh) { mesh_ = std::move(mesh); }
    // One of the built-in bodies in place of a mesh from a file.
    void SetShape(Mesh::Shape shape);
    Mesh::Shape GetShape() const { return shape_; }

    Bounds GetBounds() const override;
    Look LookFrom(const Camera& camera) override;

private:
    Ptr<Mesh> mesh_;
    Mesh::Shape shape_ = Mesh::Shape::None;
};

}  // namespace engine
