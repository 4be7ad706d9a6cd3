// Copies objects with all below them. References to something within the copied tree lead to its copy afterwards.
#include "engine/object/Runtime.h"

namespace engine {

// Builds the tree and notes each original with its copy, but leaves the described members to
// CopyDetached: only when the whole tree is in `copies` can a reference to an object further down
// be led to its copy.
SceneObject* Runtime::CopyTreeStructure(const SceneObject& source, RefMap& copies) {
    SceneObject* copy = CreateDetached(source.name_, source.transform_->GetType());
    copy->tag_ = source.tag_;
    copy->layer_ = source.layer_;
    copy->activeSelf_ = source.activeSelf_;
    copy->hidden_ = source.hidden_;
    copies.objects.emplace(&source, copy);
    copies.objects.emplace(source.transform_, copy->transform_);
    for (Component* component : source.components_) {
        // CreateDetached has already made the transform, and a component whose destruction has
        // begun may still be in the list.
        if (component == source.transform_ || component->destructionBegun_) continue;
        const TypeInfo& type = component->GetType();
        auto* componentCopy = static_cast<Component*>(type.makeObject());
        componentCopy->enabled_ = component->enabled_;
        copy->Attach(componentCopy, type);
        copies.objects.emplace(component, componentCopy);
    }
    for (Transform* child : source.transform_->Children()) {
        SceneObject* childCopy = CopyTreeStructure(child->Owner(), copies);
        childCopy->transform_->parent_ = copy->transform_;
        copy->transform_->children_.Add(*childCopy->transform_);
    }
    return copy;
}

namespace {

void CopyMembers(const TypeInfo* type, const Object* from, Object* to, RefMap& copies) {
    if (!type) return;
    CopyMembers(type->Base(), from, to, copies);
    void* source = const_cast<Object*>(from);
    for (const auto& member : type->Members()) {
        if (!member->isSettableInContent) continue;
        if (member->kind == Member::Kind::Field) {
            void* target = member->Address(to);
            member->type->copy(target, member->Address(source));
            if (member->type->remap) member->type->remap(target, copies);
        } else {
            Value value = member->Read(source);
            if (value.GetKind() == Value::Kind::Object) {
                // Only what lies in the copied tree is found; a reference to anything outside
                // keeps leading to the original.
                if (Object* copy = copies.Find(value.ObjectRef().Get())) value = Ref<Object>(copy);
            }
            member->Write(to, value);
        }
    }
}

}  // namespace

SceneObject* Runtime::CopyDetached(const SceneObject* source) {
    if (!source) throw ObjectDestroyed("nothing to copy");
    RefMap copies;
    SceneObject* copy = CopyTreeStructure(*source, copies);
    // The map also holds the scene objects, whose fields CopyTreeStructure has set, so only
    // components are handled here.
    for (const auto& [from, to] : copies.objects) {
        auto* component = dynamic_cast<const Component*>(from);
        if (!component) continue;
        CopyMembers(&component->GetType(), component, to, copies);
        static_cast<Component*>(to)->CopyUndescribedData(*component);
    }
    copy->name_ += "(Clone)";
    return copy;
}

SceneObject* Runtime::Copy(const SceneObject* source, Transform* parent) {
    // The copied local pose was relative to the source's parent. Without that parent it would mean
    // another place, so the copy is given the source's position and rotation instead.
    if (source && source->Parent() && !parent)
        return Copy(source, source->transform_->Position(), source->transform_->Rotation());
    SceneObject* copy = CopyDetached(source);
    if (parent) copy->transform_->SetParent(parent, false);
    if (!copy->Parent()) AddToGame(*copy);
    return copy;
}

SceneObject* Runtime::Copy(const SceneObject* source, Vec3 position, Quat rotation, Transform* parent) {
    SceneObject* copy = CopyDetached(source);
    // Placed before it joins the game, so that its hooks find it there.
    if (Ref<Transform>(parent)) copy->transform_->AttachToParent(parent);
    copy->transform_->SetPosition(position);
    copy->transform_->SetRotation(rotation);
    // Under a parent that is outside the game the copy stays outside too; Register reaches it
    // through the parent's children if that one joins later.
    if (!copy->Parent() || copy->Parent()->inGame_) AddToGame(*copy);
    return copy;
}

}  // namespace engine
