/*
 * Turns the bytes of an image file into pixels, with the bottom row first. Reading first looks for
 * the mark of packed pixels; bytes that ReadPackedSize turns down go to stb_image, which is
 * compiled into this file for PNG and JPEG. PackImageOrEmpty runs the same decoding and writes the
 * result as a PixelsHeader and one LZ4 block, the form that UnpackPixels takes apart again.
 */
#include "engine/render/ImageFile.h"

#include <algorithm>
#include <cstring>
#include <memory>

#include "engine/codec/CodecError.h"
#include "engine/codec/Lz4.h"
#include "engine/text/Encoding.h"

#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_STATIC
#define STBI_ONLY_PNG
#define STBI_ONLY_JPEG
#define STBI_NO_STDIO
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-function"
#include <stb_image.h>
#pragma GCC diagnostic pop

namespace engine {
namespace {

// The start of a file of packed pixels. Numbers are little-endian, as in memory. One LZ4 block follows, with the rows
// from the bottom up.
struct PixelsHeader {
    char mark[8] = {'p', 'i', 'x', 'e', 'l', 's', ' ', '1'};
    uint32_t width = 0, height = 0;
};

// Returns none if the file is something else, or claims more than its size can hold.
std::optional<ImageSize> ReadPackedSize(std::string_view fileBytes) {
    // `expected` keeps its default values, so its mark is the one to compare with.
    PixelsHeader expected, fileHeader;
    if (fileBytes.size() < sizeof expected) return std::nullopt;
    std::memcpy(&fileHeader, fileBytes.data(), sizeof fileHeader);
    if (std::memcmp(fileHeader.mark, expected.mark, sizeof expected.mark) != 0) return std::nullopt;
    // This bound also keeps the casts to int32_t below in range.
    if (std::max(fileHeader.width, fileHeader.height) > uint32_t{MaxImageSide}) return std::nullopt;
    // Checked before UnpackPixels reserves memory, so a short file that claims a huge picture
    // costs nothing.
    if (uint64_t{fileHeader.width} * fileHeader.height * sizeof(Pixel) > fileBytes.size() * Lz4MaxUnpackedPerByte)
        return std::nullopt;
    return ImageSize{int32_t(fileHeader.width), int32_t(fileHeader.height)};
}

std::vector<Pixel> UnpackPixels(ImageSize size, std::string_view fileBytes) {
    std::vector<Pixel> pixels(size_t(size.width) * size.height);
    std::span<uint8_t> bytes(reinterpret_cast<uint8_t*>(pixels.data()), pixels.size() * sizeof(Pixel));
    try {
        // The block has to fill the picture to the last byte; a shorter result counts as broken,
        // like a CodecError.
        if (DecompressLz4(BytesOf(fileBytes.substr(sizeof(PixelsHeader))), bytes) == bytes.size()) return pixels;
    } catch (const CodecError&) {
    }
    return {};
}

}  // namespace

std::optional<ImageSize> ReadImageSize(std::string_view fileBytes) {
    if (auto size = ReadPackedSize(fileBytes)) return size;
    ImageSize size;
    int channels = 0;
    auto* bytes = reinterpret_cast<const stbi_uc*>(fileBytes.data());
    if (!stbi_info_from_memory(bytes, int(fileBytes.size()), &size.width, &size.height, &channels)) return std::nullopt;
    return size;
}

std::vector<Pixel> DecodeImageOrEmpty(std::string_view fileBytes) {
    if (auto size = ReadPackedSize(fileBytes)) return UnpackPixels(*size, fileBytes);
    // The size is read from the start of the file before anything is decoded. A side of 8192
    // passes, 8193 does not.
    if (auto size = ReadImageSize(fileBytes); !size || std::max(size->width, size->height) > MaxImageSide) return {};
    int width = 0, height = 0, channels = 0;
    auto* bytes = reinterpret_cast<const stbi_uc*>(fileBytes.data());
    // The 4 asks for four channels whatever the file has; `channels` only receives the file's own
    // count.
    std::unique_ptr<stbi_uc, void (*)(void*)> decoded(
        stbi_load_from_memory(bytes, int(fileBytes.size()), &width, &height, &channels, 4), stbi_image_free);
    if (!decoded) return {};
    std::vector<Pixel> pixels(size_t(width) * height);
    // stb_image puts the top row first, so the rows are turned over: with a height of 3, row 0
    // goes to 2 and row 2 to 0.
    for (int row = 0; row < height; ++row)
        std::memcpy(&pixels[size_t(width) * (height - 1 - row)], decoded.get() + size_t(width) * row * 4, width * 4);
    return pixels;
}

std::string PackImageOrEmpty(std::string_view fileBytes) {
    auto size = ReadImageSize(fileBytes);
    std::vector<Pixel> pixels = DecodeImageOrEmpty(fileBytes);
    if (!size || pixels.empty()) return {};
    PixelsHeader header;
    header.width = uint32_t(size->width);
    header.height = uint32_t(size->height);
    std::span<const uint8_t> bytes(reinterpret_cast<const uint8_t*>(pixels.data()), pixels.size() * sizeof(Pixel));
    // Makes room for the worst case; the resize below cuts the buffer down to the bytes that
    // CompressLz4 has written.
    std::vector<uint8_t> packed(sizeof header + MaxCompressedLz4Size(bytes.size()));
    std::memcpy(packed.data(), &header, sizeof header);
    packed.resize(sizeof header + CompressLz4(bytes, std::span(packed).subspan(sizeof header)));
    return std::string(CharsOf(packed));
}

}  // namespace engine
