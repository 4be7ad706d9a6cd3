// Blurs the picture of its camera away from the middle while it is enabled.
#pragma once

#include "engine/render/ImageEffect.h"

namespace QEND {

class DuskoRadialBlur : public engine::ImageEffect {
public:
    static void Describe(engine::Type<DuskoRadialBlur>& type) { type.Base<engine::ImageEffect>(); }
};

}  // namespace QEND
