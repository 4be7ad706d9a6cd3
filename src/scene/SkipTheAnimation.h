// Lets the player skip a film (PlayAction): his first touch shows a button, and the button brings the film to its end.
#pragma once

#include "engine/math/Vector.h"
#include "engine/object/SceneObject.h"

namespace QEND {

class SkipTheAnimation : public engine::Component {
public:
    static void Describe(engine::Type<SkipTheAnimation>& type);

    bool IsSkiped = false;
    engine::Ref<engine::SceneObject> obj;  // the button; null before the first touch
    bool IsShowText = true;
    bool IsOverridedOffset = false;
    engine::Vec3 PosOffset;
    int32_t CurCount = 0;  // frames with a touch

    void SetPos(bool overridden, const engine::Vec3& offset);
    void ShowTextIfHas(bool shows);
    // Takes the film to its end. All events that were still to come are raised now.
    void Skip();

    // Hides the button again for a new play of the film.
    void OnEnabled() override;
    void OnFrame() override;

private:
    void CreateSkipButton();
};

}  // namespace QEND
