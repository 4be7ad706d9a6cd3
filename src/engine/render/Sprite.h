// A part of a texture, which images of the UI show. Sprites come from atlases, or are made of a whole texture.
#pragma once

#include "engine/render/Texture.h"

namespace engine {

class Sprite : public Asset {
public:
    static void Describe(Type<Sprite>& type);

    Sprite() = default;
    // A sprite of the whole texture.
    explicit Sprite(Ptr<Texture> texture);
    // `area` in pixels of the texture from its bottom left; `pivot` from 0 to 1 within the area.
    Sprite(Ptr<Texture> texture, const Rect& area, Vec2 pivot = {0.5f, 0.5f});

    const Ptr<Texture>& GetTexture() const { return texture_; }
    const Rect& Area() const { return area_; }
    Vec2 Pivot() const { return pivot_; }
    Vec2 SizeInPixels() const { return {area_.width, area_.height}; }
    // The area in texture coordinates, 0 to 1 from the bottom left.
    Rect UvArea() const;

private:
    Ptr<Texture> texture_;
    Rect area_;
    Vec2 pivot_{0.5f, 0.5f};
};

}  // namespace engine
