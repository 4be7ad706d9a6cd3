// The life of objects and components: the order of hooks, activation, copies, destruction and references.
#include <gtest/gtest.h>

#include "engine/object/Runtime.h"

namespace engine {
namespace {

// The hooks of all probes of a test, in the order of their calls.
struct Journal {
    std::vector<std::string> lines;
    // Empties the journal as it hands it over, so a check sees only the hooks that ran since the
    // previous call.
    std::vector<std::string> TakeLines() { return std::exchange(lines, {}); }
};

// The overridden hooks write the label and the hook's name to the Journal shared through the
// current runtime, so calls of different probes interleave in one list.
class Probe : public Component {
public:
    static void Describe(Type<Probe>& type) {
        // These lists decide how a copy comes out and what can be called by name: Copy carries
        // label and friendObject over, counter starts again at 0, and Ring can be given to
        // Schedule as text.
        type.Base<Component>()
            .Fields<&Probe::label, &Probe::friendObject>()
            .ScriptOnlyFields<&Probe::counter>()
            .Methods<&Probe::Ring>();
    }
    void OnCreated() override { Note("created"); }
    void OnEnabled() override { Note("enabled"); }
    void OnFirstFrame() override { Note("first"); }
    void OnFrame() override {
        Note("frame");
        // The callback may clear onFrame or destroy the probe's own object, so nothing may follow
        // it here. The note comes first, so a callback that throws still leaves its "frame" line.
        if (onFrame) onFrame(*this);
    }
    void OnLateFrame() override { Note("late"); }
    void OnDisabled() override { Note("disabled"); }
    void OnDestroyed() override { Note("destroyed"); }
    void OnLevelLoaded() override { Note("level"); }
    void OnQuit() override { Note("quit"); }
    void Ring() { Note("ring"); }
    void Note(const char* what) { Shared<Journal>().lines.push_back(label + " " + what); }

    std::string label = "p";
    Ref<SceneObject> friendObject;
    int counter = 0;
    std::function<void(Probe&)> onFrame;
};

// Adds nothing of its own, which lets the tests show that a search for Probe finds a derived type
// too.
class Special : public Probe {
public:
    static void Describe(Type<Special>& type) { type.Base<Probe>(); }
};

using Lines = std::vector<std::string>;

class Lifecycle : public testing::Test {
protected:
    Probe* Add(const char* label, SceneObject* object = nullptr) {
        if (!object) object = runtime.Create(label);
        // Switched off before the component is added, so that "created" and "enabled" wait until
        // the label is set. Hooks that ran earlier would be noted under the default label "p".
        object->SetActive(false);
        auto* probe = object->AddComponent<Probe>();
        probe->label = label;
        object->SetActive(true);
        return probe;
    }
    Lines TakeLines() { return runtime.Shared<Journal>().TakeLines(); }

