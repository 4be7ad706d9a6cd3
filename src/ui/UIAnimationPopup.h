// Lets a part of the UI pop up, fade and slide in by curves over time. The templates of the animations have this
// component with their curves; UIAnimationMgr adds it to the object that has to move.
#pragma once

#include "engine/math/Curve.h"
#include "engine/object/Component.h"
#include "engine/type/Callback.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/RectTransform.h"

namespace QEND {

class UIAnimationPopup : public engine::Component {
public:
    static void Describe(engine::Type<UIAnimationPopup>& type);

    // A curve without keys changes nothing. Positions are relative to originalPos.
    engine::Ptr<engine::Curve> ScaleAnimation = engine::New<engine::Curve>();
    engine::Ptr<engine::Curve> AlphaAnimation = engine::New<engine::Curve>();
    engine::Ptr<engine::Curve> PosXAnimation = engine::New<engine::Curve>();
    engine::Ptr<engine::Curve> PosYAnimaton = engine::New<engine::Curve>();
    engine::Vec2 originalPos;

    // Called at the end of each play.
    engine::Callback<void()> CallBack;

    // Starts from the beginning, also in the middle of a play.
    void Play();
    // Shows the state at `time` seconds.
    void Evaluate(float time);
    float GetAnimationTime() const;
    // Uses the curves of `other`, not copies of them.
    void ShareCurvesOf(const UIAnimationPopup& other);

    void OnCreated() override;
    // An object that was inactive when Play() was called must not be seen at its full size for a frame.
    void OnEnabled() override;
    void OnFrame() override;

private:
    void ApplyScale(float scale);

    engine::Ref<engine::CanvasGroup> AlphaObj;
    // the child "Frame", which is scaled in place of the whole object; may be null
    engine::Ref<engine::RectTransform> Frame;
    float scalerWidth = 0;
    float mDuration = 0;
    float mElapsedTime = 0;
    bool bPlaying = false;
};

}  // namespace QEND
