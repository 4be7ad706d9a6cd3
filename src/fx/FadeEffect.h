// Colours all that its camera shows: white leaves the picture as it is, black hides it. Films (PlayAction) use it to
// fade.
#pragma once

#include "fx/ImageEffectBase.h"

namespace QEND {

class FadeEffect : public ImageEffectBase {
public:
    static void Describe(engine::Type<FadeEffect>& type);

    engine::Color blendColor{1, 1, 1, 1};
    struct Film {
        engine::Ref<engine::Component> action;
        engine::Color previousColour;  // the picture's colour before this film
    };
    std::vector<Film> films;  // those that colour the picture, the latest last

    void OnFirstFrame() override;
    bool ChangesPicture() const override;
    void OnImagePass(const engine::Ptr<engine::RenderTexture>& source) override;
};

}  // namespace QEND
