// A texture into which cameras draw. Materials and images show it like any other.
#pragma once

#include "engine/render/Texture.h"

namespace engine {

class RenderTexture : public Texture {
public:
    static void Describe(Type<RenderTexture>& type);

    enum class Format : uint8_t { Color, Depth, HalfFloat };

    RenderTexture() = default;
    RenderTexture(int32_t width, int32_t height, int32_t depthBits = 24, Format format = Format::Color);

    int32_t DepthBits() const { return depthBits_; }
    Format GetFormat() const { return format_; }

    // Returns a free or a new texture, for a few frames at most. Give it back when you no longer need it.
    static Ptr<RenderTexture> Borrow(int32_t width, int32_t height, int32_t depthBits = 0,
                                     Format format = Format::Color);
    static void GiveBack(const Ptr<RenderTexture>& texture);

private:
    int32_t depthBits_ = 0;
    Format format_ = Format::Color;
};

}  // namespace engine
