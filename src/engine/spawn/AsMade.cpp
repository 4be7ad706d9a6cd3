#include "engine/spawn/AsMade.h"

#include <algorithm>

namespace engine {

void AsMade::Remember(SceneObject& copy, const Ref<SceneObject>& source) {
    if (copy.GetComponent<AsMade>()) return;
    copy.AddComponent<AsMade>()->Add(copy, source ? &source->GetTransform() : nullptr);
}

void AsMade::Add(SceneObject& object, const Transform* source) {
    const Transform& place = object.GetTransform();
    Vec3 scale = place.LocalScale();
    // It has only just begun to grow, which not everybody does again. What has nothing to grow by is hidden.
    const auto acts = [](const Component* component) { return !component->OfEngine(); };
    if (source && scale.x == 0 && scale.y == 0 && std::ranges::any_of(object.Components(), acts))
        scale = source->LocalScale();
    parts_.push_back(
        {&object, place.LocalPosition(), scale, place.LocalRotation(), object.Layer(), object.ActiveSelf()});
    const std::vector<SceneObject*> children = object.Children();
    for (size_t i = 0; i < children.size(); ++i) {
        // One that came out of a pool goes its own ways.
        if (children[i]->GetComponent<AsMade>()) continue;
        Add(*children[i], source && i < source->Children().size() ? source->Children()[i] : nullptr);
    }
}

void AsMade::Restore(SceneObject& copy) {
    const auto* made = copy.GetComponent<AsMade>();
    if (!made) return;
    for (const Part& part : made->parts_) {
        if (!part.object) continue;
        Transform& place = part.object->GetTransform();
        // The others stand where their layout has them.
        if (&place.GetType() == &TypeOf<Transform>()) {
            place.SetLocalPosition(part.position);
            place.SetLocalRotation(part.rotation);
        }
        place.SetLocalScale(part.scale);
        part.object->SetLayer(part.layer);
        if (part.object != &copy) part.object->SetActive(part.active);
        part.object->Call("OnReused", {}, SceneObject::Receivers::Own, false);
    }
}

}  // namespace engine
