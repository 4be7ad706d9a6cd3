// A game with a window of 200 by 200 pixels and a camera that shows the world from -1 to 1 both ways, and what can be
// seen there.
#pragma once

#include "engine/device/Device.h"
#include "engine/io/Files.h"
#include "engine/math/Color.h"
#include "engine/object/Runtime.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"
#include "engine/window/Display.h"
#include "engine/window/Window.h"

namespace engine {

class WindowScene : public testing::Test {
protected:
    static void SetUpTestSuite() { display = std::make_unique<Display>(); }
    static void TearDownTestSuite() { display.reset(); }
    void SetUp() override {
        if (!display->Ready()) GTEST_SKIP() << "there is no Xvfb";
        window = std::make_unique<Window>(Window::Settings{.title = "Test", .width = 200, .height = 200});
        camera = runtime.Create("Camera")->AddComponent<Camera>();
        camera->GetTransform().SetPosition({0, 0, -10});
        camera->orthographic = true;
        camera->size = 1;
        camera->clear = Camera::Clear::Color;
        camera->background = color::Black;
    }

    // Adds a body that looks the same from all sides and in all light, unless it has another shader.
    MeshRenderer& AddShape(Mesh::Shape shape, const Vec3& position, const Vec3& scale, const Color& color,
                           const char* shader = "Unlit") {
        SceneObject* object = runtime.Create("Shape");
        object->GetTransform().SetPosition(position);
        object->GetTransform().SetLocalScale(scale);
        auto* renderer = object->AddComponent<MeshRenderer>();
        renderer->SetBuiltInShape(shape);
        auto material = New<Material>(Shader::Find(shader));
        material->SetMainColor(color);
        renderer->SetSharedMaterial(material);
        return *renderer;
    }

    // Runs a frame of the game, draws it, and reads the picture from a screenshot.
    void CaptureFrame() {
        runtime.Step(0.02);
        window->Update();
        std::string path = testing::TempDir() + "window_" + std::to_string(getpid()) + ".png";
        window->SaveScreenshot(path);
        std::string file = files::ReadText(path);
        std::remove(path.c_str());
        ASSERT_TRUE(picture.Decode({reinterpret_cast<const uint8_t*>(file.data()), file.size()}));
    }
    // Returns the colour at a point of the world.
    Color ColorAt(float x, float y) const {
        auto column = static_cast<int32_t>((x + 1) / 2 * float(picture.Width()));
        auto row = static_cast<int32_t>((y + 1) / 2 * float(picture.Height()));
        Pixel pixel = picture.Pixels()[size_t(row) * picture.Width() + column];
        return Color{float(pixel.r), float(pixel.g), float(pixel.b), 255} / 255;
    }

    static inline std::unique_ptr<Display> display;
    Runtime runtime;
    std::unique_ptr<Window> window;
    Camera* camera = nullptr;
    Texture picture;
};

inline testing::AssertionResult Near(const Color& actual, const Color& expected) {
    Color difference = actual - expected;
    if (std::max({std::abs(difference.r), std::abs(difference.g), std::abs(difference.b)}) < 0.02f)
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << ToHexText(actual) << " in place of " << ToHexText(expected);
}

}  // namespace engine
