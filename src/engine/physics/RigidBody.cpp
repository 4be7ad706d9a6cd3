#include "engine/physics/RigidBody.h"

#include <btBulletDynamicsCommon.h>

#include <algorithm>
#include <cmath>

#include "engine/object/Runtime.h"
#include "engine/physics/Physics.h"
#include "engine/physics/ToBullet.h"

namespace engine {
namespace {

// A value that is not a number would stay with the body for good.
bool IsNumber(const Vec3& v) { return std::isfinite(SquaredLength(v)); }

}  // namespace

// The body in the library's world. There it turns about its origin, so that has to lie in the middle of the colliders,
// and not at the object's own origin.
class RigidBody::Moving {
public:
    explicit Moving(btDiscreteDynamicsWorld& space) : space(space) {
        body.setFlags(BT_DISABLE_WORLD_GRAVITY);
        space.addRigidBody(&body, Physics::body, Physics::solid | Physics::body);
    }
    ~Moving() {
        space.removeRigidBody(&body);
        SetParts({});
    }

    void SetParts(std::vector<Ref<Collider>> next) {
        for (const auto& part : parts) {
            if (part) part->inBody_ = false;
        }
        parts = std::move(next);
        for (const auto& part : parts) part->inBody_ = true;
    }

    btDiscreteDynamicsWorld& space;
    btCompoundShape form;
    btDefaultMotionState state;  // the object's pose, which shows the body on its way between two steps
    btRigidBody body{btRigidBody::btRigidBodyConstructionInfo(1, &state, &form)};
    uint32_t seenPose = 0;  // the version of the object's pose that the body has taken over
    std::vector<Ref<Collider>> parts;
    std::vector<std::shared_ptr<btCollisionShape>> shapes;
};

void RigidBody::Describe(Type<RigidBody>& type) {
    type.Base<Component>()
        .Property("isKinematic", &RigidBody::IsKinematic, &RigidBody::SetKinematic)
        .Stored()
        .Property("useGravity", &RigidBody::UseGravity, &RigidBody::SetUseGravity)
        .Stored()
        .Property("mass", &RigidBody::Mass, &RigidBody::SetMass)
        .Stored()
        .Property("velocity", &RigidBody::Velocity, &RigidBody::SetVelocity)
        .Methods<&RigidBody::AddForce, &RigidBody::Sleep, &RigidBody::Wake>();
}

RigidBody::RigidBody() = default;
RigidBody::~RigidBody() = default;

void RigidBody::OnEnabled() { Refresh(); }
void RigidBody::OnDisabled() { Refresh(); }

void RigidBody::Refresh() {
    bool moves = Running() && !kinematic_;
    if (moves == (moving_ != nullptr)) return;
    auto& physics = Shared<Physics>();
    if (moves) {
        moving_ = std::make_unique<Moving>(physics.space_);
        SetMass(mass_);
        SetUseGravity(gravity_);
        physics.bodies_.push_back(this);
        SetVelocity(std::exchange(startVelocity_, {}));
    } else {
        moving_ = nullptr;
        std::erase(physics.bodies_, this);
    }
}

// --- What the game says

void RigidBody::SetKinematic(bool kinematic) {
    kinematic_ = kinematic;
    if (kinematic) startVelocity_ = {};
    Refresh();
}

void RigidBody::SetUseGravity(bool gravity) {
    gravity_ = gravity;
    if (moving_) moving_->body.setGravity({0, gravity ? -Physics::gravity : 0, 0});
}

void RigidBody::SetMass(float mass) {
    mass_ = mass;
    if (!moving_) return;
    btScalar weight = std::max(1e-3f, mass);  // the library takes 0 for a body that never moves
    btVector3 inertia(0, 0, 0);
    if (!moving_->shapes.empty()) moving_->form.calculateLocalInertia(weight, inertia);
    moving_->body.setMassProps(weight, inertia);
    moving_->body.updateInertiaTensor();
}

Vec3 RigidBody::Velocity() const { return moving_ ? FromBullet(moving_->body.getLinearVelocity()) : startVelocity_; }

void RigidBody::SetVelocity(const Vec3& velocity) {
    if (!IsNumber(velocity)) return;
    if (!moving_) {
        if (!kinematic_) startVelocity_ = velocity;
        return;
    }
    moving_->body.activate();
    moving_->body.setLinearVelocity(ToBullet(velocity));
}

void RigidBody::AddForce(const Vec3& force) {
    if (!moving_ || !IsNumber(force)) return;
    moving_->body.activate();
    moving_->body.applyCentralImpulse(ToBullet(force) * step);
}

void RigidBody::Sleep() {
    if (!moving_) return;
    moving_->body.setLinearVelocity({0, 0, 0});
    moving_->body.setAngularVelocity({0, 0, 0});
    moving_->body.forceActivationState(ISLAND_SLEEPING);
}

void RigidBody::Wake() {
    if (moving_) moving_->body.activate(true);
}

// --- What physics does

// Takes over the changes that the game has made to the object since the last step: to its colliders and to its pose.
void RigidBody::BeforeStep() {
    const Transform& transform = GetTransform();
    btTransform object = ToBullet(transform.Position(), transform.Rotation());
    std::vector<Ref<Collider>> parts;
    std::vector<std::shared_ptr<btCollisionShape>> shapes;
    for (Collider* collider : Owner().FindAllBelow<Collider>()) {
        if (!collider->Running() || collider->IsTrigger() || !collider->shape_ || !collider->shape_->isConvex() ||
            collider->Owner().FindAbove<RigidBody>() != this)
            continue;
        parts.push_back(collider);
        shapes.push_back(collider->shape_);
    }
    if (shapes != moving_->shapes) {
        btCompoundShape& form = moving_->form;
        while (form.getNumChildShapes() > 0) form.removeChildShapeByIndex(form.getNumChildShapes() - 1);
        std::vector<btTransform> places;
        btVector3 sum(0, 0, 0);
        for (const auto& part : parts) {
            const Transform& at = part->GetTransform();
            places.push_back(object.inverse() * ToBullet(at.PointToWorld(part->Center()), at.Rotation()));
            sum += places.back().getOrigin();
        }
        btTransform& fromMiddle = moving_->state.m_centerOfMassOffset;
        fromMiddle.setOrigin(places.empty() ? sum : -sum / btScalar(places.size()));
        for (size_t i = 0; i < places.size(); ++i) form.addChildShape(fromMiddle * places[i], shapes[i].get());
        moving_->SetParts(std::move(parts));
        moving_->shapes = std::move(shapes);
        moving_->seenPose = 0;
        SetMass(mass_);
    }
    if (moving_->seenPose != transform.Version() && IsNumber(transform.Position())) {
        moving_->state.m_graphicsWorldTrans = object;
        btTransform place;
        moving_->state.getWorldTransform(place);
        moving_->body.setCenterOfMassTransform(place);
        moving_->space.updateSingleAabb(&moving_->body);
        moving_->seenPose = transform.Version();
    }
}

void RigidBody::AfterStep() {
    if (!moving_->body.isActive()) return;
    const btTransform& place = moving_->state.m_graphicsWorldTrans;
    Transform& transform = GetTransform();
    transform.SetPosition(FromBullet(place.getOrigin()));
    transform.SetRotation(FromBullet(place.getRotation()));
    moving_->seenPose = transform.Version();
}

}  // namespace engine
