/*
 * Takes a character through its death and back. Enter ends its movement, holds and buffs, picks a
 * clip and raises the events; a body that leaves a corpse then goes through a chain of scheduled
 * calls, in which it lies, sinks and at last sets m_isDeathEnd. Exit reverses this for a character
 * that lives again, and shares CleanUpDeath with OnDisabled. TimeScaleEnd starts a second chain,
 * for bosses only, which shows a chest and reports the kill afterwards.
 */
#include "motion/DeathState.h"

#include <array>

#include "actor/ActorBuffs.h"
#include "actor/ActorForcedMotion.h"
#include "actor/ActorHealth.h"
#include "actor/ActorHolds.h"
#include "actor/ActorObj.h"
#include "actor/ActorOutfit.h"
#include "combat/SummonCell.h"
#include "config/ConfigManager.h"
#include "config/ConstsConfig.h"
#include "config/SkillConfig.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/GameSwitches.h"
#include "core/Log.h"
#include "core/TimeScaleCore.h"
#include "data/RaiseEvent.h"
#include "engine/audio/AudioSource.h"
#include "engine/math/Random.h"
#include "engine/navigation/NavigationObstacle.h"
#include "engine/physics/RigidBody.h"
#include "engine/text/Numbers.h"
#include "engine/text/Text.h"
#include "fx/AudioMgr.h"
#include "motion/ActorState.h"
#include "motion/ControlParams.h"
#include "motion/HoldingState.h"
#include "motion/IMoveAgent.h"
#include "res/GameObjPoolMgr.h"

