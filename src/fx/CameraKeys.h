// Moves the camera by keys, for testers on a desktop: Delete, Page Up and Down turn it, Home and End take it nearer and
// farther and end the turning, the keypad takes it away from the player and back.
#pragma once

namespace QEND {

class CameraKeys {
public:
    // Does all of this, unless the player types a text. Called in each frame.
    void Update();
    void HandleRotationKeys();
    void HandleDistanceKeys();
    void HandleFocusKeys();

private:
    bool m_Rotate = false;
    float m_RotateSpeed = 45;  // degrees per second
    float m_FarNearSpeed = 10, m_FocusMoveSpeed = 10;
};

}  // namespace QEND
