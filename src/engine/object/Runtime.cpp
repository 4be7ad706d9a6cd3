#include "engine/object/Runtime.h"

#include <algorithm>
#include <atomic>
#include <cmath>

#include "engine/object/RealClock.h"
#include "engine/types.h"

namespace engine {

constinit thread_local Runtime* Runtime::current_ = nullptr;

size_t Runtime::NextSharedSlot() {
    static std::atomic<size_t> next{0};
    return next++;
}

Runtime& Runtime::Current() {
    if (!current_) throw std::logic_error("no game runs on this thread");
    return *current_;
}

void Runtime::LogRefusal(const char* what) {
    log::Error(std::string("refused: only the thread of the game may ") + what);
}

Runtime::Scope::Scope(Runtime& runtime) : before_(current_) { current_ = &runtime; }
Runtime::Scope::~Scope() { current_ = before_; }

Runtime::Runtime() : startedAt_(RealClock()), before_(current_) {
    current_ = this;
    AddEngineTypes(types_);
    for (const TypeInfo* type : types_.All()) {
        if (type->Id() >= ofEngine_.size()) ofEngine_.resize(type->Id() + 1);
        ofEngine_[type->Id()] = true;
    }
}

Runtime::~Runtime() {
    {
        Scope scope(*this);
        EndGame();
        // Scenes that wait, requests and destroyed objects end first: they may hold something that needs the shared
        // objects for its own end.
        switches_.clear();
        requests_ = {};
        FreeDead();
        while (!owners_.empty()) {
            auto last = std::move(owners_.back());
            owners_.pop_back();
            size_t slot = last->slot;
            last = nullptr;
            shared_[slot] = nullptr;
        }
        FreeDead();
    }
    if (current_ == this) current_ = before_;
}

void Runtime::SetTimeScale(float scale) {
    if (std::abs(scale) <= FastestTimeScale)
        clock_.scale = std::max(scale, 0.0f);
    else
        log::Warning("refused: a time scale that no clock can follow");
}

double Runtime::RealTime() const { return RealClock() - startedAt_; }

// Runs one frame. Everything else relies on this order.
void Runtime::Step(double seconds) {
    Scope scope(*this);
    if (ended_) return;

    auto pauses = std::move(pauseEvents_);
    pauseEvents_.clear();
    for (bool away : pauses) {
        paused_ = away;
        Tell(Hook::Pause, [&](Component& component) { component.OnPause(away); });
    }
    if (paused_) {
        if (quitting_) EndGame();
        FreeDead();
        return;
    }

    ++clock_.frame;
    clock_.unscaledStep = seconds;
    clock_.unscaledTime += seconds;
    clock_.step = seconds * clock_.scale;
    clock_.time += clock_.step;
    tasks_.BeginFrame(clock_.frame, clock_.time);
    timed_.BeginFrame(clock_.frame, clock_.time);
    auto delayed = std::move(delayed_);
    delayed_.clear();
    for (const Delayed& entry : delayed) {
        if (IsDue(entry.due, clock_.time))
            Destroy(entry.object);
        else if (entry.object)
            delayed_.push_back(entry);
    }
    RunPhase(Phase::Events);

    requests_.Poll();
    RunPhase(Phase::Pointer);

    RunFirstFrames();
    Pass(Hook::Frame, "frame", [](Component& component) { component.OnFrame(); });
    if (clock_.step > 0) timed_.Step();
    tasks_.Step();

    RunPhase(Phase::Simulation);

    RunFirstFrames();
    Pass(Hook::LateFrame, "late frame", [](Component& component) { component.OnLateFrame(); });
    DestroyMarked();

    RunPhase(Phase::Present);
    Pass(Hook::Draw, "draw", [](Component& component) { component.OnDraw(); });
    tasks_.StepEndOfFrame();

    if (!switches_.empty()) ChangeScene();
    DestroyMarked();
    if (quitting_) EndGame();
    FreeDead();
}

template <class F>
void Runtime::Pass(Hook hook, const char* name, F&& call) {
    ++pass_;
    const auto& components = hooks_[static_cast<size_t>(hook)].Items();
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
                if (component->runsFrom_ <= pass_) call(*component);
            }
        } catch (...) {
            log::CurrentException(components[i]->GetType().Name() + ", " + name);
            ++i;
        }
    }
}

template <class F>
void Runtime::Tell(Hook hook, F&& call) {
    const auto& components = hooks_[static_cast<size_t>(hook)].Items();
    for (size_t i = 0, count = components.size(); i < count; ++i) {
        Component* component = components[i];
        if (component->created_) Guard(component->GetType().Name(), [&] { call(*component); });
    }
}

