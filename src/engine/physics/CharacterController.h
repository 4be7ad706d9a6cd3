// Walks an actor's capsule over the ground: up and down steps, and along walls. The actor falls where there is no
// ground.
#pragma once

#include "engine/physics/CapsuleCollider.h"

namespace engine {

class CharacterController : public CapsuleCollider {
public:
    static void Describe(Type<CharacterController>& type);

    // Walks with this velocity, in units a second, in the next simulation. Its y is ignored: up and down, only gravity
    // counts. Without a call in a frame, the actor stays where it is.
    void Move(const Vec3& velocity);
    // Whether the last walk ended on the ground.
    bool Grounded() const { return grounded_; }

private:
    friend class Physics;
    void Walk(float seconds);
    // Returns the middle of the capsule after one short stretch.
    Vec3 MoveAndSlide(Vec3 middle, Vec3 offset, float fallDistance);

    Vec3 velocity_;
    float fallSpeed_ = 0;
    bool grounded_ = false;
};

}  // namespace engine
