// Shows a whole texture, such as the picture of another camera. Without a texture it is a plain rectangle in its
// colour; if that is white, it draws nothing, since the texture is still to come.
#pragma once

#include "engine/ui/Graphic.h"

namespace engine {

class RawImage : public Graphic {
public:
    static void Describe(Type<RawImage>& type);

    const Ptr<Texture>& GetTexture() const { return texture_; }
    void SetTexture(Ptr<Texture> texture);

    void BuildMesh(UiMesh& mesh) override;
    Ptr<Texture> MainTexture() const override { return texture_; }

private:
    Ptr<Texture> texture_;
};

}  // namespace engine
