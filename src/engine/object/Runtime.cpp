/*
 * Runs a game frame by frame: Step advances the clock, then calls component hooks, timed calls,
 * tasks and phase steps in a fixed order, and ends by switching scenes and freeing what was
 * destroyed. Objects are built detached and get serials and places in the hook lists when
 * AddToGame registers them. Destruction goes in stages: Destroy marks, DestroyNow calls the last
 * hooks and invalidates references, and FreeDestroyed deletes. Until then removed entries stay in
 * the lists, so that loops over them keep their indices.
 */
#include "engine/object/Runtime.h"

#include <algorithm>
#include <atomic>
#include <cmath>

#include "engine/object/RealSeconds.h"
#include "engine/types.h"

namespace engine {

// Each thread has its own current game, so games can run side by side on different threads.
constinit thread_local Runtime* Runtime::current_ = nullptr;

size_t Runtime::AllocateSharedSlot() {
    static std::atomic<size_t> next{0};
    return next++;
}

Runtime& Runtime::Current() {
    if (!current_) throw std::logic_error("no game runs on this thread");
    return *current_;
}

void Runtime::LogWrongThread(const char* action) {
    log::Error(std::string("refused: only the thread of the game may ") + action);
}

// Scopes nest: each one restores the game that was current before it, so they have to end in
// reverse order.
Runtime::Scope::Scope(Runtime& runtime) : previous_(current_) { current_ = &runtime; }
Runtime::Scope::~Scope() { current_ = previous_; }

Runtime::Runtime() : startedAt_(RealSeconds()), previous_(current_) {
    current_ = this;
    AddEngineTypes(types_);
    // Marks the types present right after AddEngineTypes, by their id; CallDueHooks lets
    // components of engine types go first.
    for (const TypeInfo* type : types_.All()) {
        if (type->Id() >= isEngineType_.size()) isEngineType_.resize(type->Id() + 1);
        isEngineType_[type->Id()] = true;
    }
}

Runtime::~Runtime() {
    {
        Scope scope(*this);
        EndGame();
        // Scenes that wait, requests and destroyed objects end first: they may hold something that needs the shared
        // objects for its own end.
        sceneSwitches_.clear();
        requests_ = {};
        FreeDestroyed();
        // The last holder ends first. Its slot number is read before it goes, and the entry in
        // `shared_` is cleared only afterwards, so that it can still be found there while it ends.
        while (!sharedHolders_.empty()) {
            auto last = std::move(sharedHolders_.back());
            sharedHolders_.pop_back();
            size_t slot = last->slot;
            last = nullptr;
            shared_[slot] = nullptr;
        }
        FreeDestroyed();
    }
    // Another game made later on this thread may be the current one, and then it stays so.
    if (current_ == this) current_ = previous_;
}

void Runtime::SetTimeScale(float scale) {
    // NaN fails this comparison and is refused like a scale that is too large. A negative scale
    // within the limit becomes 0, which halts game time but not the frames.
    if (std::abs(scale) <= FastestTimeScale)
        clock_.scale = std::max(scale, 0.0f);
    else
        log::Warning("refused: a time scale that no clock can follow");
}

double Runtime::RealTime() const { return RealSeconds() - startedAt_; }

// Runs one frame. Everything else relies on this order.
void Runtime::Step(double seconds) {
    Scope scope(*this);
    if (ended_) return;

    // Taken out first, so a Pause called by one of these hooks waits for the next Step. Each
    // change is reported in turn: after Pause(true) and Pause(false) both hooks run, and the frame
    // then goes on as usual.
    auto pauses = std::move(pauseEvents_);
    pauseEvents_.clear();
    for (bool paused : pauses) {
        paused_ = paused;
        CallHookOfAll(Hook::Pause, [&](Component& component) { component.OnPause(paused); });
    }
    // While paused, the frame number and the times stand still and objects marked by Destroy keep
    // waiting, but a request to quit is still carried out.
    if (paused_) {
        if (quitting_) EndGame();
        FreeDestroyed();
        return;
    }

    ++clock_.frame;
    clock_.unscaledStep = seconds;
    clock_.unscaledTime += seconds;
    // A frame of 0.02 s at scale 0.5 moves `time` by 0.01 and `unscaledTime` by 0.02.
    clock_.step = seconds * clock_.scale;
    clock_.time += clock_.step;
    tasks_.SetFrame(clock_.frame, clock_.time);
    timedCalls_.SetFrame(clock_.frame, clock_.time);
    auto delayed = std::move(delayedDestructions_);
    delayedDestructions_.clear();
    for (const DelayedDestruction& entry : delayed) {
        // Entries whose object is gone drop out either way, since Destroy ignores dead references.
        // Those that are due are only marked here and end in DestroyMarked, after the late frame
        // hooks.
        if (IsDue(entry.due, clock_.time))
            Destroy(entry.object);
        else if (entry.object)
            delayedDestructions_.push_back(entry);
    }
    RunPhaseSteps(Phase::Events);

    requests_.Poll();
    RunPhaseSteps(Phase::Pointer);

    CallFirstFrameHooks();
    CallHookOfRunning(Hook::Frame, "frame", [](Component& component) { component.OnFrame(); });
    // At a time scale of 0 the timed calls rest, while tasks are still stepped.
    if (clock_.step > 0) timedCalls_.Step();
    tasks_.Step();

    RunPhaseSteps(Phase::Simulation);

    // Called again for components that started to run since the first call, so that OnFirstFrame
    // comes before their first late frame.
    CallFirstFrameHooks();
    CallHookOfRunning(Hook::LateFrame, "late frame", [](Component& component) { component.OnLateFrame(); });
    // Before Present and the draw hooks, so that objects destroyed in this frame are no longer
    // drawn. The call after the scene switch takes those marked since.
    DestroyMarked();

    RunPhaseSteps(Phase::Present);
    CallHookOfRunning(Hook::Draw, "draw", [](Component& component) { component.OnDraw(); });
    tasks_.StepEndOfFrame();

    ApplySceneSwitch();
    DestroyMarked();
    if (quitting_) EndGame();
    FreeDestroyed();
}

// Calls a frame hook in order of the components' serials. The `try` stands around the inner loop,
// so it is entered again only after a failure: the component at `i` is logged and skipped, and the
// pass goes on with the next. Access is by index, as hooks may add components and make the list
// move.
template <class F>
void Runtime::CallHookOfRunning(Hook hook, const char* name, F&& call) {
    ++hookPass_;
    const auto& components = componentsByHook_[static_cast<size_t>(hook)].Items();
    // Components that are added from here on have to wait for the next pass.
    size_t count = components.size();
    size_t i = 0;
    constexpr size_t ahead = 4;
    while (i < count) {
        try {
            for (; i < count; ++i) {
                Component* component = components[i];
                // Fetched ahead: the components are spread over more memory than the processor's cache holds.
                if (i + ahead < count) __builtin_prefetch(components[i + ahead]);
                // Unregister sets `firstPass_` to `never`, which keeps out a component destroyed
                // during this pass although its entry is still in the list.
                if (component->firstPass_ <= hookPass_) call(*component);
            }
        } catch (...) {
            log::WriteCurrentException(components[i]->GetType().Name() + ", " + name);
            ++i;
        }
    }
}

// Unlike CallHookOfRunning, this also reaches components that are not running, provided that
// `created_` is set. Failures are logged one by one, so the others still get their call.
template <class F>
void Runtime::CallHookOfAll(Hook hook, F&& call) {
    const auto& components = componentsByHook_[static_cast<size_t>(hook)].Items();
    for (size_t i = 0, count = components.size(); i < count; ++i) {
        Component* component = components[i];
        if (component->created_) RunAndLogFailure(component->GetType().Name(), [&] { call(*component); });
    }
}

// Works on a sorted copy of the waiting list, so the order follows the serials and not the moment
// at which components were switched on. The plain pointers in `due` stay valid because destroyed
// components are freed only in FreeDestroyed.
void Runtime::CallFirstFrameHooks() {
    if (awaitingFirstFrame_.empty()) return;
    std::vector<Component*> due;
    for (const auto& component : awaitingFirstFrame_) {
        if (component) due.push_back(component.Get());
    }
    awaitingFirstFrame_.clear();
    std::ranges::sort(due, [](Component* a, Component* b) { return a->serial_ < b->serial_; });
    // Components that these hooks switch on get their OnFirstFrame before the next pass.
    for (Component* component : due) {
        // Checked just before each call, since the hook of an earlier component may have stopped
        // or destroyed this one. The flag is set before the hook runs, so one that throws isn't
        // called again.
        if (!component->running_ || component->hadFirstFrame_ || component->WillBeDestroyed()) continue;
        component->hadFirstFrame_ = true;
        component->PlanOrStopFrameHooks();
        RunAndLogFailure(component->GetType().Name(), [&] { component->OnFirstFrame(); });
    }
}

void Runtime::OnPhase(Phase phase, int order, std::function<void()> step) {
    auto& steps = stepsByPhase_[static_cast<size_t>(phase)];
    // Steps of equal order keep the order in which they were added: a new 5 in 0, 5, 10 goes
    // between the old 5 and the 10.
    auto at = std::ranges::find_if(steps, [&](const PhaseStep& other) { return other.order > order; });
    steps.insert(at, {order, std::move(step)});
}

void Runtime::RunPhaseSteps(Phase phase) {
    auto& steps = stepsByPhase_[static_cast<size_t>(phase)];
    for (size_t i = 0; i < steps.size(); ++i) {
        auto step = steps[i].step;  // a copy, as a step may create a module that adds steps
        RunAndLogFailure("engine", step);
    }
}

void Runtime::Pause(bool paused) { pauseEvents_.push_back(paused); }

ComponentTypes* Runtime::FindOrAddTypes(std::vector<const TypeInfo*> types) {
    // The key is the bytes of the type pointers, so the same types in another order get another
    // entry. It has to be made before `types` is moved from.
    std::string key(reinterpret_cast<const char*>(types.data()), types.size() * sizeof(types[0]));
    auto& entry = componentTypes_[key];
    if (!entry) entry = std::make_unique<ComponentTypes>(std::move(types));
    return entry.get();
}

// --- Making objects

SceneObject* Runtime::CreateDetached(std::string name, const TypeInfo& transformType) {
    // Checked before anything is made, so a refusal leaves nothing behind; the cast to Transform
    // below relies on it.
    if (!transformType.makeObject || !transformType.Is(TypeOf<Transform>()))
        throw TypeMismatch(transformType.Name() + " is no transform");
    auto* object = new SceneObject;
    object->type_ = &TypeOf<SceneObject>();
    object->name_ = std::move(name);
    object->transform_ = static_cast<Transform*>(transformType.makeObject());
    object->Attach(object->transform_, transformType);
    return object;
}

SceneObject* Runtime::Create(std::string name) { return Create(std::move(name), TypeOf<Transform>()); }

SceneObject* Runtime::Create(std::string name, const TypeInfo& transformType) {
    SceneObject* object = CreateDetached(std::move(name), transformType);
    AddToGame(*object);
    return object;
}

void Runtime::AddToGame(SceneObject& root) {
    SceneObject* rootPointer = &root;
    AddToGame(std::span(&rootPointer, 1));
}

// Goes in three rounds over all roots: register, update the flags, call hooks. A hook of the first
// root thus finds the objects of the last one already in the game. Null roots are skipped.
void Runtime::AddToGame(std::span<SceneObject* const> roots) {
    if (RefuseOtherThread("bring objects into it")) return;
    std::vector<Component*> changed;
    for (SceneObject* root : roots) {
        if (root) Register(*root);
    }
    for (SceneObject* root : roots) {
        if (root) root->UpdateFlags(changed);
    }
    CallDueHooks(changed);
}

// Numbers an object, then its components, then its children, from one counter. Starting at 1, a
// root with its transform and one more component gets 1, 2 and 3, and its first child 4. An object
// already in the game is skipped with all below it.
void Runtime::Register(SceneObject& object) {
    if (object.inGame_) return;
    object.inGame_ = true;
    object.serial_ = ++serial_;
    objects_.Add(object);
    for (Component* component : object.components_) Register(*component);
    for (Transform* child : object.transform_->Children()) Register(child->Owner());
}

void Runtime::Register(Component& component) {
    ++componentCount_;
    component.serial_ = ++serial_;
    for (size_t hook = 0; hook < componentsByHook_.size(); ++hook) {
        if (component.GetType().OverridesHook(static_cast<Hook>(hook))) componentsByHook_[hook].Add(component);
    }
}

// Only marks the entries as removed; FreeDestroyed erases them, so a pass that is under way keeps
// its place.
void Runtime::Unregister(Component& component) {
    --componentCount_;
    component.firstPass_ = Component::never;
    for (size_t hook = 0; hook < componentsByHook_.size(); ++hook) {
        if (component.GetType().OverridesHook(static_cast<Hook>(hook))) componentsByHook_[hook].MarkRemoved(component);
    }
}

void Runtime::CallDueHooks(const std::vector<Component*>& components) {
    for (bool engine : {true, false}) {
        for (Component* component : components) {
            if (IsEngineType(component->GetType()) == engine) component->CallDueHooks();
        }
    }
}

// --- Destruction

void Runtime::Destroy(const Ref<Object>& object) {
    if (!object || RefuseOtherThread("destroy an object")) return;
    if (auto scene = object.As<SceneObject>()) {
        // A second request for the same object ends here, so it is marked only once. Its flags are
        // updated right away, while the destruction itself waits for DestroyMarked.
        if (std::exchange(scene->destroyRequested_, true)) return;
        scene->UpdateFlagsAndCallHooks();
    } else if (auto component = object.As<Component>()) {
        if (std::exchange(component->destroyRequested_, true)) return;
        component->PlanOrStopFrameHooks();
    }
    markedForDestruction_.push_back(object);
}

void Runtime::Destroy(const Ref<Object>& object, double delay) {
    // The delay counts in scaled game time: 2 seconds asked for at 10 are due at 12, and never
    // come while the scale is 0. Negative delays and NaN count as 0, which still waits for a later
    // Step to mark the object.
    if (object && !RefuseOtherThread("destroy an object"))
        delayedDestructions_.push_back({object, clock_.time + (delay > 0 ? delay : 0)});
}

void Runtime::DestroyNow(const Ref<Object>& object) {
    if (!object || RefuseOtherThread("destroy an object")) return;
    if (auto scene = object.As<SceneObject>())
        DestroyObjectNow(*scene);
    else if (auto component = object.As<Component>())
        DestroyComponentNow(*component);
}

// Ends a whole tree at once, in this order: settle pending hooks, call OnDestroyed everywhere,
// then detach, unregister and invalidate references. References within the tree therefore still
// work in the OnDestroyed hooks. The memory stays until FreeDestroyed.
void Runtime::DestroyObjectNow(SceneObject& root) {
    // The hooks that are called below may destroy the same object again.
    if (root.destroyingTree_ || root.destructionBegun_) return;
    root.destroyingTree_ = true;
    // Settles all components of the tree, not only those that change now: somebody may have made an object inactive a
    // moment ago and still be calling its hooks.
    std::vector<Component*> components;
    root.UpdateFlags(components);
    components.clear();
    auto collect = [&](auto&& self, const SceneObject& object) -> void {
        components.insert(components.end(), object.components_.begin(), object.components_.end());
        for (Transform* child : object.transform_->Children()) self(self, child->Owner());
    };
    collect(collect, root);
    CallDueHooks(components);

    std::vector<SceneObject*> endedObjects;
    CallOnDestroyed(root, endedObjects);
    // Hooks may have added children to objects that had their turn already.
    for (size_t i = 0; i < endedObjects.size(); ++i) {
        // Goes through a copy, as hooks may change the children. Objects found here are appended
        // to `endedObjects`, so this loop reaches their children too.
        for (Transform* child : std::vector(endedObjects[i]->transform_->Children()))
            CallOnDestroyed(child->Owner(), endedObjects);
    }
    for (SceneObject* object : endedObjects) {
        SceneObject* parent = object->Parent();
        // Links within the ended tree stay as they are; only a parent that lives on has to let go
        // of the object, or it would keep a child that is freed.
        if (parent && !parent->destructionBegun_) object->transform_->DetachFromParent();
        for (Component* component : object->components_) ForgetDestroyedComponent(*component);
        if (object->inGame_) objects_.MarkRemoved(*object);
        object->inGame_ = false;
        object->InvalidateRefs();
        destroyed_.push_back(object);
    }
}

void Runtime::CallOnDestroyed(SceneObject& object, std::vector<SceneObject*>& endedObjects) {
    // Lets each object have its turn only once, which allows DestroyObjectNow to go over the
    // children again. Parents come before their children.
    if (std::exchange(object.destructionBegun_, true)) return;
    endedObjects.push_back(&object);
    // By index, as hooks may add components. Components that they destroy stay in the list until the object is freed.
    for (size_t i = 0; i < object.components_.size(); ++i) {
        Component& component = *object.components_[i];
        component.destructionBegun_ = true;
        component.CallDueHooks();
        component.CallOnDestroyed();
    }
    for (size_t i = 0; i < object.transform_->Children().size(); ++i)
        CallOnDestroyed(object.transform_->Children()[i]->Owner(), endedObjects);
}

void Runtime::DestroyComponentNow(Component& component) {
    SceneObject& owner = *component.owner_;
    if (&component == owner.transform_) {
        log::Error(owner.Name() + " keeps its transform; destroy the object instead");
        return;
    }
    if (std::exchange(component.destructionBegun_, true)) return;
    component.CallDueHooks();
    component.CallOnDestroyed();
    if (owner.destructionBegun_) return;  // the component is freed with its object
    std::erase(owner.components_, &component);
    owner.UpdateComponentTypes();
    ForgetDestroyedComponent(component);
    destroyed_.push_back(&component);
}

// Reads the owner's `inGame_`, so DestroyObjectNow has to call this before it clears that flag;
// otherwise the component would stay in the hook lists after it is freed.
void Runtime::ForgetDestroyedComponent(Component& component) {
    tasks_.StopTasksHostedOrMadeBy(component);
    if (component.owner_->inGame_) Unregister(component);
    component.InvalidateRefs();
}

void Runtime::DestroyMarked() {
    while (!markedForDestruction_.empty()) {
        // The list is taken out before the loop, since hooks may mark further objects; those get
        // the next round, until a round marks none.
        for (const auto& object : std::exchange(markedForDestruction_, {})) DestroyNow(object);
    }
}

// Frees what was destroyed in this frame. Called when no code of the game is running.
void Runtime::FreeDestroyed() {
    // In a loop: a freed object may have held the last reference to a template, whose objects then follow.
    while (!destroyed_.empty()) {
        // The lists hold plain pointers, so removed entries have to go before the objects are
        // deleted.
        objects_.EraseRemoved();
        for (auto& hook : componentsByHook_) hook.EraseRemoved();
        for (Object* object : std::exchange(destroyed_, {})) delete object;
    }
}

// --- Scenes

uint64_t Runtime::SwitchScene(std::string name, SceneBuilder build) {
    sceneSwitches_.push_back({++lastSceneSwitchNumber_, std::move(name), std::move(build)});
    return lastSceneSwitchNumber_;
}

void Runtime::CancelSceneSwitch(uint64_t number) {
    std::erase_if(sceneSwitches_, [&](const SceneSwitch& other) { return other.number == number; });
}

bool Runtime::IsSceneSwitchPending(uint64_t number) const {
    return std::ranges::any_of(sceneSwitches_, [&](const SceneSwitch& each) { return each.number == number; });
}

void Runtime::ApplySceneSwitch() {
    if (sceneSwitches_.empty()) return;
    // Only the latest request counts: of 1, 2 and 3, scene 3 is built and the others are dropped.
    // The list is emptied before any hook runs, so a switch requested during this one waits for a
    // later frame.
    SceneSwitch next = std::move(sceneSwitches_.back());
    sceneSwitches_.clear();
    std::vector<Ref<SceneObject>> oldRoots;
    for (SceneObject* object : objects_.Items()) {
        if (object->inGame_ && !object->Parent() && !object->survivesSceneLoads_) oldRoots.push_back(object);
    }
    // Hooks of one root may destroy another; its reference is then dead, and DestroyNow passes
    // over it.
    for (const auto& object : oldRoots) DestroyNow(object);
    sceneName_ = next.name;

    std::vector<SceneObject*> roots;
    // When the builder throws, `roots` stays empty and the game goes on with the objects that
    // survived the switch.
    RunAndLogFailure("scene " + sceneName_, [&] { roots = next.build(); });
    AddToGame(roots);
    CallHookOfAll(Hook::LevelLoaded, [](Component& component) { component.OnLevelLoaded(); });
}

void Runtime::EndGame() {
    if (ended_) return;
    CallHookOfAll(Hook::Quit, [](Component& component) { component.OnQuit(); });
    // Objects that these last hooks create or move to the top of the scene end, too. From the third round on such
    // objects don't become active, since somebody who always creates another would keep the game alive.
    for (int round = 0;; ++round) {
        std::vector<Ref<SceneObject>> roots;
        for (SceneObject* object : Objects()) {
            if (!object->Parent()) roots.push_back(object);
        }
        if (roots.empty()) break;
        ended_ = round >= 2;
        for (const auto& root : roots) DestroyNow(root);
    }
    ended_ = true;
}

// --- Searches

std::vector<SceneObject*> Runtime::Objects() const {
    // A list of its own, so callers such as EndGame may create and destroy objects while they go
    // through it.
    std::vector<SceneObject*> found;
    for (SceneObject* object : objects_.Items()) {
        if (object->inGame_) found.push_back(object);
    }
    return found;
}

// A plain name matches active objects at any depth, the one with the lowest serial first. With a
// slash, as in "Room/Lamp", the first part has to be a root and the rest is searched below it; if
// nothing active is found there, the next root named "Room" is tried.
SceneObject* Runtime::Find(std::string_view name) const {
    size_t slash = name.find('/');
    std::string_view first = name.substr(0, slash);
    for (SceneObject* object : objects_.Items()) {
        if (!object->active_ || object->name_ != first) continue;
        if (slash == std::string_view::npos) return object;
        if (object->Parent()) continue;
        Transform* found = object->transform_->FindChild(name.substr(slash + 1));
        if (found && found->Owner().active_) return &found->Owner();
    }
    return nullptr;
}

SceneObject* Runtime::FindWithTag(std::string_view tag) const {
    for (SceneObject* object : objects_.Items()) {
        if (object->active_ && object->tag_ == tag) return object;
    }
    return nullptr;
}

std::vector<Component*> Runtime::FindComponents(const TypeInfo& type, bool firstOnly) const {
    std::vector<Component*> found;
    for (SceneObject* object : objects_.Items()) {
        // Only the object has to be active: components that are switched off themselves are found
        // as well.
        if (!object->active_) continue;
        for (Component* component : object->components_) {
            if (!component->GetType().Is(type)) continue;
            found.push_back(component);
            if (firstOnly) return found;
        }
    }
    return found;
}

}  // namespace engine
