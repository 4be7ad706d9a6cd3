// A Runtime is one running game: its objects, clock, tasks and everything else that exists once per game. No state of
// the game is global, except the random numbers, which belong to the thread. `Runtime::Current()` is the game that runs
// on this thread, and each test makes one of its own.
#pragma once

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "engine/base/Log.h"
#include "engine/base/RequestList.h"
#include "engine/object/CreationOrderList.h"
#include "engine/object/SceneObject.h"
#include "engine/object/TimedCalls.h"
#include "engine/task/TaskScheduler.h"
#include "engine/type/TypeList.h"

namespace engine {

// Calls game code from the engine. An exception is logged with `context`, and ends only this call.
template <class F>
void RunAndLogFailure(std::string_view context, F&& call) {
    try {
        call();
    } catch (...) {
        log::WriteCurrentException(context);
    }
}

// The times of the game, in seconds. They stay the same for a whole frame.
struct Clock {
    double time = 0;          // game time since the start, with the time scale
    double step = 0;          // how much game time this frame takes
    double unscaledTime = 0;  // time since the start without the time scale
    double unscaledStep = 0;
    uint64_t frame = 0;
    float scale = 1;  // takes effect with the next frame
};

// The parts of a frame in which modules of the engine take their steps, besides the hooks of components.
enum class Phase : uint8_t {
    Events,      // pause, host messages, the touches and keys of the frame
    Pointer,     // UI pointer events
    Simulation,  // tweens, clips, agents, bodies, triggers
    Present,     // UI layout and meshes, cameras, drawing
    Count
};

class Runtime {
public:
    Runtime();
    ~Runtime();
    Runtime(const Runtime&) = delete;
    Runtime& operator=(const Runtime&) = delete;

    // Returns the game of this thread: the one whose frame is running, else the one that was made last. Throws if there
    // is none.
    static Runtime& Current();
    static bool HasCurrent() { return current_ != nullptr; }
    // Returns true on threads other than the game's, and logs that `action` was refused. Functions that only the game's
    // thread may call begin with this.
    static bool RefuseOtherThread(const char* action) {
        if (current_) [[likely]]
            return false;
        LogWrongThread(action);
        return true;
    }
    // Makes this game the current one as long as the Scope exists: for programs that run several games on one thread.
    class Scope {
    public:
        explicit Scope(Runtime& runtime);
        ~Scope();

    private:
        Runtime* previous_;
    };

    // Runs one frame that lasts so many seconds, before the time scale.
    void Step(double seconds);
    const Clock& Time() const { return clock_; }
    // A scale that is greater, or not a number, is refused: no clock could go on from it.
    static constexpr float FastestTimeScale = 1e6f;
    void SetTimeScale(float scale);
    // Seconds since the game was made, by the real clock. They also pass within a frame.
    double RealTime() const;

    // Creates an object in the active scene. The second form gives it a transform of that class.
    SceneObject* Create(std::string name = {});
    SceneObject* Create(std::string name, const TypeInfo& transformType);
    // Creates an object outside of the game: for a template, or for a part of a scene that is still being built. No
    // search finds it, and none of its hooks are called. AddToGame brings it into the game with all below it, parents
    // before children.
    SceneObject* CreateDetached(std::string name, const TypeInfo& transformType);
    void AddToGame(SceneObject& root);
    // Copies an object with all below it, and brings the copy into the game. With a parent, the copy has the original's
    // local pose below it; without one, it stands where the original does. `position` and `rotation` are those in the
    // world. Throws ObjectDestroyed if `source` is null.
    SceneObject* Copy(const SceneObject* source, Transform* parent = nullptr);
    SceneObject* Copy(const SceneObject* source, Vec3 position, Quat rotation, Transform* parent = nullptr);
    // Like Copy, but leaves the copy outside of the game.
    SceneObject* CopyDetached(const SceneObject* source);

    // Marks an object or a component to be destroyed: after the late frame or at the end of the frame, whichever comes
    // first. With a delay, it is marked after so many seconds of game time. None, or an object that is gone, changes
    // nothing.
    void Destroy(const Ref<Object>& object);
    void Destroy(const Ref<Object>& object, double delay);
    void DestroyNow(const Ref<Object>& object);

    // Searches the active objects in order of creation, and returns null if none fits. A name with "/" is a path from a
    // root object.
    SceneObject* Find(std::string_view name) const;
    SceneObject* FindWithTag(std::string_view tag) const;
    template <class T>
    T* FindComponent() const {
        auto found = FindComponents(TypeOf<T>(), true);
        return found.empty() ? nullptr : static_cast<T*>(found.front());
    }
    std::vector<Component*> FindComponents(const TypeInfo& type, bool firstOnly = false) const;
    // All objects in the game, also inactive ones.
    std::vector<SceneObject*> Objects() const;

    // Changes the scene at the end of this frame: destroys the objects that don't survive, and calls `build`, which
    // creates the new objects outside of the game and returns the roots. If several scenes are asked for in a frame,
    // the last one counts. Returns a number, with which CancelSceneSwitch takes the request back.
    using SceneBuilder = std::function<std::vector<SceneObject*>()>;
    uint64_t SwitchScene(std::string name, SceneBuilder build);
    void CancelSceneSwitch(uint64_t number);
    bool IsSceneSwitchPending(uint64_t number) const;
    const std::string& ActiveScene() const { return sceneName_; }

