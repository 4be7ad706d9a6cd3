// Colours all that its camera shows: white leaves the picture as it is, black hides it. Stories fade with it.
#pragma once

#include "fx/ImageEffectBase.h"

namespace QEND {

class FadeEffect : public ImageEffectBase {
public:
    static void Describe(engine::Type<FadeEffect>& type);

    engine::Color blendColor{1, 1, 1, 1};
    engine::Ref<engine::Component> film;  // the last one that has coloured it
    engine::Color plain;                  // before any of them did

    void OnFirstFrame() override;
    bool WorksOnPicture() const override;
    void OnImagePass(const engine::Ptr<engine::RenderTexture>& source) override;
};

}  // namespace QEND
