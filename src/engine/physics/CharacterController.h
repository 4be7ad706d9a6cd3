// Walks an actor's capsule over the ground: up and down steps, along walls, falling where nothing carries it.
#pragma once

#include "engine/physics/CapsuleCollider.h"

namespace engine {

class CharacterController : public CapsuleCollider {
public:
    static void Describe(Type<CharacterController>& type);

    // Walks with this velocity (units a second) in the frame's next simulation; up and down only gravity counts.
    // Without a call the actor stands where it is.
    void Move(const Vec3& velocity);
    // Whether the last walk ended on ground.
    bool Grounded() const { return grounded_; }

private:
    friend class Physics;
    void Walk(float seconds);
    // The middle after one short stretch.
    Vec3 Stride(Vec3 middle, Vec3 way, float fall);

    Vec3 velocity_;
    float fallSpeed_ = 0;
    bool grounded_ = false;
};

}  // namespace engine
