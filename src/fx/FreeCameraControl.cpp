/*
 * Turns finger movements into changes of the follow camera. As part of the UI it collects fingers
 * from pointer events; elsewhere it takes them from its own touch tracker. Either way OnFrame ends
 * in CheckTouch, where one finger rotates and two scale. Pointer events also detect clicks, two of
 * which in quick succession close a panel.
 */
#include "fx/FreeCameraControl.h"

#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "engine/ui/RectTransform.h"
#include "fx/CameraMgr.h"
#include "fx/MainCameraTouch.h"
#include "ui/MainPanelMgr.h"

namespace QEND {

using engine::Touch;
using engine::TouchPhase;

void FreeCameraControl::Describe(engine::Type<FreeCameraControl>& type) {
    using Self = FreeCameraControl;
    type.Base<engine::Component>()
        .Constant("RotateRatio", RotateRatio)
        .Constant("HeightRatio", HeightRatio)
        .Constant("ScaleRatio", ScaleRatio)
        .Constant("CancelClickDistance", CancelClickDistance)
        .Methods<&Self::OnPointDown, &Self::OnDrag, &Self::OnPointUp, &Self::Click, &Self::CheckTouch, &Self::Rotate,
                 &Self::Move, &Self::Scale>();
}

void FreeCameraControl::OnEnabled() { m_CF = CoreEntry::gCameraMgr()->FindFollowCamera(); }

void FreeCameraControl::OnDisabled() {
    m_CF = nullptr;
    // Fingers that are lifted while this is disabled might otherwise stay in the list.
    m_TouchDown.clear();
}

void FreeCameraControl::OnPointDown(const engine::Ptr<engine::PointerEvent>& event) {
    m_TouchDown.push_back(event->finger);
    m_CheckClick = true;
    m_TouchPosition = event->position;
    // A new finger makes the old distance between fingers meaningless, so measuring starts afresh.
    m_OldDistance = 0;
}

void FreeCameraControl::OnDrag(const engine::Ptr<engine::PointerEvent>& event) {
    if (engine::Distance(event->position, m_TouchPosition) >= CancelClickDistance) m_CheckClick = false;
}

void FreeCameraControl::OnPointUp(const engine::Ptr<engine::PointerEvent>& event) {
    // The exchange uses the click up, so lifting a second finger doesn't click again.
    if (std::exchange(m_CheckClick, false)) Click(event->position.x, event->position.y);
    std::erase(m_TouchDown, event->finger);
}

void FreeCameraControl::Click(float, float) {
    constexpr double maxTapInterval = 0.5;  // seconds
    double now = UnscaledTime();
    // A negative time means that no first click is waiting. Clicks at 10.0, 10.4 and 10.6 s close
    // the panel at the second, and the third begins a new pair. A click that comes too late counts
    // as a first one.
    if (m_LastClickTime < 0 || now - m_LastClickTime > maxTapInterval) {
        m_LastClickTime = now;
        return;
    }
    m_LastClickTime = -1;
    CoreEntry::gMainPanelMgr()->Close("TipShowUI");
}

bool FreeCameraControl::IsPartOfUi() const { return dynamic_cast<engine::RectTransform*>(&GetTransform()); }

void FreeCameraControl::OnFrame() {
    const auto& input = engine::Shared<engine::Input>();
    if (IsPartOfUi()) {
        m_currentTouches.clear();
        for (int32_t finger : m_TouchDown) {
            // Fingers that the input no longer knows are passed over.
            if (const Touch* touch = input.FindTouch(finger)) m_currentTouches.push_back(touch);
        }
    } else {
        m_currentTouches = m_touches.Update();
        // If the finger comes down anew, perhaps on a panel, its earlier touch is over.
        const Touch* last = input.FindTouch(m_tapFinger);
        if (last && last->phase == TouchPhase::Began) m_tapFinger = -1;
    }
    CheckTouch();
}

// If a running control on the main camera may turn the view, a touch is a tap only when it ends
// near its start without having rotated or zoomed. Otherwise it counts as soon as the finger comes
// down.
bool FreeCameraControl::CountsAsTap(const Touch& touch) {
    auto camera = CoreEntry::gCameraMgr()->MainCamera();
    auto* control = camera ? camera->GetComponent<FreeCameraControl>() : nullptr;
    if (!control || !control->Running()) return touch.phase == TouchPhase::Began;
    return touch.phase == TouchPhase::Ended && touch.finger == control->m_tapFinger &&
           engine::Distance(touch.position, control->m_TouchPosition) < CancelClickDistance;
}

void FreeCameraControl::CheckTouch() {
    // Two fingers end any pending click or tap. Three or more neither rotate nor scale.
    if (m_currentTouches.size() == 2) {
        m_CheckClick = false;
        m_tapFinger = -1;
        CheckTwo(*m_currentTouches[0], *m_currentTouches[1]);
        return;
    }
    // Two fingers that meet again later must not be compared with the distance of an earlier pair.
    m_OldDistance = 0;
    if (m_currentTouches.size() == 1) CheckSingle(*m_currentTouches[0]);
}

void FreeCameraControl::CheckSingle(const Touch& touch) {
    if (touch.phase == TouchPhase::Began) {
        m_CheckClick = true;
        m_TouchPosition = touch.position;
        m_tapFinger = touch.finger;
    } else if (touch.phase == TouchPhase::Moved) {
        if (engine::Distance(touch.position, m_TouchPosition) >= CancelClickDistance) m_CheckClick = false;
        // Small movements don't rotate, since they may still become a tap. Once the limit is
        // passed, coming back near the start doesn't restore it.
        if (m_CheckClick) return;
        m_tapFinger = -1;
        Rotate(touch.movement.x, touch.movement.y);
    } else if (touch.HasEnded()) {
        // The tap finger is kept here, so that CountsAsTap can still recognise it in the frame in
        // which the touch ends.
        m_CheckClick = false;
    }
}

void FreeCameraControl::CheckTwo(const Touch& first, const Touch& second) {
    if (first.phase != TouchPhase::Moved && second.phase == TouchPhase::Moved) return;
    // For a new pair the old distance is 0, so its first frame only measures. If the fingers then
    // go from 200 to 230 apart, Scale gets 30.
    float fingerDistance = engine::Distance(first.position, second.position);
    // Fingers that move the same way don't zoom.
    if (m_OldDistance > 0 && Dot(first.movement, second.movement) <= 0) Scale(fingerDistance - m_OldDistance);
    m_OldDistance = fingerDistance;
}

void FreeCameraControl::Rotate(float dx, float dy) {
    // The follow camera may not have been there when this was enabled, so it is looked for again.
    if (!m_CF) m_CF = CoreEntry::gCameraMgr()->FindFollowCamera();
    if (!m_CF || m_CF->IsPlacedByOtherComponent()) return;
    m_CF->m_rotationAngle += RotateRatio * dx;
    // The height stays within 0 to 30, while the angle is not limited here.
    m_CF->m_height = std::clamp(m_CF->m_height - HeightRatio * dy, 0.0f, 30.0f);
}

void FreeCameraControl::Scale(float distanceChange) {
    if (!m_CF) m_CF = CoreEntry::gCameraMgr()->FindFollowCamera();
    if (!m_CF) return;
    // If the same two fingers change the field of view, the distance stays.
    const auto* touch = m_CF->GetComponent<MainCameraTouch>();
    if (!IsPartOfUi() && touch && touch->IsZoomEnabled()) return;
    // However far the fingers move, the distance stays within 2 to 50.
    m_CF->m_distance = std::clamp(m_CF->m_distance - ScaleRatio * distanceChange, 2.0f, 50.0f);
}

}  // namespace QEND
