// The base of effects on the picture of the camera that stands on the same object, be it drawn to the window or into a
// texture. Enabled ones follow each other in the order of their object.
#pragma once

#include "engine/object/Component.h"
#include "engine/render/DirectPainter.h"

namespace engine {

class ImageEffect : public Component {
public:
    static void Describe(Type<ImageEffect>& type) {
        type.Base<Component>().StaticProperty("supported", &ImageEffect::Supported);
    }

    // False without a window.
    static bool Supported() { return DirectPainter::Get(); }

    // Before the camera draws: the time to let other cameras draw what its picture needs.
    virtual void OnBeforeDrawing() {}

    // Whether the camera's picture is to be reworked in this frame. To ask is cheap, to rework is not.
    virtual bool WorksOnPicture() const { return false; }
    // `source` is what the camera has drawn and earlier effects have made of it. DrawTexture from there onto none
    // changes what is seen.
    virtual void OnImagePass(const Ptr<RenderTexture>& source) { (void)source; }
};

}  // namespace engine
