// The base of effects that change the picture of the camera on the same object, whether the camera draws to the window
// or into a texture. Several effects follow each other in the order of the object's components.
#pragma once

#include "engine/object/Component.h"
#include "engine/render/DirectPainter.h"

namespace engine {

class ImageEffect : public Component {
public:
    static void Describe(Type<ImageEffect>& type) {
        type.Base<Component>().StaticProperty("supported", &ImageEffect::AreSupported);
    }

    // False without a window: image effects do nothing then.
    static bool AreSupported() { return DirectPainter::Get(); }

    // Called before the camera draws, so that other cameras can draw what its picture needs.
    virtual void OnBeforeDrawing() {}

    // Whether the effect changes the camera's picture in this frame. Keep it false when there is nothing to change,
    // since each change of a picture takes time.
    virtual bool ChangesPicture() const { return false; }
    // Changes the picture. `source` is the picture with the changes of earlier effects. DrawTexture from `source` onto
    // none changes what is seen.
    virtual void OnImagePass(const Ptr<RenderTexture>& source) { (void)source; }
};

}  // namespace engine
