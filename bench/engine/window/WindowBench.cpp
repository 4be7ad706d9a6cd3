// The time that a window adds to a frame, without the work of the graphics driver.
#include "engine/window/Window.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <cstdio>

#include "Compare.h"
#include "engine/ui/RawImage.h"
#include "engine/window/DemoScene.h"
#include "engine/window/Display.h"
#include "engine/window/Painter.h"

namespace engine::bench {
namespace {

template <class Result, class... Arguments>
void Silence(Result (*&function)(Arguments...)) {
    function = [](Arguments...) { return Result(); };
}

// Replaces the driver's functions that a frame calls by ones that do nothing.
void SilenceDriver() {
    Silence(epoxy_glActiveTexture);
    Silence(epoxy_glBindBuffer);
    Silence(epoxy_glBindFramebuffer);
    Silence(epoxy_glBindSampler);
    Silence(epoxy_glBindTexture);
    Silence(epoxy_glBindVertexArray);
    Silence(epoxy_glBlendFuncSeparate);
    Silence(epoxy_glBufferData);
    Silence(epoxy_glBufferSubData);
    Silence(epoxy_glClear);
    Silence(epoxy_glClearColor);
    Silence(epoxy_glDepthMask);
    Silence(epoxy_glDisable);
    Silence(epoxy_glDrawArrays);
    Silence(epoxy_glDrawElementsInstanced);
    Silence(epoxy_glEnable);
    Silence(epoxy_glFrontFace);
    Silence(epoxy_glPolygonOffset);
    Silence(epoxy_glScissor);
    Silence(epoxy_glTexBuffer);
    Silence(epoxy_glTexSubImage2D);
    Silence(epoxy_glUniform1f);
    Silence(epoxy_glUniform1i);
    Silence(epoxy_glUniform4fv);
    Silence(epoxy_glUniformMatrix4fv);
    Silence(epoxy_glUseProgram);
    Silence(epoxy_glViewport);
}

// Compares the first picture with smaller copies of itself with one without them. Each time in a new window, which
// hasn't prepared anything yet.
TEST(Windows, MipmapsDoNotDelayNewPictures) {
    Display display;
    if (!display.Ready()) GTEST_SKIP() << "there is no Xvfb";
    auto measureFirstPicture = [](Texture::Filter filter) {
        DemoScene scene(1, 640, 360);
        Window window({.title = "", .width = 640, .height = 360});
        auto* canvas = scene.runtime.Create("Canvas", TypeOf<RectTransform>())->AddComponent<Canvas>();
        auto* image = scene.runtime.Create("Image", TypeOf<RectTransform>())->AddComponent<RawImage>();
        image->GetTransform().SetParent(&canvas->GetTransform(), false);
        for (int i = 0; i < 3; ++i) {
            scene.Step();
            window.Update();
        }
        auto texture = New<Texture>(512, 512);
        texture->SetFilter(filter);
        image->SetTexture(texture);
        scene.Step();
        FrameCosts costs;
        costs.Measure([&] { window.Update(); });
        return costs.PrintSummary("a frame with a new picture").worst;
    };
    double plain = 1e9, withSmaller = 1e9;
    for (int round = 0; round < 5; ++round) {
        plain = std::min(plain, measureFirstPicture(Texture::Filter::Linear));
        withSmaller = std::min(withSmaller, measureFirstPicture(Texture::Filter::Mipmaps));
    }
    std::printf("a new picture with its smaller copies: ratio %.2f\n", withSmaller / plain);
    EXPECT_LT(withSmaller / plain, 2);
}

// Compares the frame with the first panel with frames before it. The driver's programs for panels were made beforehand,
// even if the driver remembers none from an earlier start.
TEST(Windows, FirstPanelDoesNotStutter) {
    Display display;
    if (!display.Ready()) GTEST_SKIP() << "there is no Xvfb";
    setenv("MESA_SHADER_CACHE_DISABLE", "true", 1);
    DemoScene scene(1, 640, 360);
    Window window({.title = "", .width = 640, .height = 360});
    auto play = [&](FrameCosts& costs) {
        scene.Step();
        costs.Measure([&] { window.Update(); });
    };
    FrameCosts usual, firstPanel;
    for (int i = 0; i < 60; ++i) play(usual);
    auto* canvas = scene.runtime.Create("Canvas", TypeOf<RectTransform>())->AddComponent<Canvas>();
    auto* image = scene.runtime.Create("Image", TypeOf<RectTransform>())->AddComponent<RawImage>();
    image->GetTransform().SetParent(&canvas->GetTransform(), false);
    auto texture = New<Texture>(64, 64);
    texture->SetFilter(Texture::Filter::Mipmaps);
    image->SetTexture(texture);
    play(firstPanel);
    unsetenv("MESA_SHADER_CACHE_DISABLE");
    const double ratio =
        firstPanel.PrintSummary("a frame with the first panel").worst / usual.PrintSummary("a frame before it").median;
    std::printf("the first panel: ratio %.2f\n", ratio);
    EXPECT_LT(ratio, 12);  // a program takes as long as 30 frames
}

TEST(Windows, DrawingManyBodiesAllocatesNothing) {
    Display display;
    if (!display.Ready()) GTEST_SKIP() << "there is no Xvfb";
    DemoScene scene(200, 1280, 720);
    scene.AddPanels();
    Window window({});
    Painter painter;
    auto draw = [&] {
        scene.Step();
        painter.Draw(1280, 720);
    };
    draw();
    SilenceDriver();
    // The step alone poses nobody: that is done for what is drawn.
    EXPECT_LE(MeasureRatio(
                  "a frame with 200 bodies, their bars and a panel, drawn", [&] { scene.Step(); }, draw),
              3.5);
    int64_t headless = CountAllocations([&] { scene.Step(); });
    EXPECT_EQ(CountAllocations(draw), headless);
}

}  // namespace
}  // namespace engine::bench
