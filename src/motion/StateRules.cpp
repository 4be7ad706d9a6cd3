// The table of the rules for which state may follow which.
#include <algorithm>

#include "actor/ActorCasts.h"
#include "actor/ActorHits.h"
#include "actor/ActorHolds.h"
#include "actor/ActorObj.h"
#include "config/SkillConfig.h"
#include "motion/ActorState.h"
#include "motion/AttackState.h"
#include "motion/TimerState.h"

namespace QEND {
namespace {

using Condition = bool (*)(const IActorState& now, const StateParameter& next);

bool Always(const IActorState&, const StateParameter&) { return true; }
bool Never(const IActorState&, const StateParameter&) { return false; }
bool WhenFree(const IActorState& now, const StateParameter&) { return !now.m_isNonControl; }
// The cast is valid only for a TimerState, so a row may use this only if its first state is one.
// The answer turns true as soon as PreExiting has set Param->iState to 0, even before the state is
// left.
bool WhenReleased(const IActorState& now, const StateParameter&) {
    return !static_cast<const TimerState&>(now).IsHolding();
}
bool WhenUnprotected(const IActorState& now, const StateParameter&) { return !now.m_isNonControlProtect; }
// A hit does not stop the main player while he runs.
bool UnlessMainPlayer(const IActorState& now, const StateParameter&) {
    // A state without an actor counts as not being the main player, so the hit is let through.
    return !now.m_actor || !now.m_actor->IsMainPlayer();
}
bool WhenRevived(const IActorState&, const StateParameter& next) {
    return next.skillID == StateParameter::reviveSkillID;
}

// After a hit has shown for a moment, a state that held the character before goes on.
bool WhenFreeAndNotHeld(const IActorState& now, const StateParameter& next) {
    if (!WhenFree(now, next)) return false;
    // A HoldingState may always follow here, since it is itself a hold. Anything else, such as
    // standing, is refused while a current or next hold exists, or the character would come free
    // too early.
    return !now.m_actor || dynamic_cast<HoldingState*>(now.m_actor->GetActorState(next.state)) ||
           !now.m_actor->Holds().FindCurrentOrNextHold();
}

bool WhenStunnedByBuffOrFree(const IActorState& now, const StateParameter& next) {
    const auto& limit = now.m_actor->Holds().Limit;
    // A stun by a buff lets the hit show even while m_isNonControl is set; any other limit has to
    // be free first.
    return (limit && limit->iState == LimitParam::StunnedByBuff) || WhenFree(now, next);
}

// --- Out of an attack. One without a skill holds nobody.

const AttackState& AsAttackState(const IActorState& now) { return static_cast<const AttackState&>(now); }

bool UnlessEnduring(const IActorState& now, const StateParameter&) {
    return !AsAttackState(now).m_curSkillBase || !now.IsEndure();
}

bool WhenCastAllowsRunning(const IActorState& now, const StateParameter& next) {
    // If IsUninterruptible is true for the skill, running is allowed without asking IsEndure;
    // otherwise running follows the same rule as the other states.
    return IsUninterruptible(AsAttackState(now).SkillDesc()) || UnlessEnduring(now, next);
}

bool WhenNextCastMayFollow(const IActorState& now, const StateParameter& next) {
    const auto& skill = AsAttackState(now).m_curSkillBase;
    if (!skill || skill->IsSubSkill(next.skillID)) return true;
    // For a composed skill the time that the attack clip has played decides alone; IsEndure is not
    // asked.
    if (next.isComposeSkill && next.composeSkillDesc)
        return now.m_actor->Casts().HasAttackClipPlayedFor(next.composeSkillDesc->changeTime);
    // IsEndure holds back only the main player here; other characters may begin the next attack at
    // once.
    return !now.m_actor->IsMainPlayer() || !now.IsEndure();
}

bool WhenHitInterruptsCast(const IActorState& now, const StateParameter& next) {
    const ActorObj& actor = *now.m_actor;
    if (!AsAttackState(now).m_curSkillBase) return true;
    if (actor.mActorType == AT_MONSTER)
        return next.IsHitBack || Column<bool>(AsAttackState(now).SkillDesc(), "stop_casting");
    // A boss needs both: with a broken guard, a hit at 0.05 seconds of the present action is
    // refused and one at 0.2 seconds gets through. For an actor that is neither monster nor boss
    // this is false, so its skill goes on.
    return actor.mActorType == AT_BOSS && actor.Hits().IsGuardBroken() &&
           actor.GetCurActionTime(actor.GetCurPlayAction()) >= 0.1f;
}

constexpr ACTOR_STATE anyState = AS_NONE;

// The first row that fits decides. A change for which there is no row is allowed.
// clang-format off
constexpr struct {
    // Rows for a certain next state must stand above the anyState row of the same present state.
    // If {AS_DEATH, anyState, Never} came first, the row with WhenRevived would never be reached
    // and nobody could be revived. The wildcard works only in the second column.
    ACTOR_STATE now, next;
    Condition condition;
} rules[] = {
    {AS_ENTER, AS_DEATH, Always},
    {AS_ENTER, AS_STONE, Always},
    {AS_ENTER, anyState, WhenFree},
    {AS_FIT, AS_DEATH, Always},
    {AS_FIT, AS_STONE, Always},
    {AS_FIT, anyState, WhenFree},
    {AS_RUN, AS_BEHIT, UnlessMainPlayer},
    {AS_RUN_TO_ATTACK, AS_BEHIT, UnlessMainPlayer},
    {AS_DEATH, AS_STAND, WhenRevived},
    {AS_DEATH, anyState, Never},
    {AS_ATTACK, AS_DEATH, Always},
    {AS_ATTACK, AS_RUN, WhenCastAllowsRunning},
    {AS_ATTACK, AS_ATTACK, WhenNextCastMayFollow},
    {AS_ATTACK, AS_BEHIT, WhenHitInterruptsCast},
    {AS_ATTACK, anyState, UnlessEnduring},
    {AS_BEHIT, AS_DEATH, Always},
    {AS_BEHIT, AS_BEHIT, WhenUnprotected},
    {AS_BEHIT, anyState, WhenFreeAndNotHeld},
    {AS_DIZZY, AS_DEATH, Always},
    {AS_DIZZY, anyState, WhenFree},
    {AS_LIMIT, AS_DEATH, Always},
    {AS_LIMIT, AS_BEHIT, WhenStunnedByBuffOrFree},
    {AS_LIMIT, anyState, WhenFree},
    {AS_SHEEP, AS_DEATH, Always},
    {AS_SHEEP, anyState, WhenReleased},
    {AS_FEAR, AS_DEATH, Always},
    {AS_FEAR, anyState, WhenReleased},
    {AS_AIMING, AS_ATTACK, Always},
    {AS_AIMING, AS_BEHIT, Always},
    {AS_AIMING, anyState, Never},
    {AS_STONE, anyState, Never},
};
// clang-format on

}  // namespace

bool IActorState::CanChangeState(const StateParameter& next) const {
    for (const auto& rule : rules) {
        // The condition of the first fitting row is final: when it says no, later rows are not
        // tried.
        if (rule.now == m_state && (rule.next == next.state || rule.next == anyState))
            return rule.condition(*this, next);
    }
    // From AS_RUN to AS_STAND, for example, no row fits, so the change is allowed. A new state
    // that must hold its character therefore needs rows of its own.
    return true;
}

}  // namespace QEND
