// Writes pictures as PNG files.
#pragma once

#include <span>
#include <string>

#include "engine/render/Texture.h"

namespace engine {

// Writes pixels, whose rows go from the bottom up, as an opaque picture. Throws std::runtime_error when the file cannot
// be written.
void WritePng(const std::string& path, int32_t width, int32_t height, std::span<const Pixel> pixelsBottomUp);

}  // namespace engine
