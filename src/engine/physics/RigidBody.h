// Lets physics move an object: loose pieces of a broken thing, the limbs of a fallen monster. The colliders on the
// object and below it, up to the next body, are its form.
#pragma once

#include <memory>

#include "engine/math/Vector.h"
#include "engine/object/Component.h"

namespace engine {

class RigidBody : public Component {
public:
    static constexpr float step = 0.02f;  // seconds that one step of the simulation lasts

    static void Describe(Type<RigidBody>& type);
    RigidBody();
    ~RigidBody() override;

    // A kinematic body goes only where its transform is put.
    bool IsKinematic() const { return kinematic_; }
    void SetKinematic(bool kinematic);
    bool UseGravity() const { return gravity_; }
    void SetUseGravity(bool gravity);
    float Mass() const { return mass_; }
    void SetMass(float mass);

    // Zero for a kinematic body. One that is inactive starts with it.
    Vec3 Velocity() const;
    void SetVelocity(const Vec3& velocity);
    // Pushes for one step of the simulation. A kinematic body does not feel it.
    void AddForce(const Vec3& force);
    // Rests until something hits it, pushes it or wakes it.
    void Sleep();
    void Wake();

    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class Physics;
    class Moving;  // the body in the library's world

    void Refresh();
    void BeforeStep();
    void AfterStep();

    bool kinematic_ = false;
    bool gravity_ = true;
    float mass_ = 1;
    Vec3 startVelocity_;  // that it gets as soon as physics moves it
    std::unique_ptr<Moving> moving_;
};

}  // namespace engine
