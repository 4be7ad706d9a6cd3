/*
 * Holds what NPCs and other players have in common: walks led by a story, an optional behavior
 * agent, and two ways back to life. NavigateTo starts a walk by preparing a PlayerAutoMove,
 * switching to the running animation and giving it the goal; SetScriptedWalk(false) ends it.
 * DoRevive asks the state machine for leave, while ForceToRevive enters the state directly.
 */
#include "actor/PersonObj.h"

#include "actor/ActorCasts.h"
#include "actor/ActorHealth.h"
#include "engine/behavior/BehaviorAgent.h"
#include "motion/PlayerMove.h"
#include "motion/StateParameter.h"

namespace QEND {

void PersonObj::Describe(engine::Type<PersonObj>& type) {
    using Self = PersonObj;
    type.Base<ActorObj>()
        .ScriptOnlyFields<&Self::LoadIndex>()
        .Property<&Self::NavGate, &Self::SetScriptedWalk>()
        .Properties<&Self::PlayerAgent>()
        .Methods<&Self::InitPlayerPVPAgent, &Self::NeedAIMode, &Self::setAutoMove, &Self::InitAutoMove,
                 &Self::AutoCancelTarget, &Self::DoRevive>();
}

void PersonObj::Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction, bool isNpc) {
    ActorObj::Init(resID, configID, serverID, strEnterAction, isNpc);
    mBaseAttr->SetSpeed(defaultSpeed);
    m_bNavGate = false;
    LoadIndex = 0;
    InitAutoMove();
}

void PersonObj::SetScriptedWalk(bool isScriptedWalk) {
    // The old walk is ended while m_bNavGate still has its former value.
    if (!isScriptedWalk) EndScriptedWalk();
    m_bNavGate = isScriptedWalk;
    PlayAction(isScriptedWalk ? StateParameter::ANI_NAME_RUN : StateParameter::ANI_NAME_STAND, true);
}

engine::Ref<engine::BehaviorAgent> PersonObj::PlayerAgent() {
    // Only a found agent is remembered; without one, each call searches again.
    if (!m_actorAI) m_actorAI = GetComponent<engine::BehaviorAgent>();
    return m_actorAI;
}

void PersonObj::InitPlayerPVPAgent() {
    // PlayerAgent() also fills m_actorAI, which is why the field can be used right after it.
    if (PlayerAgent()) m_actorAI->SetEnabled(false);
}

// --- Led by a story

void PersonObj::setAutoMove() {
    auto* mover = Owner().GetOrAddComponent<PlayerAutoMove>();
    m_AutoMove = mover;
    mover->SetAgentEnable(true);
    mover->SetMoveSpeed(6);
    m_bAutoMove = true;
}

void PersonObj::InitAutoMove() {
    // Init doesn't reset m_bAutoMove itself. If it is set, the mover is prepared again; if not, a
    // mover that is already on the body is switched off.
    if (m_bAutoMove)
        setAutoMove();
    else if (auto* mover = GetComponent<PlayerAutoMove>())
        mover->SetAgentEnable(false);
}

void PersonObj::NavigateTo(const engine::Vec3& pos) {
    Casts().RunsToAttack = false;  // whatever he was on his way to
    // The former movement is stopped before the new one is set up, so that the stop doesn't hit
    // the new walk. setAutoMove has to precede MovePos, since it fills m_AutoMove.
    StopMove(false);
    setAutoMove();
    SetScriptedWalk(true);
    m_AutoMove->MovePos(pos);
}

void PersonObj::AutoCancelTarget() {
    // Takes back a call of this method that is still scheduled, which might otherwise drop a
    // target chosen later.
    CancelScheduled<&PersonObj::AutoCancelTarget>();
    SelectTarget(nullptr);
}

// --- Alive again

void PersonObj::DoRevive() {
    // If the change of state is refused, neither health nor bar is touched.
    if (!RequestChangeState(StateParameter::ForRevival())) return;
    Recover(true);
    if (!Health) return;
    Health->OnResetHP();
    Health->OnCreateHPBar();  // that was gone with his death
}

void PersonObj::ForceToRevive() {
    // The character's death has set its health to 0. If it is above 0 now, the server has told it since, and that value
    // stays.
    const int64_t serverHealth = IsDeath() ? curHp() : 0;
    ActorObj::ForceToRevive();
    EnterState(StateParameter::ForRevival());
    Recover(false);
    // Comes after Recover, which would otherwise have the last word. If the server has told 300,
    // he ends with 300; if the value was 0, what Recover has set remains.
    if (serverHealth > 0) SetcurHp(serverHealth);
    if (Health) Health->OnCreateHPBar();
}

}  // namespace QEND
