// The base of shapes that rays hit, that triggers notice and on which bodies rest. A collider follows the transform of
// its object, and exists for physics only while it is enabled on an active object.
#pragma once

#include <memory>

#include "engine/math/Vector.h"
#include "engine/object/Component.h"

class btCollisionShape;

namespace engine {

class Mesh;
class PlacedCollider;

class Collider : public Component {
public:
    static void Describe(Type<Collider>& type);

    // A trigger stops neither things nor rays. Instead, the components of its object get OnTriggerEnter and
    // OnTriggerExit for what enters and leaves it.
    bool IsTrigger() const { return trigger_; }
    void SetTrigger(bool trigger);
    // The middle of the collider, in the space of the object, like all sizes.
    const Vec3& Center() const { return center_; }
    void SetCenter(const Vec3& center) { SetShapeValue(center_, center); }

    void OnEnabled() override;
    void OnDisabled() override;

    // Adds the collider's form to a mesh, at its place in the world.
    virtual void AddShapeToMesh(Mesh& mesh) const = 0;
    // Whether the form is filled; else it is only a surface.
    virtual bool IsFilled() const { return true; }

protected:
    // Makes the form around its own middle, for an object with this scale. Null if it has no size at all.
    virtual std::shared_ptr<btCollisionShape> MakeShape(const Vec3& scale) const = 0;

    template <class T>
    void SetShapeValue(T& field, const T& value) {
        if (field == value) return;
        field = value;
        MarkShapeChanged();
    }
    void MarkShapeChanged();

private:
    friend class Physics;
    friend class PlacedCollider;
    friend class RigidBody;

    Vec3 center_;
    bool trigger_ = false;
    bool belongsToBody_ = false;  // it belongs to a moving body, which collides in its place
    PlacedCollider* placed_ = nullptr;
    std::shared_ptr<btCollisionShape> shape_;
};

}  // namespace engine
