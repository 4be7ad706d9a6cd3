// Shows a mesh that follows bones: transforms below the same model, moved by clips.
#pragma once

#include "engine/render/Renderer.h"

namespace engine {

class SkinnedMeshRenderer : public Renderer {
public:
    static void Describe(Type<SkinnedMeshRenderer>& type);

    void OnCreated() override;

    const Ptr<Mesh>& GetMesh() const { return mesh_; }
    void SetMesh(Ptr<Mesh> mesh) { mesh_ = std::move(mesh); }

    // One for each bone of the mesh. A missing one leaves its part of the mesh where this object stands.
    const std::vector<Ref<Transform>>& Bones() const { return bones_; }
    void SetBones(std::vector<Ref<Transform>> bones) { bones_ = std::move(bones); }
    // Finds them below `model` by the names that the mesh knows. Done at creation when there are none, from the parent
    // on.
    void FindBones(const Transform& model);

    Bounds GetBounds() const override;
    Look LookFrom(const Camera& camera) override;
    // Writes the mesh as it stands now into another one, in the space of this object. Without a mesh here the other one
    // comes out empty.
    void Bake(Mesh& into);

private:
    void WorkOutPose(std::vector<Matrix4>& pose) const;

    Ptr<Mesh> mesh_;
    std::vector<Ref<Transform>> bones_;
    std::vector<Matrix4> pose_;
};

}  // namespace engine
