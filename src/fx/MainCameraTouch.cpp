/*
 * Turns the wheel and the distance between two fingers into the camera's field of view.
 * OnFirstFrame reads the switch and the limits; after that, OnFrame calls OnMouseOver, which
 * handles the wheel itself and leaves the fingers to ScaleCamera. Both ways write `distance` and
 * keep it between min and max.
 */
#include "fx/MainCameraTouch.h"

#include <algorithm>
#include <utility>

#include "config/ConfigManager.h"
#include "config/ConstsConfig.h"
#include "engine/object/Runtime.h"

namespace QEND {

void MainCameraTouch::Describe(engine::Type<MainCameraTouch>& type) {
    using Self = MainCameraTouch;
    type.Base<engine::Component>()
        .Fields<&Self::sensitivetyMouseWheel, &Self::min, &Self::max, &Self::distance>()
        .ScriptOnlyFields<&Self::oldPosition1, &Self::oldPosition2, &Self::mCamera, &Self::m_IsSingleFinger,
                          &Self::m_bOpen>()
        .Methods<&Self::OnMouseOver, &Self::ScaleCamera, &Self::GetIsTouchUI>();
}

void MainCameraTouch::OnFirstFrame() {
    auto limit = [](const char* name) {
        return ConfigManager::Instance().Consts().GetValue<int32_t>("MCD_Config", name);
    };
    m_bOpen = limit("val1") == 1;
    min = static_cast<float>(limit("val2"));
    // std::clamp needs a lower limit that isn't above the upper one. With 60 for "val2" and 40 for
    // "val3", both limits become 60.
    max = std::max(min, static_cast<float>(limit("val3")));
    mCamera = GetComponent<engine::Camera>();
}

void MainCameraTouch::OnFrame() {
    if (m_bOpen && mCamera) OnMouseOver();
}

bool MainCameraTouch::GetIsTouchUI() const { return m_bOpen && engine::Shared<engine::Input>().MouseOverUi(); }

void MainCameraTouch::OnMouseOver() {
    const auto& input = engine::Shared<engine::Input>();
    if (!mCamera) return;
    if (input.Wheel() != 0 && !GetIsTouchUI()) {
        // The wheel starts from the camera's present field of view, not from `distance`. At 50
        // degrees and a sensitivity of 5, one unit of the wheel gives 45.
        distance = std::clamp(mCamera->fieldOfView - input.Wheel() * sensitivetyMouseWheel, min, max);
        mCamera->fieldOfView = distance;
    }

    const auto& touches = m_touches.Update();
    if (touches.size() < 2) {
        m_IsSingleFinger = true;
        return;
    }
    // Other fingers may be the first two now, also when one of three was lifted.
    if (std::exchange(m_finger1, touches[0]->finger) != m_finger1) m_IsSingleFinger = true;
    if (std::exchange(m_finger2, touches[1]->finger) != m_finger2) m_IsSingleFinger = true;
    position1 = touches[0]->position;
    position2 = touches[1]->position;
    // In the first frame of a pair of fingers there is no earlier position to compare with, so the
    // present ones serve as the old ones and the change is zero.
    if (std::exchange(m_IsSingleFinger, false)) {
        oldPosition1 = position1;
        oldPosition2 = position2;
    }
    ScaleCamera();
}

void MainCameraTouch::ScaleCamera() {
    float distanceChange = engine::Distance(position1, position2) - engine::Distance(oldPosition1, oldPosition2);
    oldPosition1 = position1;
    oldPosition2 = position2;
    // Fingers that move apart narrow the view: 60 pixels farther at a sensitivity of 5 take 5
    // degrees away.
    distance -= distanceChange * sensitivetyMouseWheel / 60;
    distance = std::clamp(distance, min, max);
    if (mCamera) mCamera->fieldOfView = distance;
}

}  // namespace QEND
