// Lets a piece of the UI pop up, fade and slide in by curves over time. Templates carry it with the curves;
// UIAnimationMgr lends them to whatever is to move.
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

    // What has no keys stays as it is. Positions count from the base position.
    engine::Ptr<engine::Curve> ScaleAnimation = engine::New<engine::Curve>();
    engine::Ptr<engine::Curve> AlphaAnimation = engine::New<engine::Curve>();
    engine::Ptr<engine::Curve> PosXAnimation = engine::New<engine::Curve>();
    engine::Ptr<engine::Curve> PosYAnimaton = engine::New<engine::Curve>();
    engine::Vec2 originalPos;

    // Called at the end of each play.
    engine::Callback<void()> CallBack;

    // From the beginning, also in the middle of a play.
    void Play();
    // Shows the state at a time.
    void Evaluate(float t);
    float GetAnimationTime() const;
    // The other's curves, not copies of them.
    void TakeCurves(const UIAnimationPopup& from);

    void OnCreated() override;
    // One that was told to play before it came into view must not be seen whole for a frame.
    void OnEnabled() override;
    void OnFrame() override;

private:
    void Scale(float scale);

    engine::Ref<engine::CanvasGroup> AlphaObj;
    engine::Ref<engine::RectTransform> Frame;  // scales in place of the whole object
    float scalerWidth = 0;
    float mDuration = 0;
    float mElapsedTime = 0;
    bool bPlaying = false;
};

}  // namespace QEND
