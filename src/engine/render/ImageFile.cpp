#include "engine/render/ImageFile.h"

#include <algorithm>
#include <cstring>
#include <memory>

#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_STATIC
#define STBI_ONLY_PNG
#define STBI_ONLY_JPEG
#define STBI_NO_STDIO
#define STBI_MAX_DIMENSIONS 16384
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-function"
#include <stb_image.h>
#pragma GCC diagnostic pop

namespace engine {

std::optional<ImageSize> SizeOfImage(std::string_view file) {
    ImageSize size;
    int channels = 0;
    auto* bytes = reinterpret_cast<const stbi_uc*>(file.data());
    if (!stbi_info_from_memory(bytes, int(file.size()), &size.width, &size.height, &channels)) return std::nullopt;
    return size;
}

std::vector<Pixel> DecodeImage(std::string_view file) {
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

}  // namespace engine
