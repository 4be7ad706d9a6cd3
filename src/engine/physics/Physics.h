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
    Vec3 normal;  // of the surface, towards where the ray came from
    float distance = 0;
    Collider* collider = nullptr;  // use it within the call, as any pointer to an object
};

class Physics {
public:
    static constexpr float unlimited = std::numeric_limits<float>::infinity();
    static constexpr float gravity = 9.81f;

    Physics();
    ~Physics();

    // The nearest collider that the ray meets. Triggers and colliders that hold the ray's origin let it pass. Every
    // question sees the transforms as they are at the call.
    std::optional<RayHit> Cast(const Ray& ray, float distance = unlimited, int32_t layers = RaycastLayers);
    // All of them, each once, in any order.
    std::vector<RayHit> CastAll(const Ray& ray, float distance = unlimited, int32_t layers = RaycastLayers);

    // Grows whenever a collider of these layers has come, gone or moved. Until then a ray meets the same of them.
    uint64_t ChangesOf(int32_t layers);

    // The first thing in the way of a collider whose middle goes from a point along `way`, turned as it is now. It
    // meets neither triggers nor colliders on or below its own object, and never sticks to what it leaves. Not for
    // meshes.
    std::optional<RayHit> Sweep(const Collider& collider, const Vec3& from, const Vec3& way);

    // What the collider shares a point with now, triggers too, the oldest first. Their hooks hear of it once a frame.
    std::vector<Ref<Collider>> Touching(const Collider& collider);

private:
    friend class CharacterController;
    friend class Collider;
    friend class PlacedCollider;
    friend class RigidBody;
    struct World;
    enum Group : int { solid = 1, body = 2 };
    struct Contact {
        uint64_t volumeSerial, otherSerial;
        Ref<Collider> volume, other;
        bool operator<(const Contact& b) const {
            return volumeSerial != b.volumeSerial ? volumeSerial < b.volumeSerial : otherSerial < b.otherSerial;
        }
    };

    void Add(Collider& collider);
    void Remove(Collider& collider);
    // Brings the colliders that have moved or changed to their new places.
    void Follow();
    void Step();
    void MoveBodies(float seconds);
    void FindContacts();
    void TellContacts();

    std::unique_ptr<World> world_;
    btDiscreteDynamicsWorld& space_;          // the library's part of it
    std::vector<PlacedCollider*> changed_;    // since the last Follow; none in the place of one that has gone
    std::vector<PlacedCollider*> volumes_;    // those of triggers
    std::vector<Contact> contacts_, before_;  // volumes with what is in them now and was a frame ago, sorted
    std::vector<Ref<CharacterController>> walking_;
    std::vector<RigidBody*> bodies_;
    uint64_t serial_ = 0;
    uint64_t looks_ = 0;                  // for contacts, so far
    std::array<uint64_t, 32> changes_{};  // by layer
};

}  // namespace engine
