/*
 * Turns held and pressed keys into changes of the follow camera's public fields, from which that
 * camera then places itself. The three handlers run one after the other, and each looks up the
 * follow camera anew and does without it if there is none. They share m_Rotate, which a change of
 * distance clears.
 */
#include "fx/CameraKeys.h"

#include <algorithm>

#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "engine/input/Input.h"
#include "fx/CameraFollow.h"
#include "fx/CameraMgr.h"

namespace QEND {

using engine::Key;

namespace {

const engine::Input& Keys() { return engine::Shared<engine::Input>(); }
// Returns 1 while the first key is held, -1 for the second, 0 for none or both.
float HeldDirection(Key more, Key less) {
    return static_cast<float>(Keys().Held(more)) - static_cast<float>(Keys().Held(less));
}
// Counts only the frame in which a key goes down, so each press is one step.
float PressedDirection(Key more, Key less) {
    return static_cast<float>(Keys().WentDown(more)) - static_cast<float>(Keys().WentDown(less));
}

}  // namespace

void CameraKeys::Update() {
    if (Keys().TextFieldTakesKeys()) return;
    HandleRotationKeys();
    HandleDistanceKeys();
    HandleFocusKeys();
}

void CameraKeys::HandleRotationKeys() {
    if (Keys().WentDown(Key::Delete)) m_Rotate = !m_Rotate;
    auto follow = CoreEntry::gCameraMgr()->FindFollowCamera();
    if (!follow || !m_Rotate) return;
    constexpr float acceleration = 360;  // degrees per second, each second
    // Holding a key for half a second takes the speed from 0 to its limit of 180; the other key
    // slows the turning down and then reverses it.
    m_RotateSpeed = std::clamp(m_RotateSpeed + HeldDirection(Key::PageUp, Key::PageDown) * acceleration * FrameTime(),
                               -180.f, 180.f);
    follow->m_rotationAngle += m_RotateSpeed * FrameTime();
}

void CameraKeys::HandleDistanceKeys() {
    m_FarNearSpeed = std::clamp(m_FarNearSpeed + PressedDirection(Key::KeypadMultiply, Key::KeypadMinus), 1.f, 40.f);
    float direction = HeldDirection(Key::End, Key::Home);
    auto follow = CoreEntry::gCameraMgr()->FindFollowCamera();
    if (!follow || direction == 0) return;
    // Reached only while exactly one of the two keys is held, so the turning goes on otherwise.
    m_Rotate = false;
    follow->m_distance = std::clamp(follow->m_distance + direction * m_FarNearSpeed * FrameTime(), 2.f, 50.f);
}

void CameraKeys::HandleFocusKeys() {
    auto follow = CoreEntry::gCameraMgr()->FindFollowCamera();
    if (!follow) return;
    // Without a target the follow camera keeps to mLastCameraPosition, which is why moving that
    // point below moves the view.
    if (Keys().WentDown(Key::Keypad5)) follow->m_target = follow->m_target ? nullptr : CameraMgr::FindPlayerTransform();
    if (follow->m_target) return;
    m_FocusMoveSpeed = std::clamp(m_FocusMoveSpeed + PressedDirection(Key::Keypad7, Key::Keypad9), 1.f, 40.f);
    const engine::Transform& camera = follow->GetTransform();
    engine::Vec3 direction = camera.UpAxis() * HeldDirection(Key::Keypad8, Key::Keypad2) +
                             camera.RightAxis() * HeldDirection(Key::Keypad6, Key::Keypad4) +
                             camera.ForwardAxis() * HeldDirection(Key::Keypad1, Key::Keypad3);
    follow->mLastCameraPosition += direction * (m_FocusMoveSpeed * FrameTime());
}

}  // namespace QEND
