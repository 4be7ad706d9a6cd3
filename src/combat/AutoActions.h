// The actions from which the automatic fight is put together (AutoAIMgr). Some run others: one after another, at the
// same time, or repeatedly. An action runs from SetRun(true) to SetRun(false); meanwhile `Update` is called once a
// frame.
#pragma once

#include <vector>

#include "engine/type/Type.h"

namespace QEND::AutoAI {

enum class ActionState : int32_t { Stop = 0, Running = 1, Succeed = 2, Failed = 3 };

class Action : public engine::Record {
public:
    static void Describe(engine::Type<Action>& type);

    virtual bool Run() const { return m_Run; }
    virtual void SetRun(bool value);
    // Called before each run.
    virtual void Reset() {}
    virtual void OnStart() {}
    virtual void OnStop() {}
    virtual ActionState Update() { return m_Run ? ActionState::Running : ActionState::Stop; }

protected:
    // Subtracts the time of this frame. Returns true, and sets `seconds` to 0, when no time is left.
    static bool CountDown(float& seconds);

    bool m_Run = false;
};

class CompositeAction : public Action {
public:
    static void Describe(engine::Type<CompositeAction>& type);

    const std::vector<engine::Ptr<Action>>& Children() const { return m_Children; }
    void AddAction(const engine::Ptr<Action>& act) { m_Children.push_back(act); }
    void RemoveAction(const engine::Ptr<Action>& act) { std::erase(m_Children, act); }
    void Reset() override;

protected:
    std::vector<engine::Ptr<Action>> m_Children;
};

// Runs its children at the same time. Ends when none of them runs any more; succeeds if none has failed (`And`), or if
// at least one has succeeded (`Or`).
class ParallelAction : public CompositeAction {
public:
    enum class ParallelMode : int32_t { And = 0, Or = 1 };
    static void Describe(engine::Type<ParallelAction>& type);

    ParallelMode m_Mode = ParallelMode::Or;

    void SetRun(bool value) override;
    ActionState Update() override;
};

// Runs its children one after another. Ends with the first one that doesn't succeed.
class SequenceAction : public CompositeAction {
public:
    static void Describe(engine::Type<SequenceAction>& type);

    void SetRun(bool value) override;
    void Reset() override;
    ActionState Update() override;

private:
    size_t m_Index = 0;
};

// Runs an action `number` times, or for ever, with a pause of `gap` seconds between two runs.
class RepeatAction : public Action {
public:
    static void Describe(engine::Type<RepeatAction>& type);
    RepeatAction(const engine::Ptr<Action>& act, int32_t number, float gap);

    int32_t Number() const { return m_Number; }  // 0 or less: for ever
    void SetNumber(int32_t number) { m_Number = number; }
    int32_t Count() const { return m_Count; }
    const engine::Ptr<Action>& Target() const { return m_Target; }
    void SetTarget(const engine::Ptr<Action>& target) { m_Target = target; }
    float GapTime() const { return m_GapTime; }
    void SetGapTime(float gap) { m_GapTime = std::max(0.0f, gap); }
    float GapCount() const { return m_GapCount; }

    void SetRun(bool value) override;
    void Reset() override;
    ActionState Update() override;

private:
    void Restart();
    bool HasRunsLeft() const { return m_Number <= 0 || m_Count < m_Number; }

    int32_t m_Number;
    int32_t m_Count = 0;
    engine::Ptr<Action> m_Target;
    float m_GapTime = 0;
    float m_GapCount = 0;
};

// Does nothing for so many seconds; for scripts.
class WaitAction : public Action {
public:
    static void Describe(engine::Type<WaitAction>& type);
    explicit WaitAction(float duration) : m_Duration(duration) {}

    float Duration() const { return m_Duration; }
    void SetDuration(float seconds) { m_Duration = seconds; }
    float Count() const { return m_Count; }

    void Reset() override { m_Count = 0; }
    ActionState Update() override;

private:
    float m_Duration;
    float m_Count = 0;
};

}  // namespace QEND::AutoAI
