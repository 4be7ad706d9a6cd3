/*
 * Packs glyph pictures into shelves, which are rows of equal height filled from left to right.
 * `FindOrDraw` looks a glyph up by font, index, size and weight; a new one is drawn, gets a place
 * from `Reserve` and is copied into `coverage_`. Changed rows are collected until
 * `TakeChangedRows` hands them over. When space runs out the texture first doubles in height and,
 * at its maximum, is emptied; both raise the generation, after which areas returned earlier no
 * longer fit.
 */
#include "engine/ui/GlyphAtlas.h"

#include <algorithm>
#include <cmath>

namespace engine {
namespace {

constexpr int32_t solidSize = 4;
constexpr float capitalHeight = 0.7f;  // their height in ems
constexpr float maxPixelsPerEm = 256;

}  // namespace

GlyphAtlas::GlyphAtlas() { Clear(); }

void GlyphAtlas::Clear() {
    coverage_.assign(size_t{width} * height_, 0);
    entries_.clear();
    shelves_.clear();
    // Texture coordinate (0, 0) stands for "shows nothing" and stays clear.
    shelves_.push_back({gap, solidSize, 2 * gap + solidSize});
    for (int32_t y = 0; y < solidSize; ++y) std::fill_n(&coverage_[size_t(gap + y) * width + gap], solidSize, 255);
    MarkRowsChanged(0, height_);
}

void GlyphAtlas::MarkRowsChanged(int32_t first, int32_t count) {
    // An empty range must take its start from the new rows, or the minimum would stay at 0.
    // Separate changes merge into one span: rows 10 to 20 and 100 to 110 give 10 to 110.
    if (changedFrom_ == changedTo_) changedFrom_ = first;
    changedFrom_ = std::min(changedFrom_, first);
    changedTo_ = std::max(changedTo_, first + count);
}

GlyphAtlas::Rows GlyphAtlas::TakeChangedRows() {
    Rows rows{changedFrom_, changedTo_ - changedFrom_};
    changedFrom_ = changedTo_ = 0;
    return rows;
}

Vec2 GlyphAtlas::SolidUv() const {
    float middle = gap + solidSize / 2.0f;
    return {middle / width, middle / static_cast<float>(height_)};
}

// Steps are half a pixel below 48 and two pixels from there on: 17.3 becomes 17.5 and 51.2 becomes
// 52.
float GlyphAtlas::NearestSize(float pixelsPerEm) {
    pixelsPerEm = std::clamp(pixelsPerEm, 4.0f, maxPixelsPerEm);
    float step = pixelsPerEm < 48 ? 0.5f : 2;
    return std::round(pixelsPerEm / step) * step;
}

Vec2 GlyphAtlas::Reserve(int32_t pictureWidth, int32_t pictureHeight) {
    // Rounding up to multiples of 4 lets pictures of similar height share a shelf: with the gap,
    // heights of 12 to 15 all need 16.
    int32_t neededWidth = pictureWidth + gap, neededHeight = (pictureHeight + gap + 3) / 4 * 4;
    int32_t top = gap;
    for (Shelf& shelf : shelves_) {
        if (shelf.height == neededHeight && shelf.used + neededWidth <= width) {
            shelf.used += neededWidth;
            return {static_cast<float>(shelf.used - neededWidth), static_cast<float>(shelf.y)};
        }
        top = std::max(top, shelf.y + shelf.height);
    }
    if (top + neededHeight > height_) {
        ++generation_;
        // Growing keeps all pixels in place, as the width stays the same, but texture coordinates
        // change because they are divided by the height.
        if (height_ < maxHeight) {
            height_ *= 2;
            coverage_.resize(size_t{width} * height_, 0);
            MarkRowsChanged(0, height_);
        } else {
            Clear();
        }
        return Reserve(pictureWidth, pictureHeight);
    }
    shelves_.push_back({top, neededHeight, gap + neededWidth});
    return {gap, static_cast<float>(top)};
}

GlyphAtlas::GlyphAreas GlyphAtlas::FindOrDraw(const Font::Glyph& glyph, float pixelsPerEm, bool bold) {
    // The size takes 15 bits in half pixels, so it should come from `NearestSize`; finer
    // differences would share an entry. Size 17.5 in bold gives 35 * 2 + 1 = 71 in the low 16
    // bits.
    uint64_t key = uint64_t{glyph.font->Id()} << 32 | uint64_t{glyph.index & 0xFFFF} << 16 |
                   static_cast<uint64_t>(pixelsPerEm * 2) << 1 | uint64_t{bold};
    auto found = entries_.find(key);
    if (found == entries_.end()) {
        Font::Picture picture = glyph.font->DrawGlyph(glyph.index, pixelsPerEm, bold);
        Entry entry{};
        // A glyph without pixels, such as a space, keeps an empty entry and isn't drawn again.
        if (picture.width > 0) {
            // Widens the area to reach from the base line to the capitals. At size 20, a dash with
            // bottom 5 and 2 rows gets 14 rows and is copied from the fifth row above the area's
            // bottom; the others stay clear.
            int32_t bottom = std::min(picture.bottom, 0);
            int32_t top = std::max(picture.bottom + picture.height,
                                   static_cast<int32_t>(std::lround(capitalHeight * pixelsPerEm)));
            // This may enlarge or empty the texture, so it must come before the copying and before
            // the height is read for the coordinates.
            Vec2 corner = Reserve(picture.width, top - bottom);
            entry = {static_cast<int16_t>(corner.x),      static_cast<int16_t>(corner.y),
                     static_cast<int16_t>(picture.width), static_cast<int16_t>(top - bottom),
                     static_cast<int16_t>(picture.left),  static_cast<int16_t>(bottom)};
            for (int32_t row = 0; row < picture.height; ++row) {
                std::copy_n(&picture.coverage[size_t(row) * picture.width], picture.width,
                            &coverage_[size_t(entry.y + picture.bottom - bottom + row) * width + entry.x]);
            }
            MarkRowsChanged(entry.y, entry.height);
        }
        found = entries_.emplace(key, entry).first;
    }
    const Entry& entry = found->second;
    auto atlasHeight = static_cast<float>(height_);
    return {{entry.x / float{width}, entry.y / atlasHeight, entry.width / float{width}, entry.height / atlasHeight},
            {float(entry.left), float(entry.bottom), float(entry.width), float(entry.height)}};
}

}  // namespace engine
