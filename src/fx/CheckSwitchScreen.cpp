/*
 * Allows only the landscape positions of the phone, asks the host application for the cutout and
 * turns its answer into an offset for the user interface. The first object to be created stays for
 * the whole run and sends the request; the host answers later through ScreenAdapation. Sizes are
 * kept in pixels of the display, and resolutionScale, which is shared outside the object, converts
 * them to the game's picture when getOffset is called.
 */
#include "fx/CheckSwitchScreen.h"

#include "core/Log.h"
#include "engine/device/Device.h"
#include "engine/host/Host.h"
#include "engine/host/HostError.h"
#include "engine/object/Runtime.h"
#include "engine/text/Numbers.h"
#include "engine/ui/Canvas.h"

namespace QEND {
namespace {

constexpr float uiWidth = 1136;
constexpr const char* hostClass = "com.tafe.zun.libhelper.ScreenAdaptation";

struct ScreenState {
    engine::Ref<CheckSwitchScreen> checker;
    bool isCreated = false;
    float resolutionScale = 1;  // the width (and height) of the game's picture, divided by the display's
};

// Failures are logged and go no further: the component then keeps its initial size, and liuHai
// stays false.
void RequestCutoutFromHost() {
    try {
        auto& host = engine::Shared<engine::Host>();
        auto activity = host.Activity();
        if (!activity) return log::Error("CheckSwitchScreen context null ");
        host.RequireClass(hostClass)->Call("StartScreenAdapation",
                                           std::array{engine::Value(engine::Ptr<engine::Record>(activity))});
    } catch (const engine::HostError& failure) {
        log::Error(std::string("CallJava ") + failure.what());
    }
}

}  // namespace

void CheckSwitchScreen::Describe(engine::Type<CheckSwitchScreen>& type) {
    type.Base<engine::Component>()
        .StaticProperties<&CheckSwitchScreen::instance>()
        .Fields<&CheckSwitchScreen::cutoutWidth, &CheckSwitchScreen::cutoutHeight>()
        .ScriptOnlyFields<&CheckSwitchScreen::liuHai>()
        .Methods<&CheckSwitchScreen::ScreenAdapation>()
        .Methods<&CheckSwitchScreen::getOffset>()
        .Defaults(static_cast<engine::Component*>(nullptr));
}

engine::Ref<CheckSwitchScreen> CheckSwitchScreen::instance() { return engine::Shared<ScreenState>().checker; }

// The factor is relative to the present size, so calls add up: 0.5 and then 1.5 give 0.75 of the
// display. It has to be above 0, because ScreenAdapation divides by the product.
void CheckSwitchScreen::NoteResolutionScaled(float changeFactor) {
    engine::Shared<ScreenState>().resolutionScale *= changeFactor;
}

void CheckSwitchScreen::OnCreated() {
    using engine::Orientation;
    auto& device = engine::Shared<engine::Device>();
    device.SetOrientationAllowed(Orientation::Portrait, false);
    device.SetOrientationAllowed(Orientation::UpsideDown, false);
    device.SetOrientationAllowed(Orientation::LandscapeLeft, true);
    device.SetOrientationAllowed(Orientation::LandscapeRight, true);
    device.SetScreenOrientation(Orientation::Automatic);

    auto& state = engine::Shared<ScreenState>();
    // A later copy, as when the first scene is loaded again, removes its whole object here, so the
    // host is asked once and its answer has one receiver.
    if (state.isCreated) return engine::Runtime::Current().Destroy(&Owner());
    state.checker = this;
    state.isCreated = true;
    Owner().SurviveSceneLoads();
    RequestCutoutFromHost();
}

void CheckSwitchScreen::ScreenAdapation(const std::string& size) {
    // "300|90" gives a width of 300 and a height of 90. Without a separator the height is missing,
    // and the answer is refused. If a display 2400 wide is drawn at a scale of 0.5, screenWidth is
    // 1200 and displayWidth is 2400 again, so heights up to 600 pass. A refused answer changes no
    // field.
    size_t separator = size.find('|');
    auto width = engine::TryParse<int32_t>(size.substr(0, separator));
    auto height = separator == std::string::npos ? std::nullopt : engine::TryParse<int32_t>(size.substr(separator + 1));
    // A cutout of more than a quarter of the screen would push the buttons off it.
    const float displayWidth = static_cast<float>(engine::Shared<engine::Device>().screenWidth) /
                               engine::Shared<ScreenState>().resolutionScale;
    if (!width || !height || *height < 0 || static_cast<float>(*height) > displayWidth / 4)
        return log::Error("the host gives no size of the cutout: " + size);
    cutoutWidth = *width;
    cutoutHeight = *height;
    liuHai = true;
    // From now on the phone may only lie so that its cutout is on the left.
    engine::Shared<engine::Device>().SetOrientationAllowed(engine::Orientation::LandscapeRight, false);
}

// With a cutout of 90 and a scale of 0.5, the depth is 45 pixels of the picture. On a canvas with
// a scale factor of 1.5 that is 30 units; without a canvas, on a picture 1200 wide, it is 45 *
// 1136 / 1200 = 42.6. liuHai isn't looked at here: until the host has answered, the result rests
// on the initial 80.
float CheckSwitchScreen::getOffset(const engine::Component* element) const {
    const float depth = static_cast<float>(cutoutHeight) * engine::Shared<ScreenState>().resolutionScale;
    if (const auto* canvas = element ? element->Owner().FindAbove<engine::Canvas>() : nullptr)
        return depth / canvas->ScaleFactor();
    auto width = static_cast<float>(engine::Shared<engine::Device>().screenWidth);
    return width > 0 ? depth * (uiWidth / width) : 0;
}

}  // namespace QEND
