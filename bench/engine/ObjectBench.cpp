// Objects and components against the plainest way to do the same.
#include <malloc.h>

#include "Compare.h"
#include "engine/object/Runtime.h"
#include "engine/render/MeshRenderer.h"

namespace engine::bench {

// A component whose frame does nothing, so that a step over many of them shows the cost of the
// runtime's own loop.
class Idle : public Component {
public:
    static void Describe(Type<Idle>& type) { type.Base<Component>().Fields<&Idle::number>(); }
    void OnFrame() override {}
    int32_t number = 0;
};

struct Plain {
    virtual ~Plain() = default;
    // Never anything but a virtual call, whatever the compiler knows.
    [[gnu::noipa]] virtual void Step() {}
};

namespace {

// Compares a step of the runtime with a loop of virtual calls over as many objects.
TEST(Objects, FramesCostLittleMoreThanVirtualCalls) {
    constexpr int count = 10000;
    Runtime runtime;
    std::vector<std::unique_ptr<Plain>> plain;
    for (int i = 0; i < count; ++i) {
        runtime.Create()->AddComponent<Idle>();
        plain.push_back(std::make_unique<Plain>());
    }
    auto stepPlain = [&] {
        for (auto& each : plain) each->Step();
    };
    EXPECT_LE(MeasureRatio("a frame over 10,000 components", stepPlain, [&] { runtime.Step(0.01); }), 3);
    EXPECT_EQ(CountAllocations([&] { runtime.Step(0.01); }), 0);
}

// Turns its object about y in each frame through the transform.
class TurningComponent : public Component {
public:
    static void Describe(Type<TurningComponent>& type) { type.Base<Component>(); }
    void OnFrame() override { GetTransform().Rotate({0, speed, 0}); }
    float speed = 1;
};

struct PlainTurningObject : Plain {
    // The same turn by hand. Unit brings the product back to length 1, as rounding errors would
    // otherwise add up over many steps.
    void Step() override { rotation = Unit(rotation * FromEuler({0, speed, 0})); }
    Vec3 position;
    Quat rotation;
    float speed = 1;
};

// Real work in each frame leaves the runtime's overhead a smaller share, hence a tighter limit
// than for idle components.
TEST(Objects, TurningObjectsCostLittleMoreThanPlainCode) {
    constexpr int count = 10000;
    Runtime runtime;
    std::vector<std::unique_ptr<Plain>> plain;
    for (int i = 0; i < count; ++i) {
        runtime.Create("object " + std::to_string(i))->AddComponent<TurningComponent>();
        plain.push_back(std::make_unique<PlainTurningObject>());
    }
    auto stepPlain = [&] {
        for (auto& each : plain) each->Step();
    };
    EXPECT_LE(MeasureRatio("10,000 objects that turn", stepPlain, [&] { runtime.Step(0.01); }), 1.3);
}

// Each n makes a component type of its own, and number tells afterwards which one was found.
template <int n>
class Part : public Component {
public:
    // The word template is needed because the type of the argument depends on n; without it the
    // compiler would read < as less-than.
    static void Describe(Type<Part>& type) { type.template Base<Component>(); }
    int32_t number = n;
};

template <int... n>
void AddParts(SceneObject& object, std::integer_sequence<int, n...>) {
    (object.AddComponent<Part<n>>(), ...);
}

TEST(Objects, FindingComponentsByTypeIsFast) {
    Runtime runtime;
    SceneObject* object = runtime.Create();
    AddParts(*object, std::make_integer_sequence<int, 20>());
    std::vector<Component*> array = object->Components();
    size_t last = array.size() - 1;
    // Hiding the array and the index from the optimiser in each pass forces a fresh read;
    // otherwise the loop could shrink to a single one.
    auto byIndex = [&] {
        for (int i = 0; i < 1000; ++i) {
            benchmark::DoNotOptimize(array);
            benchmark::DoNotOptimize(last);
            benchmark::DoNotOptimize(array[last]);
        }
    };
    auto byType = [&] {
        for (int i = 0; i < 1000; ++i) {
            benchmark::DoNotOptimize(object);
            benchmark::DoNotOptimize(object->GetComponent<Part<19>>());
        }
    };
    EXPECT_LE(MeasureRatio("1,000 components by type, of 20", byIndex, byType), 5);
    // Makes sure that the fast search also finds the right one of the 20 types.
    EXPECT_EQ(object->GetComponent<Part<19>>()->number, 19);
}

// Builds a detached root with 49 direct children. With two components on each of the 50 objects
// that makes 100.
SceneObject* MakeTemplate(Runtime& runtime) {
    SceneObject* root = runtime.CreateDetached("root", TypeOf<Transform>());
    for (int i = 0; i < 50; ++i) {
        SceneObject* object = i == 0 ? root : runtime.CreateDetached("child", TypeOf<Transform>());
        if (i > 0) object->GetTransform().SetParent(&root->GetTransform());
        object->AddComponent<Idle>();
        object->AddComponent<Part<0>>();
    }
    return root;
}

TEST(Objects, CopyingTemplatesLeaksNoMemory) {
    Runtime runtime;
    SceneObject* source = MakeTemplate(runtime);
    auto copy = [&] {
        runtime.DestroyNow(runtime.Copy(source));
        runtime.Step(0.01);
    };
    // 200 single allocations, as many as 50 objects, 50 transforms and 100 components make
    // together.
    auto byHand = [&] {
        std::vector<std::unique_ptr<Plain>> plain;
        for (int i = 0; i < 200; ++i) plain.push_back(std::make_unique<Plain>());
    };
    // Only prints the ratio and sets no limit for it; the test itself is about memory.
    MeasureRatio("copying 50 objects with 100 components", byHand, copy);

    // Bytes that malloc has handed out and not got back. The operator new of these benchmarks
    // takes its memory from malloc, so it is included.
    auto used = [] { return mallinfo2().uordblks; };
    auto round = [&] {
        for (int i = 0; i < 1000; ++i) runtime.Copy(source);
        // Walks over a copy of the list, so that destroying objects cannot disturb the loop.
        for (SceneObject* object : std::vector(runtime.Objects())) runtime.Destroy(object);
        runtime.Step(0.01);
    };
    // The first round fills whatever the runtime keeps for reuse; only then is the level taken.
    round();
    size_t before = used();
    for (int i = 0; i < 3; ++i) round();
    // Three rounds make 3,000 copies, so a leak of two bytes per copy, 6,000 in all, would already
    // fail.
    EXPECT_LE(used(), before + 4096) << "memory stays level";
    // The template still exists at this point, but as a detached object it is not expected in the
    // count.
    EXPECT_EQ(runtime.ObjectCount(), 0u);
}

TEST(Objects, DestroyingManyChildrenScalesLinearly) {
    constexpr int count = 10000;
    Runtime runtime;
    // Spreads 10,000 children evenly over the roots: 50 each for 200 roots, all of them for one.
    // Only the roots are destroyed explicitly.
    auto destroyBelowRoots = [&](int roots) {
        for (int i = 0; i < roots; ++i) {
            SceneObject* root = runtime.Create();
            for (int child = 0; child < count / roots; ++child) {
                SceneObject* object = runtime.Create();
                object->GetTransform().SetParent(&root->GetTransform());
                object->AddComponent<MeshRenderer>();
            }
            runtime.Destroy(root);
        }
        runtime.Step(0.01);
    };
    // If each child were searched for among its siblings, one parent would cost 10,000 times
    // 10,000 steps and 200 parents 200 times 50 times 50, a factor of 200. The limit of 2 rules
    // that out.
    EXPECT_LE(MeasureRatio(
                  "10,000 renderers that end with one parent, not with 200", [&] { destroyBelowRoots(200); },
                  [&] { destroyBelowRoots(1); }),
              2);
}

}  // namespace
}  // namespace engine::bench
