// The stick with which the player steers. It has no fixed place: it appears where a finger comes down in the lower left
// of the screen, and its push becomes a direction on the ground, as the main camera sees it. JoystickPanel draws the
// stick; GE_JOYSTICK_STATE switches it on and off, whether the panel is there or not. CoreEntry::gJoystickMgr returns
// this object.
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
    using JoystickMove = engine::Callback<bool(const engine::Vec3& direction)>;
    using JoystickStop = engine::Callback<void()>;

    static void Describe(engine::Type<JoyStickMgr>& type);

    // A finger moves the stick only while it is switched on (SetIsShow) and loaded (Load). After an interruption the
    // finger has to touch the screen anew.
    bool IsShow() const { return m_isShow; }
    void SetIsShow(bool enabled);
    void Load();
    void Unload();
    // Returns whether a finger moves the stick.
    bool IsTouch() const { return isTouching; }
    // Returns whether this finger moves the stick, also for a touch that began in this frame, before OnFrame has run.
    bool IsDrivenBy(int32_t finger);
    // Returns the place of the last short touch that did not push the stick, as it was meant for the world there. A
    // second call returns nothing.
    std::optional<engine::Vec2> TakeTap() { return std::exchange(m_tap, std::nullopt); }
    // Returns the direction in which keys push the stick while nobody touches it, of length 1 or 0.
    engine::Vec2 KeyDirection() const { return keyDirection; }
    void SetKeyDirection(engine::Vec2 direction) { keyDirection = direction; }

    // Sets the function that lets the player walk: it gets a direction of length 1 in each frame with a push.
    // SetStopCallbackFunc sets the one that is called at the end.
    void SetMoveCallbackFunc(JoystickMove moveFunc) { moveCallback = std::move(moveFunc); }
    void SetStopCallbackFunc(JoystickStop stopFunc) { stopCallback = std::move(stopFunc); }
    // Sets the function that draws the stick: it gets the places of the thumb and of the stick's middle in each frame.
    void SetPositionUpdateCallback(JoystickPosition posFunc) { positionCallback = std::move(posFunc); }

    // Puts the stick back to its place of rest, by the present size of the screen.
    void RestJoystick();

    // Returns whether something of the UI lies at this place that is not tagged "UI".
    bool IsPositionOverUI(engine::Vec2 position) const;
    bool IsPositinInTouchArea(engine::Vec2 position) const;
    // Returns whether a finger in the middle of the stick's zone would move it: it is loaded and switched on, and
    // nothing of the UI lies over that point.
    bool IsTouchable() const;
    // Returns whether the mouse points at a collider on the layer "UI".
    static bool IsMoveOverUI();
    // Looks for the finger that moves the stick, or for a new one. Returns whether there is one, and where.
    bool IsTouching(engine::Vec2& touchPos);

    void OnCreated() override;
    void OnFrame() override;

private:
    void OnJoyStickState(GameEvent ge, EventParameter* parameter);
    void DoBeginTouch(engine::Vec2 touchPos);
    void DoProcessTouch(engine::Vec2 touchPos);
    void UpdateMove();
    void DoEndTouch();
    void CancelTouch();

    JoystickPosition positionCallback;
    JoystickMove moveCallback;
    JoystickStop stopCallback;
    bool isInit = false;
    bool m_isShow = false;
    bool isTouching = false;
    int32_t fingerID = -1;
    std::optional<engine::Vec2> m_possibleTap, m_tap;
    double m_touchStartTime = 0;

    int32_t screenWidth = 0, screenHeight = 0;
    int32_t posXMax = 0, posYMax = 0;  // the zone where a finger may come down
    float thumbMaxOffDistance = 0;
    float thumbSize = 0;
    engine::Vec2 initPos, stickCenterPos, thumbPos, keyDirection;
};

}  // namespace QEND
