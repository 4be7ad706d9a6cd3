/*
 * Stores each object's pose relative to its parent and works out the world matrix when it is read.
 * A setter writes the local value, then MarkPoseChanged carries the stale mark and the notice to
 * listeners down the tree; a later ToWorld climbs through the parents and renews what is stale.
 * The local pose can itself be late, coming from a PoseSource or from ComputeDerivedLocalPose, so
 * the local getters call UpdateLocalPose first. Setters for world values convert into the parent's
 * space and end in the local ones. Changes to the tree raise a separate version from the parent
 * concerned up to the root.
 */
#include "engine/object/Transform.h"

#include <algorithm>
#include <cmath>

#include "engine/object/Runtime.h"

namespace engine {

// Each Defaults(true) repeats the header's default for the last parameter of the method before it,
// so the two have to change together.
void Transform::Describe(Type<Transform>& type) {
    type.Base<Component>()
        .Property("localPosition", &Transform::LocalPosition, &Transform::SetLocalPosition)
        .SettableInContent()
        .Property("localRotation", &Transform::LocalRotation, &Transform::SetLocalRotation)
        .SettableInContent()
        .Property("localEulerAngles", &Transform::LocalAngles, &Transform::SetLocalAngles)
        .Property("localScale", &Transform::LocalScale, &Transform::SetLocalScale)
        .SettableInContent()
        .Property("position", &Transform::Position, &Transform::SetPosition)
        .Property("rotation", &Transform::Rotation, &Transform::SetRotation)
        .Property("eulerAngles", &Transform::Angles, &Transform::SetAngles)
        .Property("worldScale", &Transform::WorldScale)
        .Property("forward", &Transform::ForwardAxis, &Transform::SetForwardAxis)
        .Property("right", &Transform::RightAxis)
        .Property("up", &Transform::UpAxis)
        .Property("parent", &Transform::Parent)
        .Property("root", &Transform::Root)
        .Property("childCount", &Transform::ChildCount)
        .Methods<&Transform::SetParent>()
        .Defaults(true)
        .Methods<&Transform::IsBelow, &Transform::Child>()
        .Method("Find", &Transform::FindChild)
        .Methods<&Transform::DetachChildren, &Transform::SiblingIndex, &Transform::SetSiblingIndex,
                 &Transform::MakeLast>()
        .Methods<&Transform::Translate>()
        .Defaults(true)
        .Methods<&Transform::Rotate>()
        .Defaults(true)
        .Methods<&Transform::RotateAround, &Transform::LookAt, &Transform::PointToWorld, &Transform::PointToLocal,
                 &Transform::DirectionToWorld, &Transform::DirectionToLocal>();
}

void Transform::MarkPoseChanged() {
    ++poseVersion_;
    // Without a source or a derived pose the local flag stays false, and local reads skip
    // UpdateLocalPoseNow unless the pose is derived at each read.
    const bool hasPendingPose = hasDerivedPose_ || poseSource_;
    // If it is marked already, everything below waits, too.
    bool alreadyMarked = isWorldMatrixStale_ && isLocalPoseStale_ == hasPendingPose;
    isLocalPoseStale_ = hasPendingPose;
    isWorldMatrixStale_ = true;
    // A child's matrix is made after its parent's, so while this one is stale those below are,
    // too. Many moves between two reads thus walk the subtree once.
    if (alreadyMarked) return;
    for (PoseListener* listener = listeners_; listener; listener = listener->next_) listener->OnPoseOutdated();
    for (Transform* child : Children()) child->MarkPoseChanged();
}

// The same source may register again before the read: it keeps its place, and WritePose runs once
// for all those changes.
void Transform::SetPoseAtNextRead(PoseSource& source) {
    if (poseSource_ && poseSource_ != &source) UpdateLocalPose();  // both sources may set a part of the pose
    poseSource_ = &source;
    MarkPoseChanged();
}

void Transform::UpdateLocalPoseNow() {
    // Taken out before the call, so that setters used by WritePose find no waiting source and
    // don't come back here.
    PoseSource* source = std::exchange(poseSource_, nullptr);
    // Clearing the flag first keeps `WritePose` from notifying listeners and children: `SetPoseAtNextRead` has done so.
    isLocalPoseStale_ = false;
    if (source) source->WritePose(*this);
    // With `hasDerivedPose_` set, setters in WritePose raise the flag again. The derived pose is
    // computed right below, so the flag must not ask for it once more.
    isLocalPoseStale_ = false;
    ComputeDerivedLocalPose();
}

// The link lies in the listener itself, so a listener can be in the list of one transform at a
// time.
void Transform::AddListener(PoseListener& listener) {
    listener.next_ = listeners_;
    listeners_ = &listener;
}

// Walks the links rather than the listeners, so the first one needs no special case. A listener
// that isn't in the list changes nothing.
void Transform::RemoveListener(PoseListener& listener) {
    PoseListener** at = &listeners_;
    while (*at && *at != &listener) at = &(*at)->next_;
    if (*at) *at = listener.next_;
}

const Matrix4& Transform::ToWorld() const {
    UpdateLocalPose();
    if (isWorldMatrixStale_) {
        // The parent's matrix is renewed first, and through it those of the objects above.
        toWorld_ = parent_ ? FromPose(parent_->ToWorld(), position_, rotation_, scale_)
                           : FromPose(position_, rotation_, scale_);
        isWorldMatrixStale_ = false;
    }
    return toWorld_;
}

// Nothing is kept here: each call multiplies its way up to the root, so a caller with many points
// does better to hold on to the result.
Matrix4 Transform::ToLocal() const {
    // Step by step, so that an axis scaled to nothing gives 0 and not "not a number".
    UpdateLocalPose();
    Matrix4 ownToLocal = InverseFromPose(position_, rotation_, scale_);
    return parent_ ? ownToLocal * parent_->ToLocal() : ownToLocal;
}

void Transform::MarkTreeChanged() {
    for (Transform* at = this; at; at = at->parent_) ++at->structureVersion_;
}

Quat Transform::Rotation() const { return parent_ ? parent_->Rotation() * LocalRotation() : LocalRotation(); }

namespace {

bool IsUniform(const Vec3& scale) { return scale.x == scale.y && scale.y == scale.z; }

// Returns how long the axes of `matrix` are, measured along those of an object with this rotation.
Vec3 ScaleAlong(const Matrix4& matrix, const Quat& rotation) {
    // A projection and not a length, so a mirrored axis keeps its minus sign.
    auto along = [&](const Vec4& axis, const Vec3& direction) { return Dot(Xyz(axis), rotation * direction); };
    return {along(matrix.x, {1, 0, 0}), along(matrix.y, {0, 1, 0}), along(matrix.z, {0, 0, 1})};
}

}  // namespace

Vec3 Transform::WorldScale() const {
    if (!parent_) return LocalScale();
    Vec3 parentScale = parent_->WorldScale();
    // Scales multiply axis by axis if the parent's is even or this object isn't turned. Otherwise
    // they are measured: below a parent scaled (2, 1, 1), an unscaled child turned by 90 degrees
    // about z gets (1, 2, 1).
    return IsUniform(parentScale) || LocalRotation() == Quat() ? parentScale * LocalScale()
                                                               : ScaleAlong(ToWorld(), Rotation());
}

Vec3 Transform::LocalScaleKeepingWorldScale(const Matrix4& oldToWorld, const Vec3& oldWorldScale,
                                            const Transform& child) const {
    // The child must have its new local rotation already. In the simple case a world scale of 6
    // below a parent scaled by 2 gives a local 3.
    Vec3 parentScale = WorldScale();
    Vec3 found =
        IsUniform(parentScale) || child.LocalRotation() == Quat()
            ? Vec3{oldWorldScale.x / parentScale.x, oldWorldScale.y / parentScale.y, oldWorldScale.z / parentScale.z}
            : ScaleAlong(ToLocal() * oldToWorld, child.LocalRotation());
    // An axis that is scaled to nothing here keeps its own length.
    auto choose = [](float found, float scale, float own) {
        // Dividing by a zero scale gives no finite number, and measuring along a flattened axis
        // gives 0. A 0 is accepted only if the object had no size along that axis before.
        return std::isfinite(found) && (found != 0 || scale == 0) ? found : own;
    };
    return {choose(found.x, oldWorldScale.x, child.scale_.x), choose(found.y, oldWorldScale.y, child.scale_.y),
            choose(found.z, oldWorldScale.z, child.scale_.z)};
}

void Transform::SetLocalPosition(const Vec3& position) {
    if (Runtime::RefuseOtherThread("move an object")) return;
    // A waiting source would otherwise overwrite the new position at the next read, and the
    // comparison below needs the current one.
    UpdateLocalPose();
    if (position == position_) return;
    StoreLocalPosition(position);
    MarkPoseChanged();
}

void Transform::SetLocalRotation(const Quat& rotation) {
    if (Runtime::RefuseOtherThread("turn an object")) return;
    if (poseSource_) UpdateLocalPose();
    // Brought to unit length before the comparison, so a rotation that differs in length alone
    // doesn't wake the listeners.
    const Quat unit = Unit(rotation);
    if (unit == rotation_) return;
    rotation_ = unit;
    MarkPoseChanged();
}

void Transform::SetLocalScale(const Vec3& scale) {
    if (Runtime::RefuseOtherThread("scale an object")) return;
    if (poseSource_) UpdateLocalPose();
    if (scale == scale_) return;
    scale_ = scale;
    MarkPoseChanged();
}

void Transform::SetPosition(const Vec3& position) {
    SetLocalPosition(parent_ ? parent_->PointToLocal(position) : position);
}

void Transform::SetRotation(const Quat& rotation) {
    // The world rotation is the parent's times the local one, so the parent's inverse goes on the
    // left.
    SetLocalRotation(parent_ ? Inverse(parent_->Rotation()) * rotation : rotation);
}

void Transform::Translate(const Vec3& offset, bool ownAxes) {
    // The offset is in world units whatever the scales are: below a parent scaled by 2, an offset
    // of length 1 changes the local position by 0.5.
    SetPosition(Position() + (ownAxes ? Rotation() * offset : offset));
}

void Transform::Rotate(const Vec3& degrees, bool ownAxes) {
    // A turn multiplied on the right is about the object's own axes, one on the left about those
    // of the world.
    if (ownAxes)
        SetLocalRotation(LocalRotation() * FromEuler(degrees));
    else
        SetRotation(FromEuler(degrees) * Rotation());
}

void Transform::RotateAround(const Vec3& point, const Vec3& axis, float degrees) {
    Quat turn = FromAngleAxis(degrees, axis);
    Quat rotation = turn * Rotation();
    // The arm from the point to the object is turned, then added back: around the origin, half a
    // turn about y takes (1, 0, 0) to (-1, 0, 0).
    SetPosition(point + turn * (Position() - point));
    SetRotation(rotation);
}

void Transform::LookAt(const Vec3& point) {
    Vec3 position = Position();
    if (!NearlyEqual(point, position)) SetRotation(FromLook(point - position));
}

Transform* Transform::Child(int32_t index) const {
    return index >= 0 && index < ChildCount() ? Children()[static_cast<size_t>(index)] : nullptr;
}

Transform& Transform::Root() const { return Owner().Root().GetTransform(); }

// An object is not below itself, which is why SetParent tests for that separately.
bool Transform::IsBelow(const Transform& other) const {
    for (const Transform* at = parent_; at; at = at->parent_) {
        if (at == &other) return true;
    }
    return false;
}

void Transform::DetachFromParent() {
    if (!parent_) return;
    parent_->children_.Remove(*this);
    // Has to come before `parent_` is cleared, as the count starts from the old parent.
    parent_->MarkTreeChanged();
    parent_ = nullptr;
}

void Transform::AttachToParent(Transform* parent) {
    DetachFromParent();
    parent_ = parent;
    if (parent) {
        parent->children_.CloseGapsIfMany();
        parent->children_.Add(*this);
        parent->MarkTreeChanged();
    }
    // A transform that was stale already would make MarkPoseChanged return early, and listeners
    // and children would not hear of the move.
    isWorldMatrixStale_ = false;
    MarkPoseChanged();
}

void Transform::SetParent(Transform* parent, bool keepWorldPose) {
    if (parent == parent_ || Runtime::RefuseOtherThread("move an object in the tree")) return;
    if (parent && (parent == this || parent->IsBelow(*this))) {
        log::Warning(Owner().Name() + " cannot become a child of itself");
        return;
    }
    // A destroyed parent would be freed at the end of the frame, with all objects below it.
    if (parent && !Ref<Transform>(parent)) {
        log::Warning(Owner().Name() + " cannot become a child of what is destroyed");
        return;
    }
    // Copied, because ToWorld returns a reference to the member that the next reads overwrite.
    Matrix4 toWorld = ToWorld();
    Quat rotation = Rotation();
    Vec3 scale = WorldScale();
    AttachToParent(parent);
    if (keepWorldPose) {
        SetPosition(Xyz(toWorld.w));
        SetRotation(rotation);
        // Comes after the rotation, on which the result depends. The field is written directly, so
        // the change has to be marked by hand.
        scale_ = parent ? parent->LocalScaleKeepingWorldScale(toWorld, scale, *this) : scale;
        MarkPoseChanged();
    }
    SceneObject& owner = Owner();
    // An object that isn't in the game yet enters it at the top of the scene or below a parent
    // that is. Both branches come last, when the pose is final.
    if (!owner.inGame_ && (!parent || parent->Owner().inGame_))
        Runtime::Current().AddToGame(owner);
    else
        owner.UpdateFlagsAndCallHooks();
}

void Transform::DetachChildren() {
    // Works on a copy, since each SetParent takes a child out of the list. The check passes over
    // children that have left in the meantime.
    for (Transform* child : std::vector(Children())) {
        if (child->parent_ == this) child->SetParent(nullptr);
    }
}

// An object without a parent gives 0, just like a first child.
int32_t Transform::SiblingIndex() const {
    if (!parent_) return 0;
    return static_cast<int32_t>(parent_->children_.IndexOf(*this));
}

void Transform::SetSiblingIndex(int32_t index) {
    if (!parent_ || Runtime::RefuseOtherThread("move an object in the tree")) return;
    auto& siblings = parent_->children_;
    siblings.Remove(*this);
    // The index counts among the others, as the object was taken out first: with A, B, C, moving A
    // to 1 gives B, A, C. Negative values mean the front.
    siblings.Insert(*this, static_cast<size_t>(std::max(index, 0)));
    parent_->MarkTreeChanged();
}

void Transform::MakeLast() {
    if (!parent_ || Runtime::RefuseOtherThread("move an object in the tree")) return;
    parent_->children_.Remove(*this);
    parent_->children_.Add(*this);
    // The order among siblings doesn't enter into the world matrix, so no pose is marked.
    parent_->MarkTreeChanged();
}

// An empty path gives this transform itself. For "a/b" the first round finds "a" and leaves "b"
// for the second.
Transform* Transform::FindChild(std::string_view path) const {
    const Transform* at = this;
    while (!path.empty()) {
        size_t end = path.find('/');
        std::string_view step = path.substr(0, end);
        const auto& children = at->Children();
        // Takes the first child with the name and doesn't go back: if that one lacks the next
        // step, a later sibling of the same name isn't tried.
        auto child =
            std::ranges::find_if(children, [&](Transform* candidate) { return candidate->Owner().Name() == step; });
        if (child == children.end()) return nullptr;
        at = *child;
        path = end == std::string_view::npos ? std::string_view() : path.substr(end + 1);
    }
    return const_cast<Transform*>(at);
}

}  // namespace engine
