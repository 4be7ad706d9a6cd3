// The base of everything that gives a scene object its behaviour. Override the hooks you need; the engine calls only
// those. All hooks are public: game code and scripts may call them too, and an override calls its base itself.
// The life of components is told in SceneObject.h.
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

    // Once, at adding or at the first activation, with all authored fields filled.
    virtual void OnCreated() {}
    // Each time the own flag and the active hierarchy together become true or false.
    virtual void OnEnabled() {}
    virtual void OnDisabled() {}
    // Once, before the first per-frame or late step, only while enabled.
    virtual void OnFirstFrame() {}
    virtual void OnFrame() {}
    // After all per-frame steps.
    virtual void OnLateFrame() {}
    virtual void OnDestroyed() {}
    // A new scene is the active one; also for disabled components and those that survived the old scene.
    virtual void OnLevelLoaded() {}
    virtual void OnTriggerEnter(Collider& other) { (void)other; }
    virtual void OnTriggerExit(Collider& other) { (void)other; }
    // The application goes away (true) or comes back (false).
    virtual void OnPause(bool away) { (void)away; }
    virtual void OnQuit() {}
    // Immediate-mode labels, boxes and buttons, once a frame.
    virtual void OnDraw() {}
    // Help for authors; only when a tool asks for it.
    virtual void OnDrawGuides(Guides& guides) { (void)guides; }

    SceneObject& Owner() const { return *owner_; }
    Transform& GetTransform() const { return *transform_; }
    // False in a template, and while the object is being read or copied: setters that have effects hold them back then.
    bool InGame() const;
    // Whether the engine brought this class along, or the game did.
    bool OfEngine() const;
    // The component's own flag; it stops only the per-frame, late and drawing hooks.
    bool Enabled() const { return enabled_; }
    void SetEnabled(bool enabled);
    // Own flag and active hierarchy together.
    bool Running() const { return running_; }
    // It or its object is marked for destruction: alive until the end of the frame, but without further steps.
    bool Ending() const;

    template <class T>
    T* GetComponent() const;

    // Runs the task up to its first wait and then once a frame. Refused on an inactive object: gives an ended task.
    Task StartTask(Task task);
    // By the name of a described method without arguments that returns a Task.
    Task StartTask(std::string_view method);
    void StopTask(const Task& task);
    void StopTasks(std::string_view method);
    void StopAllTasks();

    // Calls a described method without arguments after `delay` seconds of game time, in a later frame; with a period,
    // again and again (0 = every frame).
    void Schedule(std::string_view method, double delay);
    void Schedule(std::string_view method, double delay, double period);
    void CancelScheduled(std::string_view method);
    void CancelAllScheduled();
    bool IsScheduled(std::string_view method) const;

    // The same by the method itself, which the compiler checks: `Schedule<&Bullet::End>(0.5)`.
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

    // Called on a copy that has taken over the described members, to take over what else it needs.
    virtual void OnCopied(const Component& original) { (void)original; }

private:
    friend class Runtime;
    friend class SceneObject;
    friend class TaskScheduler;
    friend class TimedCalls;
    template <class T>
    friend class ComponentList;

    static constexpr uint64_t never = ~uint64_t{0};

    // Brings the component in line with the flags, with the hooks that this needs. Safe at any time and any number of
    // times: a hook may have changed the flags again, or the component may be gone.
    void Refresh();
    // Settles from which pass on the steps of the frame reach it.
    void PlanSteps();
    // Calls OnDestroyed, if OnCreated was called.
    void SayGoodbye();

    SceneObject* owner_ = nullptr;
    Transform* transform_ = nullptr;  // of the owner
    uint64_t runsFrom_ = never;       // the first pass of hooks that may call this component
    uint64_t serial_ = 0;             // order of creation
    bool enabled_ = true;
    bool created_ = false;  // from the creation hook to the destruction hook
    bool running_ = false;
    bool started_ = false;
    bool marked_ = false;
    bool gone_ = false;  // its end has begun
    uint32_t listPlace_ = 0;
    uint32_t timedCall_ = 0;           // the first of those that wait for it
    std::vector<Ptr<TaskRun>> tasks_;  // that end with it; some have ended already
};

namespace detail {

template <class T>
constexpr uint32_t HooksOf() {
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
