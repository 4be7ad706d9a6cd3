// Lets physics move an object: loose pieces of a broken thing, the limbs of a fallen monster. Its form consists of the
// colliders on the object and below it, without those of other bodies below.
#pragma once

#include <memory>

#include "engine/math/Vector.h"
#include "engine/object/Component.h"

namespace engine {

class RigidBody : public Component {
public:
    static constexpr float stepSeconds = 0.02f;  // seconds that one step of the simulation lasts

    static void Describe(Type<RigidBody>& type);
    RigidBody();
    ~RigidBody() override;

    // Physics doesn't move a kinematic body: it is where its transform puts it.
    bool IsKinematic() const { return kinematic_; }
    void SetKinematic(bool kinematic);
    bool UseGravity() const { return usesGravity_; }
    void SetUseGravity(bool gravity);
    float Mass() const { return mass_; }
    void SetMass(float mass);

    // Zero for a kinematic body. A velocity that is set while the body is inactive counts from when physics begins to
    // move it.
    Vec3 Velocity() const;
    void SetVelocity(const Vec3& velocity);
    // Pushes the body for one step of the simulation. Does nothing to a kinematic body.
    void AddForce(const Vec3& force);
    // Makes the body rest until something hits it, pushes it or wakes it.
    void Sleep();
    void Wake();

    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class Physics;
    class SimulatedBody;  // the body in the library's world

    void StartOrStopSimulation();
    void UpdateBodyFromObject();
    void MoveObjectToBody();

    bool kinematic_ = false;
    bool usesGravity_ = true;
    float mass_ = 1;
    Vec3 startVelocity_;  // the velocity that it gets when physics begins to move it
    std::unique_ptr<SimulatedBody> simulatedBody_;
};

}  // namespace engine
