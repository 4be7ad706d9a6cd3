/*
 * Turns changes of a component's flags into hook calls, and passes its tasks and scheduled calls
 * on to the Runtime. `CallDueHooks` compares the state that the flags ask for with `created_` and
 * `running_`, which record what was already called, and calls what is missing. These records
 * change before the hook runs, because a hook may switch the component again and so enter the
 * function a second time.
 */
#include "engine/object/Component.h"

#include "engine/object/Runtime.h"
#include "engine/physics/Collider.h"

namespace engine {

void Component::Describe(Type<Component>& type) {
    using Name = std::string_view;
    // Overloaded methods are listed one by one, with a cast that picks the overload; their bare
    // name would be ambiguous.
    type.Property("enabled", &Component::Enabled, &Component::SetEnabled)
        .Property("gameObject", &Component::Owner)
        .Property("transform", &Component::GetTransform)
        .Property("isActiveAndEnabled", &Component::Running)
        .Methods<&Component::OnCreated, &Component::OnEnabled, &Component::OnDisabled, &Component::OnFirstFrame,
                 &Component::OnFrame, &Component::OnLateFrame, &Component::OnDestroyed, &Component::OnLevelLoaded,
                 &Component::OnTriggerEnter, &Component::OnTriggerExit, &Component::OnPause, &Component::OnQuit,
                 &Component::OnDraw>()
        .Property("ofEngine", &Component::IsEngineComponent)
        .Method("Schedule", static_cast<void (Component::*)(Name, double)>(&Component::Schedule))
        .Method("Schedule", static_cast<void (Component::*)(Name, double, double)>(&Component::Schedule))
        .Method("CancelScheduled", static_cast<void (Component::*)(Name)>(&Component::CancelScheduled))
        .Methods<&Component::CancelAllScheduled>()
        .Method("IsScheduled", static_cast<bool (Component::*)(Name) const>(&Component::IsScheduled))
        .Method("StartTask", static_cast<Task (Component::*)(Task)>(&Component::StartTask))
        .Method("StartTask", static_cast<Task (Component::*)(Name)>(&Component::StartTask))
        .Methods<&Component::StopTask>()
        .Method("StopTasks", static_cast<void (Component::*)(Name)>(&Component::StopTasks))
        .Methods<&Component::StopAllTasks>();
}

bool Component::InGame() const { return owner_ && owner_->inGame_; }

bool Component::IsEngineComponent() const { return Runtime::Current().IsEngineType(GetType()); }

bool Component::WillBeDestroyed() const { return destroyRequested_ || (owner_ && owner_->willBeDestroyed_); }

void Component::SetEnabled(bool enabled) {
    if (enabled_ == enabled || Runtime::RefuseOtherThread("switch a component")) return;
    enabled_ = enabled;
    // Outside the game only the flag is stored, and no hook runs.
    if (owner_ && owner_->inGame_) CallDueHooks();
}

void Component::CallDueHooks() {
    // `enabled_` isn't asked, so a disabled component on an active object gets OnCreated too.
    // `destructionBegun_` is, because `CallOnDestroyed` clears `created_`, which alone would let
    // OnCreated run again.
    if (!created_ && !destructionBegun_ && owner_->active_) {
        created_ = true;
        RunAndLogFailure(GetType().Name(), [&] { OnCreated(); });
    }
    // Worked out after OnCreated, which may have changed the flags. If it calls SetEnabled(false),
    // the inner call finds nothing to do, this one gets false as well, and OnEnabled isn't called.
    bool shouldRun = created_ && enabled_ && owner_->active_ && !destructionBegun_;
    if (shouldRun == running_) return;
    // If OnEnabled disables the component, the inner call sees it as running and calls OnDisabled
    // before OnEnabled has returned.
    running_ = shouldRun;
    PlanOrStopFrameHooks();
    RunAndLogFailure(GetType().Name(), [&] { shouldRun ? OnEnabled() : OnDisabled(); });
}

void Component::PlanOrStopFrameHooks() {
    // `never` is the highest number there is, so no pass reaches it.
    firstPass_ = never;
    if (!running_ || WillBeDestroyed()) return;
    Runtime& runtime = Runtime::Current();
    // Only a class that overrides OnFirstFrame has to queue for it. Others join with the next
    // pass: if `hookPass_` is 7, `firstPass_` becomes 8, and the pass under way leaves them out.
    if (!hadFirstFrame_ && GetType().OverridesHook(Hook::FirstFrame))
        // Runtime calls this function again once OnFirstFrame is due.
        runtime.awaitingFirstFrame_.push_back(this);
    else
        firstPass_ = runtime.hookPass_ + 1;
}

void Component::CallOnDestroyed() {
    // Reads and clears the flag in one step, so a second call does nothing, and a component that
    // never got OnCreated gets no OnDestroyed.
    if (!std::exchange(created_, false)) return;
    RunAndLogFailure(GetType().Name(), [&] { OnDestroyed(); });
}

Task Component::StartTask(Task task) {
    if (!owner_->active_ || destructionBegun_) {
        log::Warning(GetType().Name() + " on " + owner_->Name() + ": a task cannot start on an inactive object");
        return Task();
    }
    return Runtime::Current().Tasks().Start(*this, std::move(task));
}

Task Component::StartTask(std::string_view method) {
    const Member* member = GetType().Find(method);
    if (!member || !TypeInfo::AcceptsArguments(*member, 0)) {
        log::Error(GetType().Name() + " has no task " + std::string(method));
        return Task();
    }
    // Checked before the method is called, so that none of its code runs for an inactive object.
    // The other overload meets the same condition, logs the warning and returns an ended task.
    if (!owner_->active_ || destructionBegun_) return StartTask(Task());
    Task task = FromValue<Task>(TypeInfo::Call(*member, static_cast<Object*>(this), {}));
    // The name goes along so that `StopTasks` can find the task by it.
    return Runtime::Current().Tasks().Start(*this, task, member->name);
}

void Component::StopTask(const Task& task) { Runtime::Current().Tasks().Stop(task); }
void Component::StopTasks(std::string_view method) { Runtime::Current().Tasks().StopTasksNamed(*this, method); }
void Component::StopAllTasks() { Runtime::Current().Tasks().StopTasksHostedBy(*this); }

void Component::Schedule(std::string_view method, double delay) {
    // -1 marks a single call, as 0 already means a call in every frame.
    Runtime::Current().ScheduledCalls().Add(*this, method, delay, -1);
}
void Component::Schedule(std::string_view method, double delay, double period) {
    // A negative period becomes 0, so it can't be mistaken for the mark of a single call.
    Runtime::Current().ScheduledCalls().Add(*this, method, delay, period > 0 ? period : 0);
}
void Component::CancelScheduled(std::string_view method) { Runtime::Current().ScheduledCalls().Cancel(*this, method); }
void Component::CancelAllScheduled() { Runtime::Current().ScheduledCalls().CancelAll(*this); }
bool Component::IsScheduled(std::string_view method) const {
    return Runtime::Current().ScheduledCalls().IsPending(*this, method);
}

}  // namespace engine
