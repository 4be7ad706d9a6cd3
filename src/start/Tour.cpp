/*
 * Acts as the finger and keyboard of an automatic player. A press first goes through the checks
 * that a real touch would meet, and only then reaches the engine's input as a touch of finger 0.
 * Move and Release continue from the stored finger position, so they need a successful press
 * before them. The tour's script gets a refused press back as a text, and closes with End, which
 * stores the result and quits.
 */
#include "start/Tour.h"

#include "core/CoreEntry.h"
#include "engine/device/Device.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/PointerInput.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Ui.h"

namespace QEND {
namespace {

// Climbs from `object` through its parents until it meets `outer`. An object counts as within
// itself, and null is within nothing.
bool IsWithin(const engine::SceneObject* object, const engine::SceneObject* outer) {
    while (object && object != outer) object = object->Parent();
    return object != nullptr;
}

}  // namespace

void Tour::Describe(engine::Type<Tour>& type) {
    type.StaticProperties<&Tour::Instance>()
        .ScriptOnlyFields<&Tour::wanted, &Tour::skills, &Tour::story>()
        .Methods<&Tour::Now, &Tour::Tap, &Tour::Press, &Tour::PressAt, &Tour::Move, &Tour::Release, &Tour::Type,
                 &Tour::Arrive, &Tour::End>();
}

std::string Tour::Tap(const engine::Ref<engine::SceneObject>& object) {
    // A refused press has put no finger down, so there is nothing to release then.
    std::string obstacle = Press(object);
    if (obstacle.empty()) Release();
    return obstacle;
}

std::string Tour::Press(const engine::Ref<engine::SceneObject>& object) {
    if (!object || !object->ActiveInHierarchy()) return "it does not show";
    if (!object->FindAbove<engine::Canvas>()) return "it lies on no panel";
    const engine::Vec2 place = engine::RectTransform::GetOrConvert(*object).MiddleOnScreen();
    auto hits = engine::Shared<engine::Ui>().HitTest(place);
    if (hits.empty()) return "it takes no touch";
    // The front hit may be a part of the object, such as a label on a button, and this still
    // counts as touching it. Anything else in front would take the touch instead, so its name
    // becomes the reason.
    const engine::SceneObject* front = hits.front().object.Get();
    if (!IsWithin(front, object.Get())) return front->Name() + " covers it";
    const auto& pointers = engine::Shared<engine::PointerInput>();
    if (!pointers.IsPressAccepted(hits.front().object.Get(), place)) return "it rests";
    if (pointers.IsClickBusy(*object)) return "it is busy";
    PressScreen(place);
    return {};
}

std::string Tour::PressAt(const engine::Vec3& worldPosition) {
    engine::Ref<engine::Camera> camera = CoreEntry::GetMainCamera();
    if (!camera) return "no camera shows the world";
    const engine::Vec3 screenPosition = camera->WorldToScreen(worldPosition);
    const auto& device = engine::Shared<engine::Device>();
    // A z of 0 or less means that the place isn't in front of the camera. The right and upper
    // limits are exclusive: on a screen 1920 wide, x = 1920 is already outside.
    if (screenPosition.z <= 0 || screenPosition.x < 0 || screenPosition.y < 0 ||
        screenPosition.x >= device.screenWidth || screenPosition.y >= device.screenHeight)
        return "it is out of sight";
    auto hits = engine::Shared<engine::Ui>().HitTest({screenPosition.x, screenPosition.y});
    // Here any hit on the UI is an obstacle, since the touch is meant for the world behind it.
    if (!hits.empty()) return (hits.front().object ? hits.front().object->Name() : "something") + " covers it";
    PressScreen({screenPosition.x, screenPosition.y});
    return {};
}

void Tour::PressScreen(engine::Vec2 screenPosition) {
    fingerPosition = screenPosition;
    engine::Shared<engine::Input>().ReportTouch(0, engine::TouchPhase::Began, fingerPosition);
}

void Tour::Move(engine::Vec2 offset) {
    // Offsets add up: a press at (100, 200) and a move by (30, 0) report (130, 200), and Release
    // lifts the finger there.
    fingerPosition += offset;
    engine::Shared<engine::Input>().ReportTouch(0, engine::TouchPhase::Moved, fingerPosition);
}

void Tour::Release() { engine::Shared<engine::Input>().ReportTouch(0, engine::TouchPhase::Ended, fingerPosition); }

void Tour::Type(const std::string& text) { engine::Shared<engine::Input>().ReportText(text); }

void Tour::Arrive(const std::string& screen) {
    engine::log::Info("tour: " + screen);
    screenName = screen;
}

void Tour::End(const std::string& failure) {
    // Stored before the game quits, for HasSucceeded. A game that ends without this call counts as
    // failed, since isSuccess starts as false.
    isSuccess = failure.empty();
    if (isSuccess)
        engine::log::Info("tour: all is well");
    else
        engine::log::Error("tour: " + failure);
    engine::Runtime::Current().Quit();
}

}  // namespace QEND