    // Returns the one T of this game, which is made on first use. These objects are destroyed after all scene objects,
    // the last one first. A destructor that asks for one that is gone already gets a new one.
    template <class T>
    T& Shared() {
        size_t slot = SharedSlotOf<T>();
        if (slot >= shared_.size()) shared_.resize(slot + 1, nullptr);
        if (!shared_[slot]) {
            auto owner = std::make_unique<SharedHolder<T>>();  // whose constructor may create others
            shared_[slot] = &owner->Value();
            owner->slot = slot;
            sharedHolders_.push_back(std::move(owner));
        }
        return *static_cast<T*>(shared_[slot]);
    }

    // Calls `step` in each frame at this phase, lower orders first.
    void OnPhase(Phase phase, int order, std::function<void()> step);
    // Stops the game from the next frame on, or lets it go on when `paused` is false. The window calls this when it is
    // hidden, minimised or shown again; behind other windows the game plays on.
    void Pause(bool paused);
    bool Paused() const { return paused_; }
    // Ends the game at the end of this frame: calls OnQuit, and then destroys all objects.
    void Quit() { quitting_ = true; }
    bool Ended() const { return ended_; }

    // The classes that scripts, scenes and templates can name.
    TypeList& Types() { return types_; }
    // Whether this class belongs to the engine, not to the game.
    bool IsEngineType(const TypeInfo& type) const {
        return type.Id() < isEngineType_.size() && isEngineType_[type.Id()];
    }
    TaskScheduler& Tasks() { return tasks_; }
    TimedCalls& ScheduledCalls() { return timedCalls_; }
    RequestList& Requests() { return requests_; }
    // The numbers of objects and components, for tests and diagnostics.
    size_t ObjectCount() const { return objects_.Count(); }
    size_t ComponentCount() const { return componentCount_; }

private:
    friend class Component;
    friend class SceneObject;
    friend class Transform;

    struct SharedHolderBase {
        virtual ~SharedHolderBase() = default;
        size_t slot = 0;
    };
    template <class T>
    struct SharedHolder : SharedHolderBase {
        T& Value() { return value; }
        T value;
    };
    // A record is made by New, as scripts may keep a reference to it.
    template <std::derived_from<Record> T>
    struct SharedHolder<T> : SharedHolderBase {
        T& Value() { return *value; }
        Ptr<T> value = New<T>();
    };
    struct DelayedDestruction {
        Ref<Object> object;
        double due;
    };
    struct PhaseStep {
        int order;
        std::function<void()> step;
    };
    struct SceneSwitch {
        uint64_t number;
        std::string name;
        SceneBuilder build;
    };

    static size_t AllocateSharedSlot();
    template <class T>
    static size_t SharedSlotOf() {
        static const size_t slot = AllocateSharedSlot();
        return slot;
    }

    static void LogWrongThread(const char* action);

    // `CallHookOfRunning` calls the hook of the components that were running when the pass began,
    // `CallHookOfAll` that of all whose OnCreated was called. Both go in order of creation.
    template <class F>
    void CallHookOfRunning(Hook hook, const char* name, F&& call);
    template <class F>
    void CallHookOfAll(Hook hook, F&& call);
    void CallFirstFrameHooks();
    void RunPhaseSteps(Phase phase);
    void AddToGame(std::span<SceneObject* const> roots);
    void Register(SceneObject& object);
    void Register(Component& component);
    void Unregister(Component& component);
    // Calls the hooks that these components need after a change of their flags; the engine's own components come first.
    void CallDueHooks(const std::vector<Component*>& components);
    void DestroyObjectNow(SceneObject& root);
    void DestroyComponentNow(Component& component);
    void CallOnDestroyed(SceneObject& object, std::vector<SceneObject*>& endedObjects);
    void ForgetDestroyedComponent(Component& component);
    void DestroyMarked();
    void ApplySceneSwitch();
    void EndGame();
    void FreeDestroyed();
    ComponentTypes* FindOrAddTypes(std::vector<const TypeInfo*> types);
    SceneObject* CopyTreeStructure(const SceneObject& source, RefMap& copies);

    Clock clock_;
    double startedAt_ = 0;
    uint64_t hookPass_ = 1;
    uint64_t serial_ = 0;
    bool paused_ = false;
    bool quitting_ = false;
    bool ended_ = false;
    std::vector<bool> pauseEvents_;

    CreationOrderList<SceneObject, &SceneObject::serial_> objects_;
    size_t componentCount_ = 0;
    std::array<CreationOrderList<Component, &Component::serial_>, static_cast<size_t>(Hook::Count)> componentsByHook_;
    std::vector<Ref<Component>> awaitingFirstFrame_;
    std::vector<Ref<Object>> markedForDestruction_;
    std::vector<DelayedDestruction> delayedDestructions_;
    std::vector<Object*> destroyed_;

    std::string sceneName_;
    std::vector<SceneSwitch> sceneSwitches_;  // asked for in this frame
    uint64_t lastSceneSwitchNumber_ = 0;

    std::unordered_map<std::string, std::unique_ptr<ComponentTypes>> componentTypes_;
    std::array<std::vector<PhaseStep>, static_cast<size_t>(Phase::Count)> stepsByPhase_;
    TypeList types_;
    std::vector<bool> isEngineType_;  // the index is the id of the class
    TaskScheduler tasks_;
    TimedCalls timedCalls_;
    RequestList requests_;
    std::vector<void*> shared_;
    std::vector<std::unique_ptr<SharedHolderBase>> sharedHolders_;
    Runtime* previous_ = nullptr;
    static constinit thread_local Runtime* current_;
};

// Returns the one T of the current game, which is made on first use.
template <class T>
T& Shared() {
    return Runtime::Current().Shared<T>();
}

}  // namespace engine
