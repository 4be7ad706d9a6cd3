/*
 * Flies a character along a curve that is computed afresh in each frame from the last launch (its
 * place, time and velocity) rather than added up step by step. StartHitToSky begins a flight, and
 * SetOriginV replaces the curve while it lasts, as further hits, obstacles and the height limit
 * demand. OnFrame moves the character and turns a rise into a fall; OnLateFrame then looks for the
 * ground and hands over to DoOnGround, which schedules the end of the hit state. Being enabled is
 * what counts as being in the air.
 */
#include "motion/GravityMotionBase.h"

#include "actor/ActorForcedMotion.h"
#include "actor/ActorHits.h"
#include "actor/ActorObj.h"
#include "config/GameDBMgr.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/Log.h"
#include "engine/physics/Physics.h"
#include "motion/ActorState.h"
#include "motion/AnimationMgr.h"
#include "motion/BaseTool.h"
#include "motion/BehitState.h"

namespace QEND {
namespace {

using engine::Vec3;

// In floats the cosine of 270 degrees leaves a tiny rest instead of 0, so a comparison with 0
// would take a straight fall for a flight that leads forward.
constexpr float minSpeed = 0.0001f;
constexpr float maxGroundedHeight = 0.011f;  // above the ground
constexpr float maxHeight = 5;               // above where the flight began
// A character that flies higher than `maxHeight` is put this high above where the flight began, and falls.
constexpr float heightWhenTooHigh = 2;
constexpr float fallFactor = 0.8f;       // who falls covers only this share of the height that gravity would give
constexpr int32_t maxHits = 2;           // and one more ends the flight
constexpr float landingDistance = 2.5f;  // backwards

}  // namespace

void GravityMotionBase::Describe(engine::Type<GravityMotionBase>& type) {
    using Self = GravityMotionBase;
    type.Base<engine::Component>()
        .Constant("G_ACCE", G_ACCE)
        .ScriptOnlyField("nCount", &Self::m_hitCount)
        .ScriptOnlyField("m_attackObjForward", &Self::m_flightForward)
        .ScriptOnlyFields<&Self::m_startToSkyPos>()
        .Properties<&Self::isUseGravityState>()
        .Methods<&Self::Init, &Self::StartHitToSky, &Self::DoBehit, &Self::SetOriginV, &Self::GetHeightToGround,
                 &Self::ExitBehitState, &Self::BreakExitBehitState, &Self::MoveDistanceEnd, &Self::AutoCancelStatic>();
}

// The parts use the reduced angle, which works because `angle` is declared before `vSubY` and
// `vSubZ`. For 3 units a second at 75 degrees they are about 2.9 up and 0.78 along the ground.
GravityMotionBase::Velocity::Velocity(float speed, float degrees)
    : value(speed),
      angle(std::fmod(degrees, 360.0f)),
      vSubY(speed * std::sin(engine::ToRadians(angle))),
      vSubZ(speed * std::cos(engine::ToRadians(angle))) {}

Vec3 GravityMotionBase::Velocity::OffsetAfter(const Vec3& forward, float gravity, float time) const {
    // The height is set outright below, so a slope in `forward` adds nothing to it. At speed 3, 75
    // degrees and gravity 8, the character is about 0.47 up and 0.19 forward after 0.25 seconds.
    Vec3 offset = engine::Unit(forward) * (vSubZ * time);
    offset.y = vSubY * time - gravity * time * time / 2;
    return offset;
}

void GravityMotionBase::Init() {
    m_actor = GetComponent<ActorObj>();
    m_BehitState = m_actor ? dynamic_cast<BehitState*>(m_actor->GetActorState(AS_BEHIT)) : nullptr;
    m_gravityMotionType = GMT_NONE;
    m_flightForward = m_startToSkyPos = {};
    F_ACCE = 0;
    m_hitCount = 0;
    CancelAllScheduled();
    SetEnabled(false);
}

void GravityMotionBase::OnDisabled() {
    SetEnabled(false);
    m_hitCount = 0;
    // Only an agent that SetOriginV has switched off is kept in `m_agent`, so one that was off
    // before the flight stays off.
    if (m_agent) m_agent->SetEnabled(true);
    m_agent = nullptr;
}

// --- The flight

void GravityMotionBase::StartHitToSky(float value, float angle) {
    if (!m_actor) return;
    if (m_actor->curActorState() != AS_BEHIT) {
        StateParameter thrown(AS_BEHIT);
        thrown.AttackActor = m_actor->Hits().LastAttacker;
        m_actor->RequestChangeState(thrown);
    }
    // Has to come before SetOriginV, which does nothing unless the component runs.
    SetEnabled(true);
    // The blow that threw it up ends when it is down again.
    if (m_BehitState) m_BehitState->CancelScheduled<&BehitState::ExitBehitState>();
    F_ACCE = 0;
    SetOriginV(value, angle);
    ActorType type = m_actor->mActorType;
    RestartClip(type == AT_LOCAL_PLAYER || type == AT_PVP_PLAYER || type == AT_BOSS ? "hit011" : "hit010");
    // Unlike `m_startPos`, this place stays the same when a hit relaunches the character in the
    // air, so the height limit holds for the flight as a whole.
    m_startToSkyPos = m_actor->GetPosition();
}

void GravityMotionBase::SetOriginV(float value, float angle) {
    if (!isUseGravityState()) return;
    m_originVelocity = Velocity(value, angle);
    angle = m_originVelocity.angle;
    // Time and place restart together, since OnFrame measures the curve from both. `F_ACCE` is
    // left alone: a caller that wants full gravity clears it first.
    m_startMotionTime = GameTime();
    m_startPos = GetTransform().Position();
    // 75 and 90 degrees give GMT_UP, 270 gives GMT_DOWN. A negative angle keeps its sign in
    // std::fmod and leaves the type as it was.
    if (angle == 0 || angle == 180)
        m_gravityMotionType = GMT_PUSH;
    else if (angle > 0)
        m_gravityMotionType = angle < 180 ? GMT_UP : GMT_DOWN;
    // On a relaunch the agent is already off, so this is skipped and `m_agent` still holds the one
    // to switch on again.
    if (auto* agent = GetComponent<engine::NavigationAgent>(); agent && agent->Enabled()) {
        agent->SetEnabled(false);
        m_agent = agent;
    }
    if (m_BehitState) m_BehitState->m_isNonControl = true;
    // The flight leads where the attacker faces. If no attacker is known, the earlier direction
    // remains.
    const auto& hit = m_actor->Hits().LastHit;
    if (hit && hit->damgageInfo && hit->damgageInfo->attackActor)
        m_flightForward = hit->damgageInfo->attackActor->GetTransform().ForwardAxis();
}

void GravityMotionBase::RestartClip(const char* clip) {
    m_actor->StopAll();
    m_actor->PlayAction(clip, false);
}

bool GravityMotionBase::CanFlyTo(const Vec3& from, const Vec3& to) const {
    engine::Ref<BaseTool> tool = CoreEntry::gBaseTool();
    float radius = m_actor->GetColliderRadius();
    return tool->CanMoveToPos(from, to, radius) &&
           !engine::Shared<engine::Physics>().Cast({from, engine::Unit(m_flightForward)}, radius + 0.5f,
                                                   engine::LayerMask({"ground"}));
}

void GravityMotionBase::OnFrame() {
    if (!m_actor || m_actor->IsDeath()) return SetEnabled(false);
    if (m_actor->ForcedMotion().IgnoresThrows) {
        SetEnabled(false);
        return ExitBehitState();
    }
    const auto time = static_cast<float>(GameTime() - m_startMotionTime);
    const float gravity = G_ACCE - F_ACCE;
    const Vec3 from = m_actor->GetPosition();
    Vec3 offset = m_originVelocity.OffsetAfter(m_flightForward, gravity, time);
    if (m_gravityMotionType == GMT_DOWN) offset.y *= fallFactor;
    Vec3 next = m_startPos + offset;

    // For a flight that began at height 1, a next height of 6.2 is over the limit of 6; the
    // character is put at 3 and falls from there.
    const bool isTooHigh = next.y - m_startToSkyPos.y > maxHeight;
    if (isTooHigh) next.y = m_startToSkyPos.y + heightWhenTooHigh;
    next.y = std::max(next.y, m_actor->ForcedMotion().GroundHeightOrZero());  // a long frame leads nobody through it
    const bool movesForward = std::abs(m_originVelocity.vSubZ) > minSpeed;
    const bool isBlocked = movesForward && !CanFlyTo(from, next);
    if (!isBlocked) m_actor->SetPosition(next);
    // SetOriginV starts from the present place, so the move comes first. A blocked character has
    // not moved and drops from where it was; at 270 degrees it no longer counts as moving forward,
    // so the obstacle isn't tested again during the fall.
    if (isTooHigh || isBlocked) {
        F_ACCE = 0;
        return SetOriginV(1, 270);
    }

    const bool isRising = m_originVelocity.vSubY - time * gravity > minSpeed;
    if (isRising || m_gravityMotionType != GMT_UP) return;
    F_ACCE = 0;
    // A flight that leads forward stays on its curve and only changes its type. A vertical one
    // starts anew with speed 0, where the 270 degrees merely select GMT_DOWN and gravity does the
    // rest.
    if (movesForward) {
        m_gravityMotionType = GMT_DOWN;
    } else {
        SetOriginV(0, 270);
        RestartClip("hit011");
    }
}

void GravityMotionBase::MoveDistanceEnd() {
    CancelScheduled<&GravityMotionBase::MoveDistanceEnd>();
    // Takes away all of gravity; with speed 0 the offset then stays 0, and the character hangs
    // where it is.
    F_ACCE = G_ACCE;
    SetOriginV(0, 0);
}

void GravityMotionBase::AutoCancelStatic() {
    CancelScheduled<&GravityMotionBase::AutoCancelStatic>();
    F_ACCE = 0;
    SetOriginV(0, 270);
    // A character that is no longer in the air keeps its clip, for instance the one it plays on
    // the ground.
    if (isUseGravityState()) RestartClip("hit011");
}

// --- Its end

float GravityMotionBase::GetHeightToGround() const {
    return GetTransform().Position().y - m_actor->ForcedMotion().GroundHeightOrZero();
}

void GravityMotionBase::OnLateFrame() {
    // A throw starts at ground level, so a rising character is exempt; otherwise the flight could
    // end in its first frame.
    if (m_gravityMotionType == GMT_UP || GetHeightToGround() > maxGroundedHeight) return;
    SetEnabled(false);
    DoOnGround();
}

void GravityMotionBase::DoOnGround() {
    if (!m_actor || m_actor->IsDeath()) return;
    m_actor->ForcedMotion().PutOnGround();
    // Clears older timers before the exit is scheduled below; in the other order the exit itself
    // would be cancelled.
    CancelAllScheduled();
    if (m_BehitState) {
        if (m_actor->mActorType == AT_BOSS || m_actor->IsMainPlayer()) m_BehitState->m_isNonControlProtect = true;
        m_BehitState->m_isHitDownState = true;
    }
    m_actor->StopAll();
    m_actor->PlayAction("hit012", true);
    Schedule<&GravityMotionBase::ExitBehitState>(m_actor->GetActionLength("hit012"));
}

void GravityMotionBase::LandAndSlideFromAttacker(const std::string& clip) {
    SetEnabled(false);
    m_actor->ForcedMotion().PutOnGround();
    m_actor->StopAll();
    m_actor->PlayAction(clip, true);
    m_actor->ForcedMotion().PushBackAlongClipCurve(clip, landingDistance, false);
    // Replaces an exit that is still pending, which could otherwise cut this clip short.
    CancelScheduled<&GravityMotionBase::ExitBehitState>();
    Schedule<&GravityMotionBase::ExitBehitState>(m_actor->GetActionLength(clip));
}

void GravityMotionBase::ExitBehitState() {
    if (m_BehitState) m_BehitState->ExitBehitState();
}

// --- Hits in the air

void GravityMotionBase::DoBehit() {
    if (!m_actor || !m_BehitState) return;
    m_BehitState->m_isNonControl = true;
    const float height = GetHeightToGround();
    if (height <= 0.1f) return;
    // The count is compared before it is raised: three hits find 0, 1 and 2 and pass, the fourth
    // finds 3 and ends the flight. Hits at a height of 0.1 or less have returned above and don't
    // count.
    if (m_hitCount > maxHits) {
        LandAndSlideFromAttacker("hit006");
        return m_actor->Clips().SetSpeedUntilNextClip("hit006", 2);
    }
    ++m_hitCount;

    const auto& hit = m_actor->Hits().LastHit;
    auto info = hit ? hit->damgageInfo : nullptr;
    const int32_t weight = info && info->weight > 0 ? info->weight : 1;
    if (info && info->weight > 0) log::Info("Gravity dobehit skillid={0}, reset weight={1}", info->skillID, weight);
    auto display = CoreEntry::gGameDBMgr()->GetSkillBehitDisplayDesc(weight, m_actor->BodyType);
    if (!display || !display->isNonControl) return;
    std::string clip = display->actionList && !display->actionList->empty() ? display->actionList->front() : "";
    float backDistance = 0;
    switch (display->behitType) {
        case BT_HITDOWN:
            return LandAndSlideFromAttacker(clip);
        case BT_HITSKY:
            // Starts no new curve; it only drops the pending timers and gives gravity back.
            CancelScheduled<&GravityMotionBase::MoveDistanceEnd>();
            CancelScheduled<&GravityMotionBase::AutoCancelStatic>();
            F_ACCE = 0;
            return RestartClip("hit013");
        case BT_NORMAL:
            backDistance = 0.2f;
            break;
        case BT_HITBACK:
            if (info && !info->isNotUseCurveMove) backDistance = m_actor->ForcedMotion().ClipMoveDistance(clip);
            break;
        default:
            break;
    }
    // Lower than this, a hit has been counted but doesn't lift the character. Under full gravity,
    // 3 at 75 degrees rises by about 0.52, and 1 at 90 degrees by about 0.06.
    if (height < 0.5f) return;
    // Straight up, unless the blow also throws it back.
    if (backDistance > 0.001f)
        SetOriginV(3, 75);
    else
        SetOriginV(1, 90);
    RestartClip("hit013");
}

}  // namespace QEND
