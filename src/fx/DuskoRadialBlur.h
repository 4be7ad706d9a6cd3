// Blurs the picture of its camera away from a point while it is enabled. Cells of skills and effects switch it on for a
// moment.
#pragma once

#include "fx/ImageEffectBase.h"

namespace QEND {

class DuskoImageEffectBase : public ImageEffectBase {
public:
    static void Describe(engine::Type<DuskoImageEffectBase>& type) { type.Base<ImageEffectBase>(); }
};

class DuskoRadialBlurControl;

class DuskoRadialBlur : public DuskoImageEffectBase {
public:
    static void Describe(engine::Type<DuskoRadialBlur>& type);

    int32_t iteration = 1;
    float blurStrength = 2.2f;                         // how fast the blur grows with the distance from the point
    float blurWidth = 1;                               // how far the blur reaches
    engine::Vec2 center{0.5f, 0.5f};                   // the point, in shares of the picture from the bottom left
    engine::Ref<DuskoRadialBlurControl> shownControl;  // the effect whose blur it shows, if any

    // Switches the blur on for as long as at least one component wants it.
    void SetRequestedBy(const engine::Component& requester, bool isRequested);

    void OnFirstFrame() override;
    // Returns false while the picture has to be cheap: the blur takes much time without a graphics card.
    bool ChangesPicture() const override;
    void OnImagePass(const engine::Ptr<engine::RenderTexture>& source) override;

private:
    std::vector<const engine::Component*> m_requesters;
};

}  // namespace QEND
