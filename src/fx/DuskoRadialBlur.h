// Blurs the picture of its camera away from a point while it is enabled. Cells of skills switch it on for a moment.
#pragma once

#include "engine/render/ImageEffect.h"

namespace QEND {

class DuskoRadialBlur : public engine::ImageEffect {
public:
    static void Describe(engine::Type<DuskoRadialBlur>& type);

    engine::Ptr<engine::Shader> shader;
    int32_t iteration = 1;
    float blurStrength = 2.2f;        // how fast it grows with the distance from the point
    float blurWidth = 1;              // how far it reaches
    engine::Vec2 center{0.5f, 0.5f};  // the point, in shares of the picture from the bottom left

    void OnFirstFrame() override;
    void OnImagePass(const Redraw& redraw) override;

private:
    engine::Ptr<engine::Material> m_Material;
};

}  // namespace QEND
