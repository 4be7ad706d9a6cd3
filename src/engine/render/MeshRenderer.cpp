/*
 * Keeps a mesh's bounds in world space between calls and works them out anew when the version of
 * the pose or of the mesh differs from the stored one. Drawing hands out the mesh with the current
 * world matrix.
 */
#include "engine/render/MeshRenderer.h"

namespace engine {

void MeshRenderer::Describe(Type<MeshRenderer>& type) {
    type.Base<Renderer>()
        .Property("shape", &MeshRenderer::GetBuiltInShape, &MeshRenderer::SetBuiltInShape)
        .SettableInContent()
        .Property("mesh", &MeshRenderer::GetMesh, &MeshRenderer::SetMesh)
        .SettableInContent();
}

void MeshRenderer::SetBuiltInShape(Mesh::Shape shape) {
    shape_ = shape;
    SetMesh(Mesh::OfShape(shape));
}

Bounds MeshRenderer::GetBounds() const {
    const Matrix4& toWorld = GetTransform().ToWorld();  // read first, as this may change the version
    const uint32_t poseVersion = GetTransform().PoseVersion(), meshVersion = mesh_ ? mesh_->Version() : 0;
    if (poseVersion != poseVersion_ || meshVersion != meshVersion_) {
        // Without a mesh, a default `Bounds` is moved to the object, and its version counts as 0.
        bounds_ = toWorld * (mesh_ ? mesh_->GetBounds() : Bounds());
        poseVersion_ = poseVersion;
        meshVersion_ = meshVersion;
    }
    return bounds_;
}

Renderer::DrawData MeshRenderer::DrawDataFor(const Camera&) {
    return {mesh_ ? mesh_.Get() : nullptr, GetTransform().ToWorld(), {}};
}

}  // namespace engine
