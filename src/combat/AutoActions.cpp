/*
 * Implements the actions that wait, combine others or repeat them. A parent passes SetRun, Reset
 * and Update on to its children and turns their states into its own. A child's update may stop the
 * whole tree from within, so sequences and repetitions compare `m_Run` before and after it and
 * start nothing more in that case. Reset has to precede each new run, because SetRun clears
 * neither positions nor counters.
 */
#include "combat/AutoActions.h"

#include "core/Clock.h"

namespace QEND::AutoAI {

// --- One action

void Action::Describe(engine::Type<Action>& type) {
    type.Property<&Action::Run, &Action::SetRun>()
        .Methods<&Action::Reset, &Action::OnStart, &Action::OnStop, &Action::Update>();
}

void Action::SetRun(bool value) {
    if (m_Run == value) return;
    // Set before the callback, so that an `OnStart` which stops the action again has the last
    // word.
    m_Run = value;
    value ? OnStart() : OnStop();
}

bool Action::CountDown(float& seconds) {
    // Time beyond zero is lost: 0.02 seconds left and a frame of 0.05 give 0. A count that is
    // already 0 also returns true, so callers test for more than 0 first.
    seconds -= FrameTime();
    if (seconds > 0) return false;
    seconds = 0;
    return true;
}

void WaitAction::Describe(engine::Type<WaitAction>& type) {
    type.Base<Action>()
        .Constructor<float>()
        .Property<&WaitAction::Duration, &WaitAction::SetDuration>()
        .Properties<&WaitAction::Count>();
}

ActionState WaitAction::Update() {
    m_Count += FrameTime();
    return m_Count >= m_Duration ? ActionState::Succeed : ActionState::Running;
}

// --- Several

void CompositeAction::Describe(engine::Type<CompositeAction>& type) {
    type.Base<Action>()
        .Properties<&CompositeAction::Children>()
        .Methods<&CompositeAction::AddAction, &CompositeAction::RemoveAction>();
}

void CompositeAction::Reset() {
    for (const auto& child : m_Children) child->Reset();
}

void ParallelAction::Describe(engine::Type<ParallelAction>& type) {
    type.Base<CompositeAction>().Constructor<>().ScriptOnlyFields<&ParallelAction::m_Mode>();
}

// Passes on m_Run, not `value`: a child that starts may stop this action, and then the next ones must not start.
void ParallelAction::SetRun(bool value) {
    Action::SetRun(value);
    for (const auto& child : m_Children) child->SetRun(m_Run);
}

// Counts only what the children return in this frame. One that has ended is updated again while
// another still runs. If one succeeds and one fails in the last frame, `Or` gives Succeed and
// `And` gives Failed.
ActionState ParallelAction::Update() {
    bool running = false;
    int32_t succeeded = 0, failed = 0;
    for (const auto& child : m_Children) {
        if (!child->Run()) continue;
        const ActionState state = child->Update();
        running |= state == ActionState::Running;
        succeeded += state == ActionState::Succeed;
        failed += state == ActionState::Failed;
    }
    if (running) return ActionState::Running;
    // No child runs, or those that do have all returned Stop.
    if (succeeded + failed == 0) return ActionState::Stop;
    const bool success = m_Mode == ParallelMode::And ? failed == 0 : succeeded > 0;
    return success ? ActionState::Succeed : ActionState::Failed;
}

void SequenceAction::Describe(engine::Type<SequenceAction>& type) { type.Base<CompositeAction>().Constructor<>(); }

void SequenceAction::SetRun(bool value) {
    Action::SetRun(value);
    // Starts the first child whatever `m_Index` says; hence the Reset before.
    for (size_t i = 0; i < m_Children.size(); ++i) m_Children[i]->SetRun(m_Run && i == 0);
}

void SequenceAction::Reset() {
    CompositeAction::Reset();
    m_Index = 0;
}

ActionState SequenceAction::Update() {
    if (m_Index >= m_Children.size()) return ActionState::Stop;
    const bool ran = m_Run;
    const ActionState state = m_Children[m_Index]->Update();
    if (ran && !m_Run) return ActionState::Stop;
    // A child that has failed isn't stopped here; that is left to whoever runs the sequence.
    if (state != ActionState::Succeed) return state;
    m_Children[m_Index]->SetRun(false);
    if (++m_Index == m_Children.size()) return ActionState::Succeed;
    // The next child starts in this frame but gets its first update in the next one.
    m_Children[m_Index]->SetRun(true);
    return ActionState::Running;
}

// --- Again

void RepeatAction::Describe(engine::Type<RepeatAction>& type) {
    using Self = RepeatAction;
    type.Base<Action>()
        .Constructor<const engine::Ptr<Action>&, int32_t, float>()
        .Property<&Self::Number, &Self::SetNumber>()
        .Properties<&Self::Count>()
        .Property<&Self::Target, &Self::SetTarget>()
        .Property<&Self::GapTime, &Self::SetGapTime>()
        .Properties<&Self::GapCount>();
}

RepeatAction::RepeatAction(const engine::Ptr<Action>& act, int32_t number, float gap)
    : m_Number(number), m_Target(act) {
    SetGapTime(gap);
}

void RepeatAction::SetRun(bool value) {
    Action::SetRun(value);
    if (m_Target) m_Target->SetRun(value);
}

void RepeatAction::Reset() {
    m_Count = 0;
    m_GapCount = 0;
    if (m_Target) m_Target->Reset();
}

void RepeatAction::Restart() {
    m_Target->Reset();
    m_Target->SetRun(true);
}

// With 2 runs and a gap of 5, the first end sets the count to 1 and the pause to 5 seconds; the
// second sets it to 2, and the action returns Stop.
ActionState RepeatAction::Update() {
    if (!m_Target) return ActionState::Stop;
    if (m_GapCount > 0) {
        if (CountDown(m_GapCount)) Restart();
        return ActionState::Running;
    }
    if (!m_Target->Run()) return ActionState::Stop;
    const bool ran = m_Run;
    const ActionState state = m_Target->Update();
    if (ran && !m_Run) return ActionState::Stop;
    // A run that fails or stops counts like one that succeeds.
    if (state != ActionState::Running) {
        m_Target->SetRun(false);
        ++m_Count;
        if (HasRunsLeft()) {
            m_GapCount = m_GapTime;
            // Restarts without updating, so that a target which ends at once runs once a frame and
            // can't loop endlessly here.
            if (m_GapCount == 0) Restart();
        }
    }
    return HasRunsLeft() ? ActionState::Running : ActionState::Stop;
}

}  // namespace QEND::AutoAI
