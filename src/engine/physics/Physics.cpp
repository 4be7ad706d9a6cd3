#include "engine/physics/Physics.h"

#include <BulletCollision/CollisionShapes/btTriangleShape.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkEpa2.h>
#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>
#include <btBulletDynamicsCommon.h>

#include <algorithm>
#include <cmath>

#include "engine/base/Find.h"
#include "engine/object/Runtime.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/RigidBody.h"
#include "engine/physics/ToPhysics.h"

namespace engine {

// A collider in the world of the library.
class PlacedCollider : public PoseListener {
public:
    PlacedCollider(Physics& physics, Collider& collider, uint64_t serial)
        : collider(collider), serial(serial), layer(collider.Owner().Layer() & 31), physics_(physics) {
        object.setUserPointer(this);
        object.forceActivationState(ISLAND_SLEEPING);  // its bounds change only when SyncColliders says so
    }
    // Returns null for the moving bodies of the library.
    static PlacedCollider* FromProxy(const btBroadphaseProxy& proxy) {
        return static_cast<PlacedCollider*>(static_cast<btCollisionObject*>(proxy.m_clientObject)->getUserPointer());
    }

    void OnPoseOutdated() override {
        if (changed) return;
        changed = true;
        changedIndex = physics_.changedColliders_.size();
        physics_.changedColliders_.push_back(this);
    }
    bool IsSolidOn(int32_t layers) const {
        return !collider.IsTrigger() && (LayerMask(collider.Owner().Layer()) & layers);
    }
    bool BelongsToBody() const { return collider.belongsToBody_; }
    // Whether a component of its object has a hook for what enters or leaves it.
    bool UpdateTriggerHooks() {
        uint32_t version = collider.GetTransform().StructureVersion();
        if (version != seenStructureVersion_) {
            seenStructureVersion_ = version;
            const bool before = hasTriggerHooks_;
            hasTriggerHooks_ = std::ranges::any_of(collider.Owner().Components(), [](const Component* component) {
                const TypeInfo& type = component->GetType();
                return type.OverridesHook(Hook::TriggerEnter) || type.OverridesHook(Hook::TriggerExit);
            });
            if (hasTriggerHooks_ && !before)
                movedAt = physics_.contactSearchCount_;  // so that its contacts are looked up now
        }
        return hasTriggerHooks_;
    }

    Collider& collider;
    btCollisionObject object;
    const uint64_t serial;
    int32_t layer;         // the layer on which it was seen last
    uint64_t movedAt = 0;  // the number of the first search for contacts (`contactSearchCount_`) after its last move
    Vec3 scale;
    bool changed = false;
    size_t changedIndex = 0;  // index in Physics::changedColliders_
    size_t triggerIndex = 0;  // index in Physics::triggers_
    bool shapeChanged = true;

private:
    Physics& physics_;
    uint32_t seenStructureVersion_ = 0;
    bool hasTriggerHooks_ = false;
};

namespace {

// Greater than any scene.
constexpr float maxRayLength = 1e6f;

// Collects the hits of a ray: the nearest one, or one for each collider.
struct RayHits : btCollisionWorld::RayResultCallback {
    RayHits(const Ray& ray, float length, int32_t layers, bool all)
        : from(ToPhysics(ray.origin)), offset(ToPhysics(Unit(ray.direction)) * length), layers(layers), all(all) {
        m_flags |= btTriangleRaycastCallback::kF_KeepUnflippedNormal;
    }

