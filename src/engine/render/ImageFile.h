// Reads pictures: PNG and JPEG files, and the packed pixels that the content packer makes of PNG files. Packed pixels
// are read in a fraction of the time; PNG files are smaller, and makers have them.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/render/Texture.h"

namespace engine {

// The greatest width and height of pictures and textures, in pixels: graphics cards take no more.
inline constexpr int32_t MaxImageSide = 8192;

struct ImageSize {
    int32_t width = 0, height = 0;
};

// Reads only the start of the file. Returns none if it is no image. The image may be larger than DecodeImageOrEmpty
// accepts.
std::optional<ImageSize> ReadImageSize(std::string_view fileBytes);

// Returns the pixels in rows from the bottom up; empty if the file is broken or its image too large.
std::vector<Pixel> DecodeImageOrEmpty(std::string_view fileBytes);

// Returns the same picture as packed pixels; empty if the file is broken.
std::string PackImageOrEmpty(std::string_view fileBytes);

}  // namespace engine
