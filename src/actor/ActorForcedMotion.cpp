/*
 * Moves a character against his will: knocked back, thrown, carried, moved along the curve of a
 * clip, or as a ragdoll. The work is spread over helpers: BehitState for knocks, `AirMotion` for
 * falls, `m_flight` for flights, `CurveMotion` for clips. AddMotionComponents creates them and has
 * to run before the rest, then InitForSpawn prepares them for a spawn, and EndAllMotion stops
 * them. Numbered curve moves pass through one permission flag, which being carried takes away.
 */
#include "actor/ActorForcedMotion.h"
#include "actor/ActorPart.h"
#include "combat/CurveMoveParam.h"
#include "config/ConfigManager.h"
#include "config/ConstsConfig.h"
#include "core/CoreEntry.h"
#include "core/Log.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "engine/tween/Tweens.h"
#include "motion/ActorState.h"
#include "motion/AnimationCurveBase.h"
#include "motion/BaseTool.h"
#include "motion/BehitState.h"
#include "motion/GravityMotionBase.h"
#include "motion/HitFlyMotionBase.h"
#include "ui/TweenPositionY.h"

namespace QEND {
namespace {

using engine::Vec3;

// Lifts a point that lies up to 5 units below the ground onto it. Returns any other point as it is.
Vec3 LiftToGround(const Vec3& point) {
    auto tool = CoreEntry::gBaseTool();
    return tool->IsGroundDown(point) ? tool->GetGroundPoint(point) : point;
}

}  // namespace

void ActorForcedMotion::Describe(engine::Type<ActorObj>& type) {
    using Motion = ActorForcedMotion;
    // Some script names repeat: `HasRagdoll` has two names, while ExitAnimationCurveMove and
    // PlayRigidbodyDeath each stand for two methods with different parameters.
    ActorPart<&ActorObj::ForcedMotion>(type)
        .Field<&Motion::CurveMotion>("m_animationCurveBase")
        .Field<&Motion::AirMotion>("m_gravityMotionBase")
        .Field<&Motion::FirstRagdollPart>("m_rootRigidbody")
        .Field<&Motion::HasRagdoll>("HaveRigidbody")
        .Field<&Motion::HasRagdoll>("isHaveRigidbody")
        .Field<&Motion::IsCarried>("BeTakenAway")
        .Field<&Motion::Carrier>("BeTakenAwayOwner")
        .Field<&Motion::IgnoresThrows>("IgnoredGravityMotion")
        .Method<&Motion::KnockBack>("OnHitBack")
        .Method<&Motion::FallDown>("FallDown")
        .Method<&Motion::FlyAway>("DobehitedFly")
        .Method<&Motion::MoveAlongClipCurveTo>("UseCurveData")
        .Method<&Motion::PushBackAlongClipCurve>("UseCurveData1")
        .Method<&Motion::StartCurveMoveBack>("UseCurveData2")
        .Method<&Motion::StartCurveMove>("UseCurveData3")
        .Method<&Motion::EndCurveMove>("ExitAnimationCurveMove")
        .Method<&Motion::JumpToCurveMoveEnd>("ExitAnimationCurveMove")
        .Method<&Motion::ClipMoveDistance>("GetAnimationCurveLength")
        .Method<&Motion::AllowCurveMoves>("CanCurveMove")
        .Method<&Motion::StopAndForbidCurveMoves>("CanotCurveMove")
        .Method<&Motion::MayStartCurveMove>("IsCanCurveMove")
        .Method<&Motion::SetUpRagdoll>("InitRigidbody")
        .Method<&Motion::NoOpRagdollDeath>("PlayRigidbodyDeath")
        .Method<&Motion::StartRagdoll>("PlayRigidbodyDeath")
        .Method<&Motion::DisableColliders>("CancelCollider")
        .Method<&Motion::EnableColliders>("RecoverCollider");
}

ActorForcedMotion::ActorForcedMotion(ActorObj& actor) : m_actor(&actor) {}
ActorForcedMotion::~ActorForcedMotion() = default;

void ActorForcedMotion::AddMotionComponents() {
    engine::SceneObject& body = m_actor->Owner();
    AirMotion = body.GetOrAddComponent<GravityMotionBase>();
    m_flight = body.GetOrAddComponent<HitFlyMotionBase>();
    CurveMotion = engine::New<AnimationCurveBase>();
    // The colliders are collected only here. TrySetCollidersEnabled doesn't reach any that are
    // added to the body later.
    auto colliders = body.FindAllBelow<engine::Collider>();
    m_colliders.assign(colliders.begin(), colliders.end());
}

void ActorForcedMotion::InitForSpawn() {
    CurveMotion->Init(&m_actor->Owner());
    // Needed for each spawn, because StartRagdoll leaves the limbs to physics and nothing else
    // here takes them back.
    SetUpRagdoll();
    TrySetCollidersEnabled(true);
    AirMotion->Init();
}

void ActorForcedMotion::EndAllMotion() {
    engine::SceneObject& body = m_actor->Owner();
    // Also allows curve moves again, so that a character who was being carried isn't left with the
    // ban.
    ClearCarrier();
    CurveMotion->SetMoveState(false);
    m_flight->SetEnabled(false);
    m_actor->m_BehitState->EndThrow();
    engine::Tweens::Cancel(body);
    if (auto* tween = body.GetComponent<TweenPositionY>()) tween->SetEnabled(false);
    AirMotion->SetOriginV(0, 270);
}

float ActorForcedMotion::GroundHeightOrZero() const {
    // The ray starts one unit above the character, so that it still meets ground that he has sunk
    // into slightly. With ground at height 5 and the character at 4.5, it starts at 5.5 and hits;
    // from 3.5 it would start at 4.5, below the surface, and the other search has to help.
    const auto below =
        engine::Shared<engine::Physics>().Cast({m_actor->GetPosition() + engine::axis::Up, -engine::axis::Up},
                                               engine::Physics::unlimited, engine::LayerMask({"ground"}));
    // A projectile may have carried the character into a hill.
    return below ? below->point.y : CoreEntry::gBaseTool()->GetGroundPoint(m_actor->GetPosition()).y;
}

void ActorForcedMotion::PutOnGround() {
    const Vec3 position = m_actor->GetPosition();
    m_actor->SetPosition({position.x, GroundHeightOrZero(), position.z});
}

void ActorForcedMotion::SetCarrier(engine::SceneObject& carrier, bool ignoresThrows) {
    // Ends the last numbered curve move and forbids new ones, since otherwise the curve and the
    // carrier would both move the body.
    StopAndForbidCurveMoves();
    IsCarried = true;
    Carrier = &carrier;
    IgnoresThrows = ignoresThrows;
}

void ActorForcedMotion::ClearCarrier() {
    AllowCurveMoves();
    IsCarried = IgnoresThrows = false;
    Carrier = nullptr;
}

// Knocks the character towards a point given by x and z only; the height is his own. The last
// parameter is unused.
void ActorForcedMotion::KnockBack(ActorObj* attacker, int32_t speed, double destinationX, double destinationZ,
                                  int32_t) {
    // The way is cut to what can be reached in a straight line, and distance and direction are
    // taken from that point. From (0, 0, 0) to a reachable (3, 0, 4) the distance is 5 and the
    // direction (0.6, 0, 0.8).
    Vec3 from = m_actor->GetPosition();
    Vec3 to = CoreEntry::gBaseTool()->GetLineReachablePos(
        from, {static_cast<float>(destinationX), from.y, static_cast<float>(destinationZ)});
    StateParameter behit(AS_BEHIT);
    behit.IsHitBack = true;
    behit.AttackActor = attacker;
    // The request comes before the movement, because it is the state for being hit that carries
    // the movement out.
    m_actor->RequestChangeState(behit);
    m_actor->m_BehitState->OnBehitMove(engine::Distance(from, to), 0, to, engine::Unit(to - from), speed);
}

void ActorForcedMotion::FallDown() { AirMotion->StartHitToSky(0.1f, 270); }

void ActorForcedMotion::FlyAway(const std::string& durationClip, float distance, ActorObj* attacker) {
    // Without the clip there is no length to derive the duration from, so the character doesn't
    // fly at all.
    if (!m_flight || !m_actor->IsHadAction(durationClip)) return;
    // The duration is a share of the clip's length: a share of 0.5 and a clip of 1.2 seconds would
    // give 0.6 seconds.
    float clipShare = ConfigManager::Instance().Consts().GetValue<float>(432, "fval");
    m_flight->StartMove(clipShare * m_actor->GetActionLength(durationClip), distance, attacker);
}

// --- Along the curves of a clip

void ActorForcedMotion::MoveAlongClipCurveTo(const std::string& clip, const Vec3& destination) {
    // Goes straight to `CurveMotion`: it gets no move number and doesn't ask whether curve moves
    // are allowed. PushBackAlongClipCurve does the same.
    CurveMotion->MoveToPos(clip, destination, false);
}

void ActorForcedMotion::PushBackAlongClipCurve(const std::string& clip, float distance, bool) {
    engine::Ref<ActorObj> attacker;
    // The attacker is asked for only while the character is being hit; in another state
    // BehitState's attacker has nothing to do with this push.
    if (m_actor->curActorState() == AS_BEHIT) attacker = m_actor->m_BehitState->AttackerActor();
    // Pushes the way the attacker faces, or straight backwards if there is none. With an attacker
    // facing along +z and a distance of 2, a character at (0, 0, 0) is sent to (0, 0, 2).
    Vec3 direction = attacker ? attacker->GetTransform().ForwardAxis() : -m_actor->GetTransform().ForwardAxis();
    // The point is at the character's own height, which on a rising slope lies inside the hill, so
    // it is lifted.
    CurveMotion->MoveToPos(clip, LiftToGround(m_actor->GetPosition() + direction * distance), false);
}

int32_t ActorForcedMotion::StartCurveMoveBack(const std::string& clip, float distance,
                                              const engine::Ptr<CurveMoveParam>& param) {
    // Unlike PushBackAlongClipCurve, this takes the character's own back as the direction, whoever
    // hit him, and it returns the move's number, or -1 if curve moves are forbidden.
    Vec3 direction = -m_actor->GetTransform().ForwardAxis();
    return StartCurveMoveIfAllowed(clip, LiftToGround(m_actor->GetPosition() + direction * distance), param);
}

int32_t ActorForcedMotion::StartCurveMove(const std::string& clip, Vec3 destinationOrZero,
                                          const engine::Ptr<CurveMoveParam>& param) {
    // A zero vector stands for "no destination given": the move then ends where the clip's curve
    // ends, and is refused with -1 if the clip yields no such point.
    if (engine::NearlyEqual(destinationOrZero, Vec3())) {
        destinationOrZero = CurveMotion->GetCurveMoveEndPosition(clip);
        if (engine::NearlyEqual(destinationOrZero, Vec3())) return -1;
        Vec3 ground = CoreEntry::gBaseTool()->GetGroundPoint(destinationOrZero);
        // A zero ground point counts as no ground found; the end of the curve is then kept as it
        // is.
        if (!engine::NearlyEqual(ground, Vec3())) destinationOrZero = ground;
    }
    return StartCurveMoveIfAllowed(clip, destinationOrZero, param);
}

int32_t ActorForcedMotion::StartCurveMoveIfAllowed(const std::string& clip, const Vec3& destination,
                                                   const engine::Ptr<CurveMoveParam>& param) {
    // A refused move uses up no number, so `m_lastMoveNumber` still names the last one that was
    // started.
    if (!m_mayStartCurveMove) return -1;
    CurveMotion->StartMove(clip, destination, param, ++m_lastMoveNumber);
    return m_lastMoveNumber;
}

// Takes the number that StartCurveMove or StartCurveMoveBack returned, so that the caller names
// the move he means.
void ActorForcedMotion::EndCurveMove(int32_t moveNumber) { CurveMotion->SetExit(moveNumber); }
void ActorForcedMotion::JumpToCurveMoveEnd() { CurveMotion->SetExit(); }

// Measures from where the character stands now to the end of the clip's curve. Returns 0, and logs
// an error, if the clip has no end point.
float ActorForcedMotion::ClipMoveDistance(const std::string& clip) const {
    Vec3 end = CurveMotion->GetCurveMoveEndPosition(clip);
    if (!engine::NearlyEqual(end, Vec3())) return engine::Distance(m_actor->GetPosition(), end);
    log::Error("UseCurveData() error!");
    return 0;
}

void ActorForcedMotion::StopAndForbidCurveMoves() {
    EndCurveMove(m_lastMoveNumber);
    m_mayStartCurveMove = false;
}

// --- Physics

void ActorForcedMotion::SetUpRagdoll() {
    // Kinematic limbs follow the animation instead of physics. This is the resting state, which
    // StartRagdoll reverses step by step.
    auto limbs = m_actor->Owner().FindAllBelow<engine::RigidBody>();
    HasRagdoll = !limbs.empty();
    FirstRagdollPart = HasRagdoll ? limbs.front() : nullptr;
    for (auto* limb : limbs) {
        limb->SetKinematic(true);
        limb->SetUseGravity(false);
        limb->Sleep();
    }
}

void ActorForcedMotion::StartRagdoll(float upForce, float backForce, float rightForce) {
    const engine::Transform& body = m_actor->GetTransform();
    // For a character who faces along +z, an `upForce` of 3 and a `backForce` of 2 give (0, 3,
    // -2). Negative values push the opposite way.
    Vec3 force = body.UpAxis() * upForce - body.ForwardAxis() * backForce + body.RightAxis() * rightForce;
    for (auto* limb : m_actor->Owner().FindAllBelow<engine::RigidBody>()) {
        // Must come before AddForce, since forces don't move a kinematic body. Each limb gets the
        // whole force, not a share of it.
        limb->SetKinematic(false);
        limb->SetUseGravity(true);
        limb->Wake();
        limb->AddForce(force);
    }
}

bool ActorForcedMotion::TrySetCollidersEnabled(bool enabled) {
    for (const auto& collider : m_colliders) {
        if (collider) collider->SetEnabled(enabled);
    }
    // Tells whether the body had any colliders when they were collected, not whether one has
    // changed.
    return !m_colliders.empty();
}

}  // namespace QEND
