// Which state may follow which: the one table for all of them.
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

using Answer = bool (*)(const IActorState& now, const StateParameter& next);

bool Always(const IActorState&, const StateParameter&) { return true; }
bool Never(const IActorState&, const StateParameter&) { return false; }
bool WhenFree(const IActorState& now, const StateParameter&) { return !now.m_isNonControl; }
bool WhenLetGo(const IActorState& now, const StateParameter&) {
    return !static_cast<const TimerState&>(now).IsHolding();
}
bool WhenUnprotected(const IActorState& now, const StateParameter&) { return !now.m_isNonControlProtect; }
// A hit does not stop the main player while he runs.
bool NotThePlayer(const IActorState& now, const StateParameter&) {
    return !now.m_actor || !now.m_actor->IsMainPlayer();
}
bool ToRevive(const IActorState&, const StateParameter& next) { return next.skillID == StateParameter::reviveSkillID; }

// After a hit has shown for a moment, a state that held the character before goes on.
bool WhenNobodyHolds(const IActorState& now, const StateParameter& next) {
    if (!WhenFree(now, next)) return false;
    return !now.m_actor || dynamic_cast<HoldingState*>(now.m_actor->GetActorState(next.state)) ||
           !now.m_actor->Holds().FindCurrentOrNextHold();
}

bool WhenABuffStunsOrFree(const IActorState& now, const StateParameter& next) {
    const auto& limit = now.m_actor->Holds().Limit;
    return (limit && limit->iState == LimitParam::StunnedByBuff) || WhenFree(now, next);
}

// --- Out of an attack. One without a skill holds nobody.

const AttackState& Attack(const IActorState& now) { return static_cast<const AttackState&>(now); }

bool WhenNotInABlow(const IActorState& now, const StateParameter&) {
    return !Attack(now).m_curSkillBase || !now.IsEndure();
}

bool WhenCastOnTheRun(const IActorState& now, const StateParameter& next) {
    return IsUninterruptible(Attack(now).SkillDesc()) || WhenNotInABlow(now, next);
}

bool WhenOneCastFollows(const IActorState& now, const StateParameter& next) {
    const auto& skill = Attack(now).m_curSkillBase;
    if (!skill || skill->IsSubSkill(next.skillID)) return true;
    if (next.isComposeSkill && next.composeSkillDesc)
        return now.m_actor->Casts().CanCompose(next.composeSkillDesc->changeTime);
    return !now.m_actor->IsMainPlayer() || !now.IsEndure();
}

bool WhenHitsStopIt(const IActorState& now, const StateParameter& next) {
    const ActorObj& actor = *now.m_actor;
    if (!Attack(now).m_curSkillBase) return true;
    if (actor.mActorType == AT_MONSTER) return next.IsHitBack || Column<bool>(Attack(now).SkillDesc(), "stop_casting");
    return actor.mActorType == AT_BOSS && actor.Hits().IsGuardBroken() &&
           actor.GetCurActionTime(actor.GetCurPlayAction()) >= 0.1f;
}

constexpr ACTOR_STATE anything = AS_NONE;

// The first row that fits decides. A change for which there is no row is allowed.
// clang-format off
constexpr struct {
    ACTOR_STATE now, next;
    Answer answer;
} rules[] = {
    {AS_ENTER, AS_DEATH, Always},
    {AS_ENTER, AS_STONE, Always},
    {AS_ENTER, anything, WhenFree},
    {AS_FIT, AS_DEATH, Always},
    {AS_FIT, AS_STONE, Always},
    {AS_FIT, anything, WhenFree},
    {AS_RUN, AS_BEHIT, NotThePlayer},
    {AS_RUN_TO_ATTACK, AS_BEHIT, NotThePlayer},
    {AS_DEATH, AS_STAND, ToRevive},
    {AS_DEATH, anything, Never},
    {AS_ATTACK, AS_DEATH, Always},
    {AS_ATTACK, AS_RUN, WhenCastOnTheRun},
    {AS_ATTACK, AS_ATTACK, WhenOneCastFollows},
    {AS_ATTACK, AS_BEHIT, WhenHitsStopIt},
    {AS_ATTACK, anything, WhenNotInABlow},
    {AS_BEHIT, AS_DEATH, Always},
    {AS_BEHIT, AS_BEHIT, WhenUnprotected},
    {AS_BEHIT, anything, WhenNobodyHolds},
    {AS_DIZZY, AS_DEATH, Always},
    {AS_DIZZY, anything, WhenFree},
    {AS_LIMIT, AS_DEATH, Always},
    {AS_LIMIT, AS_BEHIT, WhenABuffStunsOrFree},
    {AS_LIMIT, anything, WhenFree},
    {AS_SHEEP, AS_DEATH, Always},
    {AS_SHEEP, anything, WhenLetGo},
    {AS_FEAR, AS_DEATH, Always},
    {AS_FEAR, anything, WhenLetGo},
    {AS_AIMING, AS_ATTACK, Always},
    {AS_AIMING, AS_BEHIT, Always},
    {AS_AIMING, anything, Never},
    {AS_STONE, anything, Never},
};
// clang-format on

}  // namespace

bool IActorState::CanChangeState(const StateParameter& next) const {
    for (const auto& rule : rules) {
        if (rule.now == m_state && (rule.next == next.state || rule.next == anything)) return rule.answer(*this, next);
    }
    return true;
}

}  // namespace QEND
