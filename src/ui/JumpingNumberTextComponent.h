// For scripts: a number whose digits roll, as on a counter with wheels. Each place has two texts: one is shown, the
// other one waits above or below it. The template has to hide the waiting text, such as by a mask.
#pragma once

#include "engine/task/Task.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Text.h"

namespace QEND {

class JumpingNumberTextComponent : public engine::Component {
public:
    using Texts = std::vector<engine::Ref<engine::Text>>;

    static void Describe(engine::Type<JumpingNumberTextComponent>& type);

    // Set by the template: the shown and the waiting texts, the units first.
    Texts _numbers, _unactiveNumbers;
    float _duration = 1.5f;          // seconds for a whole change
    float _rollingDuration = 0.05f;  // seconds for one step of a change
    float _delay = 0.008f;           // seconds by which each place starts after the one before

    engine::Callback<void()> OnComplete;  // called when the number has reached its target

    // Returns the shown number, or the target of the present change.
    int32_t number() const { return _toNumber; }
    void AnimateTo(int32_t value);
    float different() const { return _different; }  // the difference between target and start of the present change
    // Rolls from `from` to `to`. If a change to `from` is under way in the same direction, the digits go on from where
    // they are.
    void Change(int32_t from, int32_t to);
    void SetNumber(int32_t value, bool isTween);
    void SlideText(engine::Text& text, float endValue, float delay);
    void TestChange();
    void TestChange1() { Change(12, 98); }

    void OnCreated() override;
    void OnDisabled() override;

private:
    engine::Task DoJumpNumber();
    void FinishChange();

    engine::Vec2 _numberSize;
    int32_t _speed = 0;  // what each step adds
    int32_t _curNumber = 0, _fromNumber = 0, _toNumber = 0;
    float _different = 0;
    bool _isJumping = false;
    std::vector<engine::Ptr<engine::Tween>> _tweener;  // the digits that roll
};

}  // namespace QEND
