/*
 * Turns pixels into three-byte RGB rows from the top down, dropping alpha, and has stb_image_write
 * save them.
 */
#include "engine/window/PngFile.h"

#include <stdexcept>

#define STB_IMAGE_WRITE_STATIC
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb_image_write.h>

namespace engine {

void WritePng(const std::string& path, int32_t width, int32_t height, std::span<const Pixel> pixelsBottomUp) {
    std::vector<uint8_t> rows;
    rows.reserve(pixelsBottomUp.size() * 3);
    // With a height of 2, y is 1 and then 0, so the last row given becomes the top one.
    for (int32_t y = height; y-- > 0;) {
        for (const Pixel& pixel : pixelsBottomUp.subspan(size_t(y) * width, static_cast<size_t>(width)))
            rows.insert(rows.end(), {pixel.r, pixel.g, pixel.b});
    }
    if (width <= 0 || height <= 0 || !stbi_write_png(path.c_str(), width, height, 3, rows.data(), width * 3))
        throw std::runtime_error("the picture could not be written to " + path);
}

}  // namespace engine
