// The way out of a film (PlayAction): a first touch shows a button, and the button brings the film to its end.
#pragma once

#include "engine/math/Vector.h"
#include "engine/object/SceneObject.h"

namespace QEND {

class SkipTheAnimation : public engine::Component {
public:
    static void Describe(engine::Type<SkipTheAnimation>& type);

    bool IsSkiped = false;
    engine::Ref<engine::SceneObject> obj;  // the button, once there was a touch
    bool IsShowText = true;
    bool IsOverridedOffset = false;
    engine::Vec3 PosOffset;
    int32_t CurCount = 0;  // frames with a touch

    void SetPos(bool overridden, const engine::Vec3& offset);
    void ShowTextIfHas(bool shows);
    // All that would still have happened happens now.
    void Skip();

    // For each play anew.
    void OnEnabled() override;
    void OnFrame() override;

private:
    void MakeButton();
};

}  // namespace QEND
