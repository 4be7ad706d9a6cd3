/*
 * Draws the camera's picture through a material that takes the blend colour. White counts as no
 * change whatever its alpha, and without a material OnImagePass draws nothing.
 */
#include "fx/FadeEffect.h"

namespace QEND {

void FadeEffect::Describe(engine::Type<FadeEffect>& type) {
    type.Base<ImageEffectBase>().Fields<&FadeEffect::blendColor>();
}

void FadeEffect::OnFirstFrame() { SetShaderPath("Custom/BlendColor"); }

bool FadeEffect::ChangesPicture() const { return blendColor.r != 1 || blendColor.g != 1 || blendColor.b != 1; }

void FadeEffect::OnImagePass(const engine::Ptr<engine::RenderTexture>& source) {
    if (!material()) return;
    material()->SetColor("_BlendColor", blendColor);
    DrawTexture(source, nullptr, material().Get());
}

}  // namespace QEND
