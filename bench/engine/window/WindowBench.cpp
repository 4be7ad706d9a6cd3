// What a window adds to a frame, besides the work of the graphics driver.
#include "engine/window/Window.h"

#include <epoxy/gl.h>

#include "Compare.h"
#include "engine/window/DemoScene.h"
#include "engine/window/Display.h"
#include "engine/window/Painter.h"

namespace engine::bench {
namespace {

template <class Result, class... Arguments>
void Silence(Result (*&function)(Arguments...)) {
    function = [](Arguments...) { return Result(); };
}

// The driver's part of what a frame calls does nothing from here on.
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

TEST(Windows, FrameWithManyBodies) {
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
    EXPECT_LE(Ratio(
                  "a frame with 200 bodies, their bars and a panel, drawn", [&] { scene.Step(); }, draw),
              3.5);
    int64_t headless = Allocations([&] { scene.Step(); });
    EXPECT_EQ(Allocations(draw), headless);
}

}  // namespace
}  // namespace engine::bench
