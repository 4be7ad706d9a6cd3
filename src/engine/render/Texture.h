// A picture: from a PNG or JPEG file, from a download, or filled by code. A window uploads it again whenever its
// version has changed.
#pragma once

#include <span>
#include <vector>

#include "engine/assets/Asset.h"
#include "engine/math/Vector.h"

namespace engine {

class AssetReaders;

// 8 bits a channel.
struct Pixel {
    uint8_t r = 0, g = 0, b = 0, a = 0;
    bool operator==(const Pixel&) const = default;
};

class Texture : public Asset {
public:
    static void Describe(Type<Texture>& type);

    static void AddReaders(AssetReaders& readers);

    enum class Filter : uint8_t { Point, Linear, Mipmaps };
    // What surfaces show beyond the edges. Images of the UI always end at the edge.
    enum class Wrap : uint8_t { Repeat, Clamp };

    // Clear pixels.
    Texture() = default;
    Texture(int32_t width, int32_t height);

    int32_t Width() const { return width_; }
    int32_t Height() const { return height_; }

    // Takes the size and the pixels of a PNG or JPEG image. False, and nothing changed, when it is neither.
    bool Decode(std::span<const uint8_t> file);
    // The same, but the pixels are worked out when somebody asks for them: without a window, mostly never. Throws when
    // the file is no image.
    void DecodeLater(std::string file);

    // Rows from the bottom up. Empty for the surfaces that cameras draw into.
    const std::vector<Pixel>& Pixels() const;
    // The part of a rectangle that lies outside the picture reads as clear and is not written.
    std::vector<Pixel> Read(int32_t x, int32_t y, int32_t width, int32_t height) const;
    void Write(int32_t x, int32_t y, int32_t width, int32_t height, std::span<const Pixel> pixels);
    // Lets the window see what was written.
    void Apply() { ++version_; }

    Filter GetFilter() const { return filter_; }
    void SetFilter(Filter filter);
    Wrap GetWrap() const { return wrap_; }
    void SetWrap(Wrap wrap);

    uint32_t Version() const { return version_; }
    // For the window, after it has uploaded the pixels: drops those that the file can give again.
    void DropPixels() const;
    size_t ContentSize() const override { return pixels_.size() * sizeof(Pixel) + file_.size(); }
    void Release() override;

protected:
    void Resize(int32_t width, int32_t height);

private:
    int32_t width_ = 0, height_ = 0;
    uint32_t version_ = 1;
    Filter filter_ = Filter::Linear;
    Wrap wrap_ = Wrap::Repeat;
    mutable std::vector<Pixel> pixels_;
    std::string file_;  // encoded; empty once the pixels have been changed
};

}  // namespace engine
