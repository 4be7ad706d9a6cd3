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
    SetMesh(Mesh::OfShape(shape));
}

Bounds MeshRenderer::GetBounds() const {
    const Matrix4& toWorld = GetTransform().ToWorld();  // read first, as this may change the version
    const uint32_t place = GetTransform().Version(), mesh = mesh_ ? mesh_->Version() : 0;
    if (place != placeSeen_ || mesh != meshSeen_) {
        bounds_ = toWorld * (mesh_ ? mesh_->GetBounds() : Bounds());
        placeSeen_ = place;
        meshSeen_ = mesh;
    }
    return bounds_;
}

Renderer::Look MeshRenderer::LookFrom(const Camera&) {
    return {mesh_ ? mesh_.Get() : nullptr, GetTransform().ToWorld(), {}};
}

}  // namespace engine
