/*
 * Rolls a displayed integer to a new value in timed steps. Change works out the step size and
 * starts the task DoJumpNumber, which moves _curNumber towards _toNumber and hands it to
 * SetNumber. That slides the texts whose digit changes and swaps their roles in _numbers and
 * _unactiveNumbers. If the object is inactive or gets disabled on the way, FinishChange jumps to
 * the target, so that OnComplete is still called.
 */
#include "ui/JumpingNumberTextComponent.h"

#include <cmath>

#include "core/Clock.h"
#include "core/Log.h"
#include "engine/math/Number.h"
#include "engine/math/Random.h"
#include "engine/object/Runtime.h"
#include "engine/tween/Tweens.h"

namespace QEND {

void JumpingNumberTextComponent::Describe(engine::Type<JumpingNumberTextComponent>& type) {
    using Self = JumpingNumberTextComponent;
    type.Base<engine::Component>()
        .Fields<&Self::_numbers, &Self::_unactiveNumbers, &Self::_duration, &Self::_rollingDuration, &Self::_delay>()
        .ScriptOnlyField("duration", &Self::_duration)
        .ScriptOnlyFields<&Self::OnComplete>()
        .Property<&Self::number, &Self::AnimateTo>()
        .Properties<&Self::different>()
        .Methods<&Self::Change, &Self::SetNumber, &Self::SlideText, &Self::DoJumpNumber, &Self::TestChange,
                 &Self::TestChange1>();
}

void JumpingNumberTextComponent::OnCreated() {
    if (_numbers.empty() || _unactiveNumbers.empty())
        return log::Error("[JumpingNumberTextComponent] 还未设置Text组件!");
    if (_numbers[0]) _numberSize = _numbers[0]->Rectangle().Size();
}

// Compares with the target, not with the shown number: setting the same target again during a roll
// doesn't restart it. A new target starts from the number reached so far.
void JumpingNumberTextComponent::AnimateTo(int32_t value) {
    if (value != _toNumber) Change(_curNumber, value);
}

void JumpingNumberTextComponent::TestChange() { Change(1, engine::Random::OfThread().Range(1, 100000)); }

void JumpingNumberTextComponent::Change(int32_t from, int32_t to) {
    if (_isJumping && _fromNumber == from && _toNumber == to) return;
    const float newDifference = static_cast<float>(to) - static_cast<float>(from);
    const bool continuesChange = _isJumping && from == _toNumber && newDifference * _different > 0;
    // With 0 to 100 under way at 40, Change(100, 200) keeps 40 as the current number and 0 as the
    // start, so the step is worked out from a difference of 200.
    if (!continuesChange) _curNumber = _fromNumber = from;
    _toNumber = to;
    const double difference = static_cast<double>(to) - _fromNumber;
    _different = static_cast<float>(difference);
    const double steps = static_cast<double>(_duration) / static_cast<double>(_rollingDuration);
    // The defaults give about 30 steps, so a difference of 200 moves by 7. The cast to float drops
    // the tiny excess of the division: 30 / 29.9999996 would otherwise be rounded up to 2.
    _speed = engine::ToInt<int32_t>(std::ceil(static_cast<float>(difference / steps)));
    // A fall of 10 in 30 steps is rounded up to 0, which would never arrive. A difference of 0
    // also gets -1, and the first step is then limited to the target.
    if (_speed == 0) _speed = difference > 0 ? 1 : -1;
    SetNumber(_curNumber, false);
    StopTasks<&JumpingNumberTextComponent::DoJumpNumber>();
    if (!Owner().ActiveInHierarchy()) return FinishChange();  // nobody sees it roll
    _isJumping = true;
    StartTask<&JumpingNumberTextComponent::DoJumpNumber>();
}

engine::Task JumpingNumberTextComponent::DoJumpNumber() {
    const double start = GameTime(), stepSeconds = static_cast<double>(_rollingDuration);
    for (int64_t stepsDone = 0, stepsDue = 1;; stepsDone = stepsDue) {
        // After a long frame several steps are due at once.
        stepsDue =
            stepSeconds > 0 ? 1 + engine::ToInt<int64_t>((GameTime() - start) / stepSeconds + 0.01) : stepsDone + 1;
        // The sum has 64 bits, so it can't overflow before it is limited to the target.
        const int64_t next = _curNumber + (stepsDue - stepsDone) * _speed, last = _toNumber;
        _curNumber = static_cast<int32_t>(_speed > 0 ? std::min(next, last) : std::max(next, last));
        SetNumber(_curNumber, true);
        if (_curNumber == _toNumber) break;
        co_await engine::Seconds(stepSeconds);
    }
    // Cleared before the call, as OnComplete may start another change, which sets it again.
    _isJumping = false;
    if (OnComplete) OnComplete();
}

void JumpingNumberTextComponent::FinishChange() {
    _isJumping = false;
    _curNumber = _toNumber;
    SetNumber(_toNumber, false);
    if (OnComplete && !OnComplete.IsTargetGone()) engine::RunAndLogFailure("OnComplete", [this] { OnComplete(); });
}

void JumpingNumberTextComponent::OnDisabled() {
    StopTasks<&JumpingNumberTextComponent::DoJumpNumber>();
    if (_isJumping) FinishChange();
}

void JumpingNumberTextComponent::SetNumber(int32_t value, bool isTween) {
    for (const auto& roll : std::exchange(_tweener, {})) roll->Finish();
    const std::string digits = std::to_string(value);
    const float side = _speed > 0 ? -1 : 1;  // the next digit waits above (1) or below (-1) the shown one
    for (size_t i = 0; i < _numbers.size(); ++i) {
        // Places count from the units: 42 in four places shows 0042.
        const std::string digit(1, i < digits.size() ? digits[digits.size() - 1 - i] : '0');
        engine::Ref<engine::Text>& shown = _numbers[i];
        if (!shown) continue;
        if (!isTween || i >= _unactiveNumbers.size() || !_unactiveNumbers[i]) {
            shown->SetText(digit);
            continue;
        }
        engine::Ref<engine::Text>& waiting = _unactiveNumbers[i];
        waiting->SetText(digit);
        const float x = waiting->Rectangle().AnchoredPosition().x;
        waiting->Rectangle().SetAnchoredPosition({x, _numberSize.y * side});
        shown->Rectangle().SetAnchoredPosition({x, 0});
        if (shown->GetText() == digit) continue;
        const float delay = static_cast<float>(i) * _delay;
        SlideText(*shown, _numberSize.y * -side, delay);
        SlideText(*waiting, 0, delay);
        // Both names refer to the vectors' elements, so _numbers holds the arriving text from now
        // on.
        std::swap(shown, waiting);
    }
}

void JumpingNumberTextComponent::SlideText(engine::Text& text, float endValue, float delay) {
    engine::Vec2 position = text.Rectangle().AnchoredPosition();
    position.y = endValue;
    // The delay is taken off the duration, so the places end together: place 3 waits 0.024 seconds
    // and rolls for 0.026.
    auto roll = engine::Tweens::AnchoredPosition(text.Owner(), position, _rollingDuration - delay);
    roll->Delay(delay);
    _tweener.push_back(std::move(roll));
}

}  // namespace QEND
