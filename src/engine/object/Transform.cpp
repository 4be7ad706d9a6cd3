#include "engine/object/Transform.h"

#include <algorithm>

#include "engine/object/Runtime.h"

namespace engine {

void Transform::Describe(Type<Transform>& type) {
    type.Base<Component>()
        .Property("localPosition", &Transform::LocalPosition, &Transform::SetLocalPosition)
        .Stored()
        .Property("localRotation", &Transform::LocalRotation, &Transform::SetLocalRotation)
        .Stored()
        .Property("localEulerAngles", &Transform::LocalAngles, &Transform::SetLocalAngles)
        .Property("localScale", &Transform::LocalScale, &Transform::SetLocalScale)
        .Stored()
        .Property("position", &Transform::Position, &Transform::SetPosition)
        .Property("rotation", &Transform::Rotation, &Transform::SetRotation)
        .Property("eulerAngles", &Transform::Angles, &Transform::SetAngles)
        .Property("worldScale", &Transform::WorldScale)
        .Property("forward", &Transform::ForwardAxis, &Transform::SetForwardAxis)
        .Property("right", &Transform::RightAxis)
        .Property("up", &Transform::UpAxis)
        .Property("parent", &Transform::Parent)
        .Property("childCount", &Transform::ChildCount)
        .Method("SetParent", &Transform::SetParent)
        .Defaults(true)
        .Method("Child", &Transform::Child)
        .Method("Find", &Transform::FindChild)
        .Method("DetachChildren", &Transform::DetachChildren)
        .Method("SiblingIndex", &Transform::SiblingIndex)
        .Method("SetSiblingIndex", &Transform::SetSiblingIndex)
        .Method("MakeLast", &Transform::MakeLast)
        .Method("Translate", &Transform::Translate)
        .Defaults(true)
        .Method("Rotate", &Transform::Rotate)
        .Defaults(true)
        .Method("RotateAround", &Transform::RotateAround)
        .Method("LookAt", &Transform::LookAt)
        .Method("PointToWorld", &Transform::PointToWorld)
        .Method("PointToLocal", &Transform::PointToLocal)
        .Method("DirectionToWorld", &Transform::DirectionToWorld)
        .Method("DirectionToLocal", &Transform::DirectionToLocal);
}

void Transform::Invalidate() {
    ++version_;
    const bool open = derived_ || source_;
    bool waiting = dirty_ && unresolved_ == open;  // and so is everything below
    unresolved_ = open;
    dirty_ = true;
    if (waiting) return;
    for (PoseListener* listener = listeners_; listener; listener = listener->next_) listener->OnPoseChanged();
    for (Transform* child : children_) child->Invalidate();
}

void Transform::Await(PoseSource& source) {
    if (source_ && source_ != &source) Resolve();  // both may move a part of the pose
    source_ = &source;
    Invalidate();
}

void Transform::ResolveNow() {
    if (PoseSource* source = std::exchange(source_, nullptr)) source->WritePose(*this);
    unresolved_ = false;
    OnResolve();
}

void Transform::AddListener(PoseListener& listener) {
    listener.next_ = listeners_;
    listeners_ = &listener;
}

void Transform::RemoveListener(PoseListener& listener) {
    PoseListener** at = &listeners_;
    while (*at && *at != &listener) at = &(*at)->next_;
    if (*at) *at = listener.next_;
}

const Matrix4& Transform::ToWorld() const {
    Resolve();
    if (dirty_) {
        toWorld_ = parent_ ? FromPose(parent_->ToWorld(), position_, rotation_, scale_)
                           : FromPose(position_, rotation_, scale_);
        dirty_ = false;
    }
    return toWorld_;
}

Matrix4 Transform::ToLocal() const {
    // Step by step, so that an axis scaled to nothing gives 0 and not "not a number".
    Resolve();
    Matrix4 own = IntoPose(position_, rotation_, scale_);
    return parent_ ? own * parent_->ToLocal() : own;
}

void Transform::MarkTreeChanged() {
    for (Transform* at = this; at; at = at->parent_) ++at->treeVersion_;
}

Quat Transform::Rotation() const { return parent_ ? parent_->Rotation() * LocalRotation() : LocalRotation(); }

Vec3 Transform::WorldScale() const { return parent_ ? parent_->WorldScale() * LocalScale() : LocalScale(); }

void Transform::SetLocalPosition(const Vec3& position) {
    Resolve();
    OnLocalPositionSet(position);
    Invalidate();
}

void Transform::SetLocalRotation(const Quat& rotation) {
    if (source_) Resolve();
    rotation_ = Unit(rotation);
    Invalidate();
}

void Transform::SetLocalScale(const Vec3& scale) {
    if (source_) Resolve();
    scale_ = scale;
    Invalidate();
}

void Transform::SetPosition(const Vec3& position) {
    SetLocalPosition(parent_ ? parent_->PointToLocal(position) : position);
}

void Transform::SetRotation(const Quat& rotation) {
    SetLocalRotation(parent_ ? Inverse(parent_->Rotation()) * rotation : rotation);
}

void Transform::Translate(const Vec3& way, bool ownAxes) {
    SetPosition(Position() + (ownAxes ? Rotation() * way : way));
}

void Transform::Rotate(const Vec3& degrees, bool ownAxes) {
    if (ownAxes)
        SetLocalRotation(LocalRotation() * FromEuler(degrees));
    else
        SetRotation(FromEuler(degrees) * Rotation());
}

void Transform::RotateAround(const Vec3& point, const Vec3& axis, float degrees) {
    Quat turn = FromAngleAxis(degrees, axis);
    Quat rotation = turn * Rotation();
    SetPosition(point + turn * (Position() - point));
    SetRotation(rotation);
}

void Transform::LookAt(const Vec3& point) {
    Vec3 way = point - Position();
    if (way == Vec3{}) return;
    SetRotation(FromLook(way));
}

Transform* Transform::Child(int32_t index) const {
    return index >= 0 && index < ChildCount() ? children_[index] : nullptr;
}

bool Transform::IsBelow(const Transform& other) const {
    for (const Transform* at = parent_; at; at = at->parent_) {
        if (at == &other) return true;
    }
    return false;
}

void Transform::Unlink() {
    if (!parent_) return;
    std::erase(parent_->children_, this);
    parent_->MarkTreeChanged();
    parent_ = nullptr;
}

void Transform::SetParent(Transform* parent, bool keepWorld) {
    if (parent == parent_) return;
    if (parent && (parent == this || parent->IsBelow(*this))) {
        log::Warning(Owner().Name() + " cannot become a child of itself");
        return;
    }
    Matrix4 toWorld = ToWorld();
    Quat rotation = Rotation();
    Vec3 scale = WorldScale();
    Unlink();
    parent_ = parent;
    if (parent) {
        parent->children_.push_back(this);
        parent->MarkTreeChanged();
    }
    if (keepWorld) {
        SetPosition({toWorld.w.x, toWorld.w.y, toWorld.w.z});
        SetRotation(rotation);
        if (parent) {
            Vec3 around = parent->WorldScale();
            scale = {around.x != 0 ? scale.x / around.x : scale_.x, around.y != 0 ? scale.y / around.y : scale_.y,
                     around.z != 0 ? scale.z / around.z : scale_.z};
        }
        scale_ = scale;
    }
    dirty_ = false;
    Invalidate();
    SceneObject& owner = Owner();
    if (parent && parent->Owner().inGame_ && !owner.inGame_)
        Runtime::Current().Join(owner);
    else
        owner.RefreshActive();
}

void Transform::DetachChildren() {
    while (!children_.empty()) children_.back()->SetParent(nullptr);
}

int32_t Transform::SiblingIndex() const {
    if (!parent_) return 0;
    auto& siblings = parent_->children_;
    return static_cast<int32_t>(std::find(siblings.begin(), siblings.end(), this) - siblings.begin());
}

void Transform::SetSiblingIndex(int32_t index) {
    if (!parent_) return;
    auto& siblings = parent_->children_;
    std::erase(siblings, this);
    siblings.insert(siblings.begin() + std::clamp(index, 0, static_cast<int32_t>(siblings.size())), this);
    parent_->MarkTreeChanged();
}

void Transform::MakeLast() { SetSiblingIndex(parent_ ? parent_->ChildCount() : 0); }

Transform* Transform::FindChild(std::string_view path) const {
    const Transform* at = this;
    while (!path.empty()) {
        size_t end = path.find('/');
        std::string_view step = path.substr(0, end);
        auto child = std::find_if(at->children_.begin(), at->children_.end(),
                                  [&](Transform* candidate) { return candidate->Owner().Name() == step; });
        if (child == at->children_.end()) return nullptr;
        at = *child;
        path = end == std::string_view::npos ? std::string_view() : path.substr(end + 1);
    }
    return const_cast<Transform*>(at);
}

}  // namespace engine
