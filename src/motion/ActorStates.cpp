#include "motion/ActorStates.h"

#include "actor/ActorObj.h"
#include "engine/object/Runtime.h"

namespace QEND {
namespace {

constexpr double idleAfter = 10;  // seconds

}  // namespace

void StateParameter::Describe(engine::Type<StateParameter>& type) {
    type.Constructor<>()
        .State("state", &StateParameter::state)
        .State("skillID", &StateParameter::skillID)
        .State("animInStory", &StateParameter::animInStory);
}

void IActorState::Describe(engine::Type<IActorState>& type) {
    type.Base<engine::Component>().State("m_state", &IActorState::m_state).State("m_actor", &IActorState::m_actor);
}

// --- Standing

void StandState::OnEnter() {
    lastTime = engine::Runtime::Current().Time().time;
    standAin = m_actor->ModelClip("san_idle", "stand");
    idleAni = m_actor->ModelClip("san_born", "idle");
    m_actor->PlayAction(standAin, true);
}

void StandState::FrameUpdate() {
    double now = engine::Runtime::Current().Time().time;
    if (now - lastTime > idleAfter) {
        lastTime = now;
        m_actor->PlayAction(idleAni, true);
    } else if (m_actor->mActorType != AT_NPC || !m_actor->IsPlayingAction(idleAni)) {
        m_actor->PlayAction(standAin, true);
    }
}

// --- Running

void RunState::OnEnter() { m_actor->PlayAction(m_actor->ModelClip("san_walk"), true); }

void RunState::OnExit(const StateParameter& next) {
    if (next.state != AS_RUN) m_actor->StopMove(false);
}

bool RunState::CanChangeState(const StateParameter& next) const {
    return next.state != AS_BEHIT || !m_actor->IsMainPlayer();
}

// --- Cutscenes

void StoryStandState::FrameUpdate() { m_actor->PlayAction("idle", true); }

void StoryPlayAnimState::OnEnter() { m_actor->PlayAction(CurParam.animInStory, true); }

}  // namespace QEND
