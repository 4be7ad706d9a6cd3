// Plays the animations that pieces of the UI appear with, by their numbers. The scripts' function GetAnimationCfg tells
// the template of each; the client setting "PlayUIAnima" switches them on.
#pragma once

#include "engine/object/Runtime.h"
#include "engine/type/Callback.h"

namespace QEND {

class UIAnimationPopup;

class UIAnimationMgr : public engine::Record {
public:
    using Finished = engine::Callback<void()>;

    static void Describe(engine::Type<UIAnimationMgr>& type);

    static UIAnimationMgr& Instance() { return engine::Shared<UIAnimationMgr>(); }

    // `x` and `y` are where the object stands when it does not move. `action` is called at the end; at once when there
    // is nothing to play.
    void PlayAni(engine::SceneObject* target, Finished action, int32_t type, float x, float y);
    void PlayAnimation(engine::SceneObject* target, Finished action, int32_t type, float x, float y) {
        PlayAni(target, std::move(action), type, x, y);
    }
    // Whatever the setting says.
    void ForcePlayAni(engine::SceneObject* target, Finished action, int32_t type, float x, float y);

    // The one in the template, for its curves; none for an unknown number.
    engine::Ref<UIAnimationPopup> GetAnimation(int32_t type) const;
};

}  // namespace QEND
