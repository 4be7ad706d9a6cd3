// The base of effects that rework the finished picture of the camera on the same object. No window can do that yet:
// `Supported` says so, and effects that ask for it switch themselves off.
#pragma once

#include "engine/object/Component.h"
#include "engine/render/RenderTexture.h"

namespace engine {

class ImageEffect : public Component {
public:
    static void Describe(Type<ImageEffect>& type) { type.Base<Component>(); }

    static bool Supported() { return false; }

    // Just before the camera draws.
    virtual void OnPreRender() {}
    // From the picture so far to the next one; enabled effects follow each other in the order of their object.
    virtual void OnImagePass(RenderTexture& source, RenderTexture& destination) { (void)source, (void)destination; }
};

}  // namespace engine
