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
    if (!engine::ImageEffect::Supported()) return SetEnabled(false);
    auto camera = CoreEntry::gCameraMgr()->MainCamera();
    if (!camera) return;
    _radialBlur = camera->GetComponent<DuskoRadialBlur>();
    EndShownBlur();
    StartTask(RadialBlurCo(timeStart, duration, width, strength));
}

engine::Task DuskoRadialBlurControl::RadialBlurCo(float start, float length, float widest, float strongest) {
    co_await engine::Seconds(start);
    if (!_radialBlur) co_return;
    EndShownBlur();
    _radialBlur->burst = this;
    _radialBlur->SetWantedBy(*this, true);
    m_width = _radialBlur->blurWidth;
    m_strength = _radialBlur->blurStrength;
    m_center = _radialBlur->center;
    float time = 0;
    while (IsBlurring()) {
        _radialBlur->blurWidth = widest * (blurWidthCurve ? blurWidthCurve->Evaluate(time) : 0);
        _radialBlur->blurStrength = strongest * (blurStrengthCurve ? blurStrengthCurve->Evaluate(time) : 0);
        if (auto camera = CoreEntry::gCameraMgr()->MainCamera()) {
            engine::Vec3 seen = camera->WorldToScreen(GetTransform().Position());
            const auto& device = engine::Shared<engine::Device>();
            _radialBlur->center = {seen.x / static_cast<float>(device.screenWidth),
                                   seen.y / static_cast<float>(device.screenHeight)};
        }
        co_await engine::NextFrame();
        time += FrameTime() / length;
        if (!(time < 1)) break;
    }
    EndBlur();
}

void DuskoRadialBlurControl::EndShownBlur() {
    if (_radialBlur && _radialBlur->burst) _radialBlur->burst->EndBlur();
}

void DuskoRadialBlurControl::EndBlur() {
    if (!IsBlurring()) return;
    _radialBlur->burst = nullptr;
    _radialBlur->SetWantedBy(*this, false);
    _radialBlur->blurWidth = m_width;
    _radialBlur->blurStrength = m_strength;
    _radialBlur->center = m_center;
}

}  // namespace QEND