namespace QEND {
namespace {

// Rows of the table of constants, in seconds and units.
constexpr int32_t lieSecondsRow = 428, bossSinkSecondsRow = 429, sinkSecondsRow = 430, sinkDepthRow = 431;

float ReadConstant(int32_t id) { return ConfigManager::Instance().Consts().GetValue<float>(id, "fval"); }

bool IsPlayer(const ActorObj& actor) {
    ActorType type = actor.mActorType;
    return type == AT_LOCAL_PLAYER || type == AT_PVP_PLAYER || type == AT_REMOTE_PLAYER;
}

// Returns whether the character's body stays for a while after its death, and then sinks into the ground.
bool LeavesCorpse(const ActorObj& actor) {
    switch (actor.mActorType) {
        case AT_MONSTER:
        case AT_BOSS:
        case AT_NPC:
        case AT_BROKED:
        case AT_NON_ATTACK:
        case AT_AVATAR:
        case AT_MECHANICS:
            return true;
        default:
            // Other kinds, players included, leave a corpse only with this flag. Enter asks this
            // before IsPlayer, so such a player goes the way of the monsters and raises their
            // events.
            return actor.m_bNoDieAction;
    }
}

engine::SceneObject* CreateEffectAt(const char* effect, const engine::Vec3& position) {
    engine::SceneObject* object = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(effect);
    // The pool may return null, which is passed on, so callers have to test the result.
    if (object) object->GetTransform().SetPosition(position);
    return object;
}

}  // namespace

DeathState::DeathState() : IActorState(AS_DEATH) {}

void DeathState::Describe(engine::Type<DeathState>& type) {
    using Self = DeathState;
    type.Base<IActorState>()
        .ScriptOnlyFields<&Self::m_beginDeathTime, &Self::m_efxObj, &Self::tp>()
        .Properties<&Self::DieAction>()
        .Property("m_dieAction", &Self::DieAction)
        .Methods<&Self::PlayDieSound, &Self::AutoDestoryBody, &Self::DelayHideModle, &Self::DeathEnd,
                 &Self::PlayerDeathEventDelay, &Self::TimeScaleEnd, &Self::TaskKillBoss, &Self::CheckRigidbodyStop,
                 &Self::PlayDownSound, &Self::AutoDestory>();
}

void DeathState::Enter() {
    m_isDeathEnd = false;
    ActorObj& actor = *m_actor;
    if (actor.mBaseAttr) actor.mBaseAttr->SetCurHP(0);
    if (actor.Health) actor.Health->OnDead();
    // StopMove ignores the dead, and he is one by now.
    if (actor.m_move && actor.m_move->Status() != MoveStatus::Stopped) actor.m_move->Stop();
    actor.StopAll();
    actor.Outfit().AnimateBackParts(false);
    // Nobody holds the dead.
    for (auto* hold : Owner().GetComponents<HoldingState>()) hold->MarkHoldEnded();
    actor.Holds().ClearLimits();
    actor.ForcedMotion().EndAllMotion();
    if (actor.IsMainPlayer() || !actor.ForcedMotion().FirstRagdollPart)
        actor.ForcedMotion().PutOnGround();  // what has limbs falls by itself
    // Has to come after EndAllMotion, which would end the flight that a knockback starts here. The
    // clip is stored because the corpse, the timing and Exit all need the same one.
    m_dieAction = ChooseClipAndKnockBack();
    Schedule<&DeathState::PlayDieSound>(1.8);

    if (LeavesCorpse(actor)) {
        // The events go out while the object is still active; ShowCorpseThenHide may switch it
        // off.
        RaiseMonsterDeathEvents();
        ShowCorpseThenHide();
        SetPassable(true);
        actor.HideBlobShadow();
    } else if (IsPlayer(actor)) {
        Schedule<&DeathState::PlayerDeathEventDelay>(actor.GetActionLength(m_dieAction));
        CoreEntry::gEventMgr()->TriggerEvent(GE_TASK_HERONUM);
        actor.PlayAction(m_dieAction, true);
        // No corpse has to lie and sink here, so the death counts as ended at once. With a corpse,
        // that waits for DeathEnd.
        m_isDeathEnd = true;
    } else {
        m_isDeathEnd = true;
    }
    actor.Buffs().EndAllOnDeath();
    SummonCell::OnSummonKillAll(&actor);
}

// Some skills send their victim flying. The row's text has the chance in percent, then the least and the most distance.
std::string DeathState::ChooseClipAndKnockBack() {
    ActorObj& actor = *m_actor;
    const char* usualClip = actor.m_bNoDieAction ? "stand" : "die001";
    auto knockback = Column<std::string>(SkillRow(CurParam.skillID), "knockback");
    // Without the clip for the flight there is no knockback, whatever the skill says.
    if (knockback.empty() || !actor.IsHadAction("die002")) return usualClip;
    auto parts = engine::Split(knockback, '#');
    if (parts.size() < 3) return usualClip;
    std::array<float, 3> numbers{};
    // A part that can't be read as a number counts as 0.
    for (size_t i = 0; i < 3; ++i) numbers[i] = engine::ParseOr(parts[i], 0.0f);
    auto [chance, minDistance, maxDistance] = numbers;
    // With the text "30#2#5", a random value of 0.25 gives 25, which isn't above 30, so the victim
    // flies 2 to 5 units. A value of 0.4 gives 40, and the usual clip plays.
    if (chance < engine::Random::OfThread().Value() * 100) return usualClip;
    actor.ForcedMotion().FlyAway("die002", engine::Random::OfThread().Range(minDistance, maxDistance),
                                 CurParam.AttackActor.Get());
    return "die002";
}

void DeathState::RaiseMonsterDeathEvents() {
    ActorObj& actor = *m_actor;
    auto parameter = IntParameter(actor.EntityID, actor.resid, actor.ConfigID);
    parameter->goParameter = &actor.Owner();
    // The same parameter may serve two events, so it must not be recycled after the first. Cache
    // takes it back once both are through.
    parameter->autoRecycle = false;
    engine::Ref<EventMgr> events = CoreEntry::gEventMgr();
    if (actor.m_bSummonMonster) {
        events->TriggerEvent(GE_SUMMON_DEATH, parameter);
    } else {
        events->TriggerEvent(GE_MONSTER_DEATH, parameter);
        // For a boss this event is held back here; TaskKillBoss raises it later, after the chest
        // has been shown.
        if (actor.mActorType != AT_BOSS) events->TriggerEvent(GE_TASK_KILL_MONSTER, parameter);
    }
    EventParameter::Cache(parameter);
    if (actor.m_TeamType == 3) events->TriggerEvent(GE_TASK_KILLNUM);
}

void DeathState::ShowCorpseThenHide() {
    ActorObj& actor = *m_actor;
    const float length = actor.GetActionLength(m_dieAction);
    if (actor.ForcedMotion().FirstRagdollPart) {
        // A body with limbs plays no clip. CheckRigidbodyStop counts its ten seconds from this
        // time.
        m_beginDeathTime = GameTime();
    } else if (actor.m_bNoDieAction) {
        actor.PlayAction(m_dieAction, true);
        actor.Owner().SetActive(false);  // which also ends what was under way here
        // Switching the object off can run OnDisabled, whose clean-up sets this to true and
        // destroys the effect. So the flag is set back, and the effect created and its end
        // scheduled, only after that.
        m_isDeathEnd = false;
        m_efxObj = CreateEffectAt("Effect/skill/remain/fx_fenshen", actor.GetPosition());
        Schedule<&DeathState::AutoDestoryBody>(1.5);
    } else if (!actor.m_bSummonMonster) {
        actor.PlayAction(m_dieAction, true);
    }
    // The body lies for the time in the table once its clip is over: a clip of 2 seconds and a
    // value of 3 make it sink after 5.
    Schedule<&DeathState::DelayHideModle>(length + ReadConstant(lieSecondsRow));
}

// Both the colliders and the obstacles for navigation have to change together, or others could
// walk through the body but still plan their way around it. Exit calls this with false to undo it.
void DeathState::SetPassable(bool passable) {
    m_actor->ForcedMotion().TrySetCollidersEnabled(!passable);
    for (auto* obstacle : Owner().FindAllBelow<engine::NavigationObstacle>()) obstacle->SetEnabled(!passable);
}

void DeathState::Exit(const StateParameter&) {
    ActorObj& actor = *m_actor;
    actor.StopAction(m_dieAction);
    actor.Outfit().AnimateBackParts(true);
    actor.Holds().ProtectFromDamage(3);
    actor.ForcedMotion().EndAllMotion();
    if (LeavesCorpse(actor)) {
        SetPassable(false);
        actor.ShowBlobShadow();
    }
    // A body that has sunk comes up again, unless somebody has put it elsewhere.
    const engine::Vec3 place = actor.GetPosition();
    // Sinking changes only the height, so equal x and z mean that nobody has moved the body: from
    // (4, 1, 7) it may be at (4, -1, 7) and goes back to height 1. This must come before
    // CleanUpDeath, which forgets the place.
    if (m_sinksFrom && place.x == m_sinksFrom->x && place.z == m_sinksFrom->z) actor.SetPosition(*m_sinksFrom);
    CleanUpDeath();
}

void DeathState::OnDisabled() {
    IActorState::OnDisabled();
    CleanUpDeath();
}

// Each thing is set to null or reset once it is dealt with, so a second call, as when OnDisabled
// follows Exit, does no harm.
void DeathState::CleanUpDeath() {
    AutoDestoryBody();
    // Without this, a tween still under way would go on pulling the living character into the
    // ground.
    if (tp) engine::Runtime::Current().Destroy(tp);
    tp = nullptr;
    m_sinksFrom.reset();
    m_isDeathEnd = true;
}

// --- One after the other

void DeathState::PlayDieSound() {
    std::string clip;
    if (m_actor && AudioCore::GenerateAudio(m_actor->DieSound, clip) && !clip.empty()) m_actor->PlaySound2(clip);
}

void DeathState::AutoDestoryBody() {
    if (m_efxObj) CoreEntry::gGameObjPoolMgr()->Destroy(std::exchange(m_efxObj, nullptr));
}

void DeathState::DelayHideModle() {
    if (!m_actor) return;
    float duration = ReadConstant(m_actor->mActorType == AT_BOSS ? bossSinkSecondsRow : sinkSecondsRow);
    // The place in the world is kept for Exit, while the goal of the tween is given in local
    // coordinates, as a child's position can differ between the two.
    m_sinksFrom = GetTransform().Position();
    engine::Vec3 below = GetTransform().LocalPosition() - engine::axis::Up * ReadConstant(sinkDepthRow);
    tp = engine::TweenPosition::Begin(Owner(), duration, below);
    // Timed like the tween, so that the death ends when the body has reached its depth.
    Schedule<&DeathState::DeathEnd>(duration);
}

void DeathState::DeathEnd() { m_isDeathEnd = true; }

void DeathState::PlayerDeathEventDelay() {
    // Falls back on the object's own component, so that the event still goes out if m_actor isn't
    // set.
    auto* actor = m_actor ? m_actor.Get() : GetComponent<ActorObj>();
    if (!actor) return log::Error("DeathState m_actor is null-----");
    auto parameter = EventParameter::Get(actor->EntityID);
    parameter->goParameter = &actor->Owner();
    CoreEntry::gEventMgr()->TriggerEvent(GE_PLAYER_DEATH, parameter);
}

// --- For the clips of dying bodies

void DeathState::TimeScaleEnd() {
    // Drops a call that is still pending, so that it can't start the chest a second time.
    CancelScheduled<&DeathState::TimeScaleEnd>();
    TimeScaleCore::ResetValue();
    if (m_actor && m_actor->mActorType == AT_BOSS) StartTask(ShowBossChestAndRaiseEvents());
}

engine::Task DeathState::ShowBossChestAndRaiseEvents() {
    constexpr engine::Vec3 outOfSight{-100000, -1000000, -100000};
    // The chest is made far away and brought to the body later. Together with the waits below and
    // the delay of TaskKillBoss, the kill is reported 0.9 + 1 + 0.5 = 2.4 seconds after
    // TimeScaleEnd.
    engine::Ref<engine::SceneObject> chest = CreateEffectAt("Effect/skill/remain/fx_luobaoxiang", outOfSight);
    co_await engine::Seconds(0.9);
    // Tested only after the wait, as the chest may be null from the start or gone by now.
    if (chest) {
        // Switching it off and on starts again whatever begins when the object becomes active, and
        // which has run out of sight until now.
        chest->SetActive(false);
        chest->SetActive(true);
        chest->GetTransform().SetPosition(GetTransform().Position());
        if (CoreEntry::Switches().cfg_bEaxToggle) {
            for (auto* source : chest->FindAllBelow<engine::AudioSource>()) source->Play();
        }
    }
    co_await engine::Seconds(1);
    Schedule<&DeathState::TaskKillBoss>(0.5);
}

void DeathState::TaskKillBoss() {
    CancelScheduled<&DeathState::TaskKillBoss>();
    // The character may be gone by the time the delay is over; then no kill is reported.
    if (!m_actor) return;
    auto parameter = IntParameter(m_actor->EntityID, m_actor->resid);
    parameter->goParameter = &m_actor->Owner();
    CoreEntry::gEventMgr()->TriggerEvent(GE_TASK_KILL_MONSTER, parameter);
    CoreEntry::gEventMgr()->TriggerEvent(GE_TASK_KILLBOSS);
}

void DeathState::CheckRigidbodyStop() {
    if (!m_actor || !m_actor->ForcedMotion().FirstRagdollPart) return;
    // The speed is compared as a square, so below about 1.41 units a second counts as still. After
    // ten seconds the check gives up even if the body still moves.
    bool still = engine::SquaredLength(m_actor->ForcedMotion().FirstRagdollPart->Velocity()) < 2;
    if (still || GameTime() - m_beginDeathTime >= 10) CancelScheduled<&DeathState::CheckRigidbodyStop>();
}

}  // namespace QEND
