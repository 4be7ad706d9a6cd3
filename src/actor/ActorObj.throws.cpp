// What throws a character about: the server, the curves of its clips, blows into the air. And its place in physics.
#include "actor/ActorObj.h"
#include "combat/CurveMoveParam.h"
#include "config/ConfigManager.h"
#include "config/ConstsConfig.h"
#include "core/CoreEntry.h"
#include "core/Log.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "motion/ActorState.h"
#include "motion/AnimationCurveBase.h"
#include "motion/BaseTool.h"
#include "motion/BehitState.h"
#include "motion/GravityMotionBase.h"
#include "motion/HitFlyMotionBase.h"

namespace QEND {
namespace {

using engine::Vec3;

// On the ground there, unless that is far below.
Vec3 Grounded(const Vec3& point) {
    auto tool = CoreEntry::gBaseTool();
    return tool->IsGroundDown(point) ? tool->GetGroundPoint(point) : point;
}

}  // namespace

void ActorObj::DescribeThrows(engine::Type<ActorObj>& type) {
    type.Method("OnHitBack", &ActorObj::OnHitBack)
        .Method("FallDown", &ActorObj::FallDown)
        .Method("DobehitedFly", &ActorObj::DobehitedFly)
        .Method("UseCurveData", &ActorObj::UseCurveData)
        .Method("UseCurveData1", &ActorObj::UseCurveData1)
        .Method("UseCurveData2", &ActorObj::UseCurveData2)
        .Method("UseCurveData3", &ActorObj::UseCurveData3)
        .Method<ActorObj, void, int32_t>("ExitAnimationCurveMove", &ActorObj::ExitAnimationCurveMove)
        .Method<ActorObj, void>("ExitAnimationCurveMove", &ActorObj::ExitAnimationCurveMove)
        .Method("GetAnimationCurveLength", &ActorObj::GetAnimationCurveLength)
        .Method("CanCurveMove", &ActorObj::CanCurveMove)
        .Method("CanotCurveMove", &ActorObj::CanotCurveMove)
        .Method("IsCanCurveMove", &ActorObj::IsCanCurveMove)
        .Method("InitRigidbody", &ActorObj::InitRigidbody)
        .Method<ActorObj, void, float>("PlayRigidbodyDeath", &ActorObj::PlayRigidbodyDeath)
        .Method<ActorObj, void, float, float, float>("PlayRigidbodyDeath", &ActorObj::PlayRigidbodyDeath)
        .Method("CancelCollider", &ActorObj::CancelCollider)
        .Method("RecoverCollider", &ActorObj::RecoverCollider);
}

// PosX and PosY lie on the ground plane: PosY becomes z, and the height is his own. For (3, 7) and
// a height of 2, the point aimed at is (3, 2, 7).
void ActorObj::OnHitBack(ActorObj* attack, int32_t MotionSpeed, double PosX, double PosY, int32_t MotionTime) {
    Vec3 from = GetPosition();
    Vec3 to =
        CoreEntry::gBaseTool()->GetLineReachablePos(from, {static_cast<float>(PosX), from.y, static_cast<float>(PosY)});
    StateParameter behit(AS_BEHIT);
    behit.IsHitBack = true;
    behit.AttackActor = attack;
    RequestChangeState(behit);
    // Distance and direction are measured from the position taken before the state change, so a
    // shift on entering it does not alter them.
    m_BehitState->OnBehitMove(engine::Distance(from, to), static_cast<float>(MotionTime), to, engine::Unit(to - from),
                              MotionSpeed);
}

void ActorObj::FallDown() { m_gravityMotionBase->StartHitToSky(0.1f, 270); }

// Does nothing if he lacks the motion component or the clip.
void ActorObj::DobehitedFly(const std::string& clipName, float distance, ActorObj* attacker) {
    if (!mHitFlyCurveBase || !IsHadAction(clipName)) return;
    float share = ConfigManager::Instance().Consts().GetValue<float>(432, "fval");
    // The time is a part of the clip's length: a share of 0.5 and a clip of 2 seconds give 1
    // second.
    mHitFlyCurveBase->StartMove(share * GetActionLength(clipName), distance, attacker);
}

// --- Along the curves of a clip

void ActorObj::UseCurveData(const std::string& strClipName, const Vec3& dstPos) {
    // The destination is used as given, without being put on the ground.
    m_animationCurveBase->MoveToPos(strClipName, dstPos, false);
}

// A character being hit is pushed the way his attacker faces; without an attacker, he moves
// backwards from his own facing. From (1, 0, 1), with an attacker facing (0, 0, 1) and a distance
// of 3, the point is (1, 0, 4) before it is grounded.
void ActorObj::UseCurveData1(const std::string& strClipName, float hitBackDistance, bool bHitBack) {
    engine::Ref<ActorObj> attacker = curActorState() == AS_BEHIT ? m_BehitState->AttackerActor() : nullptr;
    Vec3 way = attacker ? attacker->GetTransform().ForwardAxis() : -GetTransform().ForwardAxis();
    m_animationCurveBase->MoveToPos(strClipName, Grounded(GetPosition() + way * hitBackDistance), bHitBack);
}

// Always goes against his own facing, so a negative distance moves him forward. Returns the number
// of the move, or -1 if none was started.
int32_t ActorObj::UseCurveData2(const std::string& strClipName, float hitBackDistance,
                                const engine::Ptr<CurveMoveParam>& param) {
    return StartCurveMove(strClipName, Grounded(GetPosition() - GetTransform().ForwardAxis() * hitBackDistance), param);
}

int32_t ActorObj::UseCurveData3(const std::string& strClipName, Vec3 dstPos, const engine::Ptr<CurveMoveParam>& param) {
    // A zero vector means that no destination was given, and the end of the clip's own curve is
    // taken. If that is zero as well, there is nowhere to go.
    if (engine::NearlyEqual(dstPos, Vec3())) {
        dstPos = m_animationCurveBase->GetCurveMoveEndPosition(strClipName);
        if (engine::NearlyEqual(dstPos, Vec3())) return -1;
        Vec3 ground = CoreEntry::gBaseTool()->GetGroundPoint(dstPos);
        // Zero here means that no ground was found, and the end of the curve is kept as it is.
        if (!engine::NearlyEqual(ground, Vec3())) dstPos = ground;
    }
    return StartCurveMove(strClipName, dstPos, param);
}

// Each move gets a new number, by which ExitAnimationCurveMove can name it later: after 4 comes 5.
// A refused move returns -1 and uses up no number.
int32_t ActorObj::StartCurveMove(const std::string& clip, const Vec3& to, const engine::Ptr<CurveMoveParam>& param) {
    if (!m_canCurveMove) return -1;
    m_animationCurveBase->StartMove(clip, to, param, ++m_useCurveMoveUUID);
    return m_useCurveMoveUUID;
}

void ActorObj::ExitAnimationCurveMove(int32_t uuid) { m_animationCurveBase->SetExit(uuid); }
void ActorObj::ExitAnimationCurveMove() { m_animationCurveBase->SetExit(); }

// The straight distance from where he stands now to the end of the curve, not the length of the
// path, so it changes as he moves.
float ActorObj::GetAnimationCurveLength(const std::string& strClipName) const {
    Vec3 end = m_animationCurveBase->GetCurveMoveEndPosition(strClipName);
    if (!engine::NearlyEqual(end, Vec3())) return engine::Distance(GetPosition(), end);
    log::Error("UseCurveData() error!");
    return 0;
}

// Ends the latest numbered move first, then bars new ones. The flag is checked in StartCurveMove,
// so it governs UseCurveData2 and UseCurveData3.
void ActorObj::CanotCurveMove() {
    ExitAnimationCurveMove(m_useCurveMoveUUID);
    m_canCurveMove = false;
}

// --- Physics

void ActorObj::InitRigidbody() {
    auto bodies = Owner().FindAllBelow<engine::RigidBody>();
    HaveRigidbody = !bodies.empty();
    // The first body found serves as the root, and it is null if there are none.
    m_rootRigidbody = HaveRigidbody ? bodies.front() : nullptr;
    for (auto* body : bodies) {
        // While kinematic, the bodies follow the animation instead of forces, until
        // PlayRigidbodyDeath releases them.
        body->SetKinematic(true);
        body->SetUseGravity(false);
        body->Sleep();
    }
}

void ActorObj::PlayRigidbodyDeath(float upForce, float backForce, float rightForce) {
    const engine::Transform& own = GetTransform();
    // The forces are along his own axes, and a positive backForce pushes him backwards. Upright
    // and facing (0, 0, 1), an upForce of 2 and a backForce of 3 give (0, 2, -3).
    Vec3 push = own.UpAxis() * upForce - own.ForwardAxis() * backForce + own.RightAxis() * rightForce;
    for (auto* body : Owner().FindAllBelow<engine::RigidBody>()) {
        // Must come before AddForce, since a kinematic body ignores forces. Each body gets the
        // full push, not a share of it.
        body->SetKinematic(false);
        body->SetUseGravity(true);
        body->Wake();
        body->AddForce(push);
    }
}

bool ActorObj::CancelCollider() { return EnableColliders(false); }
bool ActorObj::RecoverCollider() { return EnableColliders(true); }

// Empty entries are skipped, but they still count for the result, which only tells whether the
// list has entries, not whether a collider changed.
bool ActorObj::EnableColliders(bool enabled) {
    for (const auto& collider : m_allCollider) {
        if (collider) collider->SetEnabled(enabled);
    }
    return !m_allCollider.empty();
}

}  // namespace QEND
