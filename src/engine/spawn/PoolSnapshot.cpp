/*
 * Records the whole object tree of a copy, parents before children, and writes the record back for
 * the next use. SaveState fills `parts_` through AddObjectTree; RestoreForReuse goes through them
 * in the same order and skips objects that are gone.
 */
#include "engine/spawn/PoolSnapshot.h"

#include "engine/object/NotReusable.h"

namespace engine {

void PoolSnapshot::SaveState(SceneObject& copy) { copy.GetOrAddComponent<PoolSnapshot>()->AddObjectTree(copy); }

void PoolSnapshot::AddObjectTree(SceneObject& object) {
    const Transform& transform = object.GetTransform();
    parts_.push_back({&object, transform.LocalPosition(), transform.LocalScale(), transform.LocalRotation(),
                      object.Layer(), object.ActiveSelf()});
    // One NotReusable component anywhere in the tree rules out the whole copy.
    for (const Component* component : object.Components())
        isNotReusable_ |= dynamic_cast<const NotReusable*>(component) != nullptr;
    for (SceneObject* child : object.Children()) AddObjectTree(*child);
}

bool PoolSnapshot::RestoreForReuse(SceneObject& copy) {
    const auto* snapshot = copy.GetComponent<PoolSnapshot>();
    if (!snapshot) return true;  // an object that the pool has not made, but got from a caller
    // Comes before the loop, so a copy that is refused gets no "OnReturned".
    if (snapshot->isNotReusable_) return false;
    for (const Part& part : snapshot->parts_) {
        if (!part.object) continue;
        // Called before the values are set, so that they overwrite what the hook does to its
        // object's scale or layer.
        part.object->Call("OnReturned", {}, SceneObject::Receivers::Own, false);
        Transform& transform = part.object->GetTransform();
        // Rectangles of the UI stay where their layout puts them.
        if (&transform.GetType() == &TypeOf<Transform>()) {
            transform.SetLocalPosition(part.position);
            transform.SetLocalRotation(part.rotation);
        }
        transform.SetLocalScale(part.scale);
        part.object->SetLayer(part.layer);
        if (part.object != &copy) part.object->SetActive(part.active);
    }
    return true;
}

}  // namespace engine
