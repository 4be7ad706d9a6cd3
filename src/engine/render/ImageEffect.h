// The base of effects that rework the finished picture of the camera on the same object. Enabled ones follow each other
// in the order of their object.
#pragma once

#include <functional>

#include "engine/object/Component.h"
#include "engine/render/Material.h"

namespace engine {

class ImageEffect : public Component {
public:
    static void Describe(Type<ImageEffect>& type) { type.Base<Component>(); }

    // Draws the picture so far anew: it is the material's "_MainTex".
    using Redraw = std::function<void(const Material& material)>;
    virtual void OnImagePass(const Redraw& redraw) { (void)redraw; }
};

}  // namespace engine
