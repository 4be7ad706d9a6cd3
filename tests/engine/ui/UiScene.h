// A small game with a UI camera and a canvas, and a finger to touch it with.
#pragma once

#include <gtest/gtest.h>

#include "engine/device/Device.h"
#include "engine/input/Input.h"
#include "engine/object/Runtime.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/Image.h"
#include "engine/ui/Raycaster.h"
#include "engine/ui/Ui.h"

namespace engine {

// Sets up a running game for the UI tests and offers short ways to build widgets and to touch
// them. The camera shows 720 units in height and the canvas has 1280 by 720 as its reference, so
// at the first screen size one unit is one pixel. Positions given to the helpers are canvas units
// from the middle; Pixel turns them into screen pixels for input and hit tests. Input is only
// reported to the runtime, and a step makes the widgets react, which Touch and Tap do themselves.
class UiScene : public testing::Test {
protected:
    UiScene() {
        SetScreen(1280, 720);
        camera = runtime.Create("UICamera")->AddComponent<Camera>();
        camera->orthographic = true;
        camera->size = 360;
        camera->farPlane = 10000;
        canvas = MakeCanvas("Panel");
        root = &RectTransform::GetOrConvert(canvas->Owner());
    }

    void SetScreen(int32_t width, int32_t height) {
        auto& device = runtime.Shared<Device>();
        device.screenWidth = width;
        device.screenHeight = height;
    }

    Canvas* MakeCanvas(const char* name, int32_t order = 0) {
        SceneObject* object = runtime.Create(name, TypeOf<RectTransform>());
        auto* newCanvas = object->AddComponent<Canvas>();
        newCanvas->SetCamera(camera);
        newCanvas->sortingOrder = order;
        object->AddComponent<CanvasScaler>()->SetReferenceResolution({1280, 720});
        // Touches and hit tests find the widgets of a canvas through this component.
        object->AddComponent<Raycaster>();
        return newCanvas;
    }

    // Adds a rectangle below `parent`, or below the canvas. `position` is its middle, measured from the parent's
    // middle.
    RectTransform& Add(const char* name, Vec2 position, Vec2 size, Transform* parent = nullptr) {
        SceneObject* object = runtime.Create(name, TypeOf<RectTransform>());
        auto& rectangle = RectTransform::GetOrConvert(*object);
        // The false keeps the anchored values instead of the world position; both are set right
        // below. Because the anchors of a new rectangle lie together, its size delta is its size.
        rectangle.SetParent(parent ? parent : root, false);
        rectangle.SetSizeDelta(size);
        rectangle.SetAnchoredPosition(position);
        return rectangle;
    }
    Image* AddImage(const char* name, Vec2 position, Vec2 size, Transform* parent = nullptr) {
        return Add(name, position, size, parent).Owner().AddComponent<Image>();
    }

    // Returns the screen pixel of a point of the canvas, which is measured from its middle.
    Vec2 Pixel(Vec2 position) {
        const auto& device = runtime.Shared<Device>();
        // On a screen of 2560 by 1440 the scale is 2, so (100, 50) becomes (1280 + 200, 720 +
        // 100).
        return Vec2{float(device.screenWidth), float(device.screenHeight)} / 2 + position * canvas->ScaleFactor();
    }
    void Touch(TouchPhase phase, Vec2 position, int32_t finger = 0) {
        // One frame follows each report, so what a widget does at once can be checked after the
        // call.
        runtime.Shared<Input>().ReportTouch(finger, phase, Pixel(position));
        runtime.Step(0.02);
    }
    void Tap(Vec2 position) {
        Touch(TouchPhase::Began, position);
        Touch(TouchPhase::Ended, position);
        runtime.Step(0.02);
    }
    std::vector<std::string> HitAt(Vec2 position) {
        std::vector<std::string> names;
        for (const auto& hit : runtime.Shared<Ui>().HitTest(Pixel(position))) names.push_back(hit.object->Name());
        return names;
    }

    // The runtime owns the objects behind the pointers below, which are valid as long as it is and
    // the object was not destroyed.
    Runtime runtime;
    Camera* camera = nullptr;
    Canvas* canvas = nullptr;
    RectTransform* root = nullptr;
};

inline testing::AssertionResult Near(Vec2 a, Vec2 b, float tolerance = 0.01f) {
    // The tolerance is for the distance, not for each axis. A position that is not a number fails,
    // since the comparison is then false.
    if (Distance(a, b) <= tolerance) return testing::AssertionSuccess();
    return testing::AssertionFailure() << "(" << a.x << ", " << a.y << ") against (" << b.x << ", " << b.y << ")";
}
inline testing::AssertionResult Near(Vec3 a, Vec3 b, float tolerance = 0.01f) {
    if (Distance(a, b) <= tolerance) return testing::AssertionSuccess();
    return testing::AssertionFailure() << "(" << a.x << ", " << a.y << ", " << a.z << ") against (" << b.x << ", "
                                       << b.y << ", " << b.z << ")";
}

}  // namespace engine
