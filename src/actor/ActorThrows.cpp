/*
 * Moves a character by force instead of by its own steps: knocked back, thrown into the air, drawn
 * along the curves of a clip, carried by an object, or dropped as loose limbs. The motions
 * themselves run in helpers that FindParts creates or looks up, so it has to come before
 * BeginStay, which prepares them, and End, which stops them. Moves along curves get a running
 * number from Start, by which they can be ended one by one. While the character is carried, Start
 * refuses new ones until LetGo.
 */
#include "actor/ActorThrows.h"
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
Vec3 Grounded(const Vec3& point) {
    auto tool = CoreEntry::gBaseTool();
    return tool->IsGroundDown(point) ? tool->GetGroundPoint(point) : point;
}

}  // namespace

void ActorThrows::Describe(engine::Type<ActorObj>& type) {
    using Throws = ActorThrows;
    // "ExitAnimationCurveMove" and "PlayRigidbodyDeath" each stand for two methods. For the first,
    // EndMove takes the number of a move and EndMoves takes nothing.
    ActorPart<&ActorObj::Throws>(type)
        .Field<&Throws::Curves>("m_animationCurveBase")
        .Field<&Throws::Air>("m_gravityMotionBase")
        .Field<&Throws::Limb>("m_rootRigidbody")
        .Field<&Throws::HasLimbs>("HaveRigidbody")
        .Field<&Throws::HasLimbs>("isHaveRigidbody")
        .Field<&Throws::IsCarried>("BeTakenAway")
        .Field<&Throws::Carrier>("BeTakenAwayOwner")
        .Field<&Throws::IgnoresBlows>("IgnoredGravityMotion")
        .Method<&Throws::HitBack>("OnHitBack")
        .Method<&Throws::FallDown>("FallDown")
        .Method<&Throws::FlyAway>("DobehitedFly")
        .Method<&Throws::MoveTo>("UseCurveData")
        .Method<&Throws::MoveBack>("UseCurveData1")
        .Method<&Throws::StartMoveBack>("UseCurveData2")
        .Method<&Throws::StartMove>("UseCurveData3")
        .Method<&Throws::EndMove>("ExitAnimationCurveMove")
        .Method<&Throws::EndMoves>("ExitAnimationCurveMove")
        .Method<&Throws::WayOf>("GetAnimationCurveLength")
        .Method<&Throws::AllowMoves>("CanCurveMove")
        .Method<&Throws::ForbidMoves>("CanotCurveMove")
        .Method<&Throws::MayStart>("IsCanCurveMove")
        .Method<&Throws::HoldLimbs>("InitRigidbody")
        .Method<&Throws::LeaveLimbs>("PlayRigidbodyDeath")
        .Method<&Throws::DropLimbs>("PlayRigidbodyDeath")
        .Method<&Throws::Collide<false>>("CancelCollider")
        .Method<&Throws::Collide<true>>("RecoverCollider");
}

ActorThrows::ActorThrows(ActorObj& actor) : m_actor(&actor) {}
ActorThrows::~ActorThrows() = default;

void ActorThrows::FindParts() {
    engine::SceneObject& body = m_actor->Owner();
    Air = body.GetOrAddComponent<GravityMotionBase>();
    m_flight = body.GetOrAddComponent<HitFlyMotionBase>();
    Curves = engine::New<AnimationCurveBase>();
    // Looked for once and kept for EnableColliders. Colliders added to the body later aren't in
    // this list.
    auto colliders = body.FindAllBelow<engine::Collider>();
    m_colliders.assign(colliders.begin(), colliders.end());
}

void ActorThrows::BeginStay() {
    Curves->Init(&m_actor->Owner());
    // A former stay may have ended with loose limbs and disabled colliders; both are set back
    // here.
    HoldLimbs();
    EnableColliders(true);
    Air->Init();
}

void ActorThrows::End() {
    engine::SceneObject& body = m_actor->Owner();
    // Also allows moves along curves again, so a character that was being carried can start them
    // in its next stay.
    LetGo();
    Curves->SetMoveState(false);
    m_flight->SetEnabled(false);
    m_actor->m_BehitState->EndThrow();
    engine::Tweens::Cancel(body);
    if (auto* arc = body.GetComponent<TweenPositionY>()) arc->SetEnabled(false);
    Air->SetOriginV(0, 270);
}

float ActorThrows::GroundBelow() const {
    // The ray starts one unit above the character, so it still finds ground that he has sunk into
    // a little. With ground at 2 and the character at 1.5, it starts at 2.5 and hits; from 0.5 it
    // would start at 1.5, below that ground.
    const auto below =
        engine::Shared<engine::Physics>().Cast({m_actor->GetPosition() + engine::axis::Up, -engine::axis::Up},
                                               engine::Physics::unlimited, engine::LayerMask({"ground"}));
    // A projectile may have carried the character into a hill.
    return below ? below->point.y : CoreEntry::gBaseTool()->GetGroundPoint(m_actor->GetPosition()).y;
}

void ActorThrows::Land() {
    const Vec3 place = m_actor->GetPosition();
    m_actor->SetPosition({place.x, GroundBelow(), place.z});
}

void ActorThrows::Carry(engine::SceneObject& by, bool holds) {
    // Ends the present move first, since it would go on changing the position while the carrier
    // does the same.
    ForbidMoves();
    IsCarried = true;
    Carrier = &by;
    IgnoresBlows = holds;
}

void ActorThrows::LetGo() {
    AllowMoves();
    IsCarried = IgnoresBlows = false;
    Carrier = nullptr;
}

