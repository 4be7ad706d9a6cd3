// Decodes PNG and JPEG files.
#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "engine/render/Texture.h"

namespace engine {

struct ImageSize {
    int32_t width = 0, height = 0;
};

// Reads the file's head only; none when it is no image.
std::optional<ImageSize> SizeOfImage(std::string_view file);

// Rows from the bottom up; empty when the file is broken.
std::vector<Pixel> DecodeImage(std::string_view file);

}  // namespace engine
