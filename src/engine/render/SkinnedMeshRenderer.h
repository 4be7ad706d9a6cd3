// Shows a mesh that follows its bones: transforms of the same model, which clips move.
#pragma once

#include "engine/render/Renderer.h"

namespace engine {

class SkinnedMeshRenderer : public Renderer {
public:
    static void Describe(Type<SkinnedMeshRenderer>& type);

    void OnCreated() override;

    const Ptr<Mesh>& GetMesh() const { return mesh_; }
    void SetMesh(Ptr<Mesh> mesh) { mesh_ = std::move(mesh); }

    // One transform for each bone of the mesh. Where it is missing, that part of the mesh stays at the place of this
    // object.
    const std::vector<Ref<Transform>>& Bones() const { return bones_; }
    void SetBones(std::vector<Ref<Transform>> bones) { bones_ = std::move(bones); }
    // Finds the bones below `model` by the names that the mesh has for them. OnCreated does this below the object's
    // parent, if there are no bones yet.
    void FindBones(const Transform& model);

    Bounds GetBounds() const override;
    DrawData DrawDataFor(const Camera& camera) override;
    // Writes the mesh in its present pose into another mesh, in the space of this object. If this renderer has no mesh,
    // the other one is empty afterwards.
    void Bake(Mesh& target);

private:
    void ComputeWorldPose(std::vector<Matrix4>& pose) const;

    Ptr<Mesh> mesh_;
    std::vector<Ref<Transform>> bones_;
    std::vector<Matrix4> pose_;
};

}  // namespace engine
