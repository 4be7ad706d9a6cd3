// One running game: its objects, clock, tasks and everything that exists once per game. Nothing of the game is global;
// `Runtime::Current()` is the game that runs on this thread, and a test makes a fresh one and throws it away.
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
#include "engine/object/Roll.h"
#include "engine/object/SceneObject.h"
#include "engine/object/TimedCalls.h"
#include "engine/task/TaskScheduler.h"
#include "engine/type/TypeList.h"

namespace engine {

// Runs one call from the engine into game code. A failure is logged with its place and ends this call only.
template <class F>
void Guard(std::string_view place, F&& call) {
    try {
        call();
    } catch (...) {
        log::CurrentException(place);
    }
}

// The clocks, fixed for the whole frame.
struct Clock {
    double time = 0;          // game time since the start, scaled
    double step = 0;          // this frame's share of it
    double unscaledTime = 0;  // the same without the time scale
    double unscaledStep = 0;
    uint64_t frame = 0;
    float scale = 1;  // takes effect with the next frame
};

// Where a module of the engine takes part in the frame, besides the hooks of components.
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

    // The game of this thread: the one that is stepping, else the one made last.
    static Runtime& Current();
    static bool Exists() { return current_ != nullptr; }
    // For what only the game's thread may do: true on another one, with a line in the log.
    static bool Refuses(const char* what) {
        if (current_) [[likely]]
            return false;
        LogRefusal(what);
        return true;
    }
    // Makes this game the current one for a while: for programs that run several on one thread.
    class Scope {
    public:
        explicit Scope(Runtime& runtime);
        ~Scope();

    private:
        Runtime* before_;
    };

    // One frame that lasts `seconds`, unscaled.
    void Step(double seconds);
    const Clock& Time() const { return clock_; }
    // What is no number, or beyond this, is refused: no clock could go on from it.
    static constexpr float FastestTimeScale = 1e6f;
    void SetTimeScale(float scale);
    // Seconds since the game was made, by the real clock; moves inside a frame.
    double RealTime() const;

    // Objects in the active scene. The form with a class gives the object a transform of that class.
    SceneObject* Create(std::string name = {});
    SceneObject* Create(std::string name, const TypeInfo& transform);
    // A tree outside the game: a template, or a part of a scene before its hooks run. Nothing finds it, none of its
    // hooks run. Join puts it into the game, parents before children.
    SceneObject* CreateApart(std::string name, const TypeInfo& transform);
    void Join(SceneObject& root);
    // Copies an object with all below it and joins the copy to the game. With a parent, the template's pose counts as
    // local; else the copy stands where the original does. A place and a rotation given are meant in the world.
    SceneObject* Copy(const SceneObject* source, Transform* parent = nullptr);
    SceneObject* Copy(const SceneObject* source, Vec3 position, Quat rotation, Transform* parent = nullptr);
    // The same without joining.
    SceneObject* CopyApart(const SceneObject* source);

    // Marks an object or a component: it ends at the next destruction point, after `delay` seconds of game time if
    // given. None and dead ones are fine.
    void Destroy(const Ref<Object>& object);
    void Destroy(const Ref<Object>& object, double delay);
    void DestroyNow(const Ref<Object>& object);

    // Searches over all active objects, in order of creation. A name with "/" is a path from a root object.
    SceneObject* Find(std::string_view name) const;
    SceneObject* FindWithTag(std::string_view tag) const;
    template <class T>
    T* FindComponent() const {
        auto found = FindComponents(TypeOf<T>(), true);
        return found.empty() ? nullptr : static_cast<T*>(found.front());
    }
    std::vector<Component*> FindComponents(const TypeInfo& type, bool firstOnly = false) const;
    // Every object in the game, inactive ones too.
    std::vector<SceneObject*> Objects() const;

    // Changes the scene at the end of this frame: what does not survive is destroyed, `build` makes the new objects
    // apart and gives their roots. The last one asked for in a frame wins, unless it is taken back by its number.
    using SceneBuilder = std::function<std::vector<SceneObject*>()>;
    uint64_t SwitchScene(std::string name, SceneBuilder build);
    void CancelSwitch(uint64_t number);
    bool IsSwitchDue(uint64_t number) const;
    const std::string& ActiveScene() const { return scene_; }

    // The one T of this game, made on first use. Destroyed in reverse order of making, after all objects; a destructor
    // that asks for one that is gone already gets a new one.
    template <class T>
    T& Shared() {
        size_t slot = SharedSlot<T>();
        if (slot >= shared_.size()) shared_.resize(slot + 1, nullptr);
        if (!shared_[slot]) {
            auto owner = std::make_unique<Owner<T>>();  // which may make others first
            shared_[slot] = &owner->Value();
            owner->slot = slot;
            owners_.push_back(std::move(owner));
        }
        return *static_cast<T*>(shared_[slot]);
    }

