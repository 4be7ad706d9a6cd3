// Tools that show the insides of a running game: counters, plain labels and buttons, guides, and reports.
#include <gmock/gmock.h>

#include "engine/device/Device.h"
#include "engine/diagnostics/CrashReport.h"
#include "engine/diagnostics/Guides.h"
#include "engine/diagnostics/ImmediateUi.h"
#include "engine/diagnostics/Memory.h"
#include "engine/diagnostics/Profiler.h"
#include "engine/input/Input.h"
#include "engine/object/Runtime.h"
#include "engine/render/Texture.h"

namespace engine {
namespace {

using testing::ElementsAre;

TEST(MemoryCounters, GrowWithAllocatedMemory) {
    Memory before = Memory::Now();
    std::vector<char> block(100 << 20, 1);
    Memory after = Memory::Now();
    EXPECT_GE(after.reserved, before.reserved + block.size() / 2);
#ifndef __SANITIZE_ADDRESS__  // that has a heap of its own
    EXPECT_GE(after.heapUsed, before.heapUsed + block.size());
    EXPECT_GE(after.heap, after.heapUsed);
#endif
    Runtime runtime;
    EXPECT_GE(OwnMemorySizeOf(*New<Texture>(64, 64)), 64u * 64 * 4);
    SceneObject* object = runtime.Create("object");
    size_t bare = OwnMemorySizeOf(*object);
    object->AddComponent<CrashReport>();
    EXPECT_GE(OwnMemorySizeOf(*object), bare + sizeof(CrashReport));
}

class Panel : public Component {
public:
    static void Describe(Type<Panel>& type) { type.Base<Component>(); }
    void OnDraw() override {
        auto& ui = Shared<ImmediateUi>();
        ui.Label({10, 0, 100, 20}, "frames", {0, 0, 1, 1}, 20);
        pressed += ui.Button({10, 50, 100, 20}, "limit");
    }
    void OnDrawGuides(Guides& guides) override { guides.AddLine({}, {1, 2, 3}, {1, 0, 0, 1}); }
    int pressed = 0;
};

TEST(ImmediateUi, ShowsItemsAndReportsPresses) {
    Runtime runtime;
    auto* panel = runtime.Create("panel")->AddComponent<Panel>();
    runtime.Shared<Device>().screenHeight = 500;
    auto& input = runtime.Shared<Input>();
    auto& ui = runtime.Shared<ImmediateUi>();
    auto press = [&](Vec2 at) {
        input.ReportMouse(at);
        input.ReportButton(MouseButton::Left, true);
        runtime.Step(0.02);
        input.ReportButton(MouseButton::Left, false);
        runtime.Step(0.02);
        return std::exchange(panel->pressed, 0);
    };
    EXPECT_EQ(press({20, 440}), 1) << "60 from the top, once for each press";
    EXPECT_EQ(press({20, 60}), 0);
    ASSERT_EQ(ui.Items().size(), 2u);
    EXPECT_EQ(ui.Items()[0].text, "frames");
    EXPECT_EQ(ui.Items()[1].kind, ImmediateUi::Item::Kind::Button);
    input.ReportTouch(3, TouchPhase::Began, {20, 440});
    runtime.Step(0.02);
    EXPECT_EQ(panel->pressed, 1);
    panel->SetEnabled(false);
    runtime.Step(0.02);
    EXPECT_TRUE(ui.Items().empty());
}

TEST(Guides, AreRecordedOnRequest) {
    Runtime runtime;
    auto* panel = runtime.Create("panel")->AddComponent<Panel>();
    ASSERT_EQ(Guides::CollectAll().Lines().size(), 1u);
    EXPECT_EQ(Guides::CollectAll().Lines()[0].to, (Vec3{1, 2, 3}));
    panel->SetEnabled(false);
    EXPECT_TRUE(Guides::CollectAll().Lines().empty());
    panel->SetEnabled(true);
    panel->Owner().SetActive(false);
    EXPECT_TRUE(Guides::CollectAll().Lines().empty());
}

TEST(LogSubscribers, ReceiveLinesUntilTheyUnsubscribe) {
    int second = 0, calls = 0;
    int first = log::Subscribe([&](auto, auto, auto) {
        log::Unsubscribe(second);
        ++calls;
        throw 1;
    });
    second = log::Subscribe([](auto, auto, auto) { ADD_FAILURE(); });
    log::Info("one");
    log::Info("two");
    EXPECT_EQ(calls, 2);
    log::Unsubscribe(first);
}

TEST(CrashReport, ReceivesLogLinesUntilDestroyed) {
    Runtime runtime;
    auto* report = runtime.Create("report")->AddComponent<CrashReport>();
    std::vector<std::string> heard;
    report->SetMainThreadLogCallback([&](const std::string& condition, const std::string&, Severity severity) {
        heard.push_back(condition + " " + std::to_string(static_cast<int>(severity)));
    });
    log::Error("broken");
    RunAndLogFailure("place", [] { throw std::runtime_error("worse"); });
    runtime.DestroyNow(report);
    log::Error("unheard");
    EXPECT_THAT(heard, ElementsAre("broken 0", "place: worse 4"));
}

TEST(Profiler, WritesFrameTimesOnlyWhileItIsOn) {
    Runtime runtime;
    std::vector<std::string> lines;
    int subscription = log::Subscribe([&](std::string_view line, std::string_view, Severity) {
        lines.push_back(std::string(line.substr(0, line.find(','))));
    });
    auto& profiler = runtime.Shared<Profiler>();
    for (int i = 0; i < 21; ++i) runtime.Step(0.25);
    profiler.on = true;
    for (int i = 0; i < 8; ++i) runtime.Step(0.25);
    log::Unsubscribe(subscription);
    EXPECT_THAT(lines, ElementsAre("4 frames", "4 frames"));
}

}  // namespace
}  // namespace engine
