/*
 * Pairs a texture with an area in pixels and converts that area to texture coordinates on request.
 */
#include "engine/render/Sprite.h"

namespace engine {

void Sprite::Describe(Type<Sprite>& type) {
    type.Base<Asset>()
        .Constructor<Ptr<Texture>>()
        .Constructor<Ptr<Texture>, Rect, Vec2>()
        .Property("texture", &Sprite::GetTexture)
        .Property("rect", &Sprite::Area)
        .Property("pivot", &Sprite::Pivot)
        .Property("nativeSize", &Sprite::SizeInPixels);
}

Sprite::Sprite(Ptr<Texture> texture) : texture_(std::move(texture)) {
    // The size is taken once, here; the area doesn't follow if the texture changes its size later.
    if (texture_) area_ = {0, 0, float(texture_->Width()), float(texture_->Height())};
}

Sprite::Sprite(Ptr<Texture> texture, const Rect& area, Vec2 pivot)
    : texture_(std::move(texture)), area_(area), pivot_(pivot) {}

Rect Sprite::UvArea() const {
    // Avoids a division by zero.
    if (!texture_ || texture_->Width() == 0 || texture_->Height() == 0) return {0, 0, 1, 1};
    float width = float(texture_->Width()), height = float(texture_->Height());
    // In a texture of 128 x 64, the area {64, 0, 32, 32} becomes {0.5, 0, 0.25, 0.5}.
    return {area_.x / width, area_.y / height, area_.width / width, area_.height / height};
}

}  // namespace engine
