// Plays the animations by which parts of the UI appear. Each has a number, for which the scripts' function
// GetAnimationCfg returns the path of a template. The client setting "PlayUIAnima" switches the animations on.
#pragma once

#include "engine/object/Runtime.h"
#include "engine/type/Callback.h"

namespace QEND {

class UIAnimationPopup;

class UIAnimationMgr : public engine::Record {
public:
    using FinishedCallback = engine::Callback<void()>;

    static void Describe(engine::Type<UIAnimationMgr>& type);

    static UIAnimationMgr& Instance() { return engine::Shared<UIAnimationMgr>(); }

    // `x` and `y` are the object's place when it doesn't move. `onFinished` is called at the end, or at once if there
    // is nothing to play.
    void PlayAni(engine::SceneObject* target, FinishedCallback onFinished, int32_t type, float x, float y);
    void PlayAnimation(engine::SceneObject* target, FinishedCallback onFinished, int32_t type, float x, float y) {
        PlayAni(target, std::move(onFinished), type, x, y);
    }
    // Plays the animation even if the setting is off.
    void ForcePlayAni(engine::SceneObject* target, FinishedCallback onFinished, int32_t type, float x, float y);

    // Returns the component in the animation's template, which has its curves; null for an unknown number.
    engine::Ref<UIAnimationPopup> GetAnimation(int32_t type) const;
};

}  // namespace QEND
