#include "motion/ControlStates.h"

#include "actor/ActorObj.h"
#include "config/GameDBMgr.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "engine/math/Random.h"
#include "fx/EfxAttachActionPool.h"
#include "motion/AnimationMgr.h"
#include "motion/BehitState.h"
#include "motion/IMoveAgent.h"
#include "res/GameObjPoolMgr.h"

namespace QEND {
namespace {

using engine::Vec3;

constexpr const char* stunned = "hit014";
constexpr float fallTime = 0.3f;  // seconds
enum Floating : int32_t { rising, hovering, falling, landed };

engine::Random& Chance() { return engine::Random::OfThread(); }

// A few steps in any direction.
void Stroll(ActorObj& actor) {
    Vec3 direction = Chance().InUnitSphere();
    direction.y = 0;
    const Vec3 place = actor.GetPosition() + engine::Unit(direction) * Chance().Range(2.0f, 5.0f);
    actor.FaceTo(place);
    if (actor.m_move) actor.m_move->MovePosition(place);
}

const std::string stunEffect = "Effect/skill/buff/fx_bf_xuanyun";

}  // namespace

// --- Stunned

void DizzyState::Describe(engine::Type<DizzyState>& type) {
    type.Base<IActorState>()
        .Method("AutoExitState", &DizzyState::AutoExitState)
        .Method("ExitBehitState", &DizzyState::ExitBehitState);
}

void DizzyState::Enter() {
    m_isNonControl = true;
    if (!m_actor->IsPlayingAction(stunned)) {
        m_actor->StopAll();
        m_actor->PlayAction(stunned, true);
    }
    const auto& param = m_actor->dizzyParam;
    const float seconds = param ? param->keepTime : 0;
    CancelScheduled("AutoExitState");
    Schedule("AutoExitState", seconds);
    if (!efxObj) efxObj = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(stunEffect);
    if (efxObj) efxObj->GetOrAddComponent<EfxAttachActionPool>()->Init(&GetTransform(), seconds, true);
}

void DizzyState::FrameUpdate() {
    if (m_beHitState) m_beHitState->FrameUpdate();
}

void DizzyState::OnRefused(const StateParameter& next) {
    if (next.state != AS_BEHIT || m_beHitState) return;
    m_beHitState = dynamic_cast<BehitState*>(m_actor->GetActorState(AS_BEHIT));
    if (!m_beHitState) return;
    m_beHitState->CurParam = next;
    m_beHitState->OnEnter(m_actor.Get());
    auto info = m_beHitState->GetBeHitInfo(m_actor->resid, next.skillID);
    CancelScheduled("ExitBehitState");
    Schedule("ExitBehitState", info->NonControlTime);
}

void DizzyState::ExitBehitState() {
    CancelScheduled("ExitBehitState");
    if (!m_beHitState) return;
    m_beHitState->OnExit(StateParameter());
    m_beHitState = nullptr;
    m_actor->StopAll();
    m_actor->PlayAction(stunned, true);
}

void DizzyState::AutoExitState() {
    m_isNonControl = false;
    if (m_actor) m_actor->Stand();
}

void DizzyState::Exit(const StateParameter& next) {
    m_isNonControl = false;
    if (m_beHitState) m_beHitState->OnExit(next);
    m_beHitState = nullptr;
    if (next.state != AS_DIZZY) CoreEntry::gGameObjPoolMgr()->Destroy(std::exchange(efxObj, nullptr));
}

void DizzyState::OnDisabled() {
    IActorState::OnDisabled();
    m_beHitState = nullptr;
    auto pool = CoreEntry::gGameObjPoolMgr();
    if (pool && efxObj) pool->Destroy(efxObj);
    efxObj = nullptr;
}

// --- Limited

void LimitState::Describe(engine::Type<LimitState>& type) {
    type.Base<TimerState>().Method("InitFloatingPos", &LimitState::InitFloatingPos);
}

void LimitState::Enter() {
    ActorObj& actor = *m_actor;
    const int32_t kind = Kind();
    actor.StopAll();
    hasInitFloatingPos = false;
    floatingTime = 0;
    CancelScheduled("ExitingTimer");
    m_isNonControl = actor.limitParam && actor.limitParam->bStopActor;
    switch (kind) {
        case LimitParam::Stunned:
        case LimitParam::StunnedByBuff:
            m_isNonControl = true;
            actor.PlayAction(stunned, true);
            break;
        case LimitParam::Floating:
            InitFloatingPos();
            Float("hit011");
            break;
        case LimitParam::Flying:
            Float(actor.ModelClip("san_fly"));
            break;
        default:
            actor.PlayAction("stand", true);
    }
    TimerState::Enter();
}

LimitParam::Kind LimitState::Kind() const {
    return m_actor && m_actor->limitParam ? static_cast<LimitParam::Kind>(m_actor->limitParam->iState)
                                          : LimitParam::None;
}

void LimitState::ResetTimer() {
    TimerState::ResetTimer();
    m_until = Param && Param->keepTime > 0 ? GameTime() + Param->keepTime * 0.001 : 0;
}

void LimitState::PreExiting() {
    m_isNonControl = false;
    TimerState::PreExiting();
}

void LimitState::Exit(const StateParameter& next) {
    m_isNonControl = false;
    ActorObj& actor = *m_actor;
    const LimitParam::Kind kind = Kind();
    if (kind == LimitParam::StunnedByBuff) actor.RemoveBuff(actor.limitParam->buffid);
    if (floatingTime != 0) {
        if (floatingState != landed)
            actor.SetPosition({actor.GetPosition().x, floatingPos[0].y, actor.GetPosition().z});
        actor.PlayAction("stand", true);
        floatingTime = 0;
    }
    // What it must not do, it must not do in other states either, until the time is over.
    if (next.state == AS_DEATH || kind == LimitParam::StunnedByBuff) {
        TimerState::PreExiting();
        // A later limit than the one that began this.
        if (actor.limitParam) actor.limitParam->iState = LimitParam::None;
    } else if (Param && Param->iState != 0 && m_until > 0) {
        Schedule("ExitingTimer", m_until - GameTime());
    }
}

// --- Up in the air

void LimitState::InitFloatingPos() {
    floatingPos[0] = floatingPos[2] = m_actor->GetPosition();
    floatingPos[1] = floatingPos[0] + engine::axis::Up * floatingDis;
    hasInitFloatingPos = true;
}

void LimitState::Float(const std::string& clip) {
    m_actor->PlayAction(m_actor->IsHadAction(clip) ? clip : "stand", true);
    m_isNonControl = true;
    floatingTime = GameTime();
    floatingState = rising;
    floatingkeepTime = m_actor->limitParam->keepTime * 0.001f - 0.5f;
}

void LimitState::FrameUpdate() {
    if (Kind() != LimitParam::Floating) return;
    if (!hasInitFloatingPos) InitFloatingPos();
    ActorObj& actor = *m_actor;
    const Vec3 position = actor.GetPosition();
    const auto time = static_cast<float>(GameTime() - floatingTime);
    const float falls = floatingkeepTime - fallTime;  // since then
    if (floatingState == rising) {
        const Vec3 next = engine::Lerp(position, floatingPos[1], time * 4);
        if (next == floatingPos[1]) floatingState = hovering;
        actor.SetPosition(next);
    } else if (floatingState == hovering) {
        // It bobs to a beat: away, and back to where it is.
        if (auto beat = std::floor(GameTime() * 1000 / 230); beat > floatingNum) {
            floatingNum = beat;
            floatingPos[2] = position;
            if (std::fmod(beat, 2) == 1)
                floatingPos[2] +=
                    Vec3{Chance().Range(-0.05f, 0.05f), Chance().Range(-1.5f, 1.5f), Chance().Range(-0.05f, 0.05f)};
        }
        actor.SetPosition(
            engine::Lerp(position, floatingPos[2], static_cast<float>(engine::Runtime::Current().Time().step) * 0.5f));
        if (floatingkeepTime > 0 && time > falls) {
            floatingState = falling;
            floatingPos[2] = position;
        }
    } else if (floatingState == falling) {
        const Vec3 next = engine::Lerp(floatingPos[2], floatingPos[0], (time - falls) / fallTime);
        actor.SetPosition(next);
        if (next != floatingPos[0]) return;
        floatingState = landed;
        if (!actor.IsHadAction("hit012")) return;
        actor.PlayAction("hit012", true);
        actor.SetActionSpeed("hit012", 2);
    }
}

// --- Turned into something else

void SheepState::Describe(engine::Type<SheepState>& type) {
    type.Base<TimerState>()
        .State("m_SheepActor", &SheepState::m_SheepActor)
        .State("m_SheepObj", &SheepState::m_SheepObj)
        .Method("ShowEffect", &SheepState::ShowEffect);
}

void SheepState::Enter() {
    TimerState::Enter();
    m_actor->HideSelf();
    m_actor->HideEffect();
}

void SheepState::ShowEffect() {
    if (m_actor) m_actor->ShowEffect();
}

void SheepState::OnRun() {
    const std::string walk = m_actor->ModelClip("san_walk");
    m_actor->StopMove(false);
    m_actor->PlayAction(walk, true);
    Stroll(*m_actor);
    if (m_SheepActor) m_SheepActor->PlayAction(walk, true);
}

void SheepState::OnBeHit() {
    if (m_SheepActor) m_SheepActor->PlayAction("stand", true);
    m_actor->StopMove(false);
}

void SheepState::Exit(const StateParameter& next) {
    TimerState::Exit(next);
    // It came with a ban on skills.
    if (m_actor->limitParam && m_actor->limitParam->iState == LimitParam::Silenced) m_actor->limitParam->iState = 0;
    if (m_actor->Visiable) {
        if (!m_actor->m_bStealthState) m_actor->ShowSelf();
        ShowEffect();
    }
    m_actor->StopMove(false);
    if (m_SheepObj) engine::Runtime::Current().Destroy(m_SheepObj);
    m_SheepObj = nullptr;
}

// --- Afraid

void FearState::OnRun() {
    Stroll(*m_actor);
    m_actor->PlayAction("run", true);
}

void FearState::Exit(const StateParameter& next) {
    TimerState::Exit(next);
    m_actor->StopMove(false);
}

// --- Of stone

void StoneState::Enter() {
    // Its clips stand still with it.
    if (auto* clips = Owner().FindBelow<engine::ClipPlayer>()) clips->StopAll();
}

}  // namespace QEND