    bool needsCollision(btBroadphaseProxy* proxy) const override {
        auto* placed = PlacedCollider::FromProxy(*proxy);
        return placed && placed->IsSolidOn(layers) && !Contains(collidersAtOrigin, &placed->collider);
    }
    btScalar addSingleResult(btCollisionWorld::LocalRayResult& result, bool normalInWorldSpace) override {
        const btCollisionObject& object = *result.m_collisionObject;
        btVector3 normal = result.m_hitNormalLocal;
        if (!normalInWorldSpace) normal = object.getWorldTransform().getBasis() * normal;
        btVector3 reached = offset * result.m_hitFraction;
        const bool hitsBack = normal.dot(offset) > 0;
        RayHit hit{FromPhysics(from + reached), FromPhysics((hitsBack ? -normal : normal).normalized()),
                   float(reached.length()), &PlacedCollider::FromProxy(*object.getBroadphaseHandle())->collider};
        // A ray that leaves a closed mesh without having entered it has begun inside.
        const int outside = object.getCollisionShape()->getUserIndex();
        const bool startsInside = object.getCollisionShape()->isConcave() && outside != 0 && hitsBack == (outside > 0);
        // A mesh gives a hit for each triangle that the ray meets, in any order.
        if (hits.empty() || (all && hits.back().collider != hit.collider)) {
            hits.push_back(hit);
            startedInside.push_back(startsInside);
        } else if (hit.distance < hits.back().distance) {
            hits.back() = hit;
            startedInside.back() = startsInside;
        }
        if (!all) m_closestHitFraction = result.m_hitFraction;
        return m_closestHitFraction;
    }
    // Removes the hits of colliders in which the ray begins. Returns true if there were any: then the search for the
    // nearest hit has to begin anew.
    bool RemoveInsideHits() {
        const size_t before = hits.size();
        for (size_t i = hits.size(); i-- > 0;) {
            if (!startedInside[i]) continue;
            collidersAtOrigin.push_back(hits[i].collider);
            hits.erase(hits.begin() + static_cast<std::ptrdiff_t>(i));
        }
        startedInside.clear();
        m_closestHitFraction = 1;
        return hits.size() != before;
    }

    const btVector3 from, offset;
    const int32_t layers;
    const bool all;
    std::vector<RayHit> hits;
    std::vector<bool> startedInside;                 // for each hit: whether the ray began inside that collider
    std::vector<const Collider*> collidersAtOrigin;  // the colliders in which the ray begins
};

// Finds the first thing that a collider meets on its way.
struct SweepHit : btCollisionWorld::ConvexResultCallback {
    SweepHit(const Collider& mover, const btVector3& offset) : mover(mover), offset(offset) {}

    bool needsCollision(btBroadphaseProxy* proxy) const override {
        auto* placed = PlacedCollider::FromProxy(*proxy);
        if (!placed || !placed->IsSolidOn(AllLayers)) return false;
        const Transform& other = placed->collider.GetTransform();
        return &other != &mover.GetTransform() && !other.IsBelow(mover.GetTransform());
    }
    btScalar addSingleResult(btCollisionWorld::LocalConvexResult& result, bool normalInWorldSpace) override {
        const btCollisionObject& object = *result.m_hitCollisionObject;
        btVector3 normal = result.m_hitNormalLocal;
        if (!normalInWorldSpace) normal = object.getWorldTransform().getBasis() * normal;
        if (normal.dot(offset) >= 0) return m_closestHitFraction;  // the collider moves away from it
        m_closestHitFraction = result.m_hitFraction;
        hit = RayHit{FromPhysics(result.m_hitPointLocal), FromPhysics(normal.normalized()),
                     float(offset.length() * result.m_hitFraction),
                     &PlacedCollider::FromProxy(*object.getBroadphaseHandle())->collider};
        return m_closestHitFraction;
    }

