/*
 * Keeps a body in Bullet's world in step with the object of a component. The body exists only
 * while the component runs and isn't kinematic, so the setters store each lasting setting and also
 * pass it on if there is a body, and StartOrStopSimulation hands the stored ones to a new body.
 * UpdateBodyFromObject carries the game's changes into the body before physics moves it, and
 * MoveObjectToBody writes the result back to the transform. Both record the pose version in
 * `seenPoseVersion`, which tells the game's own moves from those of physics.
 */
#include "engine/physics/RigidBody.h"

#include <btBulletDynamicsCommon.h>

#include <algorithm>
#include <cmath>

#include "engine/object/Runtime.h"
#include "engine/physics/Physics.h"
#include "engine/physics/ToPhysics.h"

namespace engine {
namespace {

// A value that is not a number would stay with the body for good.
bool IsFinite(const Vec3& v) { return std::isfinite(SquaredLength(v)); }

}  // namespace

// The body in the library's world. There it turns about its origin, so that has to lie in the middle of the colliders,
// and not at the object's own origin.
class RigidBody::SimulatedBody {
public:
    explicit SimulatedBody(btDiscreteDynamicsWorld& space) : space(space) {
        // Has to come before addRigidBody, which otherwise gives the body the gravity of the world
        // and overrides what SetUseGravity decides.
        body.setFlags(BT_DISABLE_WORLD_GRAVITY);
        space.addRigidBody(&body, Physics::body, Physics::solid | Physics::body);
    }
    ~SimulatedBody() {
        // The world holds a plain pointer to the body, so the body leaves it before the members
        // are destroyed.
        space.removeRigidBody(&body);
        SetParts({});
    }

    void SetParts(std::vector<Ref<Collider>> next) {
        // The old parts are cleared before the new ones are marked, since a collider in both lists
        // must end up marked. An old part may have been destroyed in the meantime, hence the test
        // for null.
        for (const auto& part : parts) {
            if (part) part->belongsToBody_ = false;
        }
        parts = std::move(next);
        for (const auto& part : parts) part->belongsToBody_ = true;
    }

