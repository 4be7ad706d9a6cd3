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

    void OnPoseChanged() override {
        if (changed) return;
        changed = true;
        changedIndex = physics_.changed_.size();
        physics_.changed_.push_back(this);
    }
    bool IsSolidOn(int32_t layers) const {
        return !collider.IsTrigger() && (LayerMask(collider.Owner().Layer()) & layers);
    }
    bool BelongsToBody() const { return collider.inBody_; }
    // Whether a component of its object has a hook for what enters or leaves it.
    bool HasTriggerHooks() {
        uint32_t version = collider.GetTransform().TreeVersion();
        if (version != treeSeen_) {
            treeSeen_ = version;
            const bool before = hasTriggerHooks_;
            hasTriggerHooks_ = std::ranges::any_of(collider.Owner().Components(), [](const Component* component) {
                const TypeInfo& type = component->GetType();
                return type.Has(Hook::TriggerEnter) || type.Has(Hook::TriggerExit);
            });
            if (hasTriggerHooks_ && !before)
                movedAt = physics_.contactSearches_;  // so that its contacts are looked up now
        }
        return hasTriggerHooks_;
    }

    Collider& collider;
    btCollisionObject object;
    const uint64_t serial;
    int32_t layer;         // the layer on which it was seen last
    uint64_t movedAt = 0;  // the number of the first search for contacts (`contactSearches_`) after its last move
    Vec3 scale;
    bool changed = false;
    size_t changedIndex = 0;  // index in Physics::changed_
    size_t triggerIndex = 0;  // index in Physics::triggers_
    bool shapeChanged = true;

private:
    Physics& physics_;
    uint32_t treeSeen_ = 0;
    bool hasTriggerHooks_ = false;
};

namespace {

// Greater than any scene.
constexpr float farthest = 1e6f;

// Collects the hits of a ray: the nearest one, or one for each collider.
struct RayHits : btCollisionWorld::RayResultCallback {
    RayHits(const Ray& ray, float length, int32_t layers, bool all)
        : from(ToPhysics(ray.origin)), way(ToPhysics(Unit(ray.direction)) * length), layers(layers), all(all) {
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
        btVector3 reached = way * result.m_hitFraction;
        const bool back = normal.dot(way) > 0;
        RayHit hit{FromPhysics(from + reached), FromPhysics((back ? -normal : normal).normalized()),
                   float(reached.length()), &PlacedCollider::FromProxy(*object.getBroadphaseHandle())->collider};
        // A ray that leaves a closed mesh without having entered it has begun inside.
        const int outside = object.getCollisionShape()->getUserIndex();
        const bool leaves = object.getCollisionShape()->isConcave() && outside != 0 && back == (outside > 0);
        // A mesh gives a hit for each triangle that the ray meets, in any order.
        if (hits.empty() || (all && hits.back().collider != hit.collider)) {
            hits.push_back(hit);
            leaving.push_back(leaves);
        } else if (hit.distance < hits.back().distance) {
            hits.back() = hit;
            leaving.back() = leaves;
        }
        if (!all) m_closestHitFraction = result.m_hitFraction;
        return m_closestHitFraction;
    }
    // Removes the hits of colliders in which the ray begins. Returns true if there were any: then the search for the
    // nearest hit has to begin anew.
    bool RemoveInsideHits() {
        const size_t before = hits.size();
        for (size_t i = hits.size(); i-- > 0;) {
            if (!leaving[i]) continue;
            collidersAtOrigin.push_back(hits[i].collider);
            hits.erase(hits.begin() + static_cast<std::ptrdiff_t>(i));
        }
        leaving.clear();
        m_closestHitFraction = 1;
        return hits.size() != before;
    }

    const btVector3 from, way;
    const int32_t layers;
    const bool all;
    std::vector<RayHit> hits;
    std::vector<bool> leaving;                       // for each hit: whether the ray began inside that collider
    std::vector<const Collider*> collidersAtOrigin;  // the colliders in which the ray begins
};

// Finds the first thing that a collider meets on its way.
struct SweepHit : btCollisionWorld::ConvexResultCallback {
    SweepHit(const Collider& mover, const btVector3& way) : mover(mover), way(way) {}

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
        if (normal.dot(way) >= 0) return m_closestHitFraction;  // the collider moves away from it
        m_closestHitFraction = result.m_hitFraction;
        hit = RayHit{FromPhysics(result.m_hitPointLocal), FromPhysics(normal.normalized()),
                     float(way.length() * result.m_hitFraction),
                     &PlacedCollider::FromProxy(*object.getBroadphaseHandle())->collider};
        return m_closestHitFraction;
    }

