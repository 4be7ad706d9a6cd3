#include "engine/ui/RawImage.h"

namespace engine {

void RawImage::Describe(Type<RawImage>& type) {
    type.Base<Graphic>().Property("texture", &RawImage::GetTexture, &RawImage::SetTexture).Stored();
}

void RawImage::SetTexture(Ptr<Texture> texture) {
    texture_ = std::move(texture);
    Touch();
}

void RawImage::BuildMesh(UiMesh& mesh) { AddQuad(mesh, Rectangle().Area(), {0, 0, 1, 1}, GetColor()); }

}  // namespace engine
