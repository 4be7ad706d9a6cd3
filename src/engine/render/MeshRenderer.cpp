#include "engine/render/MeshRenderer.h"

namespace engine {

void MeshRenderer::Describe(Type<MeshRenderer>& type) {
    type.Base<Renderer>()
        .Property("shape", &MeshRenderer::GetShape, &MeshRenderer::SetShape)
        .Stored()
        .Property("mesh", &MeshRenderer::GetMesh, &MeshRenderer::SetMesh)
        .Stored();
}

void MeshRenderer::SetShape(Mesh::Shape shape) {
    shape_ = shape;
    mesh_ = Mesh::OfShape(shape);
}

Bounds MeshRenderer::GetBounds() const { return GetTransform().ToWorld() * (mesh_ ? mesh_->GetBounds() : Bounds()); }

Renderer::Look MeshRenderer::LookFrom(const Camera&) {
    return {mesh_ ? mesh_.Get() : nullptr, GetTransform().ToWorld(), {}};
}

}  // namespace engine
