/*
 * Poses a mesh by its bones. FindBones pairs the mesh's bones with transforms by index,
 * ComputeWorldPose turns the pairs into matrices, and DrawDataFor hands these to the drawing code,
 * while Bake applies them to the corners itself. Both refill `pose_` before using it, so its
 * content means nothing between calls.
 */
#include "engine/render/SkinnedMeshRenderer.h"

#include <unordered_map>

#include "engine/base/Find.h"
#include "engine/object/SceneObject.h"

namespace engine {

void SkinnedMeshRenderer::Describe(Type<SkinnedMeshRenderer>& type) {
    type.Base<Renderer>()
        .Property("mesh", &SkinnedMeshRenderer::GetMesh, &SkinnedMeshRenderer::SetMesh)
        .SettableInContent()
        .Field("bones", &SkinnedMeshRenderer::bones_)
        .Methods<&SkinnedMeshRenderer::FindBones, &SkinnedMeshRenderer::Bake>();
}

void SkinnedMeshRenderer::OnCreated() {
    const Transform& own = GetTransform();
    // Bones that the content has set are kept. The search starts at the parent because bones are
    // often siblings of this object, not its children.
    if (bones_.empty()) FindBones(own.Parent() ? *own.Parent() : own);
}

void SkinnedMeshRenderer::FindBones(const Transform& model) {
    if (!mesh_) return;
    std::unordered_map<std::string_view, Transform*> byName;
    auto addBelow = [&](auto&& self, const Transform& parent) -> void {
        for (Transform* child : parent.Children()) {
            // The walk visits a child before its descendants, and `emplace` keeps the first entry,
            // so of several transforms with one name the first on this walk wins. `model` itself
            // is not a candidate.
            byName.emplace(child->Owner().Name(), child);
            self(self, *child);
        }
    };
    addBelow(addBelow, model);
    bones_.clear();
    for (const Mesh::Bone& bone : mesh_->bones) {
        // A bone adds its entry even if no transform was found, since the indices have to match
        // those of the mesh's bones.
        bones_.push_back(Lookup(byName, bone.name));
    }
}

// The caller makes sure that there is a mesh.
void SkinnedMeshRenderer::ComputeWorldPose(std::vector<Matrix4>& pose) const {
    pose.resize(mesh_->bones.size());
    for (size_t i = 0; i < pose.size(); ++i) {
        // `bones_` can be shorter than the mesh's list, as it can be set separately.
        const Transform* bone = i < bones_.size() ? bones_[i].Get() : nullptr;
        // `fromMesh` applies first and takes a corner into the bone's space; the bone then carries
        // it into the world.
        pose[i] = bone ? bone->ToWorld() * mesh_->bones[i].fromMesh : GetTransform().ToWorld();
    }
}

Bounds SkinnedMeshRenderer::GetBounds() const {
    if (!mesh_) return GetTransform().ToWorld() * Bounds();
    // The bounds follow the first bone. They are a quarter larger than the mesh's own, since limbs may reach out of
    // those.
    const Transform* bone = bones_.empty() || mesh_->bones.empty() ? nullptr : bones_.front().Get();
    Matrix4 matrix = bone ? bone->ToWorld() * mesh_->bones.front().fromMesh : GetTransform().ToWorld();
    Bounds bounds = matrix * mesh_->GetBounds();
    bounds.extent *= 1.25f;
    return bounds;
}

Renderer::DrawData SkinnedMeshRenderer::DrawDataFor(const Camera&) {
    if (!mesh_) return {};
    ComputeWorldPose(pose_);
    return {mesh_.Get(), GetTransform().ToWorld(), pose_};
}

void SkinnedMeshRenderer::Bake(Mesh& target) {
    // Clearing the target would destroy the source if they were the same mesh.
    if (&target == mesh_.Get()) return;
    target.Clear();
    if (mesh_) {
        ComputeWorldPose(pose_);
        const Matrix4 toLocal = GetTransform().ToLocal();
        // From here on the matrices lead into this object's space, not the world.
        for (Matrix4& matrix : pose_) matrix = toLocal * matrix;
        target.positions = mesh_->positions;
        target.normals = mesh_->normals;
        target.coordinates = mesh_->coordinates;
        target.secondCoordinates = mesh_->secondCoordinates;
        target.colors = mesh_->colors;
        target.triangles = mesh_->triangles;
        target.parts = mesh_->parts;
        // Without influences or bones, the copied positions and normals stay as they are.
        for (size_t corner = 0; corner < mesh_->influences.size() && !pose_.empty(); ++corner) {
            const Mesh::Influence& influence = mesh_->influences[corner];
            Vec3 position, normal;
            for (size_t i = 0; i < influence.bones.size(); ++i) {
                // The index has to be checked before it is used on `pose_`.
                if (influence.weights[i] <= 0 || influence.bones[i] >= pose_.size()) continue;
                const Matrix4& matrix = pose_[influence.bones[i]];
                // The bones' results are averaged by weight: x of 0 at weight 0.75 and x of 4 at
                // 0.25 give 1.
                position += TransformPoint(matrix, mesh_->positions[corner]) * influence.weights[i];
                if (!target.normals.empty())
                    normal += TransformDirection(matrix, mesh_->normals[corner]) * influence.weights[i];
            }
            target.positions[corner] = position;
            // A sum of directions that differ is shorter than 1, so it is brought back to unit
            // length.
            if (!target.normals.empty()) target.normals[corner] = Unit(normal);
        }
    }
    target.Changed();
}

}  // namespace engine
