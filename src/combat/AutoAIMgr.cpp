/*
 * Switches, pauses and drives the tree of actions that fights for the main player.
 * `SetFightAndRaiseEvent` starts or stops the tree and tells the listeners, and `OnLateFrame`
 * updates it once a frame. Taps and pauses leave a normal fight switched on: they stop or restart
 * the tree and set `m_SuspendDelayCount`, which `OnLateFrame` counts down before it begins the
 * tree afresh. The steps read the shared flags back from here, above all whether the player only
 * strikes back.
 */
#include "combat/AutoAIMgr.h"

#include <algorithm>

#include "actor/ActorMgr.h"
#include "combat/AutoLeaves.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "core/ScriptSetting.h"
#include "engine/input/Input.h"
#include "engine/object/Runtime.h"
#include "engine/ui/Ui.h"
#include "ui/PanelBase.h"

namespace QEND {
namespace {

struct FightSettings {
    float suspendDelay = 1;  // seconds until the fight goes on
};

// Returns whether a touch is on a window. The panel of the stick is none: `ignoreguide` is set for it.
bool IsOnWindow(const engine::Touch& touch) {
    // Only the first hit counts. A touch that hits nothing, or something without a panel above it,
    // is taken as one in the world.
    const auto hits = engine::Shared<engine::Ui>().HitTest(touch.position);
    const auto* panel = hits.empty() ? nullptr : hits.front().object->FindAbove<PanelBase>();
    return panel && panel->mCfg && panel->mCfg->type == MainPanelUICfg::Dialog && !panel->mCfg->ignoreguide;
}

}  // namespace

// Scripts read `IsSuspend` as true for whatever reason, but setting it changes only their own:
// they can't lift a pause for steering or a film.
void AutoAIMgr::Describe(engine::Type<AutoAIMgr>& type) {
    using Self = AutoAIMgr;
    type.Base<engine::Component>()
        .StaticField<&ScriptSetting<&FightSettings::suspendDelay>>("SuspendDelay")
        .Property<&Self::AutoFight, &Self::SetAutoFight>()
        .Properties<&Self::StrikesBack>()
        .Property<&Self::IsSuspend, &Self::SetPausedByScripts>()
        .Properties<&Self::LastOPTime, &Self::Config>()
        .ScriptOnlyFields<&Self::m_Config, &Self::m_FightBehavior, &Self::m_AutoFight>()
        .Property("m_IsSuspend", &Self::IsSuspend, &Self::SetPausedByScripts)
        .ScriptOnlyFields<&Self::m_SuspendDelayCount, &Self::m_LastOPTime>()
        .Statics<&Self::CreateBehaviorTree>()
        .Methods<&Self::MoorPhSetAuto, &Self::GiveWay, &Self::ReloadConfig>()
        .Statics<&Self::IsTouching>();
}

// Builds two endless loops that run side by side. One rests in the check of his health and then
// gets a potion and drinks it, with 5 seconds between two runs; the other finds an enemy, goes
// there and strikes, and begins again without a pause.
engine::Ptr<AutoAI::Action> AutoAIMgr::CreateBehaviorTree() {
    using namespace AutoAI;
    constexpr int32_t forever = 0;
    auto life = engine::New<SequenceAction>();
    life->AddAction(engine::New<AutoAICheckLife>());
    life->AddAction(engine::New<AutoAICheckPotion>());
    life->AddAction(engine::New<AutoAIUsePotion>());

    auto find = engine::New<AutoAIFindTarget>();
    // The zero vector is never walked to: when the step starts, it asks `find` for the position,
    // which the sequence has completed just before.
    auto move = engine::New<MoveAction>(engine::Vec3(), 0,
                                        MoveAction::GetMoveTargetDelegate(find, &AutoAIFindTarget::GetTargetPosition));
    auto attack = engine::New<AutoAIAttackTarget>();
    // Both report to the same `find`, since its list of given-up targets has to outlast the single
    // run.
    move->OnStuck = attack->OnStuck = {find, &AutoAIFindTarget::GiveUpTarget};
    auto fight = engine::New<SequenceAction>();
    fight->AddAction(find);
    fight->AddAction(move);
    fight->AddAction(attack);

    auto root = engine::New<ParallelAction>();
    root->AddAction(engine::New<RepeatAction>(life, forever, 5.0f));
    root->AddAction(engine::New<RepeatAction>(fight, forever, 0.0f));
    return root;
}

void AutoAIMgr::OnCreated() {
    m_FightBehavior = CreateBehaviorTree();
    CoreEntry::gEventMgr()->AddListener(GE_CC_MyTakeAction, {this, &AutoAIMgr::OnPlayerTap}, false);
}

void AutoAIMgr::OnDestroyed() {
    // Stopping the tree also makes the running steps remove their event listeners.
    if (m_FightBehavior) m_FightBehavior->SetRun(false);
}

// --- On and off

void AutoAIMgr::ChangeAutoFight(bool fight, int32_t reason) {
    // Switching on the full fight while he only strikes back raises GE_AUTO_FIGHT with 0 and then
    // with 1. Without the first call the second would return early, as the value is already true,
    // and the tree would keep its old target.
    if (std::exchange(m_strikesBack, false))
        SetFightAndRaiseEvent(false, reason);  // ends a fight that only struck back
    SetFightAndRaiseEvent(fight, reason);
}

void AutoAIMgr::StartStrikingBack() {
    if (m_AutoFight) return;
    // Set before the tree starts, so that a search made at the start already keeps to the
    // attackers.
    m_strikesBack = true;
    SetFightAndRaiseEvent(true, 0);
}

void AutoAIMgr::SetFightAndRaiseEvent(bool fight, int32_t reason) {
    if (fight == m_AutoFight) return;
    // Changed before the tree is touched, so that a step which calls back into this class compares
    // with the new value.
    m_AutoFight = fight;
    // GE_AUTO_FIGHT has to be raised even if a step throws.
    m_SuspendDelayCount = 0;
    engine::RunAndLogFailure("automatic fight", [&] { fight ? StartFightBehavior() : m_FightBehavior->SetRun(false); });
    if (m_AutoFight != fight) return;  // a step has changed it again, and that has raised the event
    auto eventParameter = EventParameter::Get(fight ? 1 : 0);
    eventParameter->intParameter1 = reason;
    CoreEntry::gEventMgr()->TriggerEvent(GE_AUTO_FIGHT, eventParameter);
}

// Stops the tree first because SetRun(true) does nothing to an action that runs already. `Reset`
// has to come before the start, as a sequence keeps its position otherwise.
void AutoAIMgr::StartFightBehavior() {
    m_FightBehavior->SetRun(false);
    m_FightBehavior->Reset();
    m_FightBehavior->SetRun(true);
}

// The fight stays switched on and no event is raised. Another tap sets the full delay again.
void AutoAIMgr::GiveWay() {
    if (!m_AutoFight) return;
    m_FightBehavior->SetRun(false);
    m_SuspendDelayCount = ScriptSetting<&FightSettings::suspendDelay>();
}

void AutoAIMgr::SetPaused(PauseReason reason, bool paused) {
    const bool wasPaused = IsSuspend();
    m_pauseReasons = static_cast<uint8_t>(paused ? m_pauseReasons | reason : m_pauseReasons & ~reason);
    // Only the first reason to come and the last to go matter. With Steering and Film set (1 | 2 =
    // 3), the end of Steering leaves 2: still paused, so nothing happens.
    if (wasPaused == IsSuspend()) return;
    if (wasPaused) {
        m_SuspendDelayCount = ScriptSetting<&FightSettings::suspendDelay>();
    } else if (m_AutoFight) {
        // Listeners get 0 and then 1, and the steps are stopped and reset. The fight then counts
        // as on during the pause, but `OnLateFrame` doesn't update it.
        SetFightAndRaiseEvent(false, 0);
        if (!std::exchange(m_strikesBack, false))
            SetFightAndRaiseEvent(true, 0);  // a fight that only struck back isn't begun again
    }
}

// --- Each frame

bool AutoAIMgr::IsTouching() { return !engine::Shared<engine::Input>().Touches().empty(); }

void AutoAIMgr::NotePlayerInputTime() { m_LastOPTime = static_cast<float>(RealTime()); }

void AutoAIMgr::OnLateFrame() {
    // Walking by keys suspends the fight as the stick does.
    if (!std::ranges::all_of(engine::Shared<engine::Input>().Touches(), IsOnWindow) || IsSuspend())
        NotePlayerInputTime();
    if (!m_AutoFight || IsSuspend()) return;
    if (m_SuspendDelayCount <= 0) {
        m_FightBehavior->Update();
        // The search only leaves a note, and the fight ends here, after the update, instead of in
        // the middle of it. The note is cleared in any case, so that an old one can't end a later
        // fight.
        if (std::exchange(m_noAttackersLeft, false) && m_strikesBack) SetAutoFight(false);
        return;
    }
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    // After `GiveWay` the tree is stopped, so this walk is the player's own and the delay waits
    // for its end.
    if (player && player->AutoPathFind() && !m_FightBehavior->Run()) return;
    m_SuspendDelayCount -= FrameTime();
    // All that it knew is out of date: the player is somewhere else by now.
    if (m_SuspendDelayCount <= 0) StartFightBehavior();
}

// --- The options

const engine::Ptr<AutoAI::AutoAIConfig>& AutoAIMgr::Config() {
    if (!m_Config) ReloadConfig();
    return m_Config;
}

// Makes a new object, so a pointer copied from `Config` earlier still shows the old values.
void AutoAIMgr::ReloadConfig() { m_Config = AutoAI::AutoAIConfig::LoadConfig(); }

}  // namespace QEND