    const Collider& mover;
    const btVector3 way;
    std::optional<RayHit> hit;
};

// Returns whether two convex forms share a point. The library measures between their cores, without the rounded rim
// that a ball or a capsule consists of.
bool AreOverlapping(const btConvexShape& a, const btTransform& placeA, const btConvexShape& b,
                    const btTransform& placeB) {
    btVector3 guess = placeB.getOrigin() - placeA.getOrigin();
    if (guess.fuzzyZero()) guess.setValue(1, 0, 0);
    btGjkEpaSolver2::sResults result;
    return !btGjkEpaSolver2::Distance(&a, placeA, &b, placeB, guess, result) ||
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
            if (touching) return;
            btTriangleShape triangle(corners[0], corners[1], corners[2]);
            triangle.setMargin(0);
            touching = AreOverlapping(convex, place, triangle, btTransform::getIdentity());
        }
        Triangles(const btConvexShape& convex, const btTransform& place) : convex(convex), place(place) {}
        const btConvexShape& convex;
        const btTransform place;  // as seen from the mesh
        bool touching = false;
    };
    Triangles triangles(convex, b.getWorldTransform().inverseTimes(a.getWorldTransform()));
    btVector3 least, greatest;
    convex.getAabb(triangles.place, least, greatest);
    static_cast<const btConcaveShape*>(shapeB)->processAllTriangles(&triangles, least, greatest);
    return triangles.touching;
}

// Calls `found` for each collider of another object whose bounding box touches that of `self`.
template <class F>
void ForEachAround(const PlacedCollider& self, btDbvtBroadphase& broadphase, F&& found) {
    struct Around : btBroadphaseAabbCallback {
        bool process(const btBroadphaseProxy* proxy) override {
            auto* other = PlacedCollider::FromProxy(*proxy);
            if (other && &other->collider.Owner() != &self.collider.Owner()) found(*other);
            return true;
        }
        Around(const PlacedCollider& self, F& found) : self(self), found(found) {}
        const PlacedCollider& self;
        F& found;
    } around(self, found);
    const btBroadphaseProxy* place = self.object.getBroadphaseHandle();
    if (place) broadphase.aabbTest(place->m_aabbMin, place->m_aabbMax, around);
}

// The library handles only pairs with a moving body, which collides in place of its colliders.
void Collide(btBroadphasePair& pair, btCollisionDispatcher& dispatcher, const btDispatcherInfo& info) {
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
    world_->dispatcher.setNearCallback(Collide);
    Runtime::Current().OnPhase(Phase::Simulation, 60, [this] { Step(); });
}

Physics::~Physics() = default;

// --- Colliders

void Physics::Add(Collider& collider) {
    if (collider.placed_) return;
    collider.placed_ = new PlacedCollider(*this, collider, ++serial_);
    collider.GetTransform().AddListener(*collider.placed_);
    collider.placed_->OnPoseChanged();
    if (!collider.IsTrigger()) return;
    collider.placed_->triggerIndex = triggers_.size();
    triggers_.push_back(collider.placed_);
}

void Physics::Remove(Collider& collider) {
    std::unique_ptr<PlacedCollider> placed(std::exchange(collider.placed_, nullptr));
    if (!placed) return;
    ++changes_[placed->layer];
    const size_t place = placed->triggerIndex;
    if (place < triggers_.size() && triggers_[place] == placed.get()) {
        triggers_[place] = triggers_.back();
        triggers_[place]->triggerIndex = place;
        triggers_.pop_back();
    }
    collider.GetTransform().RemoveListener(*placed);
    if (placed->changed) changed_[placed->changedIndex] = nullptr;
    if (placed->object.getBroadphaseHandle()) space_.removeCollisionObject(&placed->object);
    collider.shape_ = nullptr;
}

void Physics::SyncColliders() {
    for (PlacedCollider* placed : changed_) {
        if (!placed) continue;
        placed->changed = false;
        placed->movedAt = contactSearches_;
        Collider& collider = placed->collider;
        ++changes_[std::exchange(placed->layer, collider.Owner().Layer() & 31)];
        ++changes_[placed->layer];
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
            // The library pairs colliders with moving bodies only; FindContacts deals with triggers.
            if (collider.shape_) space_.addCollisionObject(&object, solid, collider.IsTrigger() ? 0 : body);
        } else if (object.getBroadphaseHandle()) {
            space_.updateSingleAabb(&object);
        }
    }
    changed_.clear();
}

// --- Questions

uint64_t Physics::ChangeCount(int32_t layers) {
    SyncColliders();
    uint64_t changes = 0;
    for (size_t layer = 0; layer < changes_.size(); ++layer) {
        if (static_cast<uint32_t>(layers) >> layer & 1) changes += changes_[layer];
    }
    return changes;
}

