// Lets the player turn and tilt the camera with one finger and take it nearer and farther with two. On an element of
// the UI it uses the pointer events that the element's template binds; on any other object, the touches that began
// beside the UI.
#pragma once

#include "engine/ui/PointerEvent.h"
#include "fx/CameraFollow.h"
#include "fx/WorldTouches.h"

namespace QEND {

class FreeCameraControl : public engine::Component {
public:
    static void Describe(engine::Type<FreeCameraControl>& type);

    // The change for each pixel: degrees, units of the camera's height, units of its distance.
    static constexpr float RotateRatio = 0.25f, HeightRatio = 0.1f, ScaleRatio = 0.05f;
    static constexpr float CancelClickDistance = 25;  // pixels; a touch that moves farther is no tap

    // Returns whether a touch is a tap on the world. The beginning of a touch is one. Where fingers turn the camera, it
    // is the end of a touch that has not turned it.
    static bool CountsAsTap(const engine::Touch& touch);

    void OnPointDown(const engine::Ptr<engine::PointerEvent>& event);
    void OnDrag(const engine::Ptr<engine::PointerEvent>& event);
    void OnPointUp(const engine::Ptr<engine::PointerEvent>& event);
    // Two taps in a row close the panel "TipShowUI".
    void Click(float x, float y);
    void CheckTouch();
    void CheckSingle(const engine::Touch& touch);
    void CheckTwo(const engine::Touch& first, const engine::Touch& second);
    void Rotate(float dx, float dy);
    void Move(float dx, float dy) { (void)dx, (void)dy; }  // for scripts
    void Scale(float distanceChange);

    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

private:
    bool IsPartOfUi() const;

    engine::Ref<CameraFollow> m_CF;
    std::vector<int32_t> m_TouchDown;  // the fingers on its element of the UI
    bool m_CheckClick = false;         // the touch may still be a tap
    engine::Vec2 m_TouchPosition;
    int32_t m_tapFinger = -1;  // the finger that came down last; -1 once it has moved the camera
    float m_OldDistance = 0;   // the distance between two fingers; 0 when they have just come down
    double m_LastClickTime = -1;
    WorldTouches m_touches;
    std::vector<const engine::Touch*> m_currentTouches;
};

}  // namespace QEND
