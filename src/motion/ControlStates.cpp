/*
 * Runs the states that take a character's control away in part or altogether: each stops or
 * replaces its clip on entering and cleans up on leaving. The stun and the limit themselves are
 * kept in the actor's Holds(), apart from the state that shows them, so a hold can run on while
 * another state is active and be shown again later. The end of a hold must therefore be marked
 * before the next hold is looked for. LimitState also reads its limit anew each frame and moves a
 * floating character by hand.
 */
#include "motion/ControlStates.h"

#include "actor/ActorBuffs.h"
#include "actor/ActorForcedMotion.h"
#include "actor/ActorHolds.h"
#include "actor/ActorObj.h"
#include "combat/Buff.h"
#include "config/GameDBMgr.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "engine/math/Random.h"
#include "fx/EfxAttachActionPool.h"
#include "motion/ActorState.h"
#include "motion/AnimationMgr.h"
#include "motion/BehitState.h"
#include "motion/GravityMotionBase.h"
#include "motion/IMoveAgent.h"
#include "res/GameObjPoolMgr.h"

namespace QEND {
namespace {

using engine::Vec3;

constexpr const char* stunClip = "hit014";
constexpr float fallSeconds = 0.3f;
// The order counts: FrameUpdate takes all values below falling as still up in the air.
enum Floating : int32_t { rising, hovering, falling, landed };

engine::Random& RandomNumbers() { return engine::Random::OfThread(); }

// Walks a few steps in any direction. Only the main player walks them here; all others walk where the server says. The
// server does not say which way a monster turns, so that happens here.
void Stroll(ActorObj& actor) {
    Vec3 direction = RandomNumbers().PointInUnitSphere();
    // The height is dropped before the vector is brought to length 1. The other way round, a steep
    // direction would give a walk much shorter than the 2 to 5 units wanted.
    direction.y = 0;
    const Vec3 place = actor.GetPosition() + engine::Unit(direction) * RandomNumbers().Range(2.0f, 5.0f);
    if (actor.ListedAs() == ActorList::Monsters) actor.FaceTo(place);
    if (actor.m_move) actor.m_move->MovePosition(place);
}

const std::string stunEffect = "Effect/skill/buff/fx_bf_xuanyun";

}  // namespace

DizzyState::DizzyState() : HoldingState(AS_DIZZY, engine::nameOf<&DizzyState::AutoExitState>) {}
LimitState::LimitState() : TimerState(AS_LIMIT) {}
SheepState::SheepState() : TimerState(AS_SHEEP) { RunFreq = 2; }
FearState::FearState() : TimerState(AS_FEAR) {}
StoneState::StoneState() : IActorState(AS_STONE) {}

// --- Stunned

void DizzyState::Describe(engine::Type<DizzyState>& type) {
    type.Base<HoldingState>().Methods<&DizzyState::AutoExitState, &DizzyState::ExitBehitState>();
}

void DizzyState::Enter() {
    m_isNonControl = true;
    // When one stun follows another the clip may be playing already; it then goes on without a
    // jump back to its start.
    if (!m_actor->IsPlayingAction(stunClip)) {
        m_actor->StopAll();
        m_actor->PlayAction(stunClip, true);
    }
    // Time is left when this stun has begun earlier and another hold has shown in between. Then
    // only its end is scheduled again; calling HoldFor with the full keepTime would make the stun
    // longer with each interruption.
    if (SecondsLeft() > 0)
        ScheduleEnd();
    else
        HoldFor(m_actor->Holds().Stun ? m_actor->Holds().Stun->keepTime : 0);
    // Exit keeps the effect when a stun follows a stun, so there may be one here already. It is
    // set to the time left in either case.
    if (!efxObj) efxObj = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(stunEffect);
    if (efxObj)
        efxObj->GetOrAddComponent<EfxAttachActionPool>()->Init(&GetTransform(), static_cast<float>(SecondsLeft()),
                                                               true);
}

// The hit state is only borrowed and isn't the actor's current state, so it gets its frames from
// here.
void DizzyState::FrameUpdate() {
    if (m_beHitState) m_beHitState->FrameUpdate();
}

void DizzyState::OnNextRefused(const StateParameter& next) {
    // While one hit shows, further ones are ignored, so that they neither restart its clip nor put
    // off the return to the stun.
    if (next.state != AS_BEHIT || m_beHitState) return;
    m_beHitState = dynamic_cast<BehitState*>(m_actor->GetActorState(AS_BEHIT));
    if (!m_beHitState) return;
    // CurParam is set before OnEnter, so that the hit state already finds the skill that struck
    // when it begins. The character stays in the stun all the while: no change of state takes
    // place.
    m_beHitState->CurParam = next;
    m_beHitState->OnEnter(m_actor.Get());
    auto info = m_beHitState->GetBeHitInfo(m_actor->resid, next.skillID);
    // A call still pending from an earlier hit would cut this one short.
    CancelScheduled<&DizzyState::ExitBehitState>();
    Schedule<&DizzyState::ExitBehitState>(info->NonControlTime);
}

// Gives the borrowed hit state back. It gets an empty parameter, because no other state follows,
// and the stun's clip has to be started again since the hit has put its own in its place.
void DizzyState::ExitBehitState() {
    CancelScheduled<&DizzyState::ExitBehitState>();
    if (!m_beHitState) return;
    m_beHitState->OnExit(StateParameter());
    m_beHitState = nullptr;
    m_actor->StopAll();
    m_actor->PlayAction(stunClip, true);
}

void DizzyState::AutoExitState() {
    // Marked even if another state is active by now: the time of the stun is over, and it must not
    // come back when that state ends. EnterNextHoldOrStand below relies on it too, or it could
    // find this same stun again.
    MarkHoldEnded();
    if (!IsEntered()) return;  // he does something else by now
    m_isNonControl = false;
    m_actor->Holds().EnterNextHoldOrStand();
}

void DizzyState::Exit(const StateParameter& next) {
    m_isNonControl = false;
    // The stun goes on while another hold shows.
    if (next.state != AS_DIZZY && next.state != AS_LIMIT && next.state != AS_FEAR && next.state != AS_SHEEP)
        MarkHoldEnded();
    if (m_beHitState) m_beHitState->OnExit(next);
    m_beHitState = nullptr;
    // Only a stun that follows directly takes the effect over, in Enter. The exchange leaves the
    // member null, so nothing destroys the effect a second time.
    if (next.state != AS_DIZZY) CoreEntry::gGameObjPoolMgr()->Destroy(std::exchange(efxObj, nullptr));
}

// Unlike Exit, this also tests the pool itself, and it drops the hit state without calling its
// OnExit.
void DizzyState::OnDisabled() {
    HoldingState::OnDisabled();
    m_beHitState = nullptr;
    auto pool = CoreEntry::gGameObjPoolMgr();
    if (pool && efxObj) pool->Destroy(efxObj);
    efxObj = nullptr;
}

// --- Limited

void LimitState::Describe(engine::Type<LimitState>& type) {
    type.Base<TimerState>().Methods<&LimitState::InitFloatingPos>();
}

void LimitState::Enter() {
    m_actor->StopAll();
    // Forgets an earlier float before PlayLimitAnimation calls EndFloating, which would otherwise
    // put the character on the ground belonging to that float.
    floatingTime = -1;
    m_isNonControl = TakesControl();
    PlayLimitAnimation(Kind());
    TimerState::Enter();
}

// Reads the limit that holds now, not the one with which the state was entered. That is how
// FrameUpdate notices a later limit of another kind.
LimitParam::Kind LimitState::Kind() const {
    return m_actor && m_actor->Holds().Limit ? static_cast<LimitParam::Kind>(m_actor->Holds().Limit->iState)
                                             : LimitParam::None;
}

bool LimitState::TakesControl() const {
    return m_actor && m_actor->Holds().Limit && m_actor->Holds().Limit->TakesControl();
}

void LimitState::PlayLimitAnimation(LimitParam::Kind kind) {
    ActorObj& actor = *m_actor;
    // An old float ends first, because EndFloating plays the standing clip, which would otherwise
    // replace the one chosen below.
    EndFloating();
    m_shownKind = kind;
    switch (kind) {
        case LimitParam::Stunned:
        case LimitParam::StunnedByBuff:
            actor.PlayAction(stunClip, true);
            break;
        case LimitParam::Floating:
            StartFloating("hit011");
            break;
        // Flying shares the clip handling and the bookkeeping with Floating, but FrameUpdate moves
        // the character only for Floating.
        case LimitParam::Flying:
            StartFloating(actor.ModelClip("san_fly"));
            break;
        default:
            actor.PlayAction("stand", true);
    }
}

void LimitState::PreExiting() {
    m_isNonControl = false;
    TimerState::PreExiting();
}

void LimitState::Exit(const StateParameter& next) {
    m_isNonControl = false;
    ActorObj& actor = *m_actor;
    // Kept in a local, so that the choice below doesn't depend on what OnDie does to the limit.
    const LimitParam::Kind kind = Kind();
    if (kind == LimitParam::StunnedByBuff) {
        if (auto buff = actor.Buffs().FindByConfigID(actor.Holds().Limit->buffid)) buff->OnDie();
    }
    EndFloating();
    // Everything that the limit forbids stays forbidden in other states, until its time is over.
    if (next.state == AS_DEATH || kind == LimitParam::StunnedByBuff) {
        TimerState::PreExiting();
        // PreExiting has ended the limit with which this state began; there may be a later one.
        if (actor.Holds().Limit) actor.Holds().Limit->iState = LimitParam::None;
    } else if (Param && Param->iState != 0) {
        // The limit still runs. Its end is scheduled although the state is left, so that it also
        // runs out while another state is active.
        ScheduleEnd();
    } else {
        MarkHoldEnded();
    }
}

// --- Up in the air

void LimitState::InitFloatingPos() {
    // All three points start at the present place, then two get their heights from the ground and
    // not from the character. With the ground at 10 and floatingDis at 2.2 the top is at 12.2,
    // even if the character was already at 11.
    m_lastFloatPosition = m_actor->GetPosition();
    floatingPos.fill(m_lastFloatPosition);
    floatingPos[0].y = m_actor->ForcedMotion().GroundHeightOrZero();
    floatingPos[1].y = floatingPos[0].y + floatingDis;
}

void LimitState::StartFloating(const std::string& clip) {
    m_actor->PlayAction(m_actor->IsHadAction(clip) ? clip : "stand", true);
    InitFloatingPos();
    floatingTime = GameTime();
    floatingState = rising;
    // Leaves half a second on the ground before the limit ends. A keepTime of 3000 gives 2.5; the
    // fall then begins after 2.5 - 0.3 = 2.2 seconds and takes 0.3. An endless limit gives a
    // negative value, which FrameUpdate takes as no fall at all.
    floatingkeepTime = m_actor->Holds().Limit->keepTime * 0.001f - 0.5f;
}

void LimitState::EndFloating() {
    if (floatingTime < 0) return;
    floatingTime = -1;
    const Vec3 position = m_actor->GetPosition();
    // Puts the character on the ground only if its height is still the one set here. If something
    // else has moved it up or down, that height is left alone.
    if (floatingState != landed && position.y == m_lastFloatPosition.y)
        m_actor->SetPosition({position.x, floatingPos[0].y, position.z});
    m_actor->PlayAction("stand", true);
}

void LimitState::FrameUpdate() {
    // A later limit may be of another kind.
    if (Kind() != m_shownKind) {
        m_isNonControl = TakesControl();
        PlayLimitAnimation(Kind());
        // If the new limit leaves the character some control, another hold that waits takes over.
        // Nothing below may run then, as this state may have been left.
        if (!m_isNonControl && m_actor->Holds().FindCurrentOrNextHold()) return m_actor->Holds().EnterNextHoldOrStand();
    }
    if (m_shownKind != LimitParam::Floating || floatingState == landed) return;
    ActorObj& actor = *m_actor;
    actor.ForcedMotion().AirMotion->SetEnabled(false);  // who is lifted is no longer thrown
    const Vec3 position = actor.GetPosition();
    if (position != m_lastFloatPosition) {
        // Somebody has put it elsewhere, or a lift carries it: it floats there now.
        if (position.y != m_lastFloatPosition.y && floatingState < falling) floatingState = rising;
        // Only the points are renewed. floatingTime stays, so being moved doesn't put off the
        // fall.
        InitFloatingPos();
    }
    auto put = [&](const Vec3& next) {
        actor.SetPosition(next);
        // Reads the place back instead of keeping the one asked for. Should SetPosition change it,
        // the comparison in the next frame would otherwise take that for a move by somebody else.
        m_lastFloatPosition = actor.GetPosition();
    };
    const auto time = static_cast<float>(GameTime() - floatingTime);
    const float fallsAfter = floatingkeepTime - fallSeconds;  // seconds from the beginning until it falls
    if (floatingState == rising) {
        // The weight grows with the time and reaches 1 after 0.25 seconds, which is when the top
        // is met exactly and hovering begins.
        const Vec3 next = engine::Lerp(position, floatingPos[1], time * 4);
        if (next == floatingPos[1]) floatingState = hovering;
        put(next);
    } else if (floatingState == hovering) {
        // The floating character bobs to a beat: away, and back to where it is.
        if (auto beat = std::floor(GameTime() * 1000 / 230); beat > floatingNum) {
            floatingNum = beat;
            floatingPos[2] = position;
            if (std::fmod(beat, 2) == 1)
                floatingPos[2] += Vec3{RandomNumbers().Range(-0.05f, 0.05f), RandomNumbers().Range(-1.5f, 1.5f),
                                       RandomNumbers().Range(-0.05f, 0.05f)};
        }
        put(engine::Lerp(position, floatingPos[2], FrameTime() * 0.5f));
        if (floatingkeepTime > 0 && time > fallsAfter) {
            floatingState = falling;
            // The start of the fall is kept, so that the fall runs evenly between two fixed
            // points. With fallsAfter at 2.2, the character is halfway down at 2.35 seconds.
            floatingPos[2] = position;
        }
    } else if (floatingState == falling) {
        const Vec3 next = engine::Lerp(floatingPos[2], floatingPos[0], (time - fallsAfter) / fallSeconds);
        put(next);
        if (next != floatingPos[0]) return;
        // From now on FrameUpdate returns early, so the landing clip starts only once, and
        // EndFloating leaves the position as it is.
        floatingState = landed;
        if (!actor.IsHadAction("hit012")) return;
        actor.PlayAction("hit012", true);
        actor.Clips().SetSpeedUntilNextClip("hit012", 2);
    }
}

// --- Turned into something else

void SheepState::Describe(engine::Type<SheepState>& type) {
    type.Base<TimerState>()
        .ScriptOnlyFields<&SheepState::m_SheepActor, &SheepState::m_SheepObj>()
        .Methods<&SheepState::ShowEffect>();
}

void SheepState::Enter() {
    TimerState::Enter();
    // A limit is needed to forbid skills, so one is made if there is none.
    if (!m_actor->Holds().Limit) m_actor->Holds().Limit = engine::New<LimitParam>();
    m_skillLimit = m_actor->Holds().Limit;
    // Silenced makes LimitParam::TestCanDo refuse all skills but normal attacks. The old kind is
    // kept for Exit: a Rooted limit (4) becomes 7 here and 4 again afterwards.
    m_previousLimitKind = std::exchange(m_skillLimit->iState, LimitParam::Silenced);
    m_actor->HideSelf();
    m_actor->HideEffect();
}

void SheepState::ShowEffect() {
    if (m_actor) m_actor->ShowEffect();
}

// The hidden character does the walking, and the visible one plays the same clip. The old walk is
// stopped before Stroll picks a new place.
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
    // The limit gets its kind back, unless it has ended meanwhile.
    if (m_skillLimit && m_skillLimit->iState == LimitParam::Silenced) m_skillLimit->iState = m_previousLimitKind;
    m_skillLimit = nullptr;
    // A character that isn't meant to be visible stays hidden, together with its effects.
    if (m_actor->Visiable) {
        if (m_actor->IsSeen()) m_actor->ShowSelf();
        ShowEffect();
    }
    m_actor->StopMove(false);
    engine::Runtime::Current().Destroy(std::exchange(m_SheepObj, nullptr));
}

void SheepState::OnDisabled() {
    TimerState::OnDisabled();
    m_skillLimit = nullptr;
    engine::Runtime::Current().Destroy(std::exchange(m_SheepObj, nullptr));
}

// --- Afraid

void FearState::OnRun() {
    // Each call picks a new random direction, which makes the running look aimless.
    Stroll(*m_actor);
    m_actor->PlayAction("run", true);
}

void FearState::Exit(const StateParameter& next) {
    TimerState::Exit(next);
    m_actor->StopMove(false);
}

// --- Of stone

void StoneState::Enter() {
    // This class sets no timer of its own, so it doesn't end the state by itself.
    if (auto* clips = Owner().FindBelow<engine::ClipPlayer>()) clips->StopAll();
}

}  // namespace QEND
