// An object in a scene or in a template. It has a name, a place in the tree, and components that give it its looks and
// behaviour.
//
// The life of an object and its components:
// - Apart: in a template, or while it is being built. No search finds it, and no hooks are called.
// - In the game. It is active while its own flag and those of all objects above it are on. When a flag changes, the
//   flags of the whole tree change first; then each component gets the hooks that its flags ask for by then. So a hook
//   finds the whole tree in its new state, and may itself switch, move or destroy any object, also its own. The
//   engine's components get their hooks first, since the game's hooks need colliders, sounds and clips.
// - Marked for destruction, by itself or with an object above it: OnFrame and the other hooks of each frame are no
//   longer called. An object that is moved out from below the marked one goes on.
// - Ending: the tree becomes inactive, and then OnDestroyed is called, for parents first. An object that a hook moves
//   out of the tree before its own turn lives on.
// - Gone: references to it read as none. Its memory stays until the end of the frame, for code that is still running.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/object/Component.h"
#include "engine/object/Transform.h"

namespace engine {

// The component types of an object in their order. All objects with the same types share one ComponentTypes. It
// remembers at which index each type was found, so that GetComponent needs no search.
class ComponentTypes {
public:
    explicit ComponentTypes(std::vector<const TypeInfo*> types) : types_(std::move(types)) {}

    // Returns the index of the first component that is a `type`, or -1.
    int Find(const TypeInfo& type) {
        uint32_t id = type.Id();
        if (id < foundIndexes_.size() && foundIndexes_[id] != notSearched) [[likely]]
            return foundIndexes_[id];
        return FindAndRemember(type);
    }
    const std::vector<const TypeInfo*>& Types() const { return types_; }

private:
    static constexpr int16_t notSearched = -2;
    int FindAndRemember(const TypeInfo& type);

    std::vector<const TypeInfo*> types_;
    std::vector<int16_t> foundIndexes_;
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
    // A mark for authoring tools: the object was made by code, and is not to be listed or saved. The engine itself
    // ignores it.
    bool HiddenFromTools() const { return hidden_; }
    void SetHiddenFromTools(bool hidden) { hidden_ = hidden; }

    // The object's own flag, as SetActive sets it.
    bool ActiveSelf() const { return activeSelf_; }
    // Whether the object's own flag and those of all objects above it are on.
    bool ActiveInHierarchy() const { return active_; }
    void SetActive(bool active);

    Transform& GetTransform() const { return *transform_; }
    // Replaces the transform by one of this class, with the same place and children. Does nothing if it is of the class
    // already. References to the old transform lead to the new one.
    Transform& ChangeTransform(const TypeInfo& type);
    SceneObject* Parent() const;
    // Direct children in their order.
    std::vector<SceneObject*> Children() const;

    template <class T>
    T* AddComponent() {
        return static_cast<T*>(AddComponent(TypeOf<T>()));
    }
    // Adds a component of this class. If the object is active, OnCreated and OnEnabled are called before this returns.
    Component* AddComponent(const TypeInfo& type);

    template <class T>
    T* GetComponent() const {
        int at = types_->Find(TypeOf<T>());
        return at < 0 ? nullptr : static_cast<T*>(components_[at]);
    }
    // Returns the first component of this class or a derived one, or none.
    Component* GetComponent(const TypeInfo& type) const {
        int at = types_->Find(type);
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

    // Returns the first component of this class or a derived one on this object or below it, or none. The search goes
    // depth first, parents before children. Without `includeInactive`, a child whose own flag is off is passed over
    // with all below it; this object itself is always searched.
    Component* FindBelow(const TypeInfo& type, bool includeInactive = false) const;
    template <class T>
    T* FindBelow(bool includeInactive = false) const {
        return static_cast<T*>(FindBelow(TypeOf<T>(), includeInactive));
    }
    // Returns all components of this class or a derived one on this object and below it, parents before children.
    // Without `includeInactive`, children whose own flag is off are left out with all below them.
    std::vector<Ref<Component>> FindAllBelow(const TypeInfo& type, bool includeInactive = false) const;
    template <class T>
    std::vector<T*> FindAllBelow(bool includeInactive = false) const {
        std::vector<T*> found;
        VisitTree(TypeOf<T>(), includeInactive,
                  [&](Component* component) { found.push_back(static_cast<T*>(component)); });
        return found;
    }
    // Returns all components of this class or a derived one on this object.
    std::vector<Ref<Component>> GetComponents(const TypeInfo& type) const;
    // Returns the nearest component of this class or a derived one on this object or above it, or none.
    Component* FindAbove(const TypeInfo& type) const;
    template <class T>
    T* FindAbove() const {
        return static_cast<T*>(FindAbove(TypeOf<T>()));
    }
    SceneObject& Root() const;

    // Keeps the root of this object, with all below it, when the scene changes.
    void SurviveSceneLoads();

    // The objects that `Call` reaches: this one, or also those above it.
    enum class Receivers : uint8_t { Own, Upwards };
    // Calls the method of this name on each component that has one. Returns false if there was none; this is logged if
    // `expected` is true. `argument` is left out for methods without arguments.
    bool Call(std::string_view method, const Value& argument = {}, Receivers receivers = Receivers::Own,
              bool expected = true);

private:
    friend class Component;
    friend class Runtime;
    friend class Transform;

    SceneObject() = default;

    void VisitTree(const TypeInfo& type, bool includeInactive, const std::function<void(Component*)>& visit) const;
    // Brings the flags of this tree up to date, and calls the hooks of each change.
    void UpdateFlagsAndCallHooks();
    // Only brings the flags up to date, and adds the components that have become active or inactive to `changed`.
    void UpdateFlags(std::vector<Component*>& changed);
    void Attach(Component* component, const TypeInfo& type);
    void UpdateComponentTypes();

    std::string name_;
    std::string tag_;
    int32_t layer_ = 0;
    bool activeSelf_ = true;
    bool active_ = false;
    bool inGame_ = false;              // false for templates and trees under construction
    bool survivesSceneLoads_ = false;  // set on roots only
    bool destroyRequested_ = false;
    bool willBeDestroyed_ = false;  // it or an object above it is marked
    bool destroyingTree_ = false;   // its tree is ending now
    bool destructionBegun_ = false;
    bool hidden_ = false;
    Transform* transform_ = nullptr;
    ComponentTypes* types_ = nullptr;
    std::vector<Component*> components_;
    uint64_t serial_ = 0;
};

template <class T>
T* Component::GetComponent() const {
    return owner_->GetComponent<T>();
}

}  // namespace engine