void ActorThrows::HitBack(ActorObj* attacker, int32_t speed, double x, double y, int32_t time) {
    Vec3 from = m_actor->GetPosition();
    // `x` and `y` are a place on the map, so `y` becomes the third coordinate, and the height
    // stays that of the character. The blow then goes only as far as the reachable point, and the
    // distance passed on below is measured to that.
    Vec3 to = CoreEntry::gBaseTool()->GetLineReachablePos(from, {static_cast<float>(x), from.y, static_cast<float>(y)});
    StateParameter behit(AS_BEHIT);
    behit.IsHitBack = true;
    behit.AttackActor = attacker;
    m_actor->RequestChangeState(behit);
    m_actor->m_BehitState->OnBehitMove(engine::Distance(from, to), static_cast<float>(time), to,
                                       engine::Unit(to - from), speed);
}

void ActorThrows::FallDown() { Air->StartHitToSky(0.1f, 270); }

void ActorThrows::FlyAway(const std::string& clip, float distance, ActorObj* attacker) {
    if (!m_flight || !m_actor->IsHadAction(clip)) return;
    float share = ConfigManager::Instance().Consts().GetValue<float>(432, "fval");
    // The flight lasts for a share of the clip: 0.5 with a clip of length 1.2 gives 0.6.
    m_flight->StartMove(share * m_actor->GetActionLength(clip), distance, attacker);
}

// --- Along the curves of a clip

void ActorThrows::MoveTo(const std::string& clip, const Vec3& to) { Curves->MoveToPos(clip, to, false); }

void ActorThrows::MoveBack(const std::string& clip, float distance, bool hitBack) {
    engine::Ref<ActorObj> attacker;
    if (m_actor->curActorState() == AS_BEHIT) attacker = m_actor->m_BehitState->AttackerActor();
    // Away from the attacker means along the direction he faces, whichever way the character
    // itself looks. If he faces along z and the distance is 3, a character at z = 5 goes to z = 8.
    // Without an attacker, the character moves backwards.
    Vec3 way = attacker ? attacker->GetTransform().ForwardAxis() : -m_actor->GetTransform().ForwardAxis();
    Curves->MoveToPos(clip, Grounded(m_actor->GetPosition() + way * distance), hitBack);
}

int32_t ActorThrows::StartMoveBack(const std::string& clip, float distance, const engine::Ptr<CurveMoveParam>& param) {
    Vec3 way = -m_actor->GetTransform().ForwardAxis();
    return Start(clip, Grounded(m_actor->GetPosition() + way * distance), param);
}

int32_t ActorThrows::StartMove(const std::string& clip, Vec3 to, const engine::Ptr<CurveMoveParam>& param) {
    // A zero vector means that no place was given, and the end stored for the clip is used. If
    // that is zero too, there is nowhere to go and no move starts. A zero ground point likewise
    // counts as not found, and leaves the place as it was.
    if (engine::NearlyEqual(to, Vec3())) {
        to = Curves->GetCurveMoveEndPosition(clip);
        if (engine::NearlyEqual(to, Vec3())) return -1;
        Vec3 ground = CoreEntry::gBaseTool()->GetGroundPoint(to);
        if (!engine::NearlyEqual(ground, Vec3())) to = ground;
    }
    return Start(clip, to, param);
}

int32_t ActorThrows::Start(const std::string& clip, const Vec3& to, const engine::Ptr<CurveMoveParam>& param) {
    // A refused move uses up no number, and -1 can't be the number of a real one, as they count
    // upwards.
    if (!m_mayStart) return -1;
    Curves->StartMove(clip, to, param, ++m_last);
    return m_last;
}

void ActorThrows::EndMove(int32_t number) { Curves->SetExit(number); }
void ActorThrows::EndMoves() { Curves->SetExit(); }

float ActorThrows::WayOf(const std::string& clip) const {
    Vec3 end = Curves->GetCurveMoveEndPosition(clip);
    // The straight distance from where the character is now, not the length of the curve.
    if (!engine::NearlyEqual(end, Vec3())) return engine::Distance(m_actor->GetPosition(), end);
    log::Error("UseCurveData() error!");
    return 0;
}

void ActorThrows::ForbidMoves() {
    EndMove(m_last);
    m_mayStart = false;
}

// --- Physics

void ActorThrows::HoldLimbs() {
    auto limbs = m_actor->Owner().FindAllBelow<engine::RigidBody>();
    // HasLimbs and Limb describe the body for scripts; Limb is just the first one found.
    HasLimbs = !limbs.empty();
    Limb = HasLimbs ? limbs.front() : nullptr;
    for (auto* limb : limbs) {
        // A kinematic body follows the clip, and physics doesn't move it. DropLimbs reverses these
        // three settings.
        limb->SetKinematic(true);
        limb->SetUseGravity(false);
        limb->Sleep();
    }
}

void ActorThrows::DropLimbs(float up, float back, float right) {
    const engine::Transform& own = m_actor->GetTransform();
    // `back` counts against the direction the character faces: 2 up and 3 back, facing along z,
    // give (0, 2, -3).
    Vec3 push = own.UpAxis() * up - own.ForwardAxis() * back + own.RightAxis() * right;
    for (auto* limb : m_actor->Owner().FindAllBelow<engine::RigidBody>()) {
        // Has to come before AddForce, because forces don't move a kinematic body.
        limb->SetKinematic(false);
        limb->SetUseGravity(true);
        limb->Wake();
        limb->AddForce(push);
    }
}

bool ActorThrows::EnableColliders(bool enabled) {
    for (const auto& collider : m_colliders) {
        // A collider may have been destroyed since FindParts listed it.
        if (collider) collider->SetEnabled(enabled);
    }
    // Tells whether the body has colliders at all, not whether any was switched.
    return !m_colliders.empty();
}

}  // namespace QEND
