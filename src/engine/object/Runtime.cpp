#include "engine/object/Runtime.h"

#include <algorithm>
#include <atomic>
#include <chrono>

#include "engine/types.h"

namespace engine {
namespace {

thread_local Runtime* current = nullptr;

double Now() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

}  // namespace

size_t Runtime::NextSharedSlot() {
    static std::atomic<size_t> next{0};
    return next++;
}

Runtime& Runtime::Current() {
    if (!current) throw std::logic_error("no game runs on this thread");
    return *current;
}

bool Runtime::Exists() { return current != nullptr; }

Runtime::Scope::Scope(Runtime& runtime) : before_(current) { current = &runtime; }
Runtime::Scope::~Scope() { current = before_; }

Runtime::Runtime() : startedAt_(Now()), before_(current) {
    current = this;
    AddEngineTypes(types_);
}

Runtime::~Runtime() {
    {
        Scope scope(*this);
        EndGame();
        // What objects, requests and a scene still to come hold may need the shared things at its own end.
        nextBuild_ = nullptr;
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
    if (current == this) current = before_;
}

double Runtime::RealTime() const { return Now() - startedAt_; }

// One frame, in the order that everything else relies on.
void Runtime::Step(double seconds) {
    Scope scope(*this);
    if (ended_) return;

    auto pauses = std::move(pauseEvents_);
    pauseEvents_.clear();
    for (bool away : pauses) {
        paused_ = away;
        for (size_t i = 0; i < hooks_[static_cast<size_t>(Hook::Pause)].components.size(); ++i) {
            Component* component = hooks_[static_cast<size_t>(Hook::Pause)].components[i];
            if (component) Guard(component->GetType().Name(), [&] { component->OnPause(away); });
        }
    }
    if (paused_) return;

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
        if (entry.due <= clock_.time)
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

    if (nextBuild_) ChangeScene();
    DestroyMarked();
    if (quitting_) EndGame();
    FreeDead();
}

template <class F>
void Runtime::Pass(Hook hook, const char* name, F&& call) {
    ++pass_;
    auto& components = hooks_[static_cast<size_t>(hook)].components;
    // What is switched on from here on takes part in the next pass.
    size_t count = components.size();
    size_t i = 0;
    while (i < count) {
        try {
            for (; i < count; ++i) {
                Component* component = components[i];
                if (component && component->runsFrom_ <= pass_) call(*component);
            }
        } catch (...) {
            log::CurrentException(components[i] ? components[i]->GetType().Name() + ", " + name : name);
            ++i;
        }
    }
}

void Runtime::RunFirstFrames() {
    while (!unstarted_.empty()) {
        std::vector<Component*> due;
        for (const auto& component : unstarted_) {
            if (component && component->running_ && !component->started_ && !component->ending_)
                due.push_back(component.Get());
        }
        unstarted_.clear();
        std::sort(due.begin(), due.end(), [](Component* a, Component* b) { return a->serial_ < b->serial_; });
        for (Component* component : due) {
            if (!component->running_ || component->started_ || component->ending_) continue;
            component->started_ = true;
            Guard(component->GetType().Name(), [&] { component->OnFirstFrame(); });
        }
    }
}

void Runtime::OnPhase(Phase phase, int order, std::function<void()> step) {
    auto& steps = phases_[static_cast<size_t>(phase)];
    auto at = std::find_if(steps.begin(), steps.end(), [&](const PhaseStep& other) { return other.order > order; });
    steps.insert(at, {order, std::move(step)});
}

void Runtime::RunPhase(Phase phase) {
    auto& steps = phases_[static_cast<size_t>(phase)];
    for (size_t i = 0; i < steps.size(); ++i) {
        auto step = steps[i].step;  // a step may make a module that adds its own
        Guard("engine", step);
    }
}

void Runtime::Pause(bool away) { pauseEvents_.push_back(away); }

Shape* Runtime::ShapeOf(std::vector<const TypeInfo*> types) {
    std::string key(reinterpret_cast<const char*>(types.data()), types.size() * sizeof(types[0]));
    auto& shape = shapes_[key];
    if (!shape) shape = std::make_unique<Shape>(std::move(types));
    return shape.get();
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
    auto enter = [this](auto&& self, SceneObject& object) -> void {
        object.inGame_ = true;
        object.serial_ = ++serial_;
        objects_.push_back(&object);
        for (Component* component : object.components_) Enter(*component);
        for (Transform* child : object.transform_->Children()) self(self, child->Owner());
    };
    if (root.inGame_) return;
    enter(enter, root);
    root.RefreshActive();
}

void Runtime::Enter(Component& component) {
    ++componentCount_;
    component.serial_ = ++serial_;
    for (size_t hook = 0; hook < hooks_.size(); ++hook) {
        if (component.GetType().Has(static_cast<Hook>(hook))) hooks_[hook].components.push_back(&component);
    }
}

void Runtime::Leave(Component& component) {
    --componentCount_;
    for (size_t hook = 0; hook < hooks_.size(); ++hook) {
        if (!component.GetType().Has(static_cast<Hook>(hook))) continue;
        auto& list = hooks_[hook];
        // In order of their serials, but for gaps: those are skipped towards the front.
        auto at = std::find(list.components.rbegin(), list.components.rend(), &component);
        if (at != list.components.rend()) {
            *at = nullptr;
            list.gaps = true;
        }
    }
}

SceneObject* Runtime::CopyTree(const SceneObject& source, RefMap& copies) {
    SceneObject* copy = CreateApart(source.name_, source.transform_->GetType());
    copy->tag_ = source.tag_;
    copy->layer_ = source.layer_;
    copy->activeSelf_ = source.activeSelf_;
    copies.emplace(&source, copy);
    copies.emplace(source.transform_, copy->transform_);
    for (Component* component : source.components_) {
        if (component == source.transform_ || component->gone_) continue;
        const TypeInfo& type = component->GetType();
        auto* made = static_cast<Component*>(type.makeObject());
        made->enabled_ = component->enabled_;
        copy->Attach(made, type);
        copies.emplace(component, made);
    }
    for (Transform* child : source.transform_->Children()) {
        SceneObject* below = CopyTree(child->Owner(), copies);
        below->transform_->parent_ = copy->transform_;
        copy->transform_->children_.push_back(below->transform_);
    }
    return copy;
}

namespace {

void CopyMembers(const TypeInfo* type, const Object* from, Object* to, const RefMap& copies) {
    if (!type) return;
    CopyMembers(type->Base(), from, to, copies);
    void* source = const_cast<Object*>(from);
    for (const auto& member : type->Members()) {
        if (!member->stored) continue;
        if (member->kind == Member::Kind::Field) {
            void* target = member->Address(to);
            member->type->copy(target, member->Address(source));
            if (member->type->remap) member->type->remap(target, copies);
        } else {
            Value value = member->Read(source);
            if (value.GetKind() == Value::Kind::Object) {
                auto found = copies.find(value.ObjectRef().Get());
                if (found != copies.end()) value = Ref<Object>(found->second);
            }
            member->Write(to, value);
        }
    }
}

}  // namespace

SceneObject* Runtime::CopyApart(const SceneObject* source) {
    if (!source) throw ObjectDestroyed("nothing to copy");
    RefMap copies;
    SceneObject* copy = CopyTree(*source, copies);
    for (const auto& [from, to] : copies) {
        if (auto* component = dynamic_cast<const Component*>(from))
            CopyMembers(&component->GetType(), component, to, copies);
    }
    copy->name_ += "(Clone)";
    return copy;
}

SceneObject* Runtime::Copy(const SceneObject* source, Transform* parent) {
    SceneObject* copy = CopyApart(source);
    if (parent) copy->transform_->SetParent(parent, false);
    Join(*copy);
    return copy;
}

SceneObject* Runtime::Copy(const SceneObject* source, Vec3 position, Quat rotation, Transform* parent) {
    SceneObject* copy = CopyApart(source);
    copy->transform_->SetLocalPosition(position);
    copy->transform_->SetLocalRotation(rotation);
    if (parent) copy->transform_->SetParent(parent, true);
    Join(*copy);
    return copy;
}

// --- Destruction

void Runtime::Destroy(const Ref<Object>& object) {
    if (!object) return;
    if (auto scene = object.As<SceneObject>()) {
        if (scene->ending_) return;
        MarkEnding(*scene);
    } else if (auto component = object.As<Component>()) {
        if (component->ending_) return;
        component->ending_ = true;
        component->runsFrom_ = Component::never;
    }
    marked_.push_back(object);
}

void Runtime::MarkEnding(SceneObject& object) {
    object.ending_ = true;
    for (Component* component : object.components_) {
        component->ending_ = true;
        component->runsFrom_ = Component::never;
    }
    for (Transform* child : object.transform_->Children()) MarkEnding(child->Owner());
}

void Runtime::Destroy(const Ref<Object>& object, double delay) {
    if (object) delayed_.push_back({object, clock_.time + std::max(delay, 0.0)});
}

void Runtime::DestroyNow(const Ref<Object>& object) {
    if (!object) return;
    if (auto scene = object.As<SceneObject>())
        EndObject(*scene);
    else if (auto component = object.As<Component>())
        EndComponent(*component);
}

void Runtime::EndObject(SceneObject& root) {
    std::vector<SceneObject*> tree;
    auto collect = [&](auto&& self, SceneObject& object) -> void {
        if (std::find(tree.begin(), tree.end(), &object) == tree.end()) tree.push_back(&object);
        for (Transform* child : object.transform_->Children()) self(self, child->Owner());
    };
    auto forEach = [&](auto&& call) {
        for (size_t i = 0; i < tree.size(); ++i) {
            for (size_t k = 0; k < tree[i]->components_.size(); ++k) call(*tree[i]->components_[k]);
        }
    };
    if (!root.inGame_) {
        collect(collect, root);
        root.transform_->Unlink();
        for (SceneObject* object : tree) {
            object->EndLife();
            dead_.push_back(object);
        }
        return;
    }
    if (root.ending_ && !root.transform_) return;

    MarkEnding(root);
    // Hooks may hang further objects below; those end with the rest.
    size_t known = 0;
    do {
        known = tree.size();
        collect(collect, root);
        forEach([](Component& component) {
            if (component.gone_) return;
            component.gone_ = true;
            component.Refresh();
        });
        forEach([](Component& component) {
            if (!component.created_) return;
            component.created_ = false;
            Guard(component.GetType().Name(), [&] { component.OnDestroyed(); });
        });
        collect(collect, root);
    } while (tree.size() != known);

    // A hook may have ended some of them already, such as a pool that ends what it keeps.
    std::erase_if(tree, [](const SceneObject* object) { return !object->inGame_; });
    root.transform_->Unlink();
    forEach([this](Component& component) {
        tasks_.StopAll(component);
        timed_.CancelAll(component);
        Leave(component);
        component.EndLife();
    });
    for (SceneObject* object : tree) {
        object->active_ = false;
        object->inGame_ = false;
        object->EndLife();
        dead_.push_back(object);
    }
    objectGaps_ = true;
}

void Runtime::EndComponent(Component& component) {
    SceneObject& owner = *component.owner_;
    if (&component == owner.transform_) throw std::logic_error("an object keeps its transform");
    if (owner.inGame_) {
        component.gone_ = true;
        component.Refresh();
        if (component.created_) Guard(component.GetType().Name(), [&] { component.OnDestroyed(); });
        tasks_.StopAll(component);
        timed_.CancelAll(component);
        Leave(component);
    }
    std::erase(owner.components_, &component);
    owner.Reshape();
    component.EndLife();
    dead_.push_back(&component);
}

void Runtime::DestroyMarked() {
    while (!marked_.empty()) {
        auto marked = std::move(marked_);
        marked_.clear();
        for (const auto& object : marked) DestroyNow(object);
    }
}

// Nothing of the game runs any more: what was destroyed in this frame can go, and the lists close their gaps.
void Runtime::FreeDead() {
    if (objectGaps_) {
        std::erase_if(objects_, [](SceneObject* object) { return !object->inGame_; });
        objectGaps_ = false;
    }
    for (auto& list : hooks_) {
        if (!list.gaps) continue;
        std::erase(list.components, nullptr);
        list.gaps = false;
    }
    // The last holder of a template takes that template's objects along.
    while (!dead_.empty()) {
        for (Object* object : std::exchange(dead_, {})) delete object;
    }
}

// --- Scenes

void Runtime::SwitchScene(std::string name, SceneBuilder build) {
    nextScene_ = std::move(name);
    nextBuild_ = std::move(build);
}

void Runtime::ChangeScene() {
    auto build = std::move(nextBuild_);
    nextBuild_ = nullptr;
    std::vector<Ref<SceneObject>> old;
    for (SceneObject* object : objects_) {
        if (object->inGame_ && !object->Parent() && !object->survives_) old.push_back(object);
    }
    scene_ = nextScene_;
    for (const auto& object : old) DestroyNow(object);

    std::vector<SceneObject*> roots;
    Guard("scene " + scene_, [&] { roots = build(); });
    for (SceneObject* root : roots) Join(*root);

    auto& listeners = hooks_[static_cast<size_t>(Hook::LevelLoaded)].components;
    for (size_t i = 0, count = listeners.size(); i < count; ++i) {
        if (Component* component = listeners[i]; component && component->created_)
            Guard(component->GetType().Name(), [&] { component->OnLevelLoaded(); });
    }
}

void Runtime::EndGame() {
    if (ended_) return;
    auto& listeners = hooks_[static_cast<size_t>(Hook::Quit)].components;
    for (size_t i = 0; i < listeners.size(); ++i) {
        if (Component* component = listeners[i]; component && component->created_)
            Guard(component->GetType().Name(), [&] { component->OnQuit(); });
    }
    ended_ = true;
    for (size_t i = 0; i < objects_.size(); ++i) {
        if (objects_[i]->inGame_ && !objects_[i]->Parent()) EndObject(*objects_[i]);
    }
}

// --- Searches

SceneObject* Runtime::Find(std::string_view name) const {
    size_t slash = name.find('/');
    std::string_view first = name.substr(0, slash);
    for (SceneObject* object : objects_) {
        if (!object->active_ || object->name_ != first) continue;
        if (slash == std::string_view::npos) return object;
        if (object->Parent()) continue;
        Transform* found = object->transform_->FindChild(name.substr(slash + 1));
        if (found && found->Owner().active_) return &found->Owner();
    }
    return nullptr;
}

SceneObject* Runtime::FindWithTag(std::string_view tag) const {
    for (SceneObject* object : objects_) {
        if (object->active_ && object->tag_ == tag) return object;
    }
    return nullptr;
}

std::vector<SceneObject*> Runtime::FindAllWithTag(std::string_view tag) const {
    std::vector<SceneObject*> found;
    for (SceneObject* object : objects_) {
        if (object->active_ && object->tag_ == tag) found.push_back(object);
    }
    return found;
}

std::vector<Component*> Runtime::FindComponents(const TypeInfo& type, bool firstOnly) const {
    std::vector<Component*> found;
    for (SceneObject* object : objects_) {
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
