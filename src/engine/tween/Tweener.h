// The base of components that change one value of their object from a start to an end, and can be set up in templates.
// They stay on their object when they are done and are started again by `Begin`:
//
//     TweenScale::Begin(button, 0.2f, {1.1f, 1.1f, 1})->easing = pop;
#pragma once

#include <vector>

#include "engine/math/Curve.h"
#include "engine/object/SceneObject.h"
#include "engine/type/Callback.h"

namespace engine {

class Tweener : public Component {
public:
    static void Describe(Type<Tweener>& type);

    enum class Style : uint8_t { Once, Loop, PingPong };

    float duration = 1;
    float delay = 0;
    Style style = Style::Once;
    bool ignoresTimeScale = true;
    Ptr<Curve> easing;  // from time 0 to 1; null = even speed
    std::vector<Callback<void()>> finished;

    // The object's tweener of this class, added if there is none. It begins anew: once, at even speed, without delay or
    // callbacks.
    template <std::derived_from<Tweener> T>
    static T* Begin(SceneObject& object, float duration) {
        T* tweener = object.GetOrAddComponent<T>();
        tweener->Restart(duration);
        return tweener;
    }

    // The progress: 0 at the start, 1 at the end.
    float Progress() const { return cycleProgress_ > 1 ? 2 - cycleProgress_ : cycleProgress_; }
    // Shows the state at `progress` (0 to 1, before the easing) at once.
    void Sample(float progress, bool isFinished);

    virtual void OnUpdate(float factor, bool isFinished) = 0;
    virtual void SetStartToCurrentValue() {}
    virtual void SetEndToCurrentValue() {}

    void OnFrame() override;

private:
    void Restart(float seconds);

    float cycleProgress_ = 0;  // beyond 1 on the way back
    float delayPassed_ = 0;
};

}  // namespace engine
