// The base of everything that gives a scene object its behaviour. Override the hooks you need; the engine calls only
// those. All hooks are public: game code and scripts may call them too, and an override calls its base itself.
// SceneObject describes the life of components.
#pragma once

#include <string_view>

#include "engine/object/Object.h"
#include "engine/task/Task.h"
#include "engine/type/Type.h"

namespace engine {

class Collider;
class Guides;
class SceneObject;
class Transform;

class Component : public Object {
public:
    static void Describe(Type<Component>& type);

    // Called once: when the component is added to an active object, or when its object becomes active for the first
    // time. All fields from templates and scenes are set by then.
    virtual void OnCreated() {}
    // Called each time the component starts to run: it is enabled, and its object and all objects above it are active.
    virtual void OnEnabled() {}
    // Called each time the component stops running: it, its object or an object above it was switched off or is being
    // destroyed.
    virtual void OnDisabled() {}
    // Called once, before the first OnFrame or OnLateFrame, and only while the component runs.
    virtual void OnFirstFrame() {}
    // Called in each frame while the component runs.
    virtual void OnFrame() {}
    // Called in each frame, after the OnFrame of all components.
    virtual void OnLateFrame() {}
    // Called once at the end, if OnCreated was called.
    virtual void OnDestroyed() {}
    // Called when a new scene has become the active one; also on disabled components, and on those that survived the
    // old scene.
    virtual void OnLevelLoaded() {}
    // Called when another collider has entered a trigger on this object.
    virtual void OnTriggerEnter(Collider& other) { (void)other; }
    // Called when another collider has left a trigger on this object.
    virtual void OnTriggerExit(Collider& other) { (void)other; }
    // Called when the application is hidden or minimised (`paused` is true), and when it is shown again.
    virtual void OnPause(bool paused) { (void)paused; }
    // Called when the game ends, before its objects are destroyed.
    virtual void OnQuit() {}
    // Called once a frame, for labels, boxes and buttons in immediate mode.
    virtual void OnDraw() {}
    // Draws lines that help authors. Called only when a tool asks for them.
    virtual void OnDrawGuides(Guides& guides) { (void)guides; }

    SceneObject& Owner() const { return *owner_; }
    Transform& GetTransform() const { return *transform_; }
    // False in a template, and while the object is being read or copied: setters that have effects leave those out
    // then.
    bool InGame() const;
    // Whether this class belongs to the engine, not to the game.
    bool IsEngineComponent() const;
    // The component's own flag. While it is off, OnFirstFrame, OnFrame, OnLateFrame and OnDraw are not called; other
    // hooks, tasks and scheduled calls go on.
    bool Enabled() const { return enabled_; }
    void SetEnabled(bool enabled);
    // Whether the component is enabled, and its object and all objects above it are active.
    bool Running() const { return running_; }
    // Whether the component, its object or an object above it is marked for destruction. It gets no OnFrame and no
    // other hook of a frame any more, and is destroyed after the late frame or at the end of the frame, whichever comes
    // first.
    bool WillBeDestroyed() const;

    template <class T>
    T* GetComponent() const;

    // Starts a task: runs it up to its first wait, and then once a frame. On an inactive object it isn't started, and
    // the returned task has ended.
    Task StartTask(Task task);
    // Starts the task that a method of this component returns. The method has to be known to scripts, and takes no
    // arguments.
    Task StartTask(std::string_view method);
    void StopTask(const Task& task);
    // Stops the tasks that StartTask has started by this name.
    void StopTasks(std::string_view method);
    void StopAllTasks();

    // Calls a method of this component after `delay` seconds of game time, in a later frame. The method has to be known
    // to scripts, and takes no arguments.
    void Schedule(std::string_view method, double delay);
    // Calls the method after `delay` seconds, and from then on every `period` seconds; 0 = in every frame.
    void Schedule(std::string_view method, double delay, double period);
    void CancelScheduled(std::string_view method);
    void CancelAllScheduled();
    bool IsScheduled(std::string_view method) const;

    // Like the functions above, but takes the method itself, which the compiler checks: `Schedule<&Bullet::End>(0.5)`.
    template <auto method, class... Times>
    void Schedule(Times... delayAndPeriod) {
        Schedule(nameOf<method>, delayAndPeriod...);
    }
    template <auto method>
    void CancelScheduled() {
        CancelScheduled(nameOf<method>);
    }
    template <auto method>
    bool IsScheduled() const {
        return IsScheduled(nameOf<method>);
    }
    template <auto method>
    Task StartTask() {
        return StartTask(nameOf<method>);
    }
    template <auto method>
    void StopTasks() {
        StopTasks(nameOf<method>);
    }

protected:
    Component() = default;

    // Called on a copy that has taken over the described members, so that it can also take over other data.
    virtual void CopyUndescribedData(const Component& original) { (void)original; }

private:
    friend class Runtime;
    friend class SceneObject;
    friend class TaskScheduler;
    friend class TimedCalls;
    template <class T>
    friend class ComponentList;

    static constexpr uint64_t never = ~uint64_t{0};

    // Calls the hooks that are due after a change of the flags: OnCreated, OnEnabled or OnDisabled. May be called at
    // any time and several times: a hook may have changed the flags again, or the component may be gone.
    void CallDueHooks();
    // Sets `firstPass_`, the first pass in which the component gets OnFrame and the other hooks of each frame.
    void PlanOrStopFrameHooks();
    // Calls OnDestroyed, if OnCreated was called.
    void CallOnDestroyed();

    SceneObject* owner_ = nullptr;
    Transform* transform_ = nullptr;  // of the owner
    uint64_t firstPass_ = never;      // the first pass of hooks that may call this component
    uint64_t serial_ = 0;             // order of creation
    bool enabled_ = true;
    bool created_ = false;  // from the creation hook to the destruction hook
    bool running_ = false;
    bool hadFirstFrame_ = false;
    bool destroyRequested_ = false;
    bool destructionBegun_ = false;
    uint32_t listIndex_ = 0;
    uint32_t firstTimedCall_ = 0;      // index of its first call in TimedCalls; 0 = none
    std::vector<Ptr<TaskRun>> tasks_;  // tasks that end with the component; some have ended already
};

namespace detail {

template <class T>
constexpr uint32_t OverriddenHooks() {
    if constexpr (!std::derived_from<T, Component>) {
        return 0;
    } else {
        uint32_t hooks = 0;
        auto note = [&](Hook hook, bool overridden) { hooks |= overridden ? 1u << static_cast<int>(hook) : 0u; };
        note(Hook::FirstFrame, !std::same_as<decltype(&T::OnFirstFrame), void (Component::*)()>);
        note(Hook::Frame, !std::same_as<decltype(&T::OnFrame), void (Component::*)()>);
        note(Hook::LateFrame, !std::same_as<decltype(&T::OnLateFrame), void (Component::*)()>);
        note(Hook::LevelLoaded, !std::same_as<decltype(&T::OnLevelLoaded), void (Component::*)()>);
        note(Hook::TriggerEnter, !std::same_as<decltype(&T::OnTriggerEnter), void (Component::*)(Collider&)>);
        note(Hook::TriggerExit, !std::same_as<decltype(&T::OnTriggerExit), void (Component::*)(Collider&)>);
        note(Hook::Pause, !std::same_as<decltype(&T::OnPause), void (Component::*)(bool)>);
        note(Hook::Quit, !std::same_as<decltype(&T::OnQuit), void (Component::*)()>);
        note(Hook::Draw, !std::same_as<decltype(&T::OnDraw), void (Component::*)()>);
        return hooks;
    }
}

}  // namespace detail
}  // namespace engine
