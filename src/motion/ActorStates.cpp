/*
 * Each state picks the clips that its character plays. Some ask once on entering, others again in
 * each frame, which brings a clip back after it has ended or another has replaced it.
 */
#include "motion/ActorStates.h"

#include "actor/ActorObj.h"
#include "engine/object/Runtime.h"

namespace QEND {
namespace {

constexpr double idleAfter = 10;  // seconds

}  // namespace

// --- Standing

void StandState::Enter() {
    lastTime = engine::Runtime::Current().Time().time;
    standAin = m_actor->ModelClip("san_idle", "stand");
    idleAni = m_actor->ModelClip("san_born", "idle");
    m_actor->PlayAction(standAin, true);
}

void StandState::FrameUpdate() {
    double now = engine::Runtime::Current().Time().time;
    // Someone who has stood since second 2 gets the idle clip just after second 12, and the count
    // begins anew. The branch below leaves an NPC's idle clip to play out instead of replacing it
    // at once.
    if (now - lastTime > idleAfter) {
        lastTime = now;
        m_actor->PlayAction(idleAni, true);
    } else if (m_actor->mActorType != AT_NPC || !m_actor->IsPlayingAction(idleAni)) {
        m_actor->PlayAction(standAin, true);
    }
}

// --- Running

void MovingState::Enter() { m_actor->PlayAction(m_actor->ModelClip("san_walk"), true); }

void RunState::Exit(const StateParameter& next) {
    // From one run to the next the movement goes on without a break.
    if (next.state != AS_RUN) m_actor->StopMove(false);
}

// --- Cutscenes

void StoryStandState::Enter() { FrameUpdate(); }
void StoryStandState::FrameUpdate() { m_actor->PlayAction("idle", true); }

void StoryPlayAnimState::Enter() { m_actor->PlayAction(CurParam.animInStory, true); }

void StoryPlayAnimLoopState::Enter() { FrameUpdate(); }
void StoryPlayAnimLoopState::FrameUpdate() { m_actor->PlayAction(CurParam.animInStory, true); }

}  // namespace QEND
