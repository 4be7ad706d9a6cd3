// A picture: from a PNG or JPEG file, from a download, or filled by code. A window uploads it again whenever its
// version has changed.
#pragma once

#include <span>
#include <vector>

#include "engine/assets/Asset.h"
#include "engine/math/Vector.h"

namespace engine {

class AssetReaders;

// One pixel, with 8 bits for each channel.
struct Pixel {
    uint8_t r = 0, g = 0, b = 0, a = 0;
    bool operator==(const Pixel&) const = default;
};

class Texture : public Asset {
public:
    static void Describe(Type<Texture>& type);

    static void AddReaders(AssetReaders& readers);

    enum class Filter : uint8_t { Point, Linear, Mipmaps };
    // The way in which surfaces go on beyond the texture's edges. Images of the UI always end at the edge.
    enum class Wrap : uint8_t { Repeat, Clamp };

    Texture() = default;
    // Makes a texture whose pixels are all transparent.
    Texture(int32_t width, int32_t height);

    int32_t Width() const { return width_; }
    int32_t Height() const { return height_; }

    // Takes the size and the pixels of a PNG or JPEG image. Returns false and changes nothing if it is neither.
    bool Decode(std::span<const uint8_t> fileBytes);
    // Like Decode, but the pixels are decoded when somebody reads them: without a window, mostly never. Throws if the
    // file is no image, or one that is too large.
    void DecodeOnDemand(std::string fileBytes);

    // All pixels, in rows from the bottom up; decoded at this call if DecodeOnDemand has put that off. Empty for a
    // RenderTexture.
    const std::vector<Pixel>& Pixels() const;
    // Returns the pixels of a rectangle, in rows from the bottom up. Those outside of the picture are transparent.
    std::vector<Pixel> Read(int32_t x, int32_t y, int32_t width, int32_t height) const;
    // Changes the pixels of a rectangle, except for those outside of the picture. Call Apply afterwards.
    void Write(int32_t x, int32_t y, int32_t width, int32_t height, std::span<const Pixel> pixels);
    // Lets the window show the pixels that were written.
    void Apply() { ++version_; }

    Filter GetFilter() const { return filter_; }
    void SetFilter(Filter filter);
    Wrap GetWrap() const { return wrap_; }
    void SetWrap(Wrap wrap);

    uint32_t Version() const { return version_; }
    // For the window, when it has uploaded the pixels: frees them if they can be decoded from the file again.
    void DropCachedPixels() const;
    size_t ContentSize() const override { return pixels_.size() * sizeof(Pixel) + file_.size(); }
    void Release() override;

protected:
    void SetSizeOnly(int32_t width, int32_t height);

private:
    int32_t width_ = 0, height_ = 0;
    uint32_t version_ = 1;
    Filter filter_ = Filter::Linear;
    Wrap wrap_ = Wrap::Repeat;
    mutable std::vector<Pixel> pixels_;
    std::string file_;  // encoded; empty once the pixels have been changed
};

}  // namespace engine
