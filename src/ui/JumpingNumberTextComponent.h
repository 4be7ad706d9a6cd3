// For scripts: a number whose digits roll, as on a counter of wheels. Each place has two texts: one shows, the other
// one waits above or below it. What hides them there belongs to the template.
#pragma once

#include "engine/task/Task.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Text.h"

namespace QEND {

class JumpingNumberTextComponent : public engine::Component {
public:
    using Texts = std::vector<engine::Ref<engine::Text>>;

    static void Describe(engine::Type<JumpingNumberTextComponent>& type);

    // For the template, the digit of the units first.
    Texts _numbers, _unactiveNumbers;
    float _duration = 1.5f;          // seconds for a whole change
    float _rollingDuration = 0.05f;  // for one step of it
    float _delay = 0.008f;           // by which each place starts after the one before

    engine::Callback<void()> OnComplete;  // the target is reached

    // What it shows, or is on its way to.
    int32_t number() const { return _toNumber; }
    void GoTo(int32_t value);
    float different() const { return _different; }  // the way of the present change
    // A change that goes on in the direction of the one under way continues that.
    void Change(int32_t from, int32_t to);
    void SetNumber(int32_t v, bool isTween);
    void SlideText(engine::Text& text, float endValue, float delay);
    void TestChange();
    void TestChange1() { Change(12, 98); }

    void OnCreated() override;
    void OnDisabled() override;

private:
    engine::Task DoJumpNumber();
    void Arrive();

    engine::Vec2 _numberSize;
    int32_t _speed = 0;  // a step
    int32_t _curNumber = 0, _fromNumber = 0, _toNumber = 0;
    float _different = 0;
    bool _isJumping = false;
    std::vector<engine::Ptr<engine::Tween>> _tweener;  // the digits that roll
};

}  // namespace QEND
