// Zooms its camera by the wheel and by two fingers, within the limits of the constant "MCD_Config". Touches that begin
// on the UI are ignored.
#pragma once

#include "engine/render/Camera.h"
#include "fx/WorldTouches.h"

namespace QEND {

class MainCameraTouch : public engine::Component {
public:
    static void Describe(engine::Type<MainCameraTouch>& type);

    float sensitivetyMouseWheel = 5;  // degrees for each unit of the wheel, and for 60 pixels between two fingers
    float min = 20, max = 60;         // the limits of the field of view, in degrees
    float distance = 10;              // the field of view in degrees that two fingers change; the wheel sets it, too

    // Handles the wheel and the fingers in this frame.
    void OnMouseOver();
    // Changes the field of view by the distance that two fingers have moved apart in this frame.
    void ScaleCamera();
    bool GetIsTouchUI() const;
    // Returns whether two fingers that came down beside the UI change the field of view now.
    bool IsZoomEnabled() const { return m_bOpen && Running(); }

    void OnFirstFrame() override;
    void OnFrame() override;

private:
    bool m_bOpen = true;
    engine::Ref<engine::Camera> mCamera;
    bool m_IsSingleFinger = true;  // two fingers have yet to come down
    int32_t m_finger1 = -1, m_finger2 = -1;
    engine::Vec2 position1, position2, oldPosition1, oldPosition2;
    WorldTouches m_touches;
};

}  // namespace QEND
