// The stick with which the player steers. It has no fixed place: it stands where a finger comes down in the lower left
// of the screen, and the push becomes a direction on the ground, by the main camera's side. JoystickPanel draws it;
// GE_JOYSTICK_STATE switches it on and off, whether the panel is there or not. Reached through CoreEntry::gJoystickMgr.
//
// All positions are pixels from the bottom left of the screen.
#pragma once

#include <optional>

#include "core/EventMgr.h"
#include "engine/math/Vector.h"

namespace QEND {

class JoyStickMgr : public engine::Component {
public:
    using JoystickPosition = engine::Callback<void(engine::Vec2 touchPos, engine::Vec2 stickPos)>;
    using JoystickMove = engine::Callback<bool(const engine::Vec3& dir)>;
    using JoystickStop = engine::Callback<void()>;

    static void Describe(engine::Type<JoyStickMgr>& type);

    // Only a stick that is switched on and loaded takes a finger. One that loses either lets go of it.
    bool IsShow() const { return m_isShow; }
    void SetIsShow(bool show);
    void Load();
    void Unload();
    // Whether a finger drives the stick.
    bool IsTouch() const { return isTouching; }
    // Whether this one does. Whoever asks before the stick has had its turn in the frame learns it, too.
    bool IsDrivenBy(int32_t finger);
    // Where a short touch has come and gone without a push: it was meant for what lies there. Told once.
    std::optional<engine::Vec2> TakeTap() { return std::exchange(m_tap, std::nullopt); }
    // Where keys push it while nobody touches it, of length 1 or 0.
    engine::Vec2 Lean() const { return lean; }
    void SetLean(engine::Vec2 push) { lean = push; }

    // Who walks: told a direction of length 1 in each frame with a push, and the end.
    void SetMoveCallbackFunc(JoystickMove moveFunc) { moveCallback = std::move(moveFunc); }
    void SetStopCallbackFunc(JoystickStop stopFunc) { stopCallback = std::move(stopFunc); }
    // Who draws: told in each frame where the thumb and the middle of the stick are.
    void SetPositionUpdateCallback(JoystickPosition posFunc) { positionCallback = std::move(posFunc); }

    // Back to the place of rest, measured by the screen as it is now.
    void RestJoystick();

    // Whether something of the UI lies there that is not tagged "UI".
    bool IsPositionOverUI(engine::Vec2 pos) const;
    bool IsPositinInTouchArea(engine::Vec2 pos) const;
    // Whether a finger in the middle of its corner would take it.
    bool InReach() const;
    // Whether the mouse points at something solid on the layer "UI".
    static bool IsMoveOverUI();
    // Looks for the finger that drives the stick, or for a new one, and where it is.
    bool IsTouching(engine::Vec2& touchPos);

    void OnCreated() override;
    void OnFrame() override;

private:
    void OnJoyStickState(GameEvent ge, EventParameter* parameter);
    void DoBeginTouch(engine::Vec2 touchPos);
    void DoProcessTouch(engine::Vec2 touchPos);
    void UpdateMove();
    void DoEndTouch();
    void LetGo();

    JoystickPosition positionCallback;
    JoystickMove moveCallback;
    JoystickStop stopCallback;
    bool isInit = false;
    bool m_isShow = false;
    bool isTouching = false;
    int32_t fingerID = -1;
    std::optional<engine::Vec2> m_mayTap, m_tap;
    double m_touchedAt = 0;

    int32_t screenWidth = 0, screenHeight = 0;
    int32_t posXMax = 0, posYMax = 0;  // the zone where a finger may come down
    float thumbMaxOffDistance = 0;
    float thumbSize = 0;
    engine::Vec2 initPos, stickCenterPos, thumbPos, lean;
};

}  // namespace QEND
