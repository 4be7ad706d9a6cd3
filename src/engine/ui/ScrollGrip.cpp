#include "engine/ui/ScrollGrip.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/object/Runtime.h"
#include "engine/ui/PointerInput.h"

namespace engine {
namespace {

// Whether a finger has moved more than 20 canvas units within one frame, which makes it a flick. A tap that slips moves
// less, and so does a flick that lasts several frames.
bool IsFlick(Vec2 movement) { return Length(movement) > 20; }

}  // namespace

void ScrollGrip::AddFinger(int32_t finger, Vec2 point, Vec2 movementInFrame) {
    Release(finger);
    if (!IsHeld())
        recentMovement_ = {}, newMovement_ = IsFlick(movementInFrame) ? movementInFrame : Vec2(), recentSeconds_ = 0;
    fingers_.push_back({finger, point});
}

std::optional<Vec2> ScrollGrip::MoveFinger(int32_t finger, Vec2 point) {
    auto found = std::ranges::find(fingers_, finger, &Finger::number);
    if (found == fingers_.end()) return std::nullopt;
    const Vec2 movement = point - std::exchange(found->point, point);
    if (!IsLeadingFinger(finger)) return std::nullopt;
    newMovement_ += movement;
    return movement;
}

void ScrollGrip::Release(int32_t finger) {
    const auto releasedCount = std::erase_if(fingers_, [&](const Finger& held) { return held.number == finger; });
    // Where frames are long, a quick flick ends before `UpdateSpeed` was called.
    if (releasedCount > 0 && !IsHeld() && IsFlick(newMovement_))
        UpdateSpeed(static_cast<float>(Runtime::Current().Time().unscaledStep));
}

void ScrollGrip::UpdateSpeed(float frameSeconds) {
    constexpr float averagingSeconds = 0.1f;
    recentMovement_ += std::exchange(newMovement_, {});
    if (recentMovement_ == Vec2{}) return;  // the finger hasn't moved yet
    const float keptShare = std::exp(-frameSeconds / averagingSeconds);
    recentSeconds_ = (recentSeconds_ + frameSeconds) * keptShare;
    recentMovement_ *= keptShare;
}

void ScrollGrip::CancelClickIfFast(const SceneObject& list, Vec2 speed) {
    constexpr float fastSpeed = 100;  // units a second
    if (Length(speed) > fastSpeed) Shared<PointerInput>().CancelCurrentClickWithin(list);
}

int ScrollGrip::StepsToCover(float frameSeconds) {
    constexpr float tolerance = 0.01f;
    return std::max(1, static_cast<int>(std::ceil(frameSeconds * stepsPerSecond - tolerance)));
}

float ScrollGrip::SlowingDistanceFactor(float steps, float speedFactorPerStep) {
    return speedFactorPerStep == 1
               ? steps
               : speedFactorPerStep * (1 - std::pow(speedFactorPerStep, steps)) / (1 - speedFactorPerStep);
}

}  // namespace engine
