// A shape that rays hit, that triggers notice and that bodies rest on. It follows the transform of its object and
// exists only while it is enabled on an active object.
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

    // A trigger stops nobody and no ray: the components of its object hear who enters and leaves it.
    bool IsTrigger() const { return trigger_; }
    void SetTrigger(bool trigger);
    // In the space of the object, like all sizes.
    const Vec3& Center() const { return center_; }
    void SetCenter(const Vec3& center) { Change(center_, center); }

    void OnEnabled() override;
    void OnDisabled() override;

    // Adds the form to a mesh, placed as it stands in the world. True when it is filled, false for a mere surface.
    virtual bool AddTo(Mesh& mesh) const = 0;

protected:
    // The form around its own middle, in the size that `scale` gives it; none when it has no extent at all.
    virtual std::shared_ptr<btCollisionShape> MakeShape(const Vec3& scale) const = 0;

    template <class T>
    void Change(T& field, const T& value) {
        if (field == value) return;
        field = value;
        ShapeChanged();
    }
    void ShapeChanged();

private:
    friend class Physics;
    friend class PlacedCollider;
    friend class RigidBody;

    Vec3 center_;
    bool trigger_ = false;
    bool inBody_ = false;  // a moving body stands for it towards other bodies
    PlacedCollider* placed_ = nullptr;
    std::shared_ptr<btCollisionShape> shape_;
};

}  // namespace engine
