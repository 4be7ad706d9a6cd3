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
    ActorPart<&ActorObj::Holds>(type)
        .Field<&ActorHolds::Stun>("dizzyParam")
        .Field<&ActorHolds::Fear>("fearParam")
        .Field<&ActorHolds::Limit>("limitParam")
        .Field<&ActorHolds::Sheep>("sheepParam")
        .Field<&ActorHolds::IsCharmed>("m_bCharmState")
        .Field<&ActorHolds::OwnTeam>("m_OldTeamType")
        .Field<&ActorHolds::IsProtected>("IsRecoverHealth")
        .Method<&ActorHolds::EnterStun>("OnEnterDizzy")
        .Method<&ActorHolds::EnterFear>("OnEnterFear")
        .Method<&ActorHolds::EnterLimit>("OnEnterLimit")
        .Method<&ActorHolds::EnterSheep>("OnEnterSheep")
        .Method<&ActorHolds::SetParam>("SetTimerStateParam")
        .Method<&ActorHolds::Restart>("OnResetTimerState")
        .Method<&ActorHolds::Charm>("OnEnterCharm")
        .Method<&ActorHolds::EndCharm>("CharmExitState")
        .Method<&ActorHolds::Disarm>("OnEnterDisarm")
        .Method<&ActorHolds::EndDisarm>("DisarmExitState")
        .Method<&ActorHolds::Protect>("RecoverHealth")
        .Method<&ActorHolds::EndProtection>("ResetRecoverHealth")
        .Method<&ActorHolds::AddLimit>("AddLimitParam")
        .Method<&ActorHolds::RemoveLimit>("RemoveLimiParam")
        .Method<&ActorHolds::ForbidSkills>("ForbidToUseSkill")
        .Method<&ActorHolds::RemoveLimit>("AllowToUseSkill");
}

ActorHolds::ActorHolds(ActorObj& actor) : m_actor(&actor) {}
ActorHolds::~ActorHolds() = default;
void ActorHolds::Reset() { *this = ActorHolds(*m_actor); }

// --- Into a state that holds it

void ActorHolds::EnterStun(const engine::Ptr<DizzyParam>& param) {
    Stun = param;
    Overpower(AS_DIZZY, nullptr, param ? param->keepTime : 0);
}

void ActorHolds::EnterFear(const engine::Ptr<FearParam>& param) {
    Fear = param;
    if (param && param->keepTime != 0 && !m_actor->m_bIsTower) Overpower(AS_FEAR, param, param->Seconds());
}

void ActorHolds::EnterLimit(const engine::Ptr<LimitParam>& param) {
    if (!param || param->keepTime == 0) {
        m_beside.clear();
        Limit = param;
        return;
    }
    if (m_actor->IsDeath()) return;  // it would outlast his death
    auto* state = static_cast<HoldingState*>(m_actor->GetActorState(AS_LIMIT));
    const bool lasts = Limit && Limit->iState != LimitParam::None && state->Left() > 0;
    // A limit that only forbids something lasts beside one that holds the character, each for its own time.
    if (lasts && Limit->TakesControl() != param->TakesControl()) {
        const double now = GameTime();
        std::erase_if(m_beside, [now](const auto& other) { return other.second <= now; });
        if (Limit->TakesControl()) {
            m_beside.emplace_back(param, now + param->Seconds());
            return;
        }
        m_beside.emplace_back(Limit, now + state->Left());
        state->EndHold();
    }
    Limit = param;
    Overpower(AS_LIMIT, param, param->Seconds());
}

void ActorHolds::EnterSheep(const engine::Ptr<SheepParam>& param) {
    if (!param || m_actor->m_bIsTower || (m_actor->Hits().IsGuarded() && param->iState != 0)) return;
    if (m_actor->m_bStealthState) m_actor->OnStealthState(false, false);
    Sheep = param;
    if (param->keepTime != 0) return Overpower(AS_SHEEP, param, param->Seconds());
    param->iState = 0;
    if (m_actor->curActorState() == AS_SHEEP) static_cast<HoldingState*>(m_actor->mActorState().Get())->TimeOver();
}

void ActorHolds::Overpower(ACTOR_STATE state, const engine::Ptr<TimerStateParam>& param, double seconds) {
    if (m_actor->IsDeath()) return;
    auto* next = static_cast<HoldingState*>(m_actor->GetActorState(state));
    next->m_actor = m_actor;
    StateParameter wish(state);
    SetParam(wish, param);
    next->HoldAtLeast(seconds);
    const auto present = m_actor->mActorState();
    const auto* now = dynamic_cast<HoldingState*>(present.Get());
    if (now == next) {
        next->m_isNonControl = next->TakesControl();
        if (state == AS_LIMIT) return;  // the state that it is in shows the new limit from now on
    } else if (now && now->TakesControl() && !next->TakesControl()) {
        return;  // a limit that only forbids something must not free the character from another hold
    }
    if (present) present->Reset();
    m_actor->RequestChangeState(wish);
}

HoldingState* ActorHolds::HeldBy() const {
    HoldingState* next = nullptr;
    for (auto* state : m_actor->Owner().GetComponents<HoldingState>()) {
        if (state->Left() == 0 || !state->TakesControl()) continue;
        if (state->IsPresent()) return state;
        if (!next || state->Left() > next->Left()) next = state;
    }
    return next;
}

