/*
 * Holds a picture as decoded pixels, as the encoded file, or as both. While `file_` is there,
 * `pixels_` is a cache that Pixels fills and DropCachedPixels empties; once Write has changed the
 * pixels, they are the sole copy and the file is dropped. Changes of size or filter raise the
 * version by themselves, while written pixels wait for Apply.
 */
#include "engine/render/Texture.h"

#include <algorithm>
#include <stdexcept>

#include "engine/assets/AssetReader.h"
#include "engine/base/Log.h"
#include "engine/render/ImageFile.h"
#include "engine/text/Format.h"

namespace engine {
namespace {

// The part of a rectangle that lies within a picture, in the coordinates of both.
struct Overlap {
    int32_t x, y, width, height;  // in the picture
    int32_t fromX, fromY;         // in the rectangle
};

// For a picture 4 wide, x = -2 and width = 5 give left 0 and right 3: three pixels, starting at 2
// in the rectangle. The sums are made in 64 bits, since x + width can overflow 32. Without an
// overlap everything is 0, so the callers' loops don't run.
Overlap Clip(const Texture& texture, int32_t x, int32_t y, int32_t width, int32_t height) {
    int64_t left = std::max(x, 0), bottom = std::max(y, 0);
    int64_t right = std::min<int64_t>(int64_t{x} + width, texture.Width());
    int64_t top = std::min<int64_t>(int64_t{y} + height, texture.Height());
    if (right <= left || top <= bottom) return {};
    return {int32_t(left),         int32_t(bottom),   int32_t(right - left),
            int32_t(top - bottom), int32_t(left - x), int32_t(bottom - y)};
}

}  // namespace

void Texture::Describe(Type<Texture>& type) {
    type.Base<Asset>()
        .Constructor<int32_t, int32_t>()
        .Property("width", &Texture::Width)
        .Property("height", &Texture::Height)
        .Property("filter", &Texture::GetFilter, &Texture::SetFilter)
        .Property("wrap", &Texture::GetWrap, &Texture::SetWrap)
        .Methods<&Texture::Apply>();
}

void Texture::AddReaders(AssetReaders& readers) {
    for (const char* extension : {".png", ".jpg", ".jpeg"}) {
        readers.Add(
            extension,
            [](const AssetSource& source) {
                auto texture = New<Texture>();
                // The bytes are copied because they are decoded later, when the source may be
                // gone.
                texture->DecodeOnDemand(std::string(source.bytes));
                texture->SetFilter(Filter::Mipmaps);
                return texture;
            },
            AssetReaders::ReaderThread::AnyThread);
    }
}

Texture::Texture(int32_t width, int32_t height) {
    SetSizeOnly(width, height);
    // Uses the members, not the parameters, because SetSizeOnly may have clamped them.
    pixels_.resize(size_t(width_) * height_);
}

void Texture::SetSizeOnly(int32_t width, int32_t height) {
    width_ = std::clamp(width, 0, MaxImageSide);
    height_ = std::clamp(height, 0, MaxImageSide);
    ++version_;
}

bool Texture::Decode(std::span<const uint8_t> fileBytes) {
    std::string_view content(reinterpret_cast<const char*>(fileBytes.data()), fileBytes.size());
    auto size = ReadImageSize(content);
    if (!size) return false;
    std::vector<Pixel> pixels = DecodeImageOrEmpty(content);
    if (pixels.empty()) return false;
    // Nothing is changed before this line, so a failed decoding leaves the old picture intact.
    pixels_ = std::move(pixels);
    file_.clear();
    SetSizeOnly(size->width, size->height);
    return true;
}

void Texture::DecodeOnDemand(std::string fileBytes) {
    auto size = ReadImageSize(fileBytes);
    if (!size) throw std::runtime_error("neither a PNG nor a JPEG image");
    if (std::max(size->width, size->height) > MaxImageSide)
        throw std::runtime_error(Format("too large with {0} x {1} pixels; a side can have {2} at most", size->width,
                                        size->height, MaxImageSide));
    file_ = std::move(fileBytes);
    // Old pixels have to go, or Pixels would return them and not decode the new file.
    pixels_.clear();
    SetSizeOnly(size->width, size->height);
}

const std::vector<Pixel>& Texture::Pixels() const {
    if (pixels_.empty() && !file_.empty()) {
        pixels_ = DecodeImageOrEmpty(file_);
        if (pixels_.empty()) {
            log::Error("texture " + Name() + " is damaged");
            // Transparent pixels take the place of the damaged picture. As the cache is then
            // filled, later calls don't decode and log again until it is dropped.
            pixels_.resize(size_t(width_) * height_);
        }
    }
    return pixels_;
}

std::vector<Pixel> Texture::Read(int32_t x, int32_t y, int32_t width, int32_t height) const {
    // A negative width or height counts as 0 and gives an empty result.
    std::vector<Pixel> result(size_t(std::max(width, 0)) * std::max(height, 0));
    const std::vector<Pixel>& pixels = Pixels();
    Overlap part = Clip(*this, x, y, width, height);
    if (pixels.empty()) return result;
    for (int32_t row = 0; row < part.height; ++row) {
        // Rows are `width_` apart in the picture but `width` apart in the result, so the two
        // offsets are worked out separately.
        std::copy_n(&pixels[size_t(part.y + row) * width_ + part.x], part.width,
                    &result[size_t(part.fromY + row) * width + part.fromX]);
    }
    return result;
}

void Texture::Write(int32_t x, int32_t y, int32_t width, int32_t height, std::span<const Pixel> pixels) {
    // Checked before anything is changed, for the whole rectangle, even if parts of it lie outside
    // of the picture.
    if (pixels.size() < size_t(std::max(width, 0)) * std::max(height, 0))
        throw std::invalid_argument("fewer pixels than the rectangle has");
    Overlap part = Clip(*this, x, y, width, height);
    // The call also decodes a file that has been put off, so that the pixels around the rectangle
    // are kept.
    if (Pixels().empty()) return;
    for (int32_t row = 0; row < part.height; ++row) {
        std::copy_n(&pixels[size_t(part.fromY + row) * width + part.fromX], part.width,
                    &pixels_[size_t(part.y + row) * width_ + part.x]);
    }
    // If the file stayed, DropCachedPixels would free the changed pixels and the next read would
    // bring back the old picture.
    file_.clear();
}

void Texture::SetFilter(Filter filter) {
    // Setting the same filter again must not raise the version, which would cause another upload.
    if (filter_ == filter) return;
    filter_ = filter;
    ++version_;
}

void Texture::SetWrap(Wrap wrap) { wrap_ = wrap; }

void Texture::DropCachedPixels() const {
    // Swapping with an empty vector gives the memory back; `clear` would keep the capacity.
    if (!file_.empty()) std::vector<Pixel>().swap(pixels_);
}

void Texture::Release() {
    std::vector<Pixel>().swap(pixels_);
    std::string().swap(file_);
    // Width and height stay as they were, but Pixels is empty from here on, so Read gives
    // transparent pixels and Write changes nothing.
    ++version_;
    Asset::Release();
}

}  // namespace engine