    const Collider& mover;
    const btVector3 offset;
    std::optional<RayHit> hit;
};

// Returns whether two convex forms share a point. The library measures between their cores, without the rounded rim
// that a ball or a capsule consists of.
bool AreOverlapping(const btConvexShape& a, const btTransform& poseA, const btConvexShape& b,
                    const btTransform& poseB) {
    btVector3 guess = poseB.getOrigin() - poseA.getOrigin();
    if (guess.fuzzyZero()) guess.setValue(1, 0, 0);
    btGjkEpaSolver2::sResults result;
    return !btGjkEpaSolver2::Distance(&a, poseA, &b, poseB, guess, result) ||
           result.distance <= a.getMargin() + b.getMargin();
}

bool AreOverlapping(const btCollisionObject& a, const btCollisionObject& b) {
    const btCollisionShape* shapeA = a.getCollisionShape();
    const btCollisionShape* shapeB = b.getCollisionShape();
    if (shapeA->isConcave()) return !shapeB->isConcave() && AreOverlapping(b, a);
    auto& convex = static_cast<const btConvexShape&>(*shapeA);
    if (!shapeB->isConcave())
        return AreOverlapping(convex, a.getWorldTransform(), static_cast<const btConvexShape&>(*shapeB),
                              b.getWorldTransform());

    struct Triangles : btTriangleCallback {
        void processTriangle(btVector3* corners, int, int) override {
            if (isTouching) return;
            btTriangleShape triangle(corners[0], corners[1], corners[2]);
            triangle.setMargin(0);
            isTouching = AreOverlapping(convex, convexPose, triangle, btTransform::getIdentity());
        }
        Triangles(const btConvexShape& convex, const btTransform& convexPose)
            : convex(convex), convexPose(convexPose) {}
        const btConvexShape& convex;
        const btTransform convexPose;  // as seen from the mesh
        bool isTouching = false;
    };
    Triangles triangles(convex, b.getWorldTransform().inverseTimes(a.getWorldTransform()));
    btVector3 minCorner, maxCorner;
    convex.getAabb(triangles.convexPose, minCorner, maxCorner);
    static_cast<const btConcaveShape*>(shapeB)->processAllTriangles(&triangles, minCorner, maxCorner);
    return triangles.isTouching;
}

// Calls `visit` for each collider of another object whose bounding box touches that of `self`.
template <class F>
void ForEachTouchingBounds(const PlacedCollider& self, btDbvtBroadphase& broadphase, F&& visit) {
    struct Around : btBroadphaseAabbCallback {
        bool process(const btBroadphaseProxy* proxy) override {
            auto* other = PlacedCollider::FromProxy(*proxy);
            if (other && &other->collider.Owner() != &self.collider.Owner()) visit(*other);
            return true;
        }
        Around(const PlacedCollider& self, F& visit) : self(self), visit(visit) {}
        const PlacedCollider& self;
        F& visit;
    } around(self, visit);
    const btBroadphaseProxy* place = self.object.getBroadphaseHandle();
    if (place) broadphase.aabbTest(place->m_aabbMin, place->m_aabbMax, around);
}

// The library handles only pairs with a moving body, which collides in place of its colliders.
void CollideBodies(btBroadphasePair& pair, btCollisionDispatcher& dispatcher, const btDispatcherInfo& info) {
    auto* a = PlacedCollider::FromProxy(*pair.m_pProxy0);
    auto* b = PlacedCollider::FromProxy(*pair.m_pProxy1);
    if ((a && b) || (a && a->BelongsToBody()) || (b && b->BelongsToBody())) return;
    btCollisionDispatcher::defaultNearCallback(pair, dispatcher, info);
}

// Room for 256 pairs of touching bodies: enough, as the game moves its characters itself. The library's default takes 7
// MB. Further pairs come from the heap.
btDefaultCollisionConstructionInfo SmallPools() {
    btDefaultCollisionConstructionInfo sizes;
    sizes.m_defaultMaxPersistentManifoldPoolSize = sizes.m_defaultMaxCollisionAlgorithmPoolSize = 256;
    return sizes;
}

}  // namespace

struct Physics::World {
    btDefaultCollisionConfiguration configuration{SmallPools()};
    btCollisionDispatcher dispatcher{&configuration};
    btDbvtBroadphase broadphase;
    btSequentialImpulseConstraintSolver solver;
    btDiscreteDynamicsWorld space{&dispatcher, &broadphase, &solver, &configuration};
};

Physics::Physics() : world_(std::make_unique<World>()), space_(world_->space) {
    space_.setForceUpdateAllAabbs(false);
    world_->broadphase.m_deferedcollide = true;  // searches once a frame, not for each collider that moves
    world_->dispatcher.setNearCallback(CollideBodies);
    Runtime::Current().OnPhase(Phase::Simulation, 60, [this] { Step(); });
}

Physics::~Physics() = default;

// --- Colliders

void Physics::Add(Collider& collider) {
    if (collider.placed_) return;
    collider.placed_ = new PlacedCollider(*this, collider, ++serial_);
    collider.GetTransform().AddListener(*collider.placed_);
    collider.placed_->OnPoseOutdated();
    if (!collider.IsTrigger()) return;
    collider.placed_->triggerIndex = triggers_.size();
    triggers_.push_back(collider.placed_);
}

void Physics::Remove(Collider& collider) {
    std::unique_ptr<PlacedCollider> placed(std::exchange(collider.placed_, nullptr));
    if (!placed) return;
    ++changeCounts_[placed->layer];
    const size_t index = placed->triggerIndex;
    if (index < triggers_.size() && triggers_[index] == placed.get()) {
        triggers_[index] = triggers_.back();
        triggers_[index]->triggerIndex = index;
        triggers_.pop_back();
    }
    collider.GetTransform().RemoveListener(*placed);
    if (placed->changed) changedColliders_[placed->changedIndex] = nullptr;
    if (placed->object.getBroadphaseHandle()) space_.removeCollisionObject(&placed->object);
    collider.shape_ = nullptr;
}

void Physics::SyncColliders() {
    for (PlacedCollider* placed : changedColliders_) {
        if (!placed) continue;
        placed->changed = false;
        placed->movedAt = contactSearchCount_;
        Collider& collider = placed->collider;
        ++changeCounts_[std::exchange(placed->layer, collider.Owner().Layer() & 31)];
        ++changeCounts_[placed->layer];
        btCollisionObject& object = placed->object;
        const Transform& transform = collider.GetTransform();
        Vec3 middle = transform.PointToWorld(collider.Center());
        Quat rotation = transform.Rotation();
        Vec3 scale = transform.WorldScale();
        // A place that is not a number would spoil the library's search tree, so the collider stays where it was.
        if (!std::isfinite(SquaredLength(middle) + SquaredLength(scale) + Dot(rotation, rotation))) continue;

        object.setWorldTransform(ToPhysics(middle, rotation));
        if (placed->shapeChanged || !NearlyEqual(scale, placed->scale)) {
            if (object.getBroadphaseHandle()) space_.removeCollisionObject(&object);
            collider.shape_ = collider.MakeShape(scale);
            placed->scale = scale;
            placed->shapeChanged = false;
            object.setCollisionShape(collider.shape_.get());
            // The library pairs colliders with moving bodies only; FindTriggerContacts deals with triggers.
            if (collider.shape_) space_.addCollisionObject(&object, solid, collider.IsTrigger() ? 0 : body);
        } else if (object.getBroadphaseHandle()) {
            space_.updateSingleAabb(&object);
        }
    }
    changedColliders_.clear();
}

// --- Questions

uint64_t Physics::CollidersVersion(int32_t layers) {
    SyncColliders();
    uint64_t changes = 0;
    for (size_t layer = 0; layer < changeCounts_.size(); ++layer) {
        if (static_cast<uint32_t>(layers) >> layer & 1) changes += changeCounts_[layer];
    }
    return changes;
}

std::optional<RayHit> Physics::Cast(const Ray& ray, float maxDistance, int32_t layers) {
    SyncColliders();
    RayHits result(ray, std::min(maxDistance, maxRayLength), layers, false);
    if (result.offset.isZero()) return std::nullopt;
    do {
        space_.rayTest(result.from, result.from + result.offset, result);
    } while (result.RemoveInsideHits());
    return result.hits.empty() ? std::nullopt : std::optional(result.hits.front());
}

std::vector<RayHit> Physics::FindHitsUnsorted(const Ray& ray, float maxDistance, int32_t layers) {
    SyncColliders();
    RayHits result(ray, std::min(maxDistance, maxRayLength), layers, true);
    if (!result.offset.isZero()) space_.rayTest(result.from, result.from + result.offset, result);
    result.RemoveInsideHits();
    return std::move(result.hits);
}

std::optional<RayHit> Physics::Sweep(const Collider& collider, const Vec3& from, const Vec3& offset) {
    SyncColliders();
    if (!collider.shape_ || !collider.shape_->isConvex() || offset == Vec3{}) return std::nullopt;
    btTransform start(collider.placed_->object.getWorldTransform().getBasis(), ToPhysics(from));
    btTransform end(start.getBasis(), ToPhysics(from + offset));
    SweepHit result(collider, ToPhysics(offset));
    space_.convexSweepTest(static_cast<const btConvexShape*>(collider.shape_.get()), start, end, result);
    return result.hit;
}

std::vector<Ref<Collider>> Physics::FindOverlapping(const Collider& collider) {
    SyncColliders();
    if (!collider.placed_) return {};
    std::vector<PlacedCollider*> found;
    ForEachTouchingBounds(*collider.placed_, world_->broadphase, [&](PlacedCollider& other) {
        if (AreOverlapping(collider.placed_->object, other.object)) found.push_back(&other);
    });
    std::ranges::sort(found, {}, &PlacedCollider::serial);
    std::vector<Ref<Collider>> touching;
    for (PlacedCollider* other : found) touching.emplace_back(&other->collider);
    return touching;
}

// --- The step of a frame

void Physics::Step() {
    auto seconds = static_cast<float>(Runtime::Current().Time().step);
    auto walking = std::exchange(movingControllers_, {});
    for (const auto& controller : walking) {
        if (controller && controller->Running() && seconds > 0) controller->Walk(seconds);
    }
    if (!bodies_.empty() && seconds > 0) MoveBodies(seconds);
    FindTriggerContacts();
    CallTriggerHooks();
}

void Physics::MoveBodies(float seconds) {
    SyncColliders();
    for (RigidBody* moving : bodies_) moving->UpdateBodyFromObject();
    space_.stepSimulation(seconds, static_cast<int>(seconds / RigidBody::stepSeconds) + 1, RigidBody::stepSeconds);
    for (RigidBody* moving : bodies_) moving->MoveObjectToBody();
}

void Physics::FindTriggerContacts() {
    SyncColliders();
    std::swap(contacts_, previousContacts_);
    contacts_.clear();
    // Only triggers search around them, so a crowd of colliders without triggers costs nothing here.
    for (PlacedCollider* trigger : triggers_) {
        if (!trigger->UpdateTriggerHooks()) continue;
        ForEachTouchingBounds(*trigger, world_->broadphase, [&](PlacedCollider& other) {
            Contact contact{trigger->serial, other.serial, &trigger->collider, &other.collider};
            bool moved = trigger->movedAt == contactSearchCount_ || other.movedAt == contactSearchCount_;
            bool touching = moved ? AreOverlapping(trigger->object, other.object)
                                  : std::binary_search(previousContacts_.begin(), previousContacts_.end(), contact);
            if (touching) contacts_.push_back(contact);
        });
    }
    std::sort(contacts_.begin(), contacts_.end());
    ++contactSearchCount_;
    // Keeps the library's search tree in good order, a hundredth of it at a time.
    btDbvt& tree = world_->broadphase.m_sets[0];
    if (bodies_.empty()) tree.optimizeIncremental(1 + tree.m_leaves / 100);
}

void Physics::CallTriggerHooks() {
    std::vector<Contact> exited, entered;
    std::set_difference(previousContacts_.begin(), previousContacts_.end(), contacts_.begin(), contacts_.end(),
                        std::back_inserter(exited));
    std::set_difference(contacts_.begin(), contacts_.end(), previousContacts_.begin(), previousContacts_.end(),
                        std::back_inserter(entered));
    auto callHooks = [](const std::vector<Contact>& contacts, Hook hook, void (Component::*call)(Collider&)) {
        for (const Contact& contact : contacts) {
            if (!contact.trigger || !contact.other) continue;  // no OnTriggerExit if one of them was destroyed
            const auto& components = contact.trigger->Owner().Components();
            std::vector<Ref<Component>> listeners(components.begin(), components.end());
            for (const auto& listener : listeners) {
                if (!listener || !listener->GetType().OverridesHook(hook) || !contact.other) continue;
                RunAndLogFailure(listener->GetType().Name(), [&] { (listener.Get()->*call)(*contact.other); });
            }
        }
    };
    callHooks(exited, Hook::TriggerExit, &Component::OnTriggerExit);
    callHooks(entered, Hook::TriggerEnter, &Component::OnTriggerEnter);
}

void Collider::MarkShapeChanged() {
    if (!placed_) return;
    placed_->shapeChanged = true;
    placed_->OnPoseOutdated();
}

}  // namespace engine
