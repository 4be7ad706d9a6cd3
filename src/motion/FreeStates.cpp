/*
 * Implements the states of an actor outside of combat: appearing, standing, moving, gathering,
 * aiming and acting in cutscenes. Enter picks and starts a clip, FrameUpdate keeps the right one
 * playing where that can change, and Exit takes back what the state has switched. Appearing and
 * gathering end by themselves: they schedule a method for the length of their clip, and it makes
 * the actor stand.
 */
#include "motion/FreeStates.h"

#include "actor/ActorCasts.h"
#include "actor/ActorForcedMotion.h"
#include "actor/ActorHolds.h"
#include "actor/ActorObj.h"
#include "actor/ActorOutfit.h"
#include "combat/SkillMgr.h"
#include "config/SkillConfig.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "motion/ActorState.h"
#include "scene/StoryMgr.h"

namespace QEND {
namespace {

constexpr double idleDelaySeconds = 10;

}  // namespace

EnterState::EnterState() : UntouchableState(AS_ENTER) {}
FitState::FitState() : UntouchableState(AS_FIT) {}
StandState::StandState() : IActorState(AS_STAND) {}
RunState::RunState() : MovingState(AS_RUN) {}
CollectState::CollectState() : IActorState(AS_COLLECT) {}
AimingState::AimingState() : IActorState(AS_AIMING) {}
StoryStandState::StoryStandState() : StoryState(AS_STORY_STAND) {}
StoryPlayAnimState::StoryPlayAnimState() : StoryState(AS_STORY_PLAY_ANIM) {}
StoryPlayAnimLoopState::StoryPlayAnimLoopState() : StoryState(AS_STORY_PLAY_ANIM_LOOP) {}

// --- Out of everybody's reach

void UntouchableState::Describe(engine::Type<UntouchableState>& type) {
    type.Base<IActorState>().Methods<&UntouchableState::EndEnterState>();
}

void UntouchableState::PlayClipThenStand(const std::string& clip, float seconds) {
    // A length of 0 would end the state at once, so half a second is the least for a clip without
    // a length.
    if (seconds <= 0) seconds = 0.5f;
    m_actor->PlayAction(clip, false);
    // Protection and timer get the same number of seconds, so the actor is not left open to damage
    // before the state is due to end.
    m_actor->Holds().ProtectFromDamage(seconds);
    m_actor->ForcedMotion().TrySetCollidersEnabled(false);
    m_isNonControl = true;
    Schedule<&UntouchableState::EndEnterState>(seconds);
}

void UntouchableState::EndEnterState() {
    // This can also be called before the time is up, as EndEnterStateFromCamera does. The timer
    // must not fire again then and make the actor stand in the middle of something else.
    CancelScheduled<&UntouchableState::EndEnterState>();
    m_isNonControl = false;
    if (!m_actor) return;
    m_actor->Stand();
    CoreEntry::gEventMgr()->TriggerEvent(GE_ACTOR_CAN_BEHIT, EventParameter::Get(m_actor->EntityID));
}

void UntouchableState::Exit(const StateParameter&) {
    // Repeated here because the state can be left by another way than EndEnterState.
    m_isNonControl = false;
    m_actor->ForcedMotion().TrySetCollidersEnabled(true);
}

void EnterState::Describe(engine::Type<EnterState>& type) {
    type.Base<UntouchableState>().Methods<&EnterState::EndEnterStateFromCamera>();
}

void EnterState::Enter() {
    const std::string& clip = m_actor->enterAction;
    // The "stand" clip is no real entrance, so its length is not asked for; 0 becomes half a
    // second in PlayClipThenStand.
    PlayClipThenStand(clip, clip == "stand" ? 0 : m_actor->GetActionLength(clip));
}

void EnterState::EndEnterStateFromCamera(ActorObj* actorbase) {
    // Without an actor EndEnterState would return before it makes anybody stand or raises its
    // event, so the one passed in is used if the state has none.
    if (!m_actor) m_actor = actorbase;
    EndEnterState();
}

void FitState::Enter() { PlayClipThenStand("fit", m_actor->GetActionLength("fit")); }

// --- Standing

void StandState::Enter() {
    lastTime = GameTime();
    standAin = m_actor->ModelClip("san_idle", "stand");
    idleAni = m_actor->ModelClip("san_born", "idle");
    m_actor->PlayAction(standAin, true);
}

void StandState::FrameUpdate() {
    if (GameTime() - lastTime > idleDelaySeconds) {
        // The count starts again even if the actor rides or has a wing and the idle clip is left
        // out. After dismounting he may therefore stand up to 10 more seconds before it plays.
        lastTime = GameTime();
        if (!m_actor->Outfit().IsRiding() && !m_actor->Outfit().HasWing()) m_actor->PlayAction(idleAni, true);
    } else if (!m_actor->IsPlayingAction(idleAni)) {
        m_actor->PlayAction(standAin, true);
    }
}

// --- On the way

void MovingState::Enter() {
    const ActorType type = m_actor->mActorType;
    // These kinds get no walk clip, and m_castClip is left as it is.
    if (type == AT_TRAP || type == AT_SCENE_BUFF || m_actor->m_bIsTower) return;
    const int32_t skillID = m_actor->Casts().CurrentSkillID;
    // A skill that cannot be interrupted keeps its clip while the actor moves. For other skills
    // m_castClip is empty and the walk clip starts at once.
    const bool castsOnTheWay = skillID > 0 && IsUninterruptible(SkillRow(skillID));
    m_castClip = castsOnTheWay ? Column<std::string>(SkillMgr::GetSkillActon(skillID), "animation") : "";
    PlayWalkClipUnlessCasting();
}

void MovingState::FrameUpdate() {
    // A clip name still stored means that the walk clip is waiting for the cast to end. Once it
    // has started the name is cleared, and nothing is left to do here.
    if (!m_castClip.empty()) PlayWalkClipUnlessCasting();
}

void MovingState::PlayWalkClipUnlessCasting() {
    if (!m_castClip.empty() && m_actor->IsPlayingAction(m_castClip)) return;
    m_castClip.clear();
    const bool strolls = StoryMgr::IsInStory() && m_actor->Casts().CurrentSkillID <= 0;
    m_actor->PlayAction(m_actor->ModelClip("san_walk", strolls ? "walk" : ""), true);
}

void RunState::Exit(const StateParameter& next) {
    // A new run that follows on this one must go on moving; StopMove here would end the way it has
    // just been given.
    if (next.state == AS_RUN) return;
    m_actor->StopMove(false);
    m_actor->OnExitState(AS_RUN);
}

// --- Gathering

void CollectState::Describe(engine::Type<CollectState>& type) {
    type.Base<IActorState>().Methods<&CollectState::AutoExitState>();
}

void CollectState::Enter() {
    m_actor->Outfit().Dismount();
    m_actor->PlayAction("open", true);
    // The state lasts for one length of the clip, whatever the gathering bar shows.
    Schedule<&CollectState::AutoExitState>(m_actor->GetActionLength("open"));
}

void CollectState::AutoExitState() {
    if (m_actor) m_actor->Stand();
}

// --- Aiming

void AimingState::Enter() { m_actor->PlayAction("stand", true); }

void AimingState::Exit(const StateParameter&) {
    if (CurParam.skillID > 0) m_actor->Casts().HideSkillScope(CurParam.skillID);
}

// --- Cutscenes

void StoryState::Enter() {
    // Only the player's own character gets off his mount for a cutscene; others stay as they are.
    if (m_actor->IsMainPlayer()) m_actor->Outfit().Dismount();
    m_actor->PlayAction(Clip(), true);
}

// Clip() is asked again in each frame, so a clip changed during the scene takes effect without
// entering the state anew.
void StoryStandState::FrameUpdate() { m_actor->PlayAction(Clip(), true); }

void StoryPlayAnimLoopState::FrameUpdate() { m_actor->PlayAction(Clip(), true); }

}  // namespace QEND
