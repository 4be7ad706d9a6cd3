/*
 * Draws one quad over the whole rectangle and marks the graphic changed with each new texture, as
 * that decides whether there is a quad at all.
 */
#include "engine/ui/RawImage.h"

#include "engine/object/Runtime.h"

namespace engine {

void RawImage::Describe(Type<RawImage>& type) {
    type.Base<Graphic>().Property("texture", &RawImage::GetTexture, &RawImage::SetTexture).SettableInContent();
}

void RawImage::SetTexture(Ptr<Texture> texture) {
    if (Runtime::RefuseOtherThread("change a picture")) return;
    texture_ = std::move(texture);
    MarkChanged();
}

void RawImage::BuildMesh(UiMesh& mesh) {
    const Color& color = GetColor();
    // Alpha isn't looked at: half-transparent white without a texture draws nothing either.
    const bool plain = color.r == 1 && color.g == 1 && color.b == 1;
    if (texture_ || !plain) AddQuad(mesh, Rectangle().Area(), {0, 0, 1, 1}, color);
}

}  // namespace engine
