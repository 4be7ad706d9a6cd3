#include "engine/spawn/AsMade.h"

namespace engine {

void AsMade::Remember(SceneObject& copy) {
    if (!copy.GetComponent<AsMade>()) copy.AddComponent<AsMade>()->Add(copy);
}

void AsMade::Add(SceneObject& object) {
    const Transform& place = object.GetTransform();
    parts_.push_back({&object, place.LocalPosition(), place.LocalScale(), place.LocalRotation(), object.Layer(),
                      object.ActiveSelf()});
    for (SceneObject* child : object.Children()) Add(*child);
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
        if (part.object == &copy) continue;
        part.object->SetActive(part.active);
        if (!part.active) part.object->Call("OnReused", {}, SceneObject::Receivers::Own, false);
    }
}

}  // namespace engine
