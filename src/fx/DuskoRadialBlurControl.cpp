/*
 * Runs a timed blur on the main camera's DuskoRadialBlur, which all controls of that camera share.
 * Its shownControl names the one control that may drive it: a new blur first ends the running one,
 * which puts the camera's values back.
 */
#include "fx/DuskoRadialBlurControl.h"

#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "engine/device/Device.h"
#include "engine/object/Runtime.h"
#include "fx/CameraMgr.h"

namespace QEND {

void DuskoRadialBlurControl::Describe(engine::Type<DuskoRadialBlurControl>& type) {
    using Self = DuskoRadialBlurControl;
    type.Base<engine::Component>()
        .Fields<&Self::timeStart, &Self::duration, &Self::width, &Self::strength, &Self::blurWidthCurve,
                &Self::blurStrengthCurve>()
        .ScriptOnlyFields<&Self::_radialBlur>()
        .Methods<&Self::RadialBlurCo>();
}

void DuskoRadialBlurControl::OnEnabled() {
    if (!engine::ImageEffect::AreSupported()) return SetEnabled(false);
    auto camera = CoreEntry::gCameraMgr()->MainCamera();
    if (!camera) return;
    _radialBlur = camera->GetComponent<DuskoRadialBlur>();
    EndCameraBlur();
    StartTask(RadialBlurCo(timeStart, duration, width, strength));
}

engine::Task DuskoRadialBlurControl::RadialBlurCo(float start, float length, float maxWidth, float maxStrength) {
    co_await engine::Seconds(start);
    if (!_radialBlur) co_return;
    // Another control may have started during the delay. It must end before the values are saved
    // below, or its animated values would be kept as the camera's own.
    EndCameraBlur();
    _radialBlur->shownControl = this;
    _radialBlur->SetRequestedBy(*this, true);
    m_previousWidth = _radialBlur->blurWidth;
    m_previousStrength = _radialBlur->blurStrength;
    m_previousCenter = _radialBlur->center;
    float time = 0;
    // Turns false once the control is disabled or another takes over; EndBlur below then does
    // nothing.
    while (IsBlurring()) {
        _radialBlur->blurWidth = maxWidth * (blurWidthCurve ? blurWidthCurve->Evaluate(time) : 0);
        _radialBlur->blurStrength = maxStrength * (blurStrengthCurve ? blurStrengthCurve->Evaluate(time) : 0);
        if (auto camera = CoreEntry::gCameraMgr()->MainCamera()) {
            engine::Vec3 screenPosition = camera->WorldToScreen(GetTransform().Position());
            // Turns pixels into shares of the screen: 960 of 1920 gives 0.5.
            const auto& device = engine::Shared<engine::Device>();
            _radialBlur->center = {screenPosition.x / static_cast<float>(device.screenWidth),
                                   screenPosition.y / static_cast<float>(device.screenHeight)};
        }
        co_await engine::NextFrame();
        // Time is a share of the length: with 2 seconds, a frame of 0.05 adds 0.025. The negated
        // test below also ends the blur when a length of 0 gives NaN.
        time += FrameTime() / length;
        if (!(time < 1)) break;
    }
    EndBlur();
}

void DuskoRadialBlurControl::EndCameraBlur() {
    if (_radialBlur && _radialBlur->shownControl) _radialBlur->shownControl->EndBlur();
}

void DuskoRadialBlurControl::EndBlur() {
    // Only the control being shown may restore, so late or repeated calls do not disturb another's
    // blur.
    if (!IsBlurring()) return;
    _radialBlur->shownControl = nullptr;
    _radialBlur->SetRequestedBy(*this, false);
    _radialBlur->blurWidth = m_previousWidth;
    _radialBlur->blurStrength = m_previousStrength;
    _radialBlur->center = m_previousCenter;
}

}  // namespace QEND