void ActorHolds::EnterNextHold() {
    const HoldingState* holder = HeldBy();
    if (!holder)
        m_actor->Stand();
    else if (!holder->IsPresent())
        m_actor->EnterState(StateParameter(holder->m_state));
}

void ActorHolds::SetParam(const StateParameter& state, const engine::Ptr<TimerStateParam>& param) {
    if (auto* timed = dynamic_cast<TimerState*>(m_actor->GetActorState(state.state))) timed->Param = param;
}

void ActorHolds::Restart(ACTOR_STATE state) {
    if (m_actor->curActorState() != state) return;
    if (auto* timed = dynamic_cast<TimerState*>(m_actor->mActorState().Get())) timed->ResetTimer();
}

// --- For a while, by several

namespace {

struct End {
    const char* name;  // the character's method that is called when the time is over
    void (ActorHolds::*call)();
};
constexpr End ends[] = {{"CharmExitState", &ActorHolds::EndCharm},
                        {"DisarmExitState", &ActorHolds::EndDisarm},
                        {"ResetRecoverHealth", &ActorHolds::EndProtection}};

const End& EndFor(HoldKind how) { return ends[static_cast<size_t>(how)]; }

}  // namespace

void ActorHolds::HoldFor(HoldKind how, double seconds, const engine::Ptr<engine::Record>& who) {
    if (who) std::erase_if(m_holders, [&](const Holder& each) { return each.how == how && each.who == who; });
    m_holders.push_back({how, who, GameTime() + seconds});
    LetGo(how, nullptr);
}

void ActorHolds::LetGo(HoldKind how, const engine::Ptr<engine::Record>& who) {
    std::erase_if(m_holders, [&](const Holder& each) {
        return each.how == how && ((who && each.who == who) || each.until < GameTime());
    });
    double last = -1;
    for (const Holder& each : m_holders) {
        if (each.how == how) last = std::max(last, each.until);
    }
    if (last < 0)
        (this->*EndFor(how).call)();
    else
        m_actor->Reschedule(EndFor(how).name, last - GameTime());
}

void ActorHolds::EndOf(HoldKind how) {
    std::erase_if(m_holders, [&](const Holder& each) { return each.how == how; });
    m_actor->CancelScheduled(EndFor(how).name);
}

void ActorHolds::Charm(const engine::Ptr<CharmParam>& param) {
    const auto& by = m_actor->Hits().By;
    int32_t& team = m_actor->m_TeamType;
    if (!param || !by || m_actor->mActorType == AT_BOSS || m_actor->m_bIsTower) return;
    // A second charm begins from the side that the character was on before the first.
    if (!IsCharmed) OwnTeam = team;
    IsCharmed = true;
    int32_t master = by->m_TeamType;
    if (OwnTeam == 1 && master == 3)
        team = 3;
    else if (OwnTeam == 2)
        team = master == 1 ? 3 : 1;
    else if (OwnTeam == 3 && master == 1)
        team = 1;
    HoldFor(HoldKind::Charm, param->keepTime, param);
}

void ActorHolds::EndCharm() {
    EndOf(HoldKind::Charm);
    if (std::exchange(IsCharmed, false)) m_actor->m_TeamType = OwnTeam;
}

void ActorHolds::Disarm(const engine::Ptr<DisarmParam>& param) {
    if (!param) return;
    IsDisarmed = true;
    HoldFor(HoldKind::Disarm, param->keepTime, param);
}

void ActorHolds::EndDisarm() {
    EndOf(HoldKind::Disarm);
    IsDisarmed = false;
}

void ActorHolds::Protect(float seconds) {
    IsProtected = true;
    HoldFor(HoldKind::Protection, seconds, nullptr);
}

void ActorHolds::EndProtection() {
    EndOf(HoldKind::Protection);
    IsProtected = false;
}

// --- Further limits

void ActorHolds::AddLimit(const engine::Ptr<LimitParam>& limit) {
    if (!limit || engine::Contains(m_limits, limit)) return;
    m_limits.push_back(limit);
    log::TraceWarning("actorLimitList size:{0}", m_limits.size());
}

void ActorHolds::RemoveLimit(const engine::Ptr<LimitParam>& limit) {
    std::erase(m_limits, limit);
    std::erase_if(m_beside, [&](const auto& other) { return other.first == limit; });
}

engine::Ptr<LimitParam> ActorHolds::ForbidSkills() {
    auto tag = engine::New<LimitParam>();
    tag->iState = LimitParam::Silenced;
    AddLimit(tag);
    return tag;
}

bool ActorHolds::Allow(const StateParameter& param) const {
    auto allows = [&](const engine::Ptr<LimitParam>& limit) {
        return !limit || limit->iState == 0 || limit->TestCanDo(param);
    };
    return allows(Limit) && std::ranges::all_of(m_limits, allows) &&
           std::ranges::all_of(m_beside, [&, now = GameTime()](const auto& other) {
               return other.second <= now || allows(other.first);
           });
}

}  // namespace QEND
