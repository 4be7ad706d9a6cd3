// Where a scene object is: its place in the tree, its pose relative to the parent, and the world pose that follows.
#pragma once

#include "engine/math/Matrix4.h"
#include "engine/object/Component.h"
#include "engine/object/PlaceList.h"
#include "engine/object/PoseListener.h"
#include "engine/object/PoseSource.h"

namespace engine {

class Transform : public Component {
public:
    static void Describe(Type<Transform>& type);
    Transform() = default;

    Transform* Parent() const { return parent_; }
    Transform& Root() const;
    // Keeps the world placement unless told to keep the local values. None = root of the scene. Making an object a
    // child of itself or of something below it is refused.
    void SetParent(Transform* parent, bool keepWorld = true);
    const std::vector<Transform*>& Children() const { return children_.Items(); }
    int32_t ChildCount() const { return static_cast<int32_t>(children_.Count()); }
    Transform* Child(int32_t index) const;
    void DetachChildren();
    int32_t SiblingIndex() const;
    void SetSiblingIndex(int32_t index);
    void MakeLast();
    bool IsBelow(const Transform& other) const;

    // A descendant by "/"-separated names, one direct child per step, inactive ones included; none when missing.
    Transform* FindChild(std::string_view path) const;

    const Vec3& LocalPosition() const {
        Resolve();
        return position_;
    }
    void SetLocalPosition(const Vec3& position);
    const Quat& LocalRotation() const {
        Resolve();
        return rotation_;
    }
    void SetLocalRotation(const Quat& rotation);
    Vec3 LocalAngles() const { return ToEuler(LocalRotation()); }
    void SetLocalAngles(const Vec3& degrees) { SetLocalRotation(FromEuler(degrees)); }
    const Vec3& LocalScale() const {
        Resolve();
        return scale_;
    }
    void SetLocalScale(const Vec3& scale);

    Vec3 Position() const { return Xyz(ToWorld().w); }
    void SetPosition(const Vec3& position);
    Quat Rotation() const;
    void SetRotation(const Quat& rotation);
    Vec3 Angles() const { return ToEuler(Rotation()); }
    void SetAngles(const Vec3& degrees) { SetRotation(FromEuler(degrees)); }
    // Along the object's own axes as they stand in the world. Exact unless something above is scaled unevenly and this
    // is turned against it.
    Vec3 WorldScale() const;

    Vec3 ForwardAxis() const { return Rotation() * Vec3{0, 0, 1}; }
    // A zero direction changes nothing.
    void SetForwardAxis(const Vec3& direction) {
        if (SquaredLength(direction) > 0) SetRotation(FromLook(direction));
    }
    Vec3 RightAxis() const { return Rotation() * Vec3{1, 0, 0}; }
    Vec3 UpAxis() const { return Rotation() * Vec3{0, 1, 0}; }

    // Moves and turns in its own axes, or in those of the world.
    void Translate(const Vec3& way, bool ownAxes = true);
    void Rotate(const Vec3& degrees, bool ownAxes = true);
    void RotateAround(const Vec3& point, const Vec3& axis, float degrees);
    // A zero direction changes nothing.
    void LookAt(const Vec3& point);

    const Matrix4& ToWorld() const;
    Matrix4 ToLocal() const;
    Vec3 PointToWorld(const Vec3& point) const { return TransformPoint(ToWorld(), point); }
    Vec3 PointToLocal(const Vec3& point) const { return TransformPoint(ToLocal(), point); }
    // Directions are turned but not scaled.
    Vec3 DirectionToWorld(const Vec3& direction) const { return Rotation() * direction; }
    Vec3 DirectionToLocal(const Vec3& direction) const { return Inverse(Rotation()) * direction; }

    // The local pose has changed and comes from `source` when it is needed. The source has to outlive that.
    void Await(PoseSource& source);

    // Grows whenever the world pose may have changed; lets drawing and physics keep what they made from it.
    uint32_t Version() const { return version_; }
    // The listener has to leave before it ends or the transform does.
    void AddListener(PoseListener& listener);
    void RemoveListener(PoseListener& listener);
    // Grows whenever objects or components on or below this object come, go or change their order; lets drawing keep
    // lists of what it found there.
    uint32_t TreeVersion() const { return treeVersion_; }

protected:
    // The pose below this transform has to be worked out anew.
    void Invalidate();
    void Resolve() const {
        if (unresolved_ || watching_) [[unlikely]]
            const_cast<Transform*>(this)->ResolveNow();
    }
    // For transforms whose pose follows from something else, such as the parent's size: called at the first read after
    // a change when `derived_` is set, and at every read while `watching_` is.
    virtual void OnResolve() {}
    virtual void OnLocalPositionSet(const Vec3& position) { position_ = position; }

    // What a move touches stands together.
    bool derived_ = false;
    bool watching_ = false;

private:
    mutable bool dirty_ = true;
    mutable bool unresolved_ = false;
    uint32_t version_ = 1;

protected:
    Vec3 position_;
    Quat rotation_;
    Vec3 scale_{1, 1, 1};

private:
    friend class Runtime;
    friend class SceneObject;

    void ResolveNow();
    void Unlink();
    // Below `parent` or none, with its local values; tells nobody.
    void Hang(Transform* parent);
    void MarkTreeChanged();
    // The local scale with which a new child looks as before, when it was placed and scaled so in the world.
    Vec3 LocalScaleFor(const Matrix4& toWorld, const Vec3& scale, const Transform& child) const;

    PoseSource* source_ = nullptr;  // none = the pose is there
    PoseListener* listeners_ = nullptr;
    Transform* parent_ = nullptr;
    uint32_t place_ = 0;  // among the parent's children
    uint32_t treeVersion_ = 1;
    PlaceList<Transform, &Transform::place_> children_;
    mutable Matrix4 toWorld_;
};

}  // namespace engine