    btDiscreteDynamicsWorld& space;
    btCompoundShape form;
    btDefaultMotionState state;  // the object's pose, which shows the body on its way between two steps
    // Takes the addresses of `state` and `form`, so those two must stay declared above it: they
    // are then built earlier and destroyed later than the body.
    btRigidBody body{btRigidBody::btRigidBodyConstructionInfo(1, &state, &form)};
    uint32_t seenPoseVersion = 0;  // the version of the object's pose that the body has taken over
    std::vector<Ref<Collider>> parts;
    std::vector<std::shared_ptr<btCollisionShape>> shapes;
};

void RigidBody::Describe(Type<RigidBody>& type) {
    type.Base<Component>()
        .Property("isKinematic", &RigidBody::IsKinematic, &RigidBody::SetKinematic)
        .SettableInContent()
        .Property("useGravity", &RigidBody::UseGravity, &RigidBody::SetUseGravity)
        .SettableInContent()
        .Property("mass", &RigidBody::Mass, &RigidBody::SetMass)
        .SettableInContent()
        .Property("velocity", &RigidBody::Velocity, &RigidBody::SetVelocity)
        .Methods<&RigidBody::AddForce, &RigidBody::Sleep, &RigidBody::Wake>();
}

// Defined here because the unique_ptr needs the whole SimulatedBody, which the header only
// declares.
RigidBody::RigidBody() = default;
RigidBody::~RigidBody() = default;

void RigidBody::OnEnabled() { StartOrStopSimulation(); }
void RigidBody::OnDisabled() { StartOrStopSimulation(); }

// Compares what should be with what is, so it can be called after any change and does nothing if
// the state already fits. When it stops, the velocity is lost: a body that starts again is at rest
// unless the game sets a velocity in between.
void RigidBody::StartOrStopSimulation() {
    bool isSimulated = Running() && !kinematic_;
    if (isSimulated == (simulatedBody_ != nullptr)) return;
    auto& physics = Shared<Physics>();
    if (isSimulated) {
        simulatedBody_ = std::make_unique<SimulatedBody>(physics.space_);
        SetMass(mass_);
        SetUseGravity(usesGravity_);
        physics.bodies_.push_back(this);
        // Has to come after the body is made, or SetVelocity would only store the value again. The
        // exchange empties `startVelocity_`, so that a later start doesn't repeat it.
        SetVelocity(std::exchange(startVelocity_, {}));
    } else {
        simulatedBody_ = nullptr;
        std::erase(physics.bodies_, this);
    }
}

// --- What the game says

void RigidBody::SetKinematic(bool kinematic) {
    kinematic_ = kinematic;
    if (kinematic) startVelocity_ = {};
    StartOrStopSimulation();
}

void RigidBody::SetUseGravity(bool gravity) {
    usesGravity_ = gravity;
    if (simulatedBody_) simulatedBody_->body.setGravity({0, gravity ? -Physics::gravity : 0, 0});
}

void RigidBody::SetMass(float mass) {
    mass_ = mass;
    if (!simulatedBody_) return;
    btScalar weight = std::max(1e-3f, mass);  // the library takes 0 for a body that never moves
    btVector3 inertia(0, 0, 0);
    // Without shapes there is no extent from which to calculate, so the inertia stays zero, which
    // the library takes for a body that can't be turned.
    if (!simulatedBody_->shapes.empty()) simulatedBody_->form.calculateLocalInertia(weight, inertia);
    simulatedBody_->body.setMassProps(weight, inertia);
    simulatedBody_->body.updateInertiaTensor();
}

Vec3 RigidBody::Velocity() const {
    return simulatedBody_ ? FromPhysics(simulatedBody_->body.getLinearVelocity()) : startVelocity_;
}

void RigidBody::SetVelocity(const Vec3& velocity) {
    if (!IsFinite(velocity)) return;
    if (!simulatedBody_) {
        // A kinematic body drops the velocity, so it can't shoot off when it is released later.
        if (!kinematic_) startVelocity_ = velocity;
        return;
    }
    // A sleeping body isn't moved by the simulation, whatever its velocity, so it is woken first.
    simulatedBody_->body.activate();
    simulatedBody_->body.setLinearVelocity(ToPhysics(velocity));
}

void RigidBody::AddForce(const Vec3& force) {
    if (!simulatedBody_ || !IsFinite(force)) return;
    simulatedBody_->body.activate();
    // An impulse is force times time, so the push is spread over no further steps. A force of 100
    // gives an impulse of 100 * 0.02 = 2, which makes a body of mass 2 faster by 1 unit per
    // second.
    simulatedBody_->body.applyCentralImpulse(ToPhysics(force) * stepSeconds);
}

void RigidBody::Sleep() {
    if (!simulatedBody_) return;
    simulatedBody_->body.setLinearVelocity({0, 0, 0});
    simulatedBody_->body.setAngularVelocity({0, 0, 0});
    simulatedBody_->body.forceActivationState(ISLAND_SLEEPING);
}

void RigidBody::Wake() {
    if (simulatedBody_) simulatedBody_->body.activate(true);
}

// --- What physics does

// Takes over the changes that the game has made to the object since the last step: to its colliders and to its pose.
void RigidBody::UpdateBodyFromObject() {
    const Transform& transform = GetTransform();
    btTransform objectPose = ToPhysics(transform.Position(), transform.Rotation());
    std::vector<Ref<Collider>> parts;
    std::vector<std::shared_ptr<btCollisionShape>> shapes;
    for (Collider* collider : Owner().FindAllBelow<Collider>()) {
        if (!collider->Running() || collider->IsTrigger() || !collider->shape_ || !collider->shape_->isConvex() ||
            collider->Owner().FindAbove<RigidBody>() != this)
            continue;
        parts.push_back(collider);
        shapes.push_back(collider->shape_);
    }
    // Compares pointers and their order, not forms. Only a difference rebuilds the compound, which
    // holds plain pointers: the old children are removed from it before `shapes`, which shares
    // ownership of them, is replaced.
    if (shapes != simulatedBody_->shapes) {
        btCompoundShape& form = simulatedBody_->form;
        while (form.getNumChildShapes() > 0) form.removeChildShapeByIndex(form.getNumChildShapes() - 1);
        std::vector<btTransform> shapePoses;
        btVector3 sum(0, 0, 0);
        for (const auto& part : parts) {
            const Transform& colliderTransform = part->GetTransform();
            // The pose of the shape as seen from the object, with the collider's centre as its
            // origin.
            shapePoses.push_back(objectPose.inverse() * ToPhysics(colliderTransform.PointToWorld(part->Center()),
                                                                  colliderTransform.Rotation()));
            sum += shapePoses.back().getOrigin();
        }
        // The library multiplies the body's pose by this offset to get the object's pose, so it
        // leads from the middle back to the object's origin. With colliders at x = 1 and x = 3 the
        // sum is 4 and the offset -2, which puts the shapes at -1 and 1 in the body. Without
        // colliders the sum is zero and nothing is divided.
        btTransform& fromMiddle = simulatedBody_->state.m_centerOfMassOffset;
        fromMiddle.setOrigin(shapePoses.empty() ? sum : -sum / btScalar(shapePoses.size()));
        for (size_t i = 0; i < shapePoses.size(); ++i) form.addChildShape(fromMiddle * shapePoses[i], shapes[i].get());
        simulatedBody_->SetParts(std::move(parts));
        simulatedBody_->shapes = std::move(shapes);
        // The middle may have shifted within the object, so the body's pose has to be worked out
        // again even if the object stayed where it was.
        simulatedBody_->seenPoseVersion = 0;
        // Calculates the inertia from the new form; this needs `shapes` to be set already.
        SetMass(mass_);
    }
    // A position that isn't finite is not marked as seen, so the body keeps its last good pose and
    // the test is repeated at the next call.
    if (simulatedBody_->seenPoseVersion != transform.PoseVersion() && IsFinite(transform.Position())) {
        // The motion state does the conversion: it gets the object's pose and returns that of the
        // middle, with the offset taken out.
        simulatedBody_->state.m_graphicsWorldTrans = objectPose;
        btTransform bodyPose;
        simulatedBody_->state.getWorldTransform(bodyPose);
        simulatedBody_->body.setCenterOfMassTransform(bodyPose);
        // The library finds bodies by their bounding boxes, so the box has to follow the jump as
        // well.
        simulatedBody_->space.updateSingleAabb(&simulatedBody_->body);
        simulatedBody_->seenPoseVersion = transform.PoseVersion();
    }
}

void RigidBody::MoveObjectToBody() {
    // A resting body leaves the transform alone, so its pose version doesn't grow for nothing.
    if (!simulatedBody_->body.isActive()) return;
    const btTransform& objectPose = simulatedBody_->state.m_graphicsWorldTrans;
    Transform& transform = GetTransform();
    transform.SetPosition(FromPhysics(objectPose.getOrigin()));
    transform.SetRotation(FromPhysics(objectPose.getRotation()));
    // Must follow the two setters. Otherwise the next UpdateBodyFromObject would take this move
    // for one by the game and set the body back to the pose shown between two steps.
    simulatedBody_->seenPoseVersion = transform.PoseVersion();
}

}  // namespace engine