void Runtime::RunFirstFrames() {
    if (unstarted_.empty()) return;
    std::vector<Component*> due;
    for (const auto& component : unstarted_) {
        if (component) due.push_back(component.Get());
    }
    unstarted_.clear();
    std::ranges::sort(due, [](Component* a, Component* b) { return a->serial_ < b->serial_; });
    // Components that these hooks switch on get their OnFirstFrame before the next pass.
    for (Component* component : due) {
        if (!component->running_ || component->started_ || component->Ending()) continue;
        component->started_ = true;
        component->PlanSteps();
        Guard(component->GetType().Name(), [&] { component->OnFirstFrame(); });
    }
}

void Runtime::OnPhase(Phase phase, int order, std::function<void()> step) {
    auto& steps = phases_[static_cast<size_t>(phase)];
    auto at = std::ranges::find_if(steps, [&](const PhaseStep& other) { return other.order > order; });
    steps.insert(at, {order, std::move(step)});
}

void Runtime::RunPhase(Phase phase) {
    auto& steps = phases_[static_cast<size_t>(phase)];
    for (size_t i = 0; i < steps.size(); ++i) {
        auto step = steps[i].step;  // a copy, as a step may create a module that adds steps
        Guard("engine", step);
    }
}

void Runtime::Pause(bool away) { pauseEvents_.push_back(away); }

ComponentTypes* Runtime::SharedTypes(std::vector<const TypeInfo*> types) {
    std::string key(reinterpret_cast<const char*>(types.data()), types.size() * sizeof(types[0]));
    auto& known = componentTypes_[key];
    if (!known) known = std::make_unique<ComponentTypes>(std::move(types));
    return known.get();
}

// --- Making objects

SceneObject* Runtime::CreateApart(std::string name, const TypeInfo& transform) {
    if (!transform.makeObject || !transform.Is(TypeOf<Transform>()))
        throw TypeMismatch(transform.Name() + " is no transform");
    auto* object = new SceneObject;
    object->type_ = &TypeOf<SceneObject>();
    object->name_ = std::move(name);
    object->transform_ = static_cast<Transform*>(transform.makeObject());
    object->Attach(object->transform_, transform);
    return object;
}

SceneObject* Runtime::Create(std::string name) { return Create(std::move(name), TypeOf<Transform>()); }

SceneObject* Runtime::Create(std::string name, const TypeInfo& transform) {
    SceneObject* object = CreateApart(std::move(name), transform);
    Join(*object);
    return object;
}

void Runtime::Join(SceneObject& root) {
    SceneObject* one = &root;
    Join(std::span(&one, 1));
}

void Runtime::Join(std::span<SceneObject* const> roots) {
    if (Refuses("bring objects into it")) return;
    std::vector<Component*> changed;
    for (SceneObject* root : roots) {
        if (root) Enter(*root);
    }
    for (SceneObject* root : roots) {
        if (root) root->FollowFlags(changed);
    }
    Settle(changed);
}

void Runtime::Enter(SceneObject& object) {
    if (object.inGame_) return;
    object.inGame_ = true;
    object.serial_ = ++serial_;
    objects_.Add(object);
    for (Component* component : object.components_) Enter(*component);
    for (Transform* child : object.transform_->Children()) Enter(child->Owner());
}

void Runtime::Enter(Component& component) {
    ++componentCount_;
    component.serial_ = ++serial_;
    for (size_t hook = 0; hook < hooks_.size(); ++hook) {
        if (component.GetType().Has(static_cast<Hook>(hook))) hooks_[hook].Add(component);
    }
}

void Runtime::Leave(Component& component) {
    --componentCount_;
    component.runsFrom_ = Component::never;
    for (size_t hook = 0; hook < hooks_.size(); ++hook) {
        if (component.GetType().Has(static_cast<Hook>(hook))) hooks_[hook].Leave(component);
    }
}

void Runtime::Settle(const std::vector<Component*>& components) {
    for (bool engine : {true, false}) {
        for (Component* component : components) {
            if (OfEngine(component->GetType()) == engine) component->Refresh();
        }
    }
}

// --- Destruction

void Runtime::Destroy(const Ref<Object>& object) {
    if (!object || Refuses("destroy an object")) return;
    if (auto scene = object.As<SceneObject>()) {
        if (std::exchange(scene->marked_, true)) return;
        scene->FollowFlags();
    } else if (auto component = object.As<Component>()) {
        if (std::exchange(component->marked_, true)) return;
        component->PlanSteps();
    }
    marked_.push_back(object);
}

void Runtime::Destroy(const Ref<Object>& object, double delay) {
    if (object && !Refuses("destroy an object")) delayed_.push_back({object, clock_.time + (delay > 0 ? delay : 0)});
}

void Runtime::DestroyNow(const Ref<Object>& object) {
    if (!object || Refuses("destroy an object")) return;
    if (auto scene = object.As<SceneObject>())
        EndObject(*scene);
    else if (auto component = object.As<Component>())
        EndComponent(*component);
}

