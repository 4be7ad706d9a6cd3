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
    using Throws = ActorForcedMotion;
    ActorPart<&ActorObj::ForcedMotion>(type)
        .Field<&Throws::CurveMotion>("m_animationCurveBase")
        .Field<&Throws::AirMotion>("m_gravityMotionBase")
        .Field<&Throws::RagdollPart>("m_rootRigidbody")
        .Field<&Throws::HasRagdoll>("HaveRigidbody")
        .Field<&Throws::HasRagdoll>("isHaveRigidbody")
        .Field<&Throws::IsCarried>("BeTakenAway")
        .Field<&Throws::Carrier>("BeTakenAwayOwner")
        .Field<&Throws::IgnoresBlows>("IgnoredGravityMotion")
        .Method<&Throws::KnockBack>("OnHitBack")
        .Method<&Throws::FallDown>("FallDown")
        .Method<&Throws::FlyAway>("DobehitedFly")
        .Method<&Throws::MoveTo>("UseCurveData")
        .Method<&Throws::MoveBack>("UseCurveData1")
        .Method<&Throws::StartMoveBack>("UseCurveData2")
        .Method<&Throws::StartMove>("UseCurveData3")
        .Method<&Throws::EndMove>("ExitAnimationCurveMove")
        .Method<&Throws::EndMoves>("ExitAnimationCurveMove")
        .Method<&Throws::DistanceOf>("GetAnimationCurveLength")
        .Method<&Throws::AllowMoves>("CanCurveMove")
        .Method<&Throws::ForbidMoves>("CanotCurveMove")
        .Method<&Throws::MayStartMove>("IsCanCurveMove")
        .Method<&Throws::DisableRagdoll>("InitRigidbody")
        .Method<&Throws::LeaveLimbs>("PlayRigidbodyDeath")
        .Method<&Throws::StartRagdoll>("PlayRigidbodyDeath")
        .Method<&Throws::SwitchColliders<false>>("CancelCollider")
        .Method<&Throws::SwitchColliders<true>>("RecoverCollider");
}

ActorForcedMotion::ActorForcedMotion(ActorObj& actor) : m_actor(&actor) {}
ActorForcedMotion::~ActorForcedMotion() = default;

void ActorForcedMotion::PrepareBody() {
    engine::SceneObject& body = m_actor->Owner();
    AirMotion = body.GetOrAddComponent<GravityMotionBase>();
    m_flight = body.GetOrAddComponent<HitFlyMotionBase>();
    CurveMotion = engine::New<AnimationCurveBase>();
    auto colliders = body.FindAllBelow<engine::Collider>();
    m_colliders.assign(colliders.begin(), colliders.end());
}

void ActorForcedMotion::BeginStay() {
    CurveMotion->Init(&m_actor->Owner());
    DisableRagdoll();
    EnableColliders(true);
    AirMotion->Init();
}

void ActorForcedMotion::EndAllMotion() {
    engine::SceneObject& body = m_actor->Owner();
    ReleaseFromCarrier();
    CurveMotion->SetMoveState(false);
    m_flight->SetEnabled(false);
    m_actor->m_BehitState->EndThrow();
    engine::Tweens::Cancel(body);
    if (auto* arc = body.GetComponent<TweenPositionY>()) arc->SetEnabled(false);
    AirMotion->SetOriginV(0, 270);
}

float ActorForcedMotion::GroundHeightBelow() const {
    const auto below =
        engine::Shared<engine::Physics>().Cast({m_actor->GetPosition() + engine::axis::Up, -engine::axis::Up},
                                               engine::Physics::unlimited, engine::LayerMask({"ground"}));
    // A projectile may have carried the character into a hill.
    return below ? below->point.y : CoreEntry::gBaseTool()->GetGroundPoint(m_actor->GetPosition()).y;
}

void ActorForcedMotion::PutOnGround() {
    const Vec3 place = m_actor->GetPosition();
    m_actor->SetPosition({place.x, GroundHeightBelow(), place.z});
}

void ActorForcedMotion::SetCarrier(engine::SceneObject& by, bool holds) {
    ForbidMoves();
    IsCarried = true;
    Carrier = &by;
    IgnoresBlows = holds;
}

void ActorForcedMotion::ReleaseFromCarrier() {
    AllowMoves();
    IsCarried = IgnoresBlows = false;
    Carrier = nullptr;
}

