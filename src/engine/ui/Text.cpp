/*
 * Lays out a text and turns it into textured rectangles for the mesh. Setters only store a value
 * and mark what is outdated; the work is done when the text is measured or drawn. The text is
 * first read into units, then broken into lines for the width in question, and `PlaceLines` gives
 * each shown line its start, on which the caret methods and the mesh build. They share one layout,
 * so its lines hold only until the next call that breaks them. Before drawing, the scale on the
 * screen decides whether the mesh is built anew.
 */
#include "engine/ui/Text.h"

#include <cmath>
#include <limits>

#include "engine/object/Runtime.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/GlyphAtlas.h"

namespace engine {
namespace {

float VerticalScale(const Matrix4& toWorld) { return Length(Xyz(toWorld.y)); }

}  // namespace

void Text::Describe(Type<Text>& type) {
    type.Base<Graphic>()
        .Property("text", &Text::GetText, &Text::SetText)
        .SettableInContent()
        .Property("font", &Text::FontIfSet, &Text::SetFont)
        .SettableInContent()
        .Property("fontSize", &Text::FontSize, &Text::SetFontSize)
        .SettableInContent()
        .Property("alignment", &Text::GetAlignment, &Text::SetAlignment)
        .SettableInContent()
        .Property("bold", &Text::Bold, &Text::SetBold)
        .SettableInContent()
        .Property("markup", &Text::Markup, &Text::SetMarkup)
        .SettableInContent()
        .Property("lineSpacing", &Text::LineSpacing, &Text::SetLineSpacing)
        .SettableInContent()
        .Property("wraps", &Text::Wraps, &Text::SetWraps)
        .SettableInContent()
        .Property("cutsOff", &Text::CutsOffLines, &Text::SetCutsOffLines)
        .SettableInContent()
        .Property("alignsByGeometry", &Text::AlignsByGeometry, &Text::SetAlignsByGeometry)
        .SettableInContent()
        .Property("preferredWidth", &Text::PreferredWidth)
        .Property("preferredHeight", &Text::PreferredHeight);
}

// Doesn't mark the layout as outdated, since `UpdateLayoutText` compares the text itself.
void Text::SetText(const std::string& text) {
    if (text_ == text || Runtime::RefuseOtherThread("change a text")) return;
    text_ = text;
    MarkChanged();
}

// For the values that `Read` takes in. Alignment, spacing, wrapping and cutting off are applied
// anew whenever lines are placed, so for them `MarkChanged` is enough.
void Text::MarkLayoutChanged() {
    isLayoutOutdated_ = true;
    MarkChanged();
}

void Text::SetFont(Ptr<Font> font) {
    font_ = std::move(font);
    MarkLayoutChanged();
}

void Text::SetFontSize(float size) {
    if (size_ == size) return;
    size_ = size;
    MarkLayoutChanged();
}

void Text::SetBold(bool bold) {
    bold_ = bold;
    MarkLayoutChanged();
}

void Text::SetMarkup(bool markup) {
    markup_ = markup;
    MarkLayoutChanged();
}

void Text::SetAlignment(Alignment alignment) {
    alignment_ = alignment;
    MarkChanged();
}

void Text::SetLineSpacing(float spacing) {
    lineSpacing_ = spacing;
    MarkChanged();
}

void Text::SetWraps(bool wraps) {
    wraps_ = wraps;
    MarkChanged();
}

void Text::SetCutsOffLines(bool cutsOff) {
    cutsOff_ = cutsOff;
    MarkChanged();
}

void Text::SetAlignsByGeometry(bool byGeometry) {
    alignsByGeometry_ = byGeometry;
    MarkChanged();
}

// --- Measures

void Text::UpdateLayoutText() {
    const std::string& text = ShownText();
    if (!isLayoutOutdated_ && text == layoutText_) return;
    isLayoutOutdated_ = false;
    layoutText_ = text;
    layout_.Read(layoutText_, font_ ? font_ : Font::Standard(), size_, bold_, markup_);
}

float Text::PreferredWidth() {
    UpdateLayoutText();
    layout_.BreakLines(std::numeric_limits<float>::infinity());
    return layout_.Width();
}

float Text::PreferredHeight() {
    UpdateLayoutText();
    if (layout_.Units().empty()) return 0;
    // Wrapped text is as high as its present width makes it, so the width has to be settled first.
    layout_.BreakLines(wraps_ ? Rectangle().Size().x : std::numeric_limits<float>::infinity());
    return layout_.Height(lineSpacing_, layout_.Lines().size());
}

const std::vector<Text::LineStart>& Text::PlaceLines() {
    UpdateLayoutText();
    Rect area = Rectangle().Area();
    layout_.BreakLines(wraps_ ? area.width : std::numeric_limits<float>::infinity());
    const auto& lines = layout_.Lines();

    // The first line is kept however low the area is. In 50 units, two lines of 20 at a spacing of
    // 1 fit; a third would need 40 + 18.
    size_t count = 0;
    for (float below = 0; count < lines.size(); ++count) {
        // A line still fits when up to a tenth of its height sticks out.
        if (cutsOff_ && count > 0 && below + lines[count].height * 0.9f > area.height) break;
        below += lines[count].height * lineSpacing_;
    }
    // The values run in rows of three from the top left: 5 gives 5 % 3 = 2, the right edge, and 5
    // / 3 = 1, halfway down.
    auto alignment = static_cast<int>(alignment_);
    float shareFromLeft = static_cast<float>(alignment % 3) / 2, shareFromTop = static_cast<float>(alignment / 3) / 2;
    float top = area.y + area.height - (area.height - layout_.Height(lineSpacing_, count)) * shareFromTop;
    lineStarts_.clear();
    for (size_t i = 0; i < count; ++i) {
        const TextLayout::Line& line = lines[i];
        float left = alignsByGeometry_ ? line.left : 0, width = alignsByGeometry_ ? line.right - line.left : line.width;
        float x = area.x + (area.width - width) * shareFromLeft - left;
        // Ink at the left edge begins on the first whole pixel inside: else a clip area may cut off its first column.
        if (alignsByGeometry_ && shareFromLeft == 0 && drawnPixelsPerUnit_ > 0)
            x = (std::ceil(area.x * drawnPixelsPerUnit_ - 0.01f) - std::floor(left * drawnPixelsPerUnit_)) /
                drawnPixelsPerUnit_;
        lineStarts_.push_back({x, top - line.ascent});
        top -= line.height * lineSpacing_;
    }
    return lineStarts_;
}

// An index at the end of a line counts as the start of the next one. On the last placed line it
// gives the place behind the last unit, and so do indices of lines that were cut off.
Vec2 Text::PenAt(size_t utf16Index) {
    const auto& starts = PlaceLines();
    const auto& units = layout_.Units();
    for (size_t i = 0; i < starts.size(); ++i) {
        const TextLayout::Line& line = layout_.Lines()[i];
        if (utf16Index >= line.end && i + 1 < starts.size()) continue;
        if (utf16Index < line.end) return {starts[i].x + units[utf16Index].x, starts[i].base};
        float x = line.end > line.first ? units[line.end - 1].x + units[line.end - 1].advance : 0;
        return {starts[i].x + x, starts[i].base};
    }
    return {};
}

// Points above the text count for the first line and points below it for the last placed one.
// Within a line the caret goes to the nearer side of a unit: one at x 10 with an advance of 8 is
// split at 14.
size_t Text::CaretIndexAt(Vec2 point) {
    const auto& starts = PlaceLines();
    const auto& units = layout_.Units();
    size_t row = 0;
    while (row + 1 < starts.size()) {
        const TextLayout::Line& line = layout_.Lines()[row];
        if (point.y >= starts[row].base + line.ascent - line.height) break;
        ++row;
    }
    const TextLayout::Line& line = layout_.Lines()[row];
    for (size_t i = line.first; i < line.end; ++i) {
        // Stays before the break, as the index behind it belongs to the next line.
        if (units[i].kind == TextLayout::Unit::Kind::LineBreak) return i;
        if (units[i].advance > 0 && point.x < starts[row].x + units[i].x + units[i].advance / 2) return i;
    }
    return line.end;
}

// --- Drawing

float Text::ComputePixelsPerUnit() const {
    auto* canvas = static_cast<Canvas*>(Owner().FindAbove(TypeOf<Canvas>()));
    return VerticalScale(Rectangle().ToWorld()) * (canvas ? canvas->PixelsPerWorldUnit() : 1);
}

void Text::OnBeforeDrawing(float pixelsPerWorldUnit) {
    float pixelsPerUnit = VerticalScale(Rectangle().ToWorld()) * pixelsPerWorldUnit;
    if (!(pixelsPerUnit > 1e-4f)) return;  // scaled to nothing
    bool isSteady = std::abs(pixelsPerUnit - lastPixelsPerUnit_) <= pixelsPerUnit * 0.001f;
    lastPixelsPerUnit_ = pixelsPerUnit;
    if (drawnPixelsPerUnit_ > 0) {
        // While the text grows or shrinks, its glyphs are only stretched, to twice their size at most.
        float ratio = pixelsPerUnit / drawnPixelsPerUnit_;
        // Drawn for 2 pixels a unit and growing through 2.6, the text stays stretched by 1.3; once
        // the scale rests between two calls, it is drawn anew. A new atlas generation forces that
        // at any scale, as the mesh holds places in the old one.
        bool isSharpEnough = std::abs(ratio - 1) < 0.004f || (!isSteady && ratio < 2);
        if (isSharpEnough && atlasGeneration_ == Shared<GlyphAtlas>().Generation()) return;
    }
    drawnPixelsPerUnit_ = pixelsPerUnit;
    Graphic::SetVerticesDirty();
}

void Text::BuildMesh(UiMesh& mesh) {
    // `PlaceLines` below reads this scale, so it has to be set first, also when the mesh is built
    // before the first `OnBeforeDrawing`.
    if (drawnPixelsPerUnit_ <= 0) drawnPixelsPerUnit_ = ComputePixelsPerUnit();
    if (!(drawnPixelsPerUnit_ > 1e-4f)) drawnPixelsPerUnit_ = 1;
    float pixelsPerUnit = drawnPixelsPerUnit_;
    auto& atlas = Shared<GlyphAtlas>();
    // Noted before glyphs are looked up: if that starts a new generation, the next
    // `OnBeforeDrawing` sees a difference and builds again.
    atlasGeneration_ = atlas.Generation();
    const auto& starts = PlaceLines();
    const auto& units = layout_.Units();
    // `PlaceLines` doesn't cut off the first line, so a layout with lines has a last placed one
    // here. Each unit takes six vertices.
    mesh.reserve(mesh.size() + layout_.Lines()[starts.size() - 1].end * 6);
    auto onPixel = [pixelsPerUnit](float value) { return std::round(value * pixelsPerUnit) / pixelsPerUnit; };

    for (size_t row = 0; row < starts.size(); ++row) {
        const TextLayout::Line& line = layout_.Lines()[row];
        float base = onPixel(starts[row].base);
        for (size_t i = line.first; i < line.end; ++i) {
            const TextLayout::Unit& unit = units[i];
            const TextLayout::Style& style = layout_.StyleOf(unit);
            Color color = GetColor();
            // The text's own alpha stays a factor, so parts with a colour of their own fade with
            // the rest.
            if (style.color) color = {style.color->r, style.color->g, style.color->b, style.color->a * color.a};
            float pen = onPixel(starts[row].x + unit.x);
            // Starts with no size: a unit that has nothing to show still adds its six vertices.
            Rect area{pen, base, 0, 0}, uv;
            if (unit.kind == TextLayout::Unit::Kind::Glyph && unit.glyph->right > unit.glyph->left && style.size > 0) {
                // For size 20 at 1.5 pixels a unit, 30 pixels are wanted; if the atlas offers 30,
                // each pixel of the picture covers 1/1.5 of a unit.
                float wantedSize = style.size * pixelsPerUnit, drawnSize = GlyphAtlas::NearestSize(wantedSize);
                // One pixel of the picture is one pixel of the screen, except for very small and very large letters,
                // which are scaled.
                float scale = std::abs(drawnSize - wantedSize) <= 1 ? 1 / pixelsPerUnit : style.size / drawnSize;
                GlyphAtlas::GlyphAreas areas = atlas.FindOrDraw(*unit.glyph, drawnSize, style.bold);
                if (areas.area.width > 0) {
                    uv = areas.uv;
                    area = {pen + areas.area.x * scale, base + areas.area.y * scale, areas.area.width * scale,
                            areas.area.height * scale};
                }
            } else if (unit.kind == TextLayout::Unit::Kind::Square) {
                Vec2 solid = atlas.SolidUv();
                uv = {solid.x, solid.y, 0, 0};
                // Hangs an eighth of its size below the base line: at size 16 it reaches from -2
                // to 14.
                area = {pen, base - style.size / 8, style.size, style.size};
            }
            float right = area.x + area.width, top = area.y + area.height;
            float uvRight = uv.x + uv.width, uvTop = uv.y + uv.height;
            UiVertex topLeft{{area.x, top, 0}, {uv.x, uvTop}, color};
            UiVertex topRight{{right, top, 0}, {uvRight, uvTop}, color};
            UiVertex bottomRight{{right, area.y, 0}, {uvRight, uv.y}, color};
            UiVertex bottomLeft{{area.x, area.y, 0}, {uv.x, uv.y}, color};
            // Two triangles, both clockwise with y upwards, that share the diagonal from top left
            // to bottom right.
            mesh.insert(mesh.end(), {topLeft, topRight, bottomRight, bottomRight, bottomLeft, topLeft});
        }
    }
}

}  // namespace engine