std::optional<RayHit> Physics::Cast(const Ray& ray, float distance, int32_t layers) {
    SyncColliders();
    RayHits result(ray, std::min(distance, farthest), layers, false);
    if (result.way.isZero()) return std::nullopt;
    do {
        space_.rayTest(result.from, result.from + result.way, result);
    } while (result.RemoveInsideHits());
    return result.hits.empty() ? std::nullopt : std::optional(result.hits.front());
}

std::vector<RayHit> Physics::CastAll(const Ray& ray, float distance, int32_t layers) {
    SyncColliders();
    RayHits result(ray, std::min(distance, farthest), layers, true);
    if (!result.way.isZero()) space_.rayTest(result.from, result.from + result.way, result);
    result.RemoveInsideHits();
    return std::move(result.hits);
}

std::optional<RayHit> Physics::Sweep(const Collider& collider, const Vec3& from, const Vec3& way) {
    SyncColliders();
    if (!collider.shape_ || !collider.shape_->isConvex() || way == Vec3{}) return std::nullopt;
    btTransform start(collider.placed_->object.getWorldTransform().getBasis(), ToPhysics(from));
    btTransform end(start.getBasis(), ToPhysics(from + way));
    SweepHit result(collider, ToPhysics(way));
    space_.convexSweepTest(static_cast<const btConvexShape*>(collider.shape_.get()), start, end, result);
    return result.hit;
}

std::vector<Ref<Collider>> Physics::FindOverlapping(const Collider& collider) {
    SyncColliders();
    if (!collider.placed_) return {};
    std::vector<PlacedCollider*> found;
    ForEachAround(*collider.placed_, world_->broadphase, [&](PlacedCollider& other) {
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
    FindContacts();
    CallTriggerHooks();
}

void Physics::MoveBodies(float seconds) {
    SyncColliders();
    for (RigidBody* moving : bodies_) moving->BeforeStep();
    space_.stepSimulation(seconds, static_cast<int>(seconds / RigidBody::stepSeconds) + 1, RigidBody::stepSeconds);
    for (RigidBody* moving : bodies_) moving->AfterStep();
}

void Physics::FindContacts() {
    SyncColliders();
    std::swap(contacts_, previousContacts_);
    contacts_.clear();
    // Only triggers search around them, so a crowd of colliders without triggers costs nothing here.
    for (PlacedCollider* volume : triggers_) {
        if (!volume->HasTriggerHooks()) continue;
        ForEachAround(*volume, world_->broadphase, [&](PlacedCollider& other) {
            Contact contact{volume->serial, other.serial, &volume->collider, &other.collider};
            bool moved = volume->movedAt == contactSearches_ || other.movedAt == contactSearches_;
            bool touching = moved ? AreOverlapping(volume->object, other.object)
                                  : std::binary_search(previousContacts_.begin(), previousContacts_.end(), contact);
            if (touching) contacts_.push_back(contact);
        });
    }
    std::sort(contacts_.begin(), contacts_.end());
    ++contactSearches_;
    // Keeps the library's search tree in good order, a hundredth of it at a time.
    btDbvt& tree = world_->broadphase.m_sets[0];
    if (bodies_.empty()) tree.optimizeIncremental(1 + tree.m_leaves / 100);
}

void Physics::CallTriggerHooks() {
    std::vector<Contact> left, entered;
    std::set_difference(previousContacts_.begin(), previousContacts_.end(), contacts_.begin(), contacts_.end(),
                        std::back_inserter(left));
    std::set_difference(contacts_.begin(), contacts_.end(), previousContacts_.begin(), previousContacts_.end(),
                        std::back_inserter(entered));
    auto tell = [](const std::vector<Contact>& contacts, Hook hook, void (Component::*call)(Collider&)) {
        for (const Contact& contact : contacts) {
            if (!contact.trigger || !contact.other) continue;  // no OnTriggerExit if one of them was destroyed
            const auto& components = contact.trigger->Owner().Components();
            std::vector<Ref<Component>> listeners(components.begin(), components.end());
            for (const auto& listener : listeners) {
                if (!listener || !listener->GetType().Has(hook) || !contact.other) continue;
                RunAndLogFailure(listener->GetType().Name(), [&] { (listener.Get()->*call)(*contact.other); });
            }
        }
    };
    tell(left, Hook::TriggerExit, &Component::OnTriggerExit);
    tell(entered, Hook::TriggerEnter, &Component::OnTriggerEnter);
}

void Collider::ShapeChanged() {
    if (!placed_) return;
    placed_->shapeChanged = true;
    placed_->OnPoseChanged();
}

}  // namespace engine
