/*
 * Turns the items of the immediate UI into one UiPicture made of colored quads. Boxes and glyphs
 * all sample the glyph atlas, so a single batch can draw everything in the order of the items.
 * Build sets the screen's height before AddText uses it to turn positions counted from the top
 * into ones from the bottom, and raises the picture's version so that GpuMeshes copies it again.
 */
#include "engine/window/ImmediatePicture.h"

#include <cmath>

#include "engine/device/Device.h"
#include "engine/object/Runtime.h"
#include "engine/ui/GlyphAtlas.h"

namespace engine {

void ImmediatePicture::Build() {
    const auto& items = Shared<ImmediateUi>().Items();
    // When the last items vanish, one more build empties the picture; after that there is nothing
    // to do.
    if (items.empty() && picture_.corners.empty()) return;
    ++picture_.version;
    picture_.corners.clear();
    picture_.batches.clear();
    screenHeight_ = static_cast<float>(Shared<Device>().screenHeight);
    for (const auto& item : items) {
        if (item.kind != ImmediateUi::Item::Kind::Label) {
            bool isButton = item.kind == ImmediateUi::Item::Kind::Button;
            // A uv area without width and height makes all corners sample the same solid spot.
            Vec2 solid = Shared<GlyphAtlas>().SolidUv();
            // On a screen 1080 high, a box at y 20 with height 30 gets its lower edge at 1030. The
            // text is added after it and so lies on top.
            AddQuad({item.area.x, screenHeight_ - item.area.y - item.area.height, item.area.width, item.area.height},
                    {solid.x, solid.y, 0, 0}, isButton ? Color{0.25f, 0.3f, 0.4f, 0.9f} : Color{0, 0, 0, 0.6f});
        }
        AddText(item);
    }
    picture_.batches.push_back({.texture = nullptr,
                                .usesGlyphAtlas = true,
                                .material = nullptr,
                                .clip = std::nullopt,
                                .first = 0,
                                .count = static_cast<uint32_t>(picture_.corners.size())});
}

// Adds an item's text: from the top left of its area, or in the middle of a button.
void ImmediatePicture::AddText(const ImmediateUi::Item& item) {
    const Ptr<Font>& font = Font::Standard();
    if (!font || item.text.empty()) return;
    auto& atlas = Shared<GlyphAtlas>();
    // Layout and glyphs have to use the same size, or the spacing wouldn't fit the drawn glyphs.
    float size = GlyphAtlas::NearestSize(item.size);
    layout_.Read(item.text, font, size, false, false);
    // A label keeps each line whole, beyond its area if need be.
    layout_.BreakLines(item.kind == ImmediateUi::Item::Kind::Label ? 1e6f : item.area.width);
    bool isCentered = item.kind == ImmediateUi::Item::Kind::Button;
    float top = screenHeight_ - item.area.y;
    // Half of the spare height goes above the text: an area of 30 with text of 20 moves it down by
    // 5.
    if (isCentered) top -= (item.area.height - layout_.Height(1, layout_.Lines().size())) / 2;
    for (const auto& line : layout_.Lines()) {
        // Whole pixels keep the glyphs from being blurred between two.
        float left = std::round(item.area.x + (isCentered ? (item.area.width - line.width) / 2 : 0));
        float base = std::round(top - line.ascent);
        top -= line.height;
        for (size_t i = line.first; i < line.end; ++i) {
            const auto& unit = layout_.Units()[i];
            // Glyphs without width have nothing to draw, but unit.x of the others already allows
            // for them.
            if (unit.kind != TextLayout::Unit::Kind::Glyph || unit.glyph->right <= unit.glyph->left) continue;
            GlyphAtlas::GlyphAreas areas = atlas.FindOrDraw(*unit.glyph, size, false);
            AddQuad(
                {left + std::round(unit.x) + areas.area.x, base + areas.area.y, areas.area.width, areas.area.height},
                areas.uv, item.color);
        }
    }
}

void ImmediatePicture::AddQuad(const Rect& area, const Rect& uv, const Color& color) {
    std::array<uint8_t, 4> bytes{ToByte(color.r), ToByte(color.g), ToByte(color.b), ToByte(color.a)};
    // Two triangles that share a diagonal, with all six corners written out, as pictures have no
    // index list.
    for (auto [x, y] : {std::pair{0, 0}, {0, 1}, {1, 1}, {1, 1}, {1, 0}, {0, 0}}) {
        auto across = static_cast<float>(x), up = static_cast<float>(y);
        picture_.corners.push_back({{area.x + across * area.width, area.y + up * area.height, 0},
                                    {uv.x + across * uv.width, uv.y + up * uv.height},
                                    bytes});
    }
}

}  // namespace engine
