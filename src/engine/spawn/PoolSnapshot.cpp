#include "engine/spawn/PoolSnapshot.h"

#include "engine/object/NotReusable.h"

namespace engine {

void PoolSnapshot::Remember(SceneObject& copy) { copy.GetOrAddComponent<PoolSnapshot>()->Add(copy); }

void PoolSnapshot::Add(SceneObject& object) {
    const Transform& place = object.GetTransform();
    parts_.push_back({&object, place.LocalPosition(), place.LocalScale(), place.LocalRotation(), object.Layer(),
                      object.ActiveSelf()});
    for (const Component* component : object.Components())
        isNotReusable_ |= dynamic_cast<const NotReusable*>(component) != nullptr;
    for (SceneObject* child : object.Children()) Add(*child);
}

bool PoolSnapshot::Restore(SceneObject& copy) {
    const auto* made = copy.GetComponent<PoolSnapshot>();
    if (!made) return true;  // an object that the pool has not made, but got from a caller
    if (made->isNotReusable_) return false;
    for (const Part& part : made->parts_) {
        if (!part.object) continue;
        part.object->Call("OnReturned", {}, SceneObject::Receivers::Own, false);
        Transform& place = part.object->GetTransform();
        // Rectangles of the UI stay where their layout puts them.
        if (&place.GetType() == &TypeOf<Transform>()) {
            place.SetLocalPosition(part.position);
            place.SetLocalRotation(part.rotation);
        }
        place.SetLocalScale(part.scale);
        part.object->SetLayer(part.layer);
        if (part.object != &copy) part.object->SetActive(part.active);
    }
    return true;
}

}  // namespace engine
