// Colours all that its camera shows: white leaves the picture as it is, black hides it. Films (PlayAction) use it to
// fade.
#pragma once

#include "fx/ImageEffectBase.h"

namespace QEND {

class FadeEffect : public ImageEffectBase {
public:
    static void Describe(engine::Type<FadeEffect>& type);

    engine::Color blendColor{1, 1, 1, 1};
    // The films that colour the picture, the latest last, each with the colour that the picture had before.
    using Films = std::vector<std::pair<engine::Ref<engine::Component>, engine::Color>>;
    Films films;

    void OnFirstFrame() override;
    bool ChangesPicture() const override;
    void OnImagePass(const engine::Ptr<engine::RenderTexture>& source) override;
};

}  // namespace QEND
