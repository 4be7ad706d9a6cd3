/*
 * Keeps an object's components, transform and flags consistent with each other, and answers
 * lookups and calls by type or name. Parent and children are held by the transform, so walks up
 * and down the tree go through it. Whatever changes `components_` must then rebuild `types_`,
 * because GetComponent applies an index found in `types_` to `components_`. A switch of activity
 * runs from SetActive to UpdateFlagsAndCallHooks, where UpdateFlags first settles the tree and the
 * Runtime then calls the hooks. Objects outside the game take the same changes without
 * registration or hooks.
 */
#include "engine/object/SceneObject.h"

#include <algorithm>
#include <array>

#include "engine/object/Runtime.h"

namespace engine {

// Takes the first type that is `type` or derives from it, in component order. With the types
// Transform, A and B, where B derives from A, a search for A stores 1. A miss is stored as -1,
// which differs from `notSearched`, so a failed search is not repeated either.
int ComponentTypes::FindAndRemember(const TypeInfo& type) {
    if (type.Id() >= foundIndexes_.size()) foundIndexes_.resize(type.Id() + 1, notSearched);
    auto found = std::ranges::find_if(types_, [&](const TypeInfo* componentType) { return componentType->Is(type); });
    int at = found == types_.end() ? -1 : static_cast<int>(found - types_.begin());
    foundIndexes_[type.Id()] = static_cast<int16_t>(at);
    return at;
}

void SceneObject::Describe(Type<SceneObject>& type) {
    using GetByClass = Component* (SceneObject::*)(const TypeInfo&) const;
    // GetComponent has several overloads, so the cast to GetByClass picks the one that takes a
    // TypeInfo.
    type.Property("name", &SceneObject::Name, &SceneObject::SetName)
        .Property("tag", &SceneObject::Tag, &SceneObject::SetTag)
        .Property("layer", &SceneObject::Layer, &SceneObject::SetLayer)
        .Property("activeSelf", &SceneObject::ActiveSelf)
        .Property("activeInHierarchy", &SceneObject::ActiveInHierarchy)
        .Property("transform", &SceneObject::GetTransform)
        .Property("hidden", &SceneObject::HiddenFromTools, &SceneObject::SetHiddenFromTools)
        .Property("parent", &SceneObject::Parent)
        .Property("root", &SceneObject::Root)
        .Methods<&SceneObject::Children, &SceneObject::SetActive>()
        .Method<SceneObject, Component*, const TypeInfo&>("AddComponent", &SceneObject::AddComponent)
        .Method("GetComponent", static_cast<GetByClass>(&SceneObject::GetComponent))
        .Method<SceneObject, Component*, const TypeInfo&, bool>("GetComponentInChildren", &SceneObject::FindBelow)
        .Defaults(false)
        .Method<SceneObject, std::vector<Ref<Component>>, const TypeInfo&, bool>("GetComponentsInChildren",
                                                                                 &SceneObject::FindAllBelow)
        .Defaults(false)
        .Method<SceneObject, Component*, const TypeInfo&>("GetComponentInParent", &SceneObject::FindAbove)
        .Method<SceneObject, std::vector<Ref<Component>>, const TypeInfo&>("GetComponents", &SceneObject::GetComponents)
        .Methods<&SceneObject::SurviveSceneLoads>()
        .Methods<&SceneObject::Call>()
        .Defaults(Value(), Receivers::Own, true);
}

void SceneObject::SetName(std::string name) {
    if (!Runtime::RefuseOtherThread("name an object")) name_ = std::move(name);
}

void SceneObject::SetTag(std::string tag) {
    if (!Runtime::RefuseOtherThread("tag an object")) tag_ = std::move(tag);
}

void SceneObject::SetLayer(int32_t layer) {
    // The comparison comes first, so setting the layer it already has neither logs a refusal nor
    // marks the pose as changed.
    if (layer_ == layer || Runtime::RefuseOtherThread("change an object's layer")) return;
    layer_ = layer;
    transform_->MarkPoseChanged();  // lets physics read the layer again
}

SceneObject::~SceneObject() {
    // The object owns its components, and the transform is one of them. Objects below it are not
    // deleted here.
    for (Component* component : components_) delete component;
}

// Puts a new transform in the old one's place without calling any hooks: identity, tree links,
// state and pose move over one by one. An exception for an unsuitable class comes before anything
// has changed.
Transform& SceneObject::ChangeTransform(const TypeInfo& type) {
    Transform* old = transform_;
    if (old->GetType().Is(type)) return *old;
    if (!type.makeObject || !type.Is(TypeOf<Transform>())) throw TypeMismatch(type.Name() + " is no transform");
    // The pose fields are copied directly further down, so they have to be current by then.
    old->UpdateLocalPose();
    auto* replacement = static_cast<Transform*>(type.makeObject());
    // A Ref finds its object through the slot. The replacement takes over the old slot, so
    // existing references lead to it, while the old transform is left with a slot that reads as
    // none.
    std::swap(replacement->refSlot_, old->refSlot_);
    replacement->refSlot_->object = replacement;
    old->refSlot_->object = nullptr;

    replacement->type_ = &type;
    replacement->owner_ = this;
    replacement->created_ = old->created_;
    replacement->running_ = std::exchange(old->running_, false);
    old->destructionBegun_ = true;
    replacement->parent_ = old->parent_;
    // Replacing in place keeps this object's position among its siblings.
    if (replacement->parent_) replacement->parent_->children_.Replace(*old, *replacement);
    replacement->children_ = std::move(old->children_);
    // The children were moved over just before, and still point to the old transform as their
    // parent.
    for (Transform* child : replacement->Children()) child->parent_ = replacement;
    std::swap(replacement->listeners_, old->listeners_);
    replacement->poseVersion_ = old->poseVersion_;
    replacement->structureVersion_ = old->structureVersion_;
    transform_ = replacement;
    // The replacement takes the same index, so the order of components stays. The types are
    // rebuilt after this and after `transform_` is set, since UpdateComponentTypes reads both.
    std::ranges::replace(components_, static_cast<Component*>(old), static_cast<Component*>(replacement));
    for (Component* component : components_) component->transform_ = replacement;
    UpdateComponentTypes();

    replacement->rotation_ = old->rotation_;
    replacement->scale_ = old->scale_;
    // The position goes last and through its setter, when links, rotation and scale are already in
    // place.
    replacement->SetLocalPosition(old->position_);

    Runtime& runtime = Runtime::Current();
    // A detached object was not registered, so there is nothing to exchange.
    if (inGame_) {
        runtime.Unregister(*old);
        runtime.Register(*replacement);
    }
    // The old transform is no longer in `components_`, so the destructor above won't delete it. It
    // is handed to the Runtime instead of being deleted at once, as callers may still be running
    // in it.
    runtime.destroyed_.push_back(old);
    return *replacement;
}

SceneObject* SceneObject::Parent() const {
    Transform* parent = transform_->Parent();
    return parent ? &parent->Owner() : nullptr;
}

std::vector<SceneObject*> SceneObject::Children() const {
    std::vector<SceneObject*> children;
    for (Transform* child : transform_->Children()) children.push_back(&child->Owner());
    return children;
}

SceneObject& SceneObject::Root() const {
    Transform* at = transform_;
    while (at->Parent()) at = at->Parent();
    return at->Owner();
}

// Marks the root as it is at the time of the call.
void SceneObject::SurviveSceneLoads() { Root().survivesSceneLoads_ = true; }

void SceneObject::SetActive(bool active) {
    if (activeSelf_ == active || Runtime::RefuseOtherThread("switch an object")) return;
    activeSelf_ = active;
    // Outside the game only the flag is stored. UpdateFlags reads it once the object is in the
    // game.
    if (inGame_) UpdateFlagsAndCallHooks();
}

void SceneObject::UpdateFlagsAndCallHooks() {
    // Lists that are used again, so that switching an object takes no memory. Several, because a hook may switch
    // another object meanwhile.
    struct Spare {
        std::vector<std::vector<Component*>> lists;
    };
    Runtime& runtime = Runtime::Current();
    auto& spare = runtime.Shared<Spare>().lists;
    if (spare.empty()) spare.emplace_back();
    // The list is taken out of the pool while in use. If a hook switches another object meanwhile,
    // the nested call finds the pool empty and adds a second list; afterwards the pool holds both.
    std::vector<Component*> changed = std::move(spare.back());
    spare.pop_back();
    UpdateFlags(changed);
    // The tasks of inactive objects end for good, whatever the hooks do. Not yet in a tree that is being destroyed: an
    // object may still be taken out of it, and then its tasks go on.
    if (!active_ && !destroyingTree_) {
        // As this object is inactive, so is everything below it. `changed` therefore holds just
        // the components that were switched off now.
        for (Component* component : changed) runtime.Tasks().StopTasksHostedBy(*component);
    }
    if (!changed.empty()) runtime.CallDueHooks(changed);
    // Clearing keeps the capacity, which is what the next switch reuses.
    changed.clear();
    spare.push_back(std::move(changed));
}

// Goes from parents to children, because each object derives its flags from those its parent has
// already updated. It calls no activation hooks, so the tree is not altered by them during the
// walk.
void SceneObject::UpdateFlags(std::vector<Component*>& changed) {
    const SceneObject* parent = Parent();
    bool active = inGame_ && activeSelf_ && !destroyingTree_ && (parent ? parent->active_ : !Runtime::Current().ended_);
    bool willBeDestroyed = destroyRequested_ || (parent && parent->willBeDestroyed_);
    bool markChanged = willBeDestroyed != willBeDestroyed_;
    // If neither flag changes, nothing below can change through this object, and the walk stops.
    // Switching off a child of an inactive parent ends here: `active` is false before and after,
    // and `changed` stays empty.
    if (active == active_ && !markChanged) return;
    if (active != active_) changed.insert(changed.end(), components_.begin(), components_.end());
    active_ = active;
    willBeDestroyed_ = willBeDestroyed;
    // A mark alone leaves `active_` as it was, so these components don't get into `changed`, and
    // their frame hooks are adjusted here. This also works in reverse, when an object is moved out
    // from below a marked one.
    if (markChanged) {
        for (Component* component : components_) component->PlanOrStopFrameHooks();
    }
    for (Transform* child : transform_->Children()) child->Owner().UpdateFlags(changed);
}

// Must run after each change to the order or types of `components_`. Otherwise a remembered index
// could lead GetComponent to the wrong component, which its template form would then cast to the
// wrong class.
void SceneObject::UpdateComponentTypes() {
    std::vector<const TypeInfo*> types;
    for (Component* component : components_) types.push_back(&component->GetType());
    types_ = Runtime::Current().FindOrAddTypes(std::move(types));
    transform_->MarkTreeChanged();
}

void SceneObject::Attach(Component* component, const TypeInfo& type) {
    // The type is set before UpdateComponentTypes, which reads it from the component.
    component->type_ = &type;
    component->owner_ = this;
    component->transform_ = transform_;
    components_.push_back(component);
    UpdateComponentTypes();
}

// Returns null on a wrong thread, but throws for a class that can't be added. In the game, the
// component is attached and registered before its hooks run, so that they find it in place.
Component* SceneObject::AddComponent(const TypeInfo& type) {
    if (Runtime::RefuseOtherThread("add a component")) return nullptr;
    if (!type.makeObject || !type.Is(TypeOf<Component>()))
        throw TypeMismatch(type.Name() + " is no component that can be added");
    // A Transform passes the check above, as it is a component too, so it needs a refusal of its
    // own.
    if (type.Is(TypeOf<Transform>())) throw TypeMismatch("an object has its one transform from the start");
    auto* component = static_cast<Component*>(type.makeObject());
    Attach(component, type);
    if (!inGame_) return component;
    Runtime::Current().Register(*component);
    component->CallDueHooks();
    return component;
}

void SceneObject::VisitTree(const TypeInfo& type, bool includeInactive,
                            const std::function<void(Component*)>& visit) const {
    // Walks the live list, so `visit` must not add or remove components. The callers here only
    // collect them.
    for (Component* component : components_) {
        if (component->GetType().Is(type)) visit(component);
    }
    for (Transform* child : transform_->Children()) {
        // Tests the child's own flag, not `active_`, so a search also works within a template or
        // below an inactive object.
        if (includeInactive || child->Owner().activeSelf_) child->Owner().VisitTree(type, includeInactive, visit);
    }
}

Component* SceneObject::FindBelow(const TypeInfo& type, bool includeInactive) const {
    // Uses the remembered index on each object and stops at the first hit, unlike VisitTree, which
    // goes through the whole tree.
    if (Component* ownComponent = GetComponent(type)) return ownComponent;
    for (Transform* child : transform_->Children()) {
        if (!includeInactive && !child->Owner().activeSelf_) continue;
        if (Component* found = child->Owner().FindBelow(type, includeInactive)) return found;
    }
    return nullptr;
}

std::vector<Ref<Component>> SceneObject::FindAllBelow(const TypeInfo& type, bool includeInactive) const {
    std::vector<Ref<Component>> found;
    VisitTree(type, includeInactive, [&](Component* component) { found.push_back(component); });
    return found;
}

std::vector<Ref<Component>> SceneObject::GetComponents(const TypeInfo& type) const {
    std::vector<Ref<Component>> found;
    for (Component* component : components_) {
        if (component->GetType().Is(type)) found.push_back(component);
    }
    return found;
}

Component* SceneObject::FindAbove(const TypeInfo& type) const {
    // Starts with this object and ignores the active flags on the way up.
    for (const SceneObject* at = this; at; at = at->Parent()) {
        if (Component* found = at->GetComponent(type)) return found;
    }
    return nullptr;
}

bool SceneObject::Call(std::string_view method, const Value& argument, Receivers receivers, bool expected) {
    // A property of the same name doesn't count as a method.
    auto methodOf = [&](const Component* component) -> const Member* {
        const Member* member = component->GetType().Find(method);
        return member && member->kind == Member::Kind::Method ? member : nullptr;
    };
    bool called = false;
    Ref<SceneObject> next;
    for (Ref<SceneObject> at = this; at; at = next) {
        // The parent is taken before the calls, so a method that moves this object doesn't change
        // the route. If a method destroys that parent, the reference reads as none and the loop
        // ends.
        next = receivers == Receivers::Upwards ? at->Parent() : nullptr;
        if (std::ranges::none_of(at->components_, methodOf)) continue;
        // Copied, as components may come and go during the calls. Up to eight need no allocation, as this runs at each
        // hit.
        std::array<Ref<Component>, 8> few;
        std::vector<Ref<Component>> many;
        const size_t count = at->components_.size();
        // Three components use the first three places of `few`; nine go into `many`.
        if (count > few.size()) many.resize(count);
        std::span<Ref<Component>> components = many.empty() ? std::span(few).first(count) : std::span(many);
        std::ranges::copy(at->components_, components.begin());
        for (const auto& component : components) {
            // An earlier call may have destroyed this component, and its reference is then none.
            // Components added during the calls are not reached in this pass.
            const Member* member = component ? methodOf(component.Get()) : nullptr;
            if (!member) continue;
            // Set before the call, so a method that throws still counts as found, and the
            // remaining components get their call.
            called = true;
            // With the argument 5, a method that accepts one argument gets it, and one without
            // parameters is called with none.
            size_t argumentCount = !argument.IsNone() && TypeInfo::AcceptsArguments(*member, 1) ? 1 : 0;
            RunAndLogFailure(method, [&] {
                TypeInfo::Call(*member, static_cast<Object*>(component.Get()), std::span(&argument, argumentCount));
            });
        }
    }
    if (!called && expected) log::Warning(name_ + " has no component with the method " + std::string(method));
    return called;
}

}  // namespace engine
