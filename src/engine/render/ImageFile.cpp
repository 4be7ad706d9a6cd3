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
std::optional<ImageSize> SizeOfPixels(std::string_view file) {
    PixelsHeader header, read;
    if (file.size() < sizeof header) return std::nullopt;
    std::memcpy(&read, file.data(), sizeof read);
    if (std::memcmp(read.mark, header.mark, sizeof header.mark) != 0) return std::nullopt;
    if (std::max(read.width, read.height) > uint32_t{LargestSide}) return std::nullopt;
    if (uint64_t{read.width} * read.height * sizeof(Pixel) > file.size() * Lz4MostPerByte) return std::nullopt;
    return ImageSize{int32_t(read.width), int32_t(read.height)};
}

std::vector<Pixel> UnpackPixels(ImageSize size, std::string_view file) {
    std::vector<Pixel> pixels(size_t(size.width) * size.height);
    std::span<uint8_t> bytes(reinterpret_cast<uint8_t*>(pixels.data()), pixels.size() * sizeof(Pixel));
    try {
        if (DecompressLz4(BytesOf(file.substr(sizeof(PixelsHeader))), bytes) == bytes.size()) return pixels;
    } catch (const CodecError&) {
    }
    return {};
}

}  // namespace

std::optional<ImageSize> SizeOfImage(std::string_view file) {
    if (auto size = SizeOfPixels(file)) return size;
    ImageSize size;
    int channels = 0;
    auto* bytes = reinterpret_cast<const stbi_uc*>(file.data());
    if (!stbi_info_from_memory(bytes, int(file.size()), &size.width, &size.height, &channels)) return std::nullopt;
    return size;
}

std::vector<Pixel> DecodeImage(std::string_view file) {
    if (auto size = SizeOfPixels(file)) return UnpackPixels(*size, file);
    if (auto size = SizeOfImage(file); !size || std::max(size->width, size->height) > LargestSide) return {};
    int width = 0, height = 0, channels = 0;
    auto* bytes = reinterpret_cast<const stbi_uc*>(file.data());
    std::unique_ptr<stbi_uc, void (*)(void*)> decoded(
        stbi_load_from_memory(bytes, int(file.size()), &width, &height, &channels, 4), stbi_image_free);
    if (!decoded) return {};
    std::vector<Pixel> pixels(size_t(width) * height);
    for (int row = 0; row < height; ++row)
        std::memcpy(&pixels[size_t(width) * (height - 1 - row)], decoded.get() + size_t(width) * row * 4, width * 4);
    return pixels;
}

std::string PackImage(std::string_view file) {
    auto size = SizeOfImage(file);
    std::vector<Pixel> pixels = DecodeImage(file);
    if (!size || pixels.empty()) return {};
    PixelsHeader header;
    header.width = uint32_t(size->width);
    header.height = uint32_t(size->height);
    std::span<const uint8_t> bytes(reinterpret_cast<const uint8_t*>(pixels.data()), pixels.size() * sizeof(Pixel));
    std::vector<uint8_t> packed(sizeof header + Lz4Bound(bytes.size()));
    std::memcpy(packed.data(), &header, sizeof header);
    packed.resize(sizeof header + CompressLz4(bytes, std::span(packed).subspan(sizeof header)));
    return std::string(CharsOf(packed));
}

}  // namespace engine
