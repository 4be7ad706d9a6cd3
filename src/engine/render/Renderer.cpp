/*
 * Holds what renderers have in common: the shared list of enabled ones and the materials of each.
 * Shared and own materials live in the same list, and `isOwnMaterial_` marks the entries that are
 * copies for this renderer, so both lists must keep the same length. A copy is made when an own
 * material is first asked for.
 */
#include "engine/render/Renderer.h"

#include "engine/object/ComponentList.h"

namespace engine {

void Renderer::Describe(Type<Renderer>& type) {
    type.Base<Component>()
        .Property("materials", &Renderer::SharedMaterials, &Renderer::SetSharedMaterials)
        .SettableInContent()
        .Fields<&Renderer::sortingOrder>()
        .Property("sharedMaterial", &Renderer::SharedMaterial, &Renderer::SetSharedMaterial)
        .Property("ownMaterial", &Renderer::OwnMaterial)
        .Property("ownMaterials", &Renderer::OwnMaterials)
        .Property("bounds", &Renderer::GetBounds)
        .Statics<&Renderer::InSceneOrder>();
}

const std::vector<Renderer*>& Renderer::AllEnabled() { return Shared<ComponentList<Renderer>>().Items(); }

std::vector<Ref<Renderer>> Renderer::InSceneOrder() {
    std::vector<Ref<Renderer>> found;
    for (SceneObject* object : Runtime::Current().Objects()) {
        // The search from each root covers its children, so starting at a child as well would list
        // its renderers more than once.
        if (object->Parent()) continue;
        for (Renderer* renderer : object->FindAllBelow<Renderer>()) {
            if (renderer->Running()) found.push_back(renderer);
        }
    }
    return found;
}

void Renderer::OnEnabled() { Shared<ComponentList<Renderer>>().Add(*this); }
void Renderer::OnDisabled() { Shared<ComponentList<Renderer>>().Remove(*this); }

void Renderer::SetSharedMaterials(std::vector<Ptr<Material>> materials) {
    materials_ = std::move(materials);
    // New materials count as shared, even if the old ones were copies.
    isOwnMaterial_.assign(materials_.size(), false);
}

void Renderer::SetSharedMaterial(Ptr<Material> material) {
    if (materials_.empty()) {
        SetSharedMaterials({std::move(material)});
    } else {
        materials_.front() = std::move(material);
        isOwnMaterial_.front() = false;
    }
}

// The copy gets materials of its own where the original has them.
void Renderer::CopyUndescribedData(const Component& original) {
    const auto& other = static_cast<const Renderer&>(original);
    // The flags here get their length from `SetSharedMaterials`, so the materials must be in place
    // before this runs.
    for (size_t index = 0; index < isOwnMaterial_.size(); ++index) {
        if (other.isOwnMaterial_[index]) EnsureOwnMaterial(index);
    }
}

void Renderer::EnsureOwnMaterial(size_t index) {
    // An empty entry stays unmarked, as there is nothing to copy.
    if (isOwnMaterial_[index] || !materials_[index]) return;
    materials_[index] = materials_[index]->Copy();
    isOwnMaterial_[index] = true;
}

const std::vector<Ptr<Material>>& Renderer::OwnMaterials() {
    // Replaces the entries themselves, so `SharedMaterials` returns the copies too from then on.
    for (size_t index = 0; index < materials_.size(); ++index) EnsureOwnMaterial(index);
    return materials_;
}

Ptr<Material> Renderer::OwnMaterial() {
    // Without materials there is no entry 0, and the result is none.
    if (!materials_.empty()) EnsureOwnMaterial(0);
    return SharedMaterial();
}

}  // namespace engine