    Runtime runtime;
};

TEST_F(Lifecycle, HooksRunInOrder) {
    // Held as a Ref and not as a pointer, because the test still asks about the probe after it is
    // destroyed.
    Ref<Probe> probe = Add("a");
    EXPECT_EQ(TakeLines(), (Lines{"a created", "a enabled"}));
    runtime.Step(0.1);
    EXPECT_EQ(TakeLines(), (Lines{"a first", "a frame", "a late"}));
    // The step taken while the probe is disabled leaves no line, and "first" does not come a
    // second time after it is enabled again.
    probe->SetEnabled(false);
    runtime.Step(0.1);
    probe->SetEnabled(true);
    runtime.Step(0.1);
    EXPECT_EQ(TakeLines(), (Lines{"a disabled", "a enabled", "a frame", "a late"}));
    // Destroy only marks the object; the probe stays alive until the next Step takes it away.
    runtime.Destroy(&probe->Owner());
    EXPECT_TRUE(probe.Alive());
    runtime.Step(0.1);
    EXPECT_EQ(TakeLines(), (Lines{"a disabled", "a destroyed"})) << "no step after the mark";
    EXPECT_FALSE(probe.Alive());
    // The reference still remembers that it was given a target, although that target is dead.
    // Using it throws instead of reaching the dead probe.
    EXPECT_TRUE(probe.Stored());
    EXPECT_THROW(probe->Ring(), ObjectDestroyed);
    EXPECT_EQ(runtime.ObjectCount(), 0u);
    EXPECT_EQ(runtime.ComponentCount(), 0u);
}

TEST_F(Lifecycle, InactiveObjectsWaitForTheirFirstActivation) {
    SceneObject* parent = runtime.Create("parent");
    SceneObject* child = runtime.Create("child");
    child->GetTransform().SetParent(&parent->GetTransform());
    parent->SetActive(false);
    // Two things hold this probe back: the inactive parent and its own flag. Activating the parent
    // brings "created" alone, "enabled" needs both, and later activations do not repeat "created".
    child->AddComponent<Probe>()->SetEnabled(false);
    EXPECT_EQ(TakeLines(), Lines{});
    parent->SetActive(true);
    EXPECT_EQ(TakeLines(), (Lines{"p created"})) << "creation does not need the component's own flag";
    child->GetComponent<Probe>()->SetEnabled(true);
    parent->SetActive(false);
    // ActiveSelf is the child's own flag, while ActiveInHierarchy also takes the parents into
    // account.
    EXPECT_TRUE(child->ActiveSelf());
    EXPECT_FALSE(child->ActiveInHierarchy());
    parent->SetActive(true);
    EXPECT_EQ(TakeLines(), (Lines{"p enabled", "p disabled", "p enabled"}));
}

TEST_F(Lifecycle, ChangesDuringPassApplyToNextPass) {
    Probe* first = Add("a");
    Probe* second = Add("b");
    Probe* third = Add("c");
    // Disabled before it has seen a step, so c is still owed its "first" when it is enabled later.
    third->SetEnabled(false);
    runtime.Step(0);
    TakeLines();
    // Switching runs its hooks at once, but the running frame pass does not grow. So b loses its
    // frame, while c and "new" get no frame either: they receive "first" after the pass and then
    // join the late pass of the same step.
    first->onFrame = [&](Probe& self) {
        second->SetEnabled(false);
        third->SetEnabled(true);
        Add("new");
        self.onFrame = nullptr;  // ends this very function object: nothing may follow
    };
    runtime.Step(0);
    EXPECT_EQ(TakeLines(), (Lines{"a frame", "b disabled", "c enabled", "new created", "new enabled", "c first",
                                  "new first", "a late", "c late", "new late"}));
}

TEST_F(Lifecycle, AFailingHookEndsOnlyItsOwnCall) {
    // It throws in both steps, hence two log entries. The late hook of a and the hooks of b still
    // run, and a gets its frame again in the second step.
    Add("a")->onFrame = [](Probe&) { throw std::runtime_error("broken"); };
    Add("b");
    int logged = 0;
    log::SetSink([&](Severity severity, std::string_view line) {
        logged += severity == Severity::Exception && line.find("broken") != line.npos;
    });
    TakeLines();
    runtime.Step(0);
    runtime.Step(0);
    // The sink refers to a local counter, so it must be taken out before the test returns.
    log::SetSink(nullptr);
    EXPECT_EQ(logged, 2);
    EXPECT_EQ(TakeLines(), (Lines{"a first", "b first", "a frame", "b frame", "a late", "b late", "a frame", "b frame",
                                  "a late", "b late"}));
}

TEST_F(Lifecycle, DestroyRemovesObjectsNowOrAfterDelay) {
    Probe* a = Add("a");
    Probe* b = Add("b");
    b->GetTransform().SetParent(&a->GetTransform());
    Ref<Probe> below = b;
    a->onFrame = [&](Probe& self) {
        // Takes b along, as it is a child. The probe's memory has to outlast the hook, because the
        // next line still writes through self.
        runtime.DestroyNow(&self.Owner());  // destroys its own object while it runs
        self.Note("still running");
    };
    runtime.Step(0);
    TakeLines();
    Probe* c = Add("c");
    // The delay counts in stepped time. After 0.9 the one object left is c, since a and b are
    // already gone; 0.9 + 0.1 then reaches 1.0.
    runtime.Destroy(&c->Owner(), 1.0);
    runtime.Step(0.9);
    EXPECT_EQ(runtime.ObjectCount(), 1u);
    runtime.Step(0.1);
    EXPECT_EQ(runtime.ObjectCount(), 0u);
    EXPECT_FALSE(below);
    // Neither a null pointer nor a reference to a destroyed probe may raise an exception here.
    runtime.Destroy(nullptr);
    runtime.Destroy(below);
}

TEST_F(Lifecycle, CopiesKeepFieldsAndInnerReferences) {
    SceneObject* source = runtime.CreateDetached("tpl", TypeOf<Transform>());
    SceneObject* below = runtime.CreateDetached("below", TypeOf<Transform>());
    below->GetTransform().SetParent(&source->GetTransform());
    SceneObject* outside = runtime.Create("outside");
    source->AddComponent<Probe>()->friendObject = below;
    source->GetComponent<Probe>()->label = "x";
    source->GetComponent<Probe>()->counter = 5;
    below->AddComponent<Special>()->friendObject = outside;
    source->GetTransform().SetLocalPosition({1, 2, 3});
    EXPECT_EQ(TakeLines(), Lines{}) << "no hooks in a template";
    // Find does not see detached objects, so a template cannot be mistaken for a part of the
    // scene.
    EXPECT_EQ(runtime.Find("tpl"), nullptr);

    SceneObject* copy = runtime.Copy(source);
    EXPECT_EQ(TakeLines(), (Lines{"x created", "x enabled", "p created", "p enabled"}));
    EXPECT_EQ(copy->Name(), "tpl(Clone)");
    EXPECT_EQ(copy->GetTransform().Position(), (Vec3{1, 2, 3}));
    Probe* probe = copy->GetComponent<Probe>();
    // A script-only field is not copied: the source holds 5, the copy starts with the initial 0.
    EXPECT_EQ(probe->counter, 0);
    ASSERT_EQ(copy->Children().size(), 1u);
    // A reference to an object inside the copied tree is turned to its counterpart in the copy.
    // One that leads out of the tree, as in the next check, keeps its target.
    EXPECT_EQ(probe->friendObject, copy->Children()[0]);
    EXPECT_EQ(copy->Children()[0]->GetComponent<Probe>()->friendObject, outside);
    EXPECT_THROW(runtime.Copy(nullptr), ObjectDestroyed);
    runtime.DestroyNow(source);
}

TEST_F(Lifecycle, SearchesSkipInactiveObjects) {
    SceneObject* root = runtime.Create("root");
    SceneObject* off = runtime.Create("off");
    SceneObject* deep = runtime.Create("deep");
    off->GetTransform().SetParent(&root->GetTransform());
    deep->GetTransform().SetParent(&off->GetTransform());
    deep->AddComponent<Special>();
    EXPECT_EQ(root->FindBelow<Probe>(), deep->GetComponent<Special>());
    EXPECT_EQ(runtime.Find("root/off/deep"), deep);
    EXPECT_EQ(root->GetTransform().FindChild("off/deep"), &deep->GetTransform());
    off->SetActive(false);
    // The search passes over off together with all that is below it, although deep's own flag is
    // still on.
    EXPECT_EQ(root->FindBelow<Probe>(), nullptr);
    EXPECT_NE(root->FindBelow<Probe>(true), nullptr);
    // Starting at off finds deep again, so below the start the search goes by each object's own
    // flag and not by its state in the hierarchy.
    EXPECT_NE(off->FindBelow<Probe>(), nullptr) << "the object searched from is always looked at";
    EXPECT_EQ(runtime.Find("deep"), nullptr);
    // The way up begins with the object itself, not with its parent.
    EXPECT_EQ(deep->FindAbove<Transform>(), &deep->GetTransform());
    EXPECT_EQ(&deep->Root(), root);
    // The Transform is a component as well, so it is counted beside the Special.
    EXPECT_EQ(deep->GetComponents<Component>().size(), 2u);
}

TEST_F(Lifecycle, SceneSwitchKeepsSurvivors) {
    Probe* stays = Add("stays");
    Add("goes");
    SceneObject* child = runtime.Create("child");
    child->GetTransform().SetParent(&stays->GetTransform());
    // Marks only the child, yet the parent above it survives too, as the later "stays" lines show.
    child->SurviveSceneLoads();
    // Both switches are asked for before the step, and the second replaces the first: "stays
    // level" appears only once below.
    runtime.SwitchScene("first", [] { return std::vector<SceneObject*>(); });
    runtime.SwitchScene("second", [&] {
        SceneObject* root = runtime.CreateDetached("new", TypeOf<Transform>());
        root->AddComponent<Probe>()->label = "new";
        return std::vector{root};
    });
    runtime.Step(0);
    Lines lines = TakeLines();
    // Cuts off the step's usual hooks. The switch itself happens after the late pass, so its lines
    // begin behind "goes late".
    lines.erase(lines.begin(), std::ranges::find(lines, "goes late") + 1);
    EXPECT_EQ(lines,
              (Lines{"goes disabled", "goes destroyed", "new created", "new enabled", "stays level", "new level"}));
    EXPECT_EQ(runtime.ActiveScene(), "second");
    runtime.Quit();
    runtime.Step(0);
    lines = TakeLines();
    // Compares only the tail, so whatever the step noted before quitting does not matter. Both
    // quit hooks run before the first probe is disabled.
    EXPECT_EQ(Lines(lines.end() - 6, lines.end()),
              (Lines{"stays quit", "new quit", "stays disabled", "stays destroyed", "new disabled", "new destroyed"}));
    EXPECT_TRUE(runtime.Ended());
}

TEST_F(Lifecycle, ScheduledCallsRunInOrder) {
    Probe* probe = Add("a");
    Probe* other = Add("b");
    TakeLines();
    probe->Schedule("Ring", 1.0);
    other->Schedule("Ring", 0.5);
    // A negative delay is already overdue, so this call runs in the very next step, ahead of the
    // two scheduled before it.
    probe->Schedule("Ring", -1);
    EXPECT_TRUE(probe->IsScheduled("Ring"));
    auto rings = [&] {
        Lines found;
        for (auto& line : TakeLines()) {
            if (line.ends_with("ring")) found.push_back(line);
        }
        return found;
    };
    runtime.Step(0.1);
    EXPECT_EQ(rings(), Lines{"a ring"});
    // Both calls fall due within this one step and run by due time, 0.5 before 1.0, not in the
    // order in which the probes were made.
    runtime.Step(2);
    EXPECT_EQ(rings(), (Lines{"b ring", "a ring"}));
    // The third argument repeats the call. The step of 1 spans four intervals of 0.25 and still
    // rings once.
    probe->Schedule("Ring", 0, 0.25);
    runtime.Step(1);
    runtime.Step(0);
    EXPECT_EQ(rings(), Lines{"a ring"}) << "late calls do not pile up, and time that stands still calls nobody";
    probe->Owner().SetActive(false);
    runtime.Step(1);
    EXPECT_EQ(rings(), Lines{"a ring"}) << "they go on while the object is inactive";
    probe->CancelScheduled("Ring");
    EXPECT_FALSE(probe->IsScheduled("Ring"));
}

TEST_F(Lifecycle, DestroyedCopiesAreFreed) {
    SceneObject* source = runtime.CreateDetached("tpl", TypeOf<Transform>());
    source->AddComponent<Probe>();
    for (int i = 0; i < 1000; ++i) runtime.Destroy(runtime.Copy(source));
    runtime.Step(0);
    // The template still exists at this point, so the counts leave detached objects out.
    EXPECT_EQ(runtime.ObjectCount(), 0u);
    EXPECT_EQ(runtime.ComponentCount(), 0u);
    runtime.DestroyNow(source);
}

TEST(SharedInstances, EachGameHasItsOwnInstance) {
    struct Purse : Record {
        int coins = 0;
    };
    Runtime runtime;
    Shared<Purse>().coins = 5;
    // The script value leads back to the same instance, not to a copy of it: the 5 is read through
    // it.
    Value held = ToValue(&Shared<Purse>());
    EXPECT_EQ(FromValue<Ptr<Purse>>(held)->coins, 5);
    // From here on the free Shared function serves the newer runtime, so the coins start at 0.
    Runtime other;
    EXPECT_EQ(Shared<Purse>().coins, 0);
}

TEST(SharedInstances, DestructorsCanStillCreateInstances) {
    struct Made : Record {
        int number = 7;
    };
    struct Early {
        // Runs while the runtime is being torn down and asks for an instance at that moment.
        ~Early() { *seen = Shared<Made>().number; }
        int* seen = nullptr;
    };
    int seen = 0;
    {
        Runtime runtime;
        Shared<Early>().seen = &seen;
        Shared<Made>().number = 8;
    }
    // A 7 and not the 8 set above means that the first Made was already gone and a fresh one was
    // built for the destructor.
    EXPECT_EQ(seen, 7);
}

TEST(Transforms, WorldPositionFollowsParents) {
    Runtime runtime;
    Transform& parent = runtime.Create("parent")->GetTransform();
    Transform& child = runtime.Create("child")->GetTransform();
    parent.SetPosition({10, 0, 0});
    parent.SetAngles({0, 90, 0});
    child.SetPosition({10, 0, 5});
    // Keeps the world position by default. The offset from the parent is (0, 0, 5), and undoing
    // the parent's quarter turn makes it (-5, 0, 0) locally.
    child.SetParent(&parent);
    EXPECT_TRUE(NearlyEqual(child.Position(), Vec3{10, 0, 5}));
    EXPECT_TRUE(NearlyEqual(child.LocalPosition(), Vec3{-5, 0, 0}));
    parent.SetPosition({0, 0, 0});
    EXPECT_TRUE(NearlyEqual(child.Position(), Vec3{0, 0, 5}));
    parent.SetParent(&child);
    EXPECT_EQ(parent.Parent(), nullptr) << "no circles";
    // With false the local position is kept instead, so (-5, 0, 0) becomes the world position.
    child.SetParent(nullptr, false);
    EXPECT_TRUE(NearlyEqual(child.Position(), Vec3{-5, 0, 0}));
    child.SetLocalScale({0, 1, 1});
    EXPECT_EQ(child.PointToLocal({1, 2, 3}).x, 0) << "an axis scaled to nothing is no reason for NaN";
    child.LookAt(child.Position() + Vec3{1, 0, 0});
    EXPECT_TRUE(NearlyEqual(child.ForwardAxis(), Vec3{1, 0, 0}));
}

}  // namespace
}  // namespace engine
