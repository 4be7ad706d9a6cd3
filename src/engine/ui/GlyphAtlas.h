// The one texture that all texts are drawn from: pictures of characters, each drawn at the size at which the screen
// shows it. It fills up as texts need more; texts are made anew when its contents move.
#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "engine/math/Vector.h"
#include "engine/ui/Font.h"

namespace engine {

class GlyphAtlas {
public:
    GlyphAtlas();

    // Where the picture of a glyph is in the texture (0 to 1), and where it is drawn, in pixels from the pen.
    struct GlyphAreas {
        Rect uv;
        Rect area;
    };
    // Returns the place of a glyph's picture, which is drawn first if it is new. All pictures reach at least from the
    // base line to the height of capitals, so neighbours on one line always overlap in height: a glyph that lies wholly
    // below its neighbour is on another line.
    GlyphAreas FindOrDraw(const Font::Glyph& glyph, float pixelsPerEm, bool bold);
    // Returns the nearest size at which glyphs are drawn. There are only certain sizes, so that a growing text doesn't
    // fill the texture.
    static float NearestSize(float pixelsPerEm);

    // Returns a texture coordinate amid fully covered pixels, with which plain areas are drawn.
    Vec2 SolidUv() const;
    // Changes when the texture has grown or was emptied: the areas that glyphs had in it are no longer valid then.
    uint32_t Generation() const { return generation_; }

    // The content of the texture, for the window: one byte per pixel, rows from the bottom up. The height may grow.
    int32_t Width() const { return width; }
    int32_t Height() const { return height_; }
    const std::vector<uint8_t>& Coverage() const { return coverage_; }
    // The rows that have changed since the last call.
    struct Rows {
        int32_t first = 0, count = 0;
    };
    Rows TakeChangedRows();

private:
    static constexpr int32_t width = 2048;
    static constexpr int32_t maxHeight = 4096;
    static constexpr int32_t gap = 1;  // pixels between two pictures, so that smoothing doesn't mix them

    // A row of pictures of similar height.
    struct Shelf {
        int32_t y, height, used;
    };
    struct Entry {
        int16_t x, y, width, height;
        int16_t left, bottom;
    };

    void Clear();
    Vec2 Reserve(int32_t pictureWidth, int32_t pictureHeight);
    void MarkRowsChanged(int32_t first, int32_t count);

    int32_t height_ = 512;
    std::vector<uint8_t> coverage_;
    std::vector<Shelf> shelves_;
    std::unordered_map<uint64_t, Entry> entries_;
    uint32_t generation_ = 1;
    int32_t changedFrom_ = 0, changedTo_ = 0;
};

}  // namespace engine
