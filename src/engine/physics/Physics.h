// The world of physics of one game: rays through the colliders, triggers, character controllers and bodies.
//
//     if (auto hit = Shared<Physics>().Cast({above, {0, -1, 0}}, Physics::unlimited, LayerMask({"ground"})))
//         height = hit->point.y;
#pragma once

#include <array>
#include <limits>
#include <memory>
#include <optional>
#include <vector>

#include "engine/math/Ray.h"
#include "engine/object/Ref.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Layers.h"

class btDiscreteDynamicsWorld;

namespace engine {

class CharacterController;
class PlacedCollider;
class RigidBody;

struct RayHit {
    Vec3 point;
    Vec3 normal;  // of the surface, on the side from which the ray came
    float distance = 0;
    Collider* collider = nullptr;  // valid until other code of the game runs, like any pointer to an object
};

class Physics {
public:
    static constexpr float unlimited = std::numeric_limits<float>::infinity();
    static constexpr float gravity = 9.81f;

    Physics();
    ~Physics();

    // Returns the nearest collider that the ray meets. The ray passes through triggers, and through colliders in which
    // it begins. All searches use the transforms as they are at the call.
    std::optional<RayHit> Cast(const Ray& ray, float maxDistance = unlimited, int32_t layers = RaycastLayers);
    // Returns all colliders that the ray meets, each once, in any order.
    std::vector<RayHit> FindHitsUnsorted(const Ray& ray, float maxDistance = unlimited, int32_t layers = RaycastLayers);

    // Grows whenever a collider on these layers comes, goes or moves. As long as it doesn't, a ray meets the same
    // colliders.
    uint64_t CollidersVersion(int32_t layers);

    // Returns the first thing that a collider meets when its middle moves from `from` along `offset`, turned as it is
    // now. It passes through triggers and through colliders on or below its own object, and never sticks to something
    // that it moves away from. Only for convex colliders.
    std::optional<RayHit> Sweep(const Collider& collider, const Vec3& from, const Vec3& offset);

    // Returns the colliders of other objects that share a point with this one now, also triggers, in the order in which
    // they were enabled. The hooks for triggers are called once a frame only.
    std::vector<Ref<Collider>> FindOverlapping(const Collider& collider);

private:
    friend class CharacterController;
    friend class Collider;
    friend class PlacedCollider;
    friend class RigidBody;
    struct World;
    enum Group : int { solid = 1, body = 2 };
    struct Contact {
        uint64_t triggerSerial, otherSerial;
        Ref<Collider> trigger, other;
        bool operator<(const Contact& b) const {
            return triggerSerial != b.triggerSerial ? triggerSerial < b.triggerSerial : otherSerial < b.otherSerial;
        }
    };

    void Add(Collider& collider);
    void Remove(Collider& collider);
    // Moves the colliders that have changed to their new places in the library's world.
    void SyncColliders();
    void Step();
    void MoveBodies(float seconds);
    void FindTriggerContacts();
    void CallTriggerHooks();

    std::unique_ptr<World> world_;
    btDiscreteDynamicsWorld& space_;  // the library's world, a part of `world_`
    // The colliders that have changed since the last SyncColliders; null for one that has gone.
    std::vector<PlacedCollider*> changedColliders_;
    std::vector<PlacedCollider*> triggers_;
    // triggers with what is in them now, and with what was a frame ago; sorted
    std::vector<Contact> contacts_, previousContacts_;
    std::vector<Ref<CharacterController>> movingControllers_;
    std::vector<RigidBody*> bodies_;
    uint64_t serial_ = 0;
    uint64_t contactSearchCount_ = 0;          // how many times FindTriggerContacts has run
    std::array<uint64_t, 32> changeCounts_{};  // by layer, for CollidersVersion
};

}  // namespace engine
