// Reads pictures: PNG and JPEG files, and the packed pixels that the content packer makes of PNG files. Those unpack in
// a fraction of the time; a PNG file is smaller and what makers write.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/render/Texture.h"

namespace engine {

// Of pictures and textures, in pixels: graphics cards take no more.
inline constexpr int32_t LargestSide = 8192;

struct ImageSize {
    int32_t width = 0, height = 0;
};

// Reads the file's head only; none when it is no image. It may be larger than what can be decoded.
std::optional<ImageSize> SizeOfImage(std::string_view file);

// Rows from the bottom up; empty when the file is broken.
std::vector<Pixel> DecodeImage(std::string_view file);

// The same picture as packed pixels; empty when the file is broken.
std::string PackImage(std::string_view file);

}  // namespace engine