    // Calls `step` in each frame at this phase, lower orders first.
    void OnPhase(Phase phase, int order, std::function<void()> step);
    // From the next frame on the game stands still while it is away, minimised or behind others.
    void Pause(bool away);
    bool Paused() const { return paused_; }
    // Ends the game at the end of this frame: quit hooks, then everything is destroyed.
    void Quit() { quitting_ = true; }
    bool Ended() const { return ended_; }

    // What scripts, scenes and templates can name.
    TypeList& Types() { return types_; }
    // Whether the engine brought this class along.
    bool OfEngine(const TypeInfo& type) const { return type.Id() < ofEngine_.size() && ofEngine_[type.Id()]; }
    TaskScheduler& Tasks() { return tasks_; }
    TimedCalls& Timed() { return timed_; }
    RequestList& Requests() { return requests_; }
    // The number of live objects and components; for tests and diagnostics.
    size_t ObjectCount() const { return objects_.Count(); }
    size_t ComponentCount() const { return componentCount_; }

private:
    friend class Component;
    friend class SceneObject;
    friend class Transform;

    struct OwnerBase {
        virtual ~OwnerBase() = default;
        size_t slot = 0;
    };
    template <class T>
    struct Owner : OwnerBase {
        T& Value() { return value; }
        T value;
    };
    // Scripts may hold a record, so it is made like every other.
    template <std::derived_from<Record> T>
    struct Owner<T> : OwnerBase {
        T& Value() { return *value; }
        Ptr<T> value = New<T>();
    };
    struct Delayed {
        Ref<Object> object;
        double due;
    };
    struct PhaseStep {
        int order;
        std::function<void()> step;
    };
    struct Switch {
        uint64_t number;
        std::string name;
        SceneBuilder build;
    };

    static size_t NextSharedSlot();
    template <class T>
    static size_t SharedSlot() {
        static const size_t slot = NextSharedSlot();
        return slot;
    }

    static void LogRefusal(const char* what);

    // Calls `call` for the components that have the hook, in order of creation: in a pass of the frame for those whose
    // turn it is, or once for all that live.
    template <class F>
    void Pass(Hook hook, const char* name, F&& call);
    template <class F>
    void Tell(Hook hook, F&& call);
    void RunFirstFrames();
    void RunPhase(Phase phase);
    void Join(std::span<SceneObject* const> roots);
    void Enter(SceneObject& object);
    void Enter(Component& component);
    void Leave(Component& component);
    // Brings the components in line with their flags, those of the engine first.
    void Settle(const std::vector<Component*>& components);
    void EndObject(SceneObject& object);
    void EndComponent(Component& component);
    void SayGoodbye(SceneObject& object, std::vector<SceneObject*>& ended);
    void Bury(Component& component);
    void DestroyMarked();
    void ChangeScene();
    void EndGame();
    void FreeDead();
    Shape* ShapeOf(std::vector<const TypeInfo*> types);
    SceneObject* CopyTree(const SceneObject& source, RefMap& copies);

    Clock clock_;
    double startedAt_ = 0;
    uint64_t pass_ = 1;
    uint64_t serial_ = 0;
    bool paused_ = false;
    bool quitting_ = false;
    bool ended_ = false;
    std::vector<bool> pauseEvents_;

    Roll<SceneObject, &SceneObject::serial_> objects_;
    size_t componentCount_ = 0;
    std::array<Roll<Component, &Component::serial_>, static_cast<size_t>(Hook::Count)> hooks_;
    std::vector<Ref<Component>> unstarted_;
    std::vector<Ref<Object>> marked_;
    std::vector<Delayed> delayed_;
    std::vector<Object*> dead_;

    std::string scene_;
    std::vector<Switch> switches_;  // asked for in this frame
    uint64_t switchNumber_ = 0;

    std::unordered_map<std::string, std::unique_ptr<Shape>> shapes_;
    std::array<std::vector<PhaseStep>, static_cast<size_t>(Phase::Count)> phases_;
    TypeList types_;
    std::vector<bool> ofEngine_;  // by the number of the class
    TaskScheduler tasks_;
    TimedCalls timed_;
    RequestList requests_;
    std::vector<void*> shared_;
    std::vector<std::unique_ptr<OwnerBase>> owners_;
    Runtime* before_ = nullptr;
    static constinit thread_local Runtime* current_;
};

// The one T of the current game.
template <class T>
T& Shared() {
    return Runtime::Current().Shared<T>();
}

}  // namespace engine
