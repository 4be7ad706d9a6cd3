#include "engine/window/Window.h"

#include <gtest/gtest.h>

#include "engine/window/DemoScene.h"
#include "engine/window/Display.h"

namespace engine {
namespace {

class Windows : public testing::Test {
protected:
    static void SetUpTestSuite() { display = std::make_unique<Display>(); }
    static void TearDownTestSuite() { display.reset(); }
    void SetUp() override {
        if (!display->Ready()) GTEST_SKIP() << "there is no Xvfb";
    }

    static std::unique_ptr<Display> display;
};
std::unique_ptr<Display> Windows::display;

// For the eye: WINDOW_PICTURES=/tmp build/release/bin/test_engine_window --gtest_filter='*Pictures'
TEST_F(Windows, Pictures) {
    const char* folder = std::getenv("WINDOW_PICTURES");
    if (!folder) GTEST_SKIP();
    for (auto [width, height] : {std::pair{1280, 720}, {2400, 1080}}) {
        DemoScene scene(12, width, height);
        scene.AddEffects();
        scene.AddPanels();
        Window window({.width = width, .height = height});
        for (int i = 0; i < 60; ++i) scene.Step();
        window.Update();
        window.SaveScreenshot(std::string(folder) + "/demo" + std::to_string(width) + ".png");
    }
}

}  // namespace
}  // namespace engine