void Runtime::EndObject(SceneObject& root) {
    // The hooks that are called below may destroy the same object again.
    if (root.leaving_ || root.gone_) return;
    root.leaving_ = true;
    // Settles all components of the tree, not only those that change now: somebody may have made an object inactive a
    // moment ago and still be calling its hooks.
    std::vector<Component*> components;
    root.FollowFlags(components);
    components.clear();
    auto collect = [&](auto&& self, const SceneObject& object) -> void {
        components.insert(components.end(), object.components_.begin(), object.components_.end());
        for (Transform* child : object.transform_->Children()) self(self, child->Owner());
    };
    collect(collect, root);
    Settle(components);

    std::vector<SceneObject*> ended;
    CallOnDestroyed(root, ended);
    // Hooks may have added children to objects that had their turn already.
    for (size_t i = 0; i < ended.size(); ++i) {
        for (Transform* child : std::vector(ended[i]->transform_->Children())) CallOnDestroyed(child->Owner(), ended);
    }
    for (SceneObject* object : ended) {
        SceneObject* parent = object->Parent();
        if (parent && !parent->gone_) object->transform_->Unlink();
        for (Component* component : object->components_) Discard(*component);
        if (object->inGame_) objects_.Leave(*object);
        object->inGame_ = false;
        object->EndLife();
        dead_.push_back(object);
    }
}

void Runtime::CallOnDestroyed(SceneObject& object, std::vector<SceneObject*>& ended) {
    if (std::exchange(object.gone_, true)) return;
    ended.push_back(&object);
    // By index, as hooks may add components. Components that they destroy stay in the list until the object is freed.
    for (size_t i = 0; i < object.components_.size(); ++i) {
        Component& component = *object.components_[i];
        component.gone_ = true;
        component.Refresh();
        component.CallOnDestroyed();
    }
    for (size_t i = 0; i < object.transform_->Children().size(); ++i)
        CallOnDestroyed(object.transform_->Children()[i]->Owner(), ended);
}

void Runtime::EndComponent(Component& component) {
    SceneObject& owner = *component.owner_;
    if (&component == owner.transform_) {
        log::Error(owner.Name() + " keeps its transform; destroy the object instead");
        return;
    }
    if (std::exchange(component.gone_, true)) return;
    component.Refresh();
    component.CallOnDestroyed();
    if (owner.gone_) return;  // the component is freed with its object
    std::erase(owner.components_, &component);
    owner.UpdateTypes();
    Discard(component);
    dead_.push_back(&component);
}

void Runtime::Discard(Component& component) {
    tasks_.StopAll(component);
    if (component.owner_->inGame_) Leave(component);
    component.EndLife();
}

void Runtime::DestroyMarked() {
    while (!marked_.empty()) {
        for (const auto& object : std::exchange(marked_, {})) DestroyNow(object);
    }
}

// Frees what was destroyed in this frame. Called when no code of the game is running.
void Runtime::FreeDead() {
    // In a loop: a freed object may have held the last reference to a template, whose objects then follow.
    while (!dead_.empty()) {
        objects_.Close();
        for (auto& hook : hooks_) hook.Close();
        for (Object* object : std::exchange(dead_, {})) delete object;
    }
}

// --- Scenes

uint64_t Runtime::SwitchScene(std::string name, SceneBuilder build) {
    switches_.push_back({++switchNumber_, std::move(name), std::move(build)});
    return switchNumber_;
}

void Runtime::CancelSwitch(uint64_t number) {
    std::erase_if(switches_, [&](const Switch& other) { return other.number == number; });
}

bool Runtime::IsSwitchDue(uint64_t number) const {
    return std::ranges::any_of(switches_, [&](const Switch& each) { return each.number == number; });
}

void Runtime::ChangeScene() {
    Switch next = std::move(switches_.back());
    switches_.clear();
    std::vector<Ref<SceneObject>> old;
    for (SceneObject* object : objects_.Items()) {
        if (object->inGame_ && !object->Parent() && !object->survives_) old.push_back(object);
    }
    for (const auto& object : old) DestroyNow(object);
    scene_ = next.name;

    std::vector<SceneObject*> roots;
    Guard("scene " + scene_, [&] { roots = next.build(); });
    Join(roots);
    Tell(Hook::LevelLoaded, [](Component& component) { component.OnLevelLoaded(); });
}

void Runtime::EndGame() {
    if (ended_) return;
    Tell(Hook::Quit, [](Component& component) { component.OnQuit(); });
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
    std::vector<SceneObject*> found;
    for (SceneObject* object : objects_.Items()) {
        if (object->inGame_) found.push_back(object);
    }
    return found;
}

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
