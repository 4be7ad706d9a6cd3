// Lets moving things leave a trail: each picture is mixed with those before it.
#pragma once

#include "fx/ImageEffectBase.h"

namespace QEND {

class MotionBlur : public ImageEffectBase {
public:
    static void Describe(engine::Type<MotionBlur>& type);

    float blurAmount = 0.8f;  // the share of the earlier pictures that is left after a sixtieth of a second, up to 0.92
    bool extraBlur = false;   // softens the trail

    void OnDisabled() override;
    bool ChangesPicture() const override { return bool(shader); }
    void OnImagePass(const engine::Ptr<engine::RenderTexture>& source) override;

private:
    engine::Ptr<engine::RenderTexture> accumTexture;
};

}  // namespace QEND
