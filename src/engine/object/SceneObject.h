// A thing in a scene (or in a template): a name, a place in the tree, and components that make it what it is.
//
// The life of an object and its components:
// - Apart: in a template or still being built. Nothing finds it, no hook runs.
// - In the game, and active while its own flag and those of all above are on. A change first reaches the flags of the
//   whole tree, then the hooks, each component being brought in line with the flags as they are by then. So a hook
//   finds everything as it will be, and may itself switch, move or end whatever it likes, its own component included.
//   The engine's own components come first: colliders, sounds and clips serve the hooks of the game.
// - Marked for destruction, by itself or below something marked: no steps any more. Taken out from below, it goes on.
// - Ending: first the tree becomes inactive, then come the destruction hooks, parents first. What a hook takes out
//   before its own turn lives on.
// - Gone: references are dead. The memory stays until the end of the frame, for whoever is still running.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/object/Component.h"
#include "engine/object/Transform.h"

namespace engine {

// The component types of an object in their order, shared by all objects built alike, so that finding one by type is an
// index and not a search.
class Shape {
public:
    explicit Shape(std::vector<const TypeInfo*> types) : types_(std::move(types)) {}

    // The place of the first component that is a `type`, or -1.
    int Find(const TypeInfo& type) {
        uint32_t id = type.Id();
        if (id < first_.size() && first_[id] != unknown) [[likely]]
            return first_[id];
        return Search(type);
    }
    const std::vector<const TypeInfo*>& Types() const { return types_; }

private:
    static constexpr int16_t unknown = -2;
    int Search(const TypeInfo& type);

    std::vector<const TypeInfo*> types_;
    std::vector<int16_t> first_;
};

class SceneObject : public Object {
public:
    static void Describe(Type<SceneObject>& type);
    ~SceneObject() override;

    const std::string& Name() const { return name_; }
    void SetName(std::string name);
    const std::string& Tag() const { return tag_; }
    void SetTag(std::string tag);
    int32_t Layer() const { return layer_; }
    void SetLayer(int32_t layer);
    // A mark for authoring tools, as materials have it: made by code, not to be listed or saved.
    bool Hidden() const { return hidden_; }
    void SetHidden(bool hidden) { hidden_ = hidden; }

    bool ActiveSelf() const { return activeSelf_; }
    bool ActiveInHierarchy() const { return active_; }
    void SetActive(bool active);

    Transform& GetTransform() const { return *transform_; }
    // Makes the transform one of this class, at the same place and with the same children; one that is of the class
    // already stays. References to the old transform mean the new one.
    Transform& ChangeTransform(const TypeInfo& type);
    SceneObject* Parent() const;
    // Direct children in their order.
    std::vector<SceneObject*> Children() const;

    // Adds a component; its creation and enable hooks run inside the call when the object is active.
    template <class T>
    T* AddComponent() {
        return static_cast<T*>(AddComponent(TypeOf<T>()));
    }
    Component* AddComponent(const TypeInfo& type);

    // The first component of this class or a derived one, or none.
    template <class T>
    T* GetComponent() const {
        int at = shape_->Find(TypeOf<T>());
        return at < 0 ? nullptr : static_cast<T*>(components_[at]);
    }
    Component* GetComponent(const TypeInfo& type) const {
        int at = shape_->Find(type);
        return at < 0 ? nullptr : components_[at];
    }
    template <class T>
    T* GetOrAddComponent() {
        T* found = GetComponent<T>();
        return found ? found : AddComponent<T>();
    }
    const std::vector<Component*>& Components() const { return components_; }
    template <class T>
    std::vector<T*> GetComponents() const {
        std::vector<T*> found;
        for (Component* component : components_) {
            if (component->GetType().Is(TypeOf<T>())) found.push_back(static_cast<T*>(component));
        }
        return found;
    }

    // This object first, then depth first, parents before children. Without `inactive`, a branch whose own flag is off
    // is passed over; this object itself is always looked at.
    template <class T>
    T* FindBelow(bool inactive = false) const {
        return static_cast<T*>(FindBelow(TypeOf<T>(), inactive));
    }
    Component* FindBelow(const TypeInfo& type, bool inactive = false) const;
    template <class T>
    std::vector<T*> FindAllBelow(bool inactive = false) const {
        std::vector<T*> found;
        VisitBelow(TypeOf<T>(), inactive, [&](Component* component) { found.push_back(static_cast<T*>(component)); });
        return found;
    }
    std::vector<Ref<Component>> FindAllBelow(const TypeInfo& type, bool inactive = false) const;
    std::vector<Ref<Component>> GetComponents(const TypeInfo& type) const;
    // The nearest one on this object or an ancestor.
    template <class T>
    T* FindAbove() const {
        return static_cast<T*>(FindAbove(TypeOf<T>()));
    }
    Component* FindAbove(const TypeInfo& type) const;
    SceneObject& Root() const;

    // Keeps this object's root, with all below it, when the scene changes.
    void SurviveSceneLoads();

    // Calls a described method by name on every component that has it: of this object, or of its ancestors too. False
    // when nobody had it, which is logged if a receiver was expected.
    enum class Receivers : uint8_t { Own, Upwards };
    bool Call(std::string_view method, const Value& argument = {}, Receivers receivers = Receivers::Own,
              bool expected = true);

private:
    friend class Component;
    friend class Runtime;
    friend class Transform;

    SceneObject() = default;

    void VisitBelow(const TypeInfo& type, bool inactive, const std::function<void(Component*)>& visit) const;
    // Brings this tree in line with the flags on it and above it, with the hooks of each change.
    void FollowFlags();
    // The flags alone; notes the components that have become active or inactive.
    void FollowFlags(std::vector<Component*>& changed);
    void Attach(Component* component, const TypeInfo& type);
    void Reshape();

    std::string name_;
    std::string tag_;
    int32_t layer_ = 0;
    bool activeSelf_ = true;
    bool active_ = false;
    bool inGame_ = false;    // false for templates and trees under construction
    bool survives_ = false;  // set on roots only
    bool marked_ = false;    // for destruction
    bool ending_ = false;    // it or something above is marked
    bool leaving_ = false;   // its tree is ending now
    bool gone_ = false;      // its destruction hooks have begun
    bool hidden_ = false;
    Transform* transform_ = nullptr;
    Shape* shape_ = nullptr;
    std::vector<Component*> components_;
    uint64_t serial_ = 0;
};

template <class T>
T* Component::GetComponent() const {
    return owner_->GetComponent<T>();
}

}  // namespace engine
