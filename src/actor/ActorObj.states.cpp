// The states of a character, and the changes between them.
#include "actor/ActorObj.h"
#include "actor/ActorCasts.h"
#include "actor/ActorHits.h"
#include "actor/ActorHolds.h"
#include "actor/ActorOutfit.h"
#include "config/ConfigManager.h"
#include "config/ConstsConfig.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "data/TaskMgr.h"
#include "motion/ActorState.h"
#include "motion/AttackState.h"
#include "motion/BehitState.h"
#include "motion/ControlStates.h"
#include "motion/DeathState.h"
#include "motion/FreeStates.h"
#include "motion/RunToAttackState.h"

namespace QEND {
namespace {

// Gives every state type the same plain function signature, so that one table can hold them all.
// The component is added to the body on the first request, so merely asking for a state can attach
// it.
template <class T>
IActorState* GetOrAddState(engine::SceneObject& body) {
    return body.GetOrAddComponent<T>();
}

// The component of each state, by its number.
constexpr IActorState* (*stateGetters[])(engine::SceneObject& body) = {
    nullptr,
    GetOrAddState<EnterState>,
    GetOrAddState<StandState>,
    GetOrAddState<RunState>,
    GetOrAddState<DeathState>,
    GetOrAddState<AttackState>,
    GetOrAddState<BehitState>,
    GetOrAddState<DizzyState>,
    GetOrAddState<LimitState>,
    GetOrAddState<SheepState>,
    GetOrAddState<RunToAttackState>,
    GetOrAddState<FearState>,
    GetOrAddState<AimingState>,
    GetOrAddState<StoneState>,
    GetOrAddState<CollectState>,
    GetOrAddState<StoryStandState>,
    GetOrAddState<StoryPlayAnimState>,
    GetOrAddState<StoryPlayAnimLoopState>,
    GetOrAddState<FitState>,
};

bool IsStandOrRun(ACTOR_STATE state) { return state == AS_STAND || state == AS_RUN; }

// Returns a time from the table of constants, in seconds.
float ConstantSeconds(int32_t id) { return ConfigManager::Instance().Consts().GetValue<float>(id, "fval"); }

}  // namespace

// Both overloads of RequestChangeState and of TestCanDo are bound with their signature spelled
// out, as the bare member pointer would be ambiguous.
void ActorObj::DescribeStates(engine::Type<ActorObj>& type) {
    type.Properties<&ActorObj::curActorState>()
        .Method("GetCurState", &ActorObj::curActorState)
        .Methods<&ActorObj::GetCurStateToNumber>()
        .Properties<&ActorObj::mActorState, &ActorObj::IsNonControl>()
        .Methods<&ActorObj::GetActorState>()
        .Method<ActorObj, bool, const StateParameter&>("RequestChangeState", &ActorObj::RequestChangeState)
        .Method<ActorObj, void, ACTOR_STATE>("RequestChangeState", &ActorObj::RequestChangeState)
        .Methods<&ActorObj::ChangeState, &ActorObj::EnterState, &ActorObj::OnExitState, &ActorObj::CanChangeState>()
        .Method<ActorObj, bool, const StateParameter&>("TestCanDo", &ActorObj::TestCanDo)
        .Method<ActorObj, bool, int32_t>("TestCanDo", &ActorObj::TestCanDo)
        .Methods<&ActorObj::IsDeath, &ActorObj::IsHitDownState, &ActorObj::CanChangeAttack, &ActorObj::IsInEndure>()
        .Method("IsActorEndure", &ActorObj::AlwaysFalse)
        .Property("IsGod", &ActorObj::AlwaysFalse, &ActorObj::NoOpSetIsGod)
        .Method("IsUseServerDeath", &ActorObj::AlwaysFalse)
        .Methods<&ActorObj::GetDeathDuration>();
}

// AS_NONE stands for a character that has not entered a state yet.
ACTOR_STATE ActorObj::curActorState() const { return m_IActorState ? m_IActorState->m_state : AS_NONE; }

// The number is the index into stateGetters, so the table must keep the order of ACTOR_STATE. With
// its 19 entries, 18 gives the FitState, while 19 or AS_NONE gives null.
IActorState* ActorObj::GetActorState(int32_t state) const {
    return state > AS_NONE && state < std::ssize(stateGetters) ? stateGetters[state](Owner()) : nullptr;
}

// The asking way into a state: the present one and the holds may refuse, and false then means that
// nothing was entered. The very first state has nothing to leave and skips these checks.
bool ActorObj::RequestChangeState(const StateParameter& param) {
    bool isFirstState = !m_IActorState;
    // Noted before any check, so a blow that is refused below still counts as the last one.
    if (param.state == AS_BEHIT || param.state == AS_DEATH) {
        Hits().LastSkillID = param.skillID;
        Hits().LastAttacker = param.AttackActor;
    }
    if (!GetActorState(param.state)) return false;
    if (!isFirstState) {
        if (param.state == AS_BEHIT && IsProtectedBeforeSkillWhenBeHit) return false;
        // Both must agree: the present state, and the holds on the character. A refusal is
        // reported to the present state, which stays in place.
        if (!CanChangeState(param) || !TestCanDo(param)) {
            m_IActorState->OnNextRefused(param);
            return false;
        }
        // Comes before the skill numbers change below, so the state being left still finds the old
        // CurrentSkillID.
        m_IActorState->OnExit(param);
    }

    int32_t skill = param.skillID;
    if (param.state == AS_ATTACK) {
        // A composed skill takes the place of the requested one. If skillID is 10 and
        // composeSkillID is 20, CurrentSkillID becomes 20, while param goes on to EnterState with
        // its 10.
        if (!isFirstState && param.isComposeSkill && param.composeSkillDesc && m_AttackState->IsUseComposeSkill()) {
            skill = param.composeSkillDesc->composeSkillID;
            Casts().NextClipStartSeconds = param.composeSkillDesc->startTime;
        }
        Casts().CurrentSkillID = skill;
        if (isFirstState) log::Info("clear  skill ID 66666666 :{0}", skill);
    } else if (param.state == AS_RUN_TO_ATTACK) {
        // CurrentSkillID stays as it is during the run; the skill to follow is kept apart.
        Casts().SkillAfterRun = skill;
    }
    EnterState(param);
    if (isFirstState) return true;

    // lastState still holds the state of the previous request here, so it must not be updated
    // before this test. The current state is asked for anew because OnEnter may have moved on.
    if (IsMainPlayer() && m_TeamType == 1 && IsStandOrRun(lastState) && lastState != curActorState() &&
        TaskMgr::bRunAndTasking()) {
        auto eventParameter = EventParameter::Get();
        // The event gets its own copy, as param may be a temporary of the caller, like the one in
        // ChangeState.
        eventParameter->objParameter = engine::Ptr<engine::Record>(engine::New<StateParameter>(param));
        CoreEntry::gEventMgr()->TriggerEvent(GE_CC_CurMoveState, eventParameter);
    }
    lastState = param.state;
    return true;
}

// Asking for the state he is already in does nothing here, whereas ChangeState would pass such a
// request on.
void ActorObj::RequestChangeState(ACTOR_STATE stateID) {
    if (stateID != curActorState()) ChangeState(stateID);
}

// Changes the state without asking anyone. Callers who need permission go through
// RequestChangeState; an unknown state number leaves the present state running.
void ActorObj::EnterState(const StateParameter& param) {
    IActorState* next = GetActorState(param.state);
    if (!next) return;
    ACTOR_STATE previous = curActorState();
    // The present state ends even if it allows no other: this is how ForceToRevive gets somebody out of death.
    if (m_IActorState) m_IActorState->OnExit(param);
    // The new state and its parameters are in place before OnEnter, so code called from there
    // already sees them, and may itself change the state again.
    m_IActorState = next;
    next->CurParam = param;
    next->OnEnter(this);
    if (!IsMainPlayer()) return;

    // Entering it may have led on to another one.
    ACTOR_STATE current = curActorState();
    // Leaving a run clears m_FlyCD, and starting one with wings, while not flying, sets it.
    // Entering a run from a run leaves it alone.
    if (current != previous) {
        if (previous == AS_RUN)
            m_FlyCD = 0;
        else if (current == AS_RUN && Outfit().HasWing() && !m_IsInFly)
            m_FlyCD = ConstantSeconds(404);
    }
    // For the main player, whatever is neither standing nor running counts as fighting.
    if (!IsStandOrRun(current)) {
        // A clip of a film (StoryState) does not end the walk on which a script has sent him.
        if (!dynamic_cast<StoryState*>(m_IActorState.Get())) EndScriptedWalk();
        m_OutFightCD = 0;
        m_IsInFight = true;
        m_IsInFly = false;
        // A player who has floated on his wings stands on the ground from now on.
        if (GetCurPlayAction() == StateParameter::ANI_NAME_FLY_STAND) PlayAction("stand", true);
    } else if (m_IsInFight && !IsStandOrRun(previous)) {
        // Set only on the way back from a fighting state: attack to stand sets it, and a later
        // change from stand to run does not set it again. m_IsInFight itself stays true here.
        m_OutFightCD = ConstantSeconds(405);
    }
}

bool ActorObj::CanChangeState(const StateParameter& stateParm) const {
    return m_IActorState && m_IActorState->CanChangeState(stateParm);
}

bool ActorObj::TestCanDo(const StateParameter& param) const { return Holds().IsAllowed(param); }
bool ActorObj::TestCanDo(int32_t skillID) const { return TestCanDo(StateParameter(AS_ATTACK, skillID)); }
// Asks only the holds, not the present state, so a character can be unrooted and still be refused
// a run.
bool ActorObj::IsRooted() const { return !TestCanDo(StateParameter(AS_RUN)); }
bool ActorObj::IsNonControl() const { return !m_IActorState || m_IActorState->IsNonControl(); }
bool ActorObj::ChangeState(ACTOR_STATE state) { return RequestChangeState(StateParameter(state)); }
bool ActorObj::Stand() { return ChangeState(AS_STAND); }
bool ActorObj::Run() { return ChangeState(AS_RUN); }
bool ActorObj::FallDead() { return ChangeState(AS_DEATH); }
// Unlike FallDead, this cannot be refused. It also bypasses the bookkeeping of RequestChangeState,
// so LastAttacker and lastState keep their values.
void ActorObj::ForceDeathState() { EnterState(StateParameter(AS_DEATH)); }
bool ActorObj::IsStanding() const { return curActorState() == AS_STAND; }
bool ActorObj::IsRunning() const { return curActorState() == AS_RUN; }
bool ActorObj::IsRunningToAttack() const { return curActorState() == AS_RUN_TO_ATTACK; }
bool ActorObj::IsAttacking() const { return curActorState() == AS_ATTACK; }
bool ActorObj::IsDeath() const { return curActorState() == AS_DEATH; }
bool ActorObj::IsInEndure() const { return IsAttacking() && !CanChangeAttack(); }
bool ActorObj::IsHitDownState() const { return curActorState() == AS_BEHIT && m_BehitState->m_isHitDownState; }
// Without an attack state there is nothing to interrupt, so the answer is true.
bool ActorObj::CanChangeAttack() const { return !m_AttackState || m_AttackState->CanChangeAttack(); }

}  // namespace QEND
