// The base of all components that show something in the world. In each frame, the window goes through
// `Renderer::AllEnabled()` and draws what `DrawDataFor` returns:
//
//     Frustum space = camera.ViewedSpace();
//     for (Renderer* renderer : Renderer::AllEnabled()) {
//         if (!camera.Sees(renderer->Owner().Layer()) || !space.Touches(renderer->GetBounds())) continue;
//         Renderer::DrawData drawData = renderer->DrawDataFor(camera);
//         // one draw for each part of drawData.mesh, with the material of the same index
//     }
#pragma once

#include <span>
#include <vector>

#include "engine/object/SceneObject.h"
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"

namespace engine {

class Camera;

class Renderer : public Component {
public:
    static void Describe(Type<Renderer>& type);

    // All enabled renderers, in no certain order.
    static const std::vector<Renderer*>& AllEnabled();
    // All enabled renderers in the order of the scene: roots in order of creation, parents before children.
    static std::vector<Ref<Renderer>> InSceneOrder();

    void OnEnabled() override;
    void OnDisabled() override;

    // One material for each part of the mesh. A change of a shared material shows on all renderers that use it.
    const std::vector<Ptr<Material>>& SharedMaterials() const { return materials_; }
    void SetSharedMaterials(std::vector<Ptr<Material>> materials);
    // The first material, or none.
    Ptr<Material> SharedMaterial() const { return materials_.empty() ? nullptr : materials_.front(); }
    void SetSharedMaterial(Ptr<Material> material);

    // Materials that belong to this renderer alone: copies, which are made by the first call.
    const std::vector<Ptr<Material>>& OwnMaterials();
    // Returns the first material of this renderer, as a copy that belongs to it alone.
    Ptr<Material> OwnMaterial();

    // Within the same queue, renderers with a higher number are drawn later.
    int32_t sortingOrder = 0;

    // The space that the renderer takes up in the world.
    virtual Bounds GetBounds() const = 0;

    struct DrawData {
        Mesh* mesh = nullptr;  // none = nothing to see now
        Matrix4 toWorld;
        // For meshes with bones: from the mesh's space into the world, one for each bone. They replace `toWorld`.
        std::span<const Matrix4> pose;
    };
    virtual DrawData DrawDataFor(const Camera& camera) = 0;

protected:
    void CopyUndescribedData(const Component& original) override;

private:
    void EnsureOwnMaterial(size_t index);

    std::vector<Ptr<Material>> materials_;
    std::vector<bool> isOwnMaterial_;
};

}  // namespace engine
