/*
 * Mixes each picture into accumTexture, which lives from frame to frame, and then shows that
 * texture. It is made anew when the size of the picture changes, and given up when the effect is
 * disabled.
 */
#include "fx/MotionBlur.h"

#include <cmath>

#include "core/Clock.h"

namespace QEND {

void MotionBlur::Describe(engine::Type<MotionBlur>& type) {
    type.Base<ImageEffectBase>()
        .Fields<&MotionBlur::blurAmount, &MotionBlur::extraBlur>()
        .ScriptOnlyFields<&MotionBlur::accumTexture>();
}

void MotionBlur::OnImagePass(const engine::Ptr<engine::RenderTexture>& source) {
    int32_t width = source->Width(), height = source->Height();
    if (!accumTexture || accumTexture->Width() != width || accumTexture->Height() != height) {
        if (accumTexture) accumTexture->Release();
        accumTexture = engine::New<engine::RenderTexture>(width, height, 0);
        // The trail starts with the present picture, as a new texture has no earlier one to mix
        // in.
        DrawTexture(source, accumTexture);
    }
    if (extraBlur) {
        // Going down to a quarter of the size and back up smears the fine detail.
        auto small = engine::RenderTexture::Borrow(std::max(width / 4, 1), std::max(height / 4, 1));
        DrawTexture(accumTexture, small);
        DrawTexture(small, accumTexture);
        ReturnTextureToPool(small);
    }
    blurAmount = engine::Clamp(blurAmount, 0, 0.92f);
    material()->SetTexture("_MainTex", accumTexture);
    // The power makes the trail depend on time, not on the frame rate. With a blurAmount of 0.8, a
    // frame of 1/60 second gives 0.2, and one of 1/30 second gives 1 - 0.64 = 0.36.
    material()->SetFloat("_AccumOrig", 1 - std::pow(blurAmount, 60 * UnscaledFrameTime()));
    DrawTexture(source, accumTexture, material().Get());
    DrawTexture(accumTexture, nullptr);
}

void MotionBlur::OnDisabled() {
    ImageEffectBase::OnDisabled();
    if (accumTexture) accumTexture->Release();
    accumTexture = nullptr;
}

}  // namespace QEND
