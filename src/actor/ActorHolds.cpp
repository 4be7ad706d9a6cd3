/*
 * Keeps what others impose on a character. Stun, fear, limits and sheep are states: their Enter
 * methods lead to StartHold, which sets parameter and time before it requests the state, and
 * EnterNextHoldOrStand picks what goes on afterwards. Charm, disarm and damage protection are
 * flags that several sources can hold at once; a call scheduled by name ends each at the latest of
 * their times. Limits from AddLimit have no time and last until RemoveLimit. IsAllowed asks the
 * limits of every kind whether the character may do something.
 */
#include "actor/ActorHolds.h"
#include "actor/ActorHits.h"
#include "actor/ActorPart.h"
#include "core/Clock.h"
#include "core/Log.h"
#include "engine/base/Find.h"
#include "motion/ActorState.h"
#include "motion/TimerState.h"

namespace QEND {

void ActorHolds::Describe(engine::Type<ActorObj>& type) {
    // RemoveLimit has two script names: one undoes AddLimitParam, the other takes back the limit
    // that ForbidToUseSkill returned.
    ActorPart<&ActorObj::Holds>(type)
        .Field<&ActorHolds::Stun>("dizzyParam")
        .Field<&ActorHolds::Fear>("fearParam")
        .Field<&ActorHolds::Limit>("limitParam")
        .Field<&ActorHolds::Sheep>("sheepParam")
        .Field<&ActorHolds::IsCharmed>("m_bCharmState")
        .Field<&ActorHolds::TeamBeforeCharm>("m_OldTeamType")
        .Field<&ActorHolds::IsProtectedFromDamage>("IsRecoverHealth")
        .Method<&ActorHolds::EnterStun>("OnEnterDizzy")
        .Method<&ActorHolds::EnterFear>("OnEnterFear")
        .Method<&ActorHolds::EnterLimit>("OnEnterLimit")
        .Method<&ActorHolds::EnterSheep>("OnEnterSheep")
        .Method<&ActorHolds::SetTimerParam>("SetTimerStateParam")
        .Method<&ActorHolds::RestartHoldIfCurrent>("OnResetTimerState")
        .Method<&ActorHolds::Charm>("OnEnterCharm")
        .Method<&ActorHolds::EndCharm>("CharmExitState")
        .Method<&ActorHolds::Disarm>("OnEnterDisarm")
        .Method<&ActorHolds::EndDisarm>("DisarmExitState")
        .Method<static_cast<void (ActorHolds::*)(float)>(&ActorHolds::ProtectFromDamage)>("RecoverHealth")
        .Method<&ActorHolds::EndDamageProtection>("ResetRecoverHealth")
        .Method<&ActorHolds::AddLimit>("AddLimitParam")
        .Method<&ActorHolds::RemoveLimit>("RemoveLimiParam")
        .Method<&ActorHolds::ForbidSkills>("ForbidToUseSkill")
        .Method<&ActorHolds::RemoveLimit>("AllowToUseSkill");
}

ActorHolds::ActorHolds(ActorObj& actor) : m_actor(&actor) {}
ActorHolds::~ActorHolds() = default;
// Puts every field back to its initial value, without calling the End methods.
void ActorHolds::Reset() { *this = ActorHolds(*m_actor); }

// --- Into a state that holds it

void ActorHolds::EnterStun(const engine::Ptr<DizzyParam>& param) {
    Stun = param;
    // A stun starts even without a parameter, then with a minimum of 0 seconds. The state gets no
    // TimerStateParam.
    StartHold(AS_DIZZY, nullptr, param ? param->keepTime : 0);
}

void ActorHolds::EnterFear(const engine::Ptr<FearParam>& param) {
    Fear = param;
    // The parameter is stored in any case, but a time of 0 starts nothing, and towers don't flee.
    if (param && param->keepTime != 0 && !m_actor->m_bIsTower) StartHold(AS_FEAR, param, param->SecondsOrInfinity());
}

void ActorHolds::ClearLimits() {
    m_timedLimits.clear();
    Limit = nullptr;
}

void ActorHolds::EnterLimit(const engine::Ptr<LimitParam>& param) {
    // Lifts the current limit and those that wait beside it. Limits from AddLimit stay.
    if (!param || param->keepTime == 0) {
        ClearLimits();
        Limit = param;
        return;
    }
    if (m_actor->IsDeath()) return;  // it would outlast his death
    auto* state = static_cast<HoldingState*>(m_actor->GetActorState(AS_LIMIT));
    const bool isLimited = Limit && Limit->iState != LimitParam::None && state->SecondsLeft() > 0;
    // A limit that only forbids something lasts beside one that holds the character, each for its own time.
    if (isLimited && Limit->TakesControl() != param->TakesControl()) {
        const double now = GameTime();
        // Drops entries whose time is over; IsAllowed only skips them, so the list would grow.
        std::erase_if(m_timedLimits, [now](const auto& other) { return other.second <= now; });
        // If a limit that holds the character has 3 seconds left and one that only forbids comes
        // for 5, the state stays as it is and the new limit waits in the list until now + 5.
        if (Limit->TakesControl()) {
            m_timedLimits.emplace_back(param, now + param->SecondsOrInfinity());
            return;
        }
        // The reverse case: the forbidding limit moves to the list with the seconds it has left,
        // and the holding one takes over the state.
        m_timedLimits.emplace_back(Limit, now + state->SecondsLeft());
        // The remaining time now belongs to the list entry; the state has to start afresh with the
        // time of the new limit.
        state->MarkHoldEnded();
    }
    Limit = param;
    StartHold(AS_LIMIT, param, param->SecondsOrInfinity());
}

void ActorHolds::EnterSheep(const engine::Ptr<SheepParam>& param) {
    // A guarded boss can't be transformed, but a parameter with iState 0 gets through to him.
    if (!param || m_actor->m_bIsTower || (m_actor->Hits().IsGuardedBoss() && param->iState != 0)) return;
    if (m_actor->m_bStealthState) m_actor->OnStealthState(false, false);
    Sheep = param;
    if (param->keepTime != 0) return StartHold(AS_SHEEP, param, param->SecondsOrInfinity());
    param->iState = 0;
    // A time of 0 ends the transformation, but only if the character is in that state now; another
    // state must not be cut short.
    if (m_actor->curActorState() == AS_SHEEP) static_cast<HoldingState*>(m_actor->mActorState().Get())->EndHold();
}

void ActorHolds::StartHold(ACTOR_STATE state, const engine::Ptr<TimerStateParam>& param, double minSeconds) {
    if (m_actor->IsDeath()) return;
    auto* next = static_cast<HoldingState*>(m_actor->GetActorState(state));
    next->m_actor = m_actor;
    StateParameter request(state);
    SetTimerParam(request, param);
    // Set before it is clear whether the state can be entered now. If the request is refused, the
    // time still runs, and FindCurrentOrNextHold can choose this hold later.
    next->HoldAtLeast(minSeconds);
    const auto current = m_actor->mActorState();
    const auto* currentHold = dynamic_cast<HoldingState*>(current.Get());
    if (currentHold == next) {
        // The new parameter may take control where the last one didn't, or the reverse, so the
        // flag is worked out again.
        next->m_isNonControl = next->TakesControl();
        if (state == AS_LIMIT) return;  // the state that it is in shows the new limit from now on
    } else if (currentHold && currentHold->TakesControl() && !next->TakesControl()) {
        return;  // a limit that only forbids something must not free the character from another hold
    }
    if (current) current->Reset();
    m_actor->RequestChangeState(request);
}

// The hold that the character is in goes first. Otherwise the one with the most time left wins: of
// fear with 2 seconds and stun with 5, the stun. Holds that are over or only forbid something
// don't count.
HoldingState* ActorHolds::FindCurrentOrNextHold() const {
    HoldingState* next = nullptr;
    for (auto* state : m_actor->Owner().GetComponents<HoldingState>()) {
        if (state->SecondsLeft() == 0 || !state->TakesControl()) continue;
        if (state->IsEntered()) return state;
        if (!next || state->SecondsLeft() > next->SecondsLeft()) next = state;
    }
    return next;
}

void ActorHolds::EnterNextHoldOrStand() {
    const HoldingState* holder = FindCurrentOrNextHold();
    if (!holder)
        m_actor->Stand();
    else if (!holder->IsEntered())
        m_actor->EnterState(StateParameter(holder->m_state));
}

void ActorHolds::SetTimerParam(const StateParameter& state, const engine::Ptr<TimerStateParam>& param) {
    if (auto* timed = dynamic_cast<TimerState*>(m_actor->GetActorState(state.state))) timed->Param = param;
}

void ActorHolds::RestartHoldIfCurrent(ACTOR_STATE state) {
    if (m_actor->curActorState() != state) return;
    if (auto* timed = dynamic_cast<TimerState*>(m_actor->mActorState().Get())) timed->ResetTimer();
}

// --- For a while, by several

namespace {

struct EndMethod {
    const char* name;  // the character's method that is called when the time is over
    void (ActorHolds::*call)();
};
// Must be in the order of HoldKind, whose value is the index. The names must match those in
// Describe, because the character schedules and cancels the calls by name.
constexpr EndMethod endMethods[] = {{"CharmExitState", &ActorHolds::EndCharm},
                                    {"DisarmExitState", &ActorHolds::EndDisarm},
                                    {"ResetRecoverHealth", &ActorHolds::EndDamageProtection}};

const EndMethod& FindEndMethod(HoldKind kind) { return endMethods[static_cast<size_t>(kind)]; }

}  // namespace

void ActorHolds::ScheduleHoldEnd(HoldKind kind, double seconds, const engine::Ptr<engine::Record>& source) {
    // A source that comes again replaces its own entry, even with an earlier end. Calls without a
    // source each add an entry.
    if (source)
        std::erase_if(m_timedHolds, [&](const TimedHold& each) { return each.kind == kind && each.source == source; });
    m_timedHolds.push_back({kind, source, GameTime() + seconds});
    // Removes no valid entry, since the source is null, but schedules the end for the latest time
    // that is left.
    ReleaseHold(kind, nullptr);
}

// Takes one source's share out of a hold. At time 8, with sources that end at 10 and 14, releasing
// the first schedules the end in 6 seconds, releasing the second in 2.
void ActorHolds::ReleaseHold(HoldKind kind, const engine::Ptr<engine::Record>& source) {
    std::erase_if(m_timedHolds, [&](const TimedHold& each) {
        return each.kind == kind && ((source && each.source == source) || each.endTime < GameTime());
    });
    double latestEnd = -1;
    for (const TimedHold& each : m_timedHolds) {
        if (each.kind == kind) latestEnd = std::max(latestEnd, each.endTime);
    }
    // -1 means that no entry of this kind is left, so the hold ends now.
    if (latestEnd < 0)
        (this->*FindEndMethod(kind).call)();
    else
        m_actor->Reschedule(FindEndMethod(kind).name, latestEnd - GameTime());
}

// Both have to go: a call that stays scheduled would end the next hold of this kind too early.
void ActorHolds::CancelHoldEnds(HoldKind kind) {
    std::erase_if(m_timedHolds, [&](const TimedHold& each) { return each.kind == kind; });
    m_actor->CancelScheduled(FindEndMethod(kind).name);
}

void ActorHolds::Charm(const engine::Ptr<CharmParam>& param) {
    const auto& attacker = m_actor->Hits().LastAttacker;
    int32_t& team = m_actor->m_TeamType;
    // The side depends on the last attacker, so without one there is no charm. Bosses and towers
    // are immune.
    if (!param || !attacker || m_actor->mActorType == AT_BOSS || m_actor->m_bIsTower) return;
    // A second charm begins from the side that the character was on before the first.
    if (!IsCharmed) TeamBeforeCharm = team;
    IsCharmed = true;
    int32_t attackerTeam = attacker->m_TeamType;
    // Works from the team before the first charm, not the present one. 1 goes to 3 if the attacker
    // is 3; 2 goes to 3 if the attacker is 1, else to 1; 3 goes to 1 if the attacker is 1.
    // Otherwise the team stays as it is.
    if (TeamBeforeCharm == 1 && attackerTeam == 3)
        team = 3;
    else if (TeamBeforeCharm == 2)
        team = attackerTeam == 1 ? 3 : 1;
    else if (TeamBeforeCharm == 3 && attackerTeam == 1)
        team = 1;
    ScheduleHoldEnd(HoldKind::Charm, param->keepTime, param);
}

void ActorHolds::EndCharm() {
    CancelHoldEnds(HoldKind::Charm);
    // Only a charmed character gets its team back; without the test, a second call could bring
    // back an outdated one.
    if (std::exchange(IsCharmed, false)) m_actor->m_TeamType = TeamBeforeCharm;
}

void ActorHolds::Disarm(const engine::Ptr<DisarmParam>& param) {
    if (!param) return;
    IsDisarmed = true;
    ScheduleHoldEnd(HoldKind::Disarm, param->keepTime, param);
}

void ActorHolds::EndDisarm() {
    CancelHoldEnds(HoldKind::Disarm);
    IsDisarmed = false;
}

void ActorHolds::ProtectFromDamage(float seconds) { ProtectFromDamage(seconds, nullptr); }

// Several protections overlap, and the longest decides: 5 seconds and then 2 still last 5.
void ActorHolds::ProtectFromDamage(float seconds, const engine::Ptr<engine::Record>& source) {
    IsProtectedFromDamage = true;
    ScheduleHoldEnd(HoldKind::DamageProtection, seconds, source);
}

void ActorHolds::EndDamageProtection() {
    CancelHoldEnds(HoldKind::DamageProtection);
    IsProtectedFromDamage = false;
}

// --- Further limits

void ActorHolds::AddLimit(const engine::Ptr<LimitParam>& limit) {
    // The same limit is kept once, so that a single RemoveLimit is enough.
    if (!limit || engine::Contains(m_limits, limit)) return;
    m_limits.push_back(limit);
    log::DebugWarning("actorLimitList size:{0}", m_limits.size());
}

void ActorHolds::RemoveLimit(const engine::Ptr<LimitParam>& limit) {
    std::erase(m_limits, limit);
    // The limit may also be waiting beside the current one. `Limit` itself isn't touched.
    std::erase_if(m_timedLimits, [&](const auto& other) { return other.first == limit; });
}

// Returns a new limit for each call. The caller has to keep it, since it is the key to
// RemoveLimit, and one caller can't lift the ban of another.
engine::Ptr<LimitParam> ActorHolds::ForbidSkills() {
    auto limit = engine::New<LimitParam>();
    limit->iState = LimitParam::Silenced;
    AddLimit(limit);
    return limit;
}

bool ActorHolds::IsAllowed(const StateParameter& param) const {
    auto allows = [&](const engine::Ptr<LimitParam>& limit) {
        // A limit that is null or has iState 0 forbids nothing.
        return !limit || limit->iState == 0 || limit->TestCanDo(param);
    };
    // One limit that objects is enough to forbid the action, whichever of the three places it is
    // in.
    return allows(Limit) && std::ranges::all_of(m_limits, allows) &&
           std::ranges::all_of(m_timedLimits, [&, now = GameTime()](const auto& other) {
               // Entries whose time is over may still be in the list and must not forbid anything.
               return other.second <= now || allows(other.first);
           });
}

}  // namespace QEND
