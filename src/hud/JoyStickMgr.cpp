/*
 * Turns the touch of one finger into a direction to walk in. In each frame OnFrame asks IsTouching
 * for the finger, compares the answer with that of the frame before, kept in `isTouching`, and so
 * begins, continues or ends the touch; then the positions go to the callback that draws them.
 * `fingerID` ties these steps together: while it names a finger, other fingers are ignored.
 * OnFrame does nothing until the stick is both loaded and switched on. SetIsShow(false) and Unload
 * go through CancelTouch, so a touch under way still ends with the stop callback.
 */
#include "hud/JoyStickMgr.h"

#include "actor/ActorMgr.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "data/RegisterHandler.h"
#include "engine/device/Device.h"
#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "engine/ui/Ui.h"
#include "fx/CameraMgr.h"
#include "ui/MainPanelMgr.h"

namespace QEND {

using engine::Vec2;

namespace {

constexpr float thumbMaxMoveSpeed = 1200;  // pixels per second
constexpr int32_t noFinger = -1;
constexpr float maxTapMovement = 25;    // pixels at the most
constexpr double maxTapDuration = 0.3;  // seconds at the most

// Returns `point`, or the point between `from` and it that is `maxDistance` away from `from` if it is farther away.
Vec2 LimitDistance(Vec2 from, Vec2 point, float maxDistance) {
    // With `from` (0, 0), `point` (30, 40) and a limit of 25 the offset is 50 long, and the result
    // is (15, 20). A zero offset is never longer than the limit, so Unit is not asked for the
    // direction of a zero vector.
    Vec2 offset = point - from;
    return Length(offset) > maxDistance ? from + Unit(offset) * maxDistance : point;
}

}  // namespace

void JoyStickMgr::Describe(engine::Type<JoyStickMgr>& type) {
    using Self = JoyStickMgr;
    type.Base<engine::Component>()
        .Property<&Self::IsShow, &Self::SetIsShow>()
        .Methods<&Self::Load, &Self::Unload, &Self::IsTouch, &Self::SetMoveCallbackFunc, &Self::SetStopCallbackFunc,
                 &Self::SetPositionUpdateCallback, &Self::RestJoystick, &Self::IsPositionOverUI,
                 &Self::IsPositinInTouchArea>()
        .Statics<&Self::IsMoveOverUI>()
        .Methods<&Self::IsTouching>();
}

void JoyStickMgr::OnCreated() { RegisterHandler<&JoyStickMgr::OnJoyStickState>(GE_JOYSTICK_STATE, *this); }

void JoyStickMgr::OnJoyStickState(GameEvent, EventParameter* parameter) {
    // The parameter counts the other way round than the flag: 0 switches the stick on, any other
    // value off.
    if (parameter) SetIsShow(parameter->intParameter == 0);
}

void JoyStickMgr::SetIsShow(bool enabled) {
    m_isShow = enabled;
    // OnFrame returns early from now on and could no longer end a touch that is under way.
    if (!enabled) CancelTouch();
}

void JoyStickMgr::Load() {
    CancelTouch();
    isInit = true;
    RestJoystick();
}

void JoyStickMgr::Unload() {
    CancelTouch();
    isInit = false;
    RestJoystick();
}

void JoyStickMgr::RestJoystick() {
    const auto& device = engine::Shared<engine::Device>();
    screenWidth = device.screenWidth;
    screenHeight = device.screenHeight;
    // A screen of 1920 x 1080 gives a touch zone of 640 x 540, a thumb size of 54, a farthest push
    // of 90 and a place of rest at (480, 480). These are integer divisions, so fractions are
    // dropped.
    posXMax = screenWidth / 3;
    posYMax = screenHeight / 2;
    thumbSize = static_cast<float>(screenHeight / 20);
    thumbMaxOffDistance = static_cast<float>(screenHeight / 12);
    initPos.x = initPos.y = static_cast<float>(screenWidth / 4);
    stickCenterPos = thumbPos = initPos;
    if (positionCallback) positionCallback(thumbPos, stickCenterPos);
}

void JoyStickMgr::OnFrame() {
    if (!isInit || !m_isShow) return;
    const auto& device = engine::Shared<engine::Device>();
    bool resized = device.screenWidth != screenWidth || device.screenHeight != screenHeight;
    // A new screen size waits until the finger is gone, as RestJoystick would move the stick away
    // under it.
    if (resized && !isTouching) RestJoystick();

    Vec2 touchPos;
    bool found = IsTouching(touchPos);
    // Frees the stick: while `fingerID` names a finger that is gone, IsTouching would accept no
    // other.
    if (!found) fingerID = noFinger;
    // The flag changes before the handlers run, because listeners of their events ask IsTouch, as
    // JoystickPanel does.
    bool wasTouching = std::exchange(isTouching, found);
    if (found)
        wasTouching ? DoProcessTouch(touchPos) : DoBeginTouch(touchPos);
    else if (wasTouching)
        DoEndTouch();
    if (positionCallback) positionCallback(thumbPos, stickCenterPos);
}

// --- The finger

bool JoyStickMgr::IsPositionOverUI(Vec2 position) const {
    auto hits = engine::Shared<engine::Ui>().HitTest(position);
    return std::ranges::any_of(hits, [](const auto& hit) { return hit.object && hit.object->Tag() != "UI"; });
}

bool JoyStickMgr::IsPositinInTouchArea(Vec2 position) const {
    // Positions count from the bottom left, so the two upper limits are enough. The borders belong
    // to the zone.
    return position.x <= static_cast<float>(posXMax) && position.y <= static_cast<float>(posYMax);
}

bool JoyStickMgr::IsTouchable() const {
    const Vec2 middle{static_cast<float>(posXMax) / 2, static_cast<float>(posYMax) / 2};
    return isInit && m_isShow && !IsPositionOverUI(middle);
}

bool JoyStickMgr::IsMoveOverUI() {
    constexpr float maxDistance = 1000;
    auto camera = MainPanelMgr::Instance()->uiCamera();
    return camera &&
           engine::Shared<engine::Physics>().Cast(camera->ScreenRay(engine::Shared<engine::Input>().MousePosition()),
                                                  maxDistance, engine::LayerMask({"UI"}));
}

bool JoyStickMgr::IsTouching(Vec2& touchPos) {
    for (const engine::Touch& touch : engine::Shared<engine::Input>().Touches()) {
        // A free stick takes only a touch that began in this frame inside the zone, so a finger
        // that slides in later does not get it. Once taken, the finger may go anywhere until it
        // lifts. As the finger is stored here, a call before OnFrame already claims it, and
        // OnFrame then finds the same one.
        bool movesStick = fingerID == noFinger
                              ? touch.phase == engine::TouchPhase::Began && IsPositinInTouchArea(touch.position) &&
                                    !IsPositionOverUI(touch.position)
                              : touch.finger == fingerID && !touch.HasEnded();
        if (!movesStick) continue;
        fingerID = touch.finger;
        touchPos = touch.position;
        return true;
    }
    return false;
}

bool JoyStickMgr::IsDrivenBy(int32_t finger) {
    Vec2 touchPos;
    // The two flags are tested first, else IsTouching would claim a finger for a stick that is
    // off.
    return isInit && m_isShow && IsTouching(touchPos) && fingerID == finger;
}

void JoyStickMgr::DoBeginTouch(Vec2 touchPos) {
    m_touchStartTime = UnscaledTime();
    if (engine::Shared<engine::Ui>().HitTest(touchPos).empty()) m_possibleTap = touchPos;
    CoreEntry::gEventMgr()->TriggerEvent(GE_JOYSTICK_DOWN);
    if (!CoreEntry::gActorMgr()->MainPlayer) return;
    // The whole stick stays on the screen.
    float margin = thumbMaxOffDistance + thumbSize;
    // With a margin of 144 a touch at (50, 60) puts the middle at (144, 144). The thumb would be
    // about 126 away from it and is pulled back to 90.
    stickCenterPos.x = std::max(touchPos.x, margin);
    stickCenterPos.y = std::clamp(touchPos.y, margin, static_cast<float>(screenHeight) - margin);
    thumbPos = LimitDistance(stickCenterPos, touchPos, thumbMaxOffDistance);
}

void JoyStickMgr::DoProcessTouch(Vec2 touchPos) {
    if (m_possibleTap && Distance(*m_possibleTap, touchPos) > maxTapMovement) m_possibleTap.reset();
    // The thumb follows at a limited speed, at most 20 pixels in a frame of 1/60 second. The
    // second limit then keeps it within reach of the middle.
    Vec2 reached = LimitDistance(thumbPos, touchPos, FrameTime() * thumbMaxMoveSpeed);
    thumbPos = LimitDistance(stickCenterPos, reached, thumbMaxOffDistance);
    UpdateMove();
}

void JoyStickMgr::UpdateMove() {
    Vec2 push = thumbPos - stickCenterPos;
    if (Length(push) < 0.01f || !CoreEntry::gActorMgr()->MainPlayer) return;
    engine::Vec3 dir = CoreEntry::gCameraMgr()->ScreenToGroundDirection(push);
    if (moveCallback && !moveCallback.IsTargetGone() && dir != engine::Vec3()) moveCallback(dir);
}

void JoyStickMgr::DoEndTouch() {
    stickCenterPos = thumbPos = initPos;
    CoreEntry::gEventMgr()->TriggerEvent(GE_JOYSTICK_UP);
    // The character who walked may have left the map by now.
    if (stopCallback && !stopCallback.IsTargetGone()) stopCallback();
    // The candidate is taken out in either case, so that it cannot pass for a tap of the next
    // touch.
    const auto tap = std::exchange(m_possibleTap, std::nullopt);
    if (UnscaledTime() - m_touchStartTime <= maxTapDuration) m_tap = tap;
}

// Ends the touch: else the player would go on walking by a stick that nobody can hold any more.
void JoyStickMgr::CancelTouch() {
    fingerID = noFinger;
    if (std::exchange(isTouching, false)) DoEndTouch();
    // DoEndTouch may just have stored a tap, but a touch that was broken off is none, so this has
    // to come last.
    m_tap.reset();
}

}  // namespace QEND
