// Objects and tasks that end, move or are taken out while hooks run.
#include <gtest/gtest.h>

#include "engine/object/Runtime.h"

namespace engine {
namespace {

// Counts its hooks and lets a test put code of its own into them, so that objects can be changed
// at exactly that moment of the runtime's work.
class Actor : public Component {
public:
    static void Describe(Type<Actor>& type) { type.Base<Component>(); }
    void OnCreated() override { Run(atCreation); }
    void OnDisabled() override { ++disabled, Run(atDisabling); }
    void OnDestroyed() override { ++destroyed, Run(atDestruction); }
    void OnFrame() override { ++frames; }
    // StartTask runs the first step at once, and each later frame adds one. The counter must
    // outlive the task. The member is touched as well, so a step after the actor's end would use a
    // dead object.
    Task Count(int& steps) {
        for (;; co_await NextFrame()) ++steps, ++ownSteps;
    }
    void Run(const std::function<void()>& call) {
        if (call) call();
    }
    std::function<void()> atCreation, atDisabling, atDestruction;
    int disabled = 0, destroyed = 0, frames = 0, ownSteps = 0;
};

class Destruction : public testing::Test {
protected:
    Ref<Actor> Add(const char* name, const Ref<Actor>& parent = nullptr) {
        SceneObject* object = runtime.Create(name);
        if (parent) object->GetTransform().SetParent(&parent->GetTransform());
        return object->AddComponent<Actor>();
    }
    Runtime runtime;
    Ref<Actor> body = Add("body"), effect = Add("effect", body);
};

TEST_F(Destruction, ChildDetachedDuringDestructionSurvives) {
    auto leave = [this] { effect->GetTransform().SetParent(nullptr); };
    // The child leaves after Destroy but before the frame that carries it out (0), in the parent's
    // OnDisabled (1), or in its OnDestroyed (2).
    for (int moment = 0; moment < 3; ++moment) {
        int steps = 0;
        effect->StartTask(effect->Count(steps));
        if (moment == 1) body->atDisabling = leave;
        if (moment == 2) body->atDestruction = leave;
        runtime.Destroy(&body->Owner());
        if (moment == 0) leave();
        runtime.Step(0.1);
        ASSERT_TRUE(effect) << moment;
        EXPECT_FALSE(body);
        int frames = effect->frames, before = steps;
        runtime.Step(0.1);
        EXPECT_EQ(effect->frames, frames + 1) << moment;
        EXPECT_EQ(steps, before + 1) << moment;
        // The task holds a reference to `steps`, which ends with this round.
        effect->StopAllTasks();
        // The old parent is gone, so the next round needs a new one above the same child.
        body = Add("next");
        effect->GetTransform().SetParent(&body->GetTransform());
    }
}

TEST_F(Destruction, RepeatedDestroyRunsHooksOnce) {
    int disabled = 0, destroyed = 0;
    // The hook asks again for the end of both the object and the component, while that end is
    // under way. Neither request may run a hook twice.
    body->atDisabling = [&, self = body] { ++disabled, runtime.DestroyNow(&self->Owner()), runtime.DestroyNow(self); };
    body->atDestruction = [&, self = body] { ++destroyed, runtime.DestroyNow(self); };
    runtime.DestroyNow(body);
    runtime.Step(0);
    EXPECT_EQ(disabled, 1);
    EXPECT_EQ(destroyed, 1);
    EXPECT_EQ(runtime.ObjectCount(), 0u);
    EXPECT_EQ(runtime.ComponentCount(), 0u);
}

TEST_F(Destruction, TaskEndsWithItsCreator) {
    int steps = 0;
    Ref<Actor> host = Add("host");
    // The host runs the task, but the coroutine belongs to `effect`, which goes down with its
    // parent `body`. The task has to end although the host lives on.
    Task task = host->StartTask(effect->Count(steps));
    runtime.DestroyNow(&body->Owner());
    EXPECT_TRUE(task.Ended());
    runtime.Step(0.1);
    // Only the step made by StartTask.
    EXPECT_EQ(steps, 1);
}

TEST_F(Destruction, GameQuitsDespiteObjectsCreatedMeanwhile) {
    // Each new actor gets the same hook and creates another when it is destroyed, so destroying
    // until nothing is left would never finish without a bound.
    std::function<void()> another = [&] { Add("next")->atDestruction = another; };
    body->atDestruction = another;
    runtime.Quit();
    runtime.Step(0);
    EXPECT_TRUE(runtime.Ended());
    EXPECT_EQ(runtime.ObjectCount(), 0u);
}

}  // namespace
}  // namespace engine