void ActorForcedMotion::KnockBack(ActorObj* attacker, int32_t speed, double x, double y, int32_t time) {
    Vec3 from = m_actor->GetPosition();
    Vec3 to = CoreEntry::gBaseTool()->GetLineReachablePos(from, {static_cast<float>(x), from.y, static_cast<float>(y)});
    StateParameter behit(AS_BEHIT);
    behit.IsHitBack = true;
    behit.AttackActor = attacker;
    m_actor->RequestChangeState(behit);
    m_actor->m_BehitState->OnBehitMove(engine::Distance(from, to), static_cast<float>(time), to,
                                       engine::Unit(to - from), speed);
}

void ActorForcedMotion::FallDown() { AirMotion->StartHitToSky(0.1f, 270); }

void ActorForcedMotion::FlyAway(const std::string& clip, float distance, ActorObj* attacker) {
    if (!m_flight || !m_actor->IsHadAction(clip)) return;
    float share = ConfigManager::Instance().Consts().GetValue<float>(432, "fval");
    m_flight->StartMove(share * m_actor->GetActionLength(clip), distance, attacker);
}

// --- Along the curves of a clip

void ActorForcedMotion::MoveTo(const std::string& clip, const Vec3& to) { CurveMotion->MoveToPos(clip, to, false); }

void ActorForcedMotion::MoveBack(const std::string& clip, float distance, bool hitBack) {
    engine::Ref<ActorObj> attacker;
    if (m_actor->curActorState() == AS_BEHIT) attacker = m_actor->m_BehitState->AttackerActor();
    Vec3 way = attacker ? attacker->GetTransform().ForwardAxis() : -m_actor->GetTransform().ForwardAxis();
    CurveMotion->MoveToPos(clip, LiftToGround(m_actor->GetPosition() + way * distance), hitBack);
}

int32_t ActorForcedMotion::StartMoveBack(const std::string& clip, float distance,
                                         const engine::Ptr<CurveMoveParam>& param) {
    Vec3 way = -m_actor->GetTransform().ForwardAxis();
    return Start(clip, LiftToGround(m_actor->GetPosition() + way * distance), param);
}

int32_t ActorForcedMotion::StartMove(const std::string& clip, Vec3 to, const engine::Ptr<CurveMoveParam>& param) {
    if (engine::NearlyEqual(to, Vec3())) {
        to = CurveMotion->GetCurveMoveEndPosition(clip);
        if (engine::NearlyEqual(to, Vec3())) return -1;
        Vec3 ground = CoreEntry::gBaseTool()->GetGroundPoint(to);
        if (!engine::NearlyEqual(ground, Vec3())) to = ground;
    }
    return Start(clip, to, param);
}

int32_t ActorForcedMotion::Start(const std::string& clip, const Vec3& to, const engine::Ptr<CurveMoveParam>& param) {
    if (!m_mayStartMove) return -1;
    CurveMotion->StartMove(clip, to, param, ++m_lastMoveNumber);
    return m_lastMoveNumber;
}

void ActorForcedMotion::EndMove(int32_t number) { CurveMotion->SetExit(number); }
void ActorForcedMotion::EndMoves() { CurveMotion->SetExit(); }

float ActorForcedMotion::DistanceOf(const std::string& clip) const {
    Vec3 end = CurveMotion->GetCurveMoveEndPosition(clip);
    if (!engine::NearlyEqual(end, Vec3())) return engine::Distance(m_actor->GetPosition(), end);
    log::Error("UseCurveData() error!");
    return 0;
}

void ActorForcedMotion::ForbidMoves() {
    EndMove(m_lastMoveNumber);
    m_mayStartMove = false;
}

// --- Physics

void ActorForcedMotion::DisableRagdoll() {
    auto limbs = m_actor->Owner().FindAllBelow<engine::RigidBody>();
    HasRagdoll = !limbs.empty();
    RagdollPart = HasRagdoll ? limbs.front() : nullptr;
    for (auto* limb : limbs) {
        limb->SetKinematic(true);
        limb->SetUseGravity(false);
        limb->Sleep();
    }
}

void ActorForcedMotion::StartRagdoll(float up, float back, float right) {
    const engine::Transform& own = m_actor->GetTransform();
    Vec3 push = own.UpAxis() * up - own.ForwardAxis() * back + own.RightAxis() * right;
    for (auto* limb : m_actor->Owner().FindAllBelow<engine::RigidBody>()) {
        limb->SetKinematic(false);
        limb->SetUseGravity(true);
        limb->Wake();
        limb->AddForce(push);
    }
}

bool ActorForcedMotion::EnableColliders(bool enabled) {
    for (const auto& collider : m_colliders) {
        if (collider) collider->SetEnabled(enabled);
    }
    return !m_colliders.empty();
}

}  // namespace QEND
