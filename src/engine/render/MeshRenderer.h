// Shows a mesh at the place of its object.
#pragma once

#include "engine/render/Renderer.h"

namespace engine {

class MeshRenderer : public Renderer {
public:
    static void Describe(Type<MeshRenderer>& type);

    const Ptr<Mesh>& GetMesh() const { return mesh_; }
    void SetMesh(Ptr<Mesh> mesh) {
        mesh_ = std::move(mesh);
        poseVersion_ = 0;
    }
    void SetBuiltInShape(Mesh::Shape shape);
    // One of the built-in shapes, in place of a mesh from a file.
    Mesh::Shape GetBuiltInShape() const { return shape_; }

    Bounds GetBounds() const override;
    DrawData DrawDataFor(const Camera& camera) override;

private:
    Ptr<Mesh> mesh_;
    Mesh::Shape shape_ = Mesh::Shape::None;
    // Kept until one of these versions changes, since most things stand still.
    mutable Bounds bounds_;
    mutable uint32_t poseVersion_ = 0, meshVersion_ = 0;
};

}  // namespace engine
