// The place of a scene object: its parent in the tree, its pose relative to that, and its pose in the world.
#pragma once

#include "engine/math/Matrix4.h"
#include "engine/object/Component.h"
#include "engine/object/IndexedList.h"
#include "engine/object/PoseListener.h"
#include "engine/object/PoseSource.h"

namespace engine {

class Transform : public Component {
public:
    static void Describe(Type<Transform>& type);
    Transform() = default;

    Transform* Parent() const { return parent_; }
    Transform& Root() const;
    // Moves the object below `parent`, or to the top of the scene if that is none. The object stays where it is in the
    // world; with `keepWorldPose` false it keeps its local position, rotation and scale instead. It can't become a
    // child of itself or of an object below it.
    void SetParent(Transform* parent, bool keepWorldPose = true);
    const std::vector<Transform*>& Children() const { return children_.Items(); }
    int32_t ChildCount() const { return static_cast<int32_t>(children_.Count()); }
    // Returns the child with this index, counted from 0; none if there is no such child.
    Transform* Child(int32_t index) const;
    // Moves all children to the top of the scene.
    void DetachChildren();
    // The place among the parent's children, counted from 0.
    int32_t SiblingIndex() const;
    void SetSiblingIndex(int32_t index);
    // Moves the object behind all other children of its parent.
    void MakeLast();
    bool IsBelow(const Transform& other) const;

    // Returns the object at a path below this one: names with "/" between them, one direct child for each. Inactive
    // objects are found, too. None if there is no such object.
    Transform* FindChild(std::string_view path) const;

    const Vec3& LocalPosition() const {
        UpdateLocalPose();
        return position_;
    }
    void SetLocalPosition(const Vec3& position);
    const Quat& LocalRotation() const {
        UpdateLocalPose();
        return rotation_;
    }
    void SetLocalRotation(const Quat& rotation);
    Vec3 LocalAngles() const { return ToEuler(LocalRotation()); }
    void SetLocalAngles(const Vec3& degrees) { SetLocalRotation(FromEuler(degrees)); }
    const Vec3& LocalScale() const {
        UpdateLocalPose();
        return scale_;
    }
    void SetLocalScale(const Vec3& scale);

    Vec3 Position() const { return Xyz(ToWorld().w); }
    void SetPosition(const Vec3& position);
    Quat Rotation() const;
    void SetRotation(const Quat& rotation);
    Vec3 Angles() const { return ToEuler(Rotation()); }
    void SetAngles(const Vec3& degrees) { SetRotation(FromEuler(degrees)); }
    // The object's scale along its own axes in the world. Exact unless an object above it is scaled unevenly and this
    // one is turned against that.
    Vec3 WorldScale() const;

    Vec3 ForwardAxis() const { return Rotation() * Vec3{0, 0, 1}; }
    // Turns the object so that its forward axis points this way. A zero direction changes nothing.
    void SetForwardAxis(const Vec3& direction) {
        if (SquaredLength(direction) > 0) SetRotation(FromLook(direction));
    }
    Vec3 RightAxis() const { return Rotation() * Vec3{1, 0, 0}; }
    Vec3 UpAxis() const { return Rotation() * Vec3{0, 1, 0}; }

    // Moves the object along its own axes or, if `ownAxes` is false, along those of the world.
    void Translate(const Vec3& offset, bool ownAxes = true);
    // Turns the object about its own axes or, if `ownAxes` is false, about those of the world.
    void Rotate(const Vec3& degrees, bool ownAxes = true);
    // Moves and turns the object around an axis through `point`, as if it were fixed to that.
    void RotateAround(const Vec3& point, const Vec3& axis, float degrees);
    // Turns the object so that it looks at a point. Does nothing if it is there itself.
    void LookAt(const Vec3& point);

    const Matrix4& ToWorld() const;
    Matrix4 ToLocal() const;
    Vec3 PointToWorld(const Vec3& point) const { return TransformPoint(ToWorld(), point); }
    Vec3 PointToLocal(const Vec3& point) const { return TransformPoint(ToLocal(), point); }
    // Directions are turned but not scaled.
    Vec3 DirectionToWorld(const Vec3& direction) const { return Rotation() * direction; }
    Vec3 DirectionToLocal(const Vec3& direction) const { return Inverse(Rotation()) * direction; }

    // Says that the local pose has changed. `source` sets the new one when it is read, and has to live until then.
    void SetPoseAtNextRead(PoseSource& source);

    // Grows whenever the world pose may have changed; lets drawing and physics keep what they made from it.
    uint32_t PoseVersion() const { return poseVersion_; }
    // The listener has to leave before it ends or the transform does.
    void AddListener(PoseListener& listener);
    void RemoveListener(PoseListener& listener);
    // Grows whenever objects or components on or below this object come, go or change their order; lets drawing keep
    // lists of what it found there.
    uint32_t StructureVersion() const { return structureVersion_; }

protected:
    // Marks the world poses of this transform and all below it as changed.
    void MarkPoseChanged();
    void UpdateLocalPose() const {
        if (isLocalPoseStale_ || derivesPoseAtEachRead_) [[unlikely]]
            const_cast<Transform*>(this)->UpdateLocalPoseNow();
    }
    // Works out the pose of transforms for which it follows from something else, such as the parent's size: called at
    // the first read after a change when `hasDerivedPose_` is set, and at every read while `derivesPoseAtEachRead_` is.
    virtual void ComputeDerivedLocalPose() {}
    virtual void StoreLocalPosition(const Vec3& position) { position_ = position; }

    // These members are written when a transform moves, so they lie side by side in memory, which is faster.
    bool hasDerivedPose_ = false;
    bool derivesPoseAtEachRead_ = false;

private:
    mutable bool isWorldMatrixStale_ = true;
    mutable bool isLocalPoseStale_ = false;
    uint32_t poseVersion_ = 1;

protected:
    Vec3 position_;
    Quat rotation_;
    Vec3 scale_{1, 1, 1};

private:
    friend class Runtime;
    friend class SceneObject;

    void UpdateLocalPoseNow();
    // Unlike AttachToParent, doesn't mark the pose as changed.
    void DetachFromParent();
    // Moves this transform below `parent`, or to the top if that is null, with its local values. Calls no hooks.
    void AttachToParent(Transform* parent);
    void MarkTreeChanged();
    // Returns the local scale with which `child` keeps the size that it had in the world; `oldToWorld` and
    // `oldWorldScale` are those from before.
    Vec3 LocalScaleKeepingWorldScale(const Matrix4& oldToWorld, const Vec3& oldWorldScale,
                                     const Transform& child) const;

    PoseSource* poseSource_ = nullptr;  // sets the pose when it is read next; null = no pose waits for that
    PoseListener* listeners_ = nullptr;
    Transform* parent_ = nullptr;
    uint32_t childListIndex_ = 0;  // its index among the parent's children
    uint32_t structureVersion_ = 1;
    IndexedList<Transform, &Transform::childListIndex_> children_;
    mutable Matrix4 toWorld_;
};

}  // namespace engine
