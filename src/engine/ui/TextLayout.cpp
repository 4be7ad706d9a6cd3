/*
 * Turns a text with markup into units and lines, in two stages. `Read` makes one entry for each
 * UTF-16 unit and notes its glyph, style, advance and whether a line may end before it; the styles
 * come from stacks of open tags. `BreakLines` then gives the units their places and closes each
 * line through `EndLine`, which measures it. So `Read` has to come first, and `Width` and `Height`
 * describe the lines of the last `BreakLines`.
 */
#include "engine/ui/TextLayout.h"

#include <algorithm>
#include <limits>

#include "engine/math/Color.h"
#include "engine/text/Encoding.h"
#include "engine/text/Numbers.h"
#include "engine/text/Text.h"

namespace engine {
namespace {

// Chinese is written without blanks: a line may end at any character, but not before closing punctuation and not behind
// an opening one.
constexpr char32_t firstIdeograph = 0x2E80;
// Hangul syllables and full-width forms count too. So a full-width comma (0xFF0C) is an ideograph
// here, and `MayBreak` has to sort out such marks itself.
bool IsIdeograph(char32_t c) {
    return (c >= firstIdeograph && c < 0xA000) || (c >= 0xAC00 && c < 0xD800) || (c >= 0xF900 && c < 0xFB00) ||
           (c >= 0xFE30 && c < 0xFE50) || (c >= 0xFF00 && c < 0xFFF0) || c >= 0x20000;
}
bool IsOneOf(char32_t c, std::u32string_view set) { return set.find(c) != std::u32string_view::npos; }
bool IsClosingMark(char32_t c) { return IsOneOf(c, U"，。、；：？！…”’）》」』】〉〕％,.;:?!)]}%"); }
bool IsOpeningMark(char32_t c) { return IsOneOf(c, U"“‘（《「『【〈〔([{"); }

bool MayBreak(char32_t before, char32_t after) {
    // Of several plain blanks in a row only the last allows a break, so the whole run stays at the
    // end of the line above.
    if (before == ' ' || before == U'\u3000') return after != ' ';
    if (before == '-') return after > ' ';
    // Without an ideograph on either side only the blanks and hyphens above allow a break, which
    // keeps Latin words whole.
    if (before < firstIdeograph && after < firstIdeograph) return false;
    return (IsIdeograph(before) || IsIdeograph(after)) && !IsClosingMark(after) && !IsOpeningMark(before) &&
           after != ' ' && before != U'\u00A0' && after != U'\u00A0';
}

bool ShowsNothing(char32_t c) { return c < ' ' || (c >= 0x200B && c <= 0x200F) || c == 0xFEFF; }

constexpr float tabWidth = 4;  // blanks

}  // namespace

void TextLayout::Read(std::string_view text, const Ptr<Font>& font, float size, bool bold, bool markup) {
    font_ = font;
    units_.clear();
    units_.reserve(text.size());
    styles_.assign(1, {size, bold});
    lines_.clear();
    // Makes the next `BreakLines` do its work even if the width is the same as before.
    brokenWidth_ = -1;
    colors_.clear();
    sizes_.assign(1, size);
    openBoldTags_ = bold ? 1 : 0;
    char32_t before = 0;
    for (size_t at = 0; at < text.size();) {
        if (markup && text[at] == '<') {
            size_t end = text.find('>', at);
            if (end != std::string_view::npos) {
                if (size_t length = ReadTag(text.substr(at, end + 1 - at))) {
                    at += length;
                    continue;
                }
            }
        }
        char32_t character = NextCharacter(text, at);
        Unit& unit = AddUnitsAndGetFirst(character >= 0x10000 ? 2 : 1);
        unit.canBreakBefore = before != 0 && MayBreak(before, character);
        if (character == '\n') {
            unit.kind = Unit::Kind::LineBreak;
        } else if (font && (character == '\t' || !ShowsNothing(character))) {
            unit.glyph = &font->GetGlyph(character == '\t' ? U' ' : character);
            if (unit.glyph->font) unit.kind = Unit::Kind::Glyph;
            unit.blank = character == ' ' || character == '\t' || character == U'\u3000';
            unit.advance = unit.glyph->advance * sizes_.back() * (character == '\t' ? tabWidth : 1);
        }
        // Tags leave this as it is, so whether a line may end between two characters doesn't
        // depend on the markup between them.
        before = character;
    }
}

// Adds units, and returns the first of them. The others show nothing.
TextLayout::Unit& TextLayout::AddUnitsAndGetFirst(size_t count) {
    // The newest style is the current one. `ReadTag` therefore calls `AddStyle` first, and `count`
    // must be at least 1 for the returned reference to exist.
    const auto style = static_cast<uint16_t>(styles_.size() - 1);
    for (size_t i = 0; i < count; ++i) units_.emplace_back().style = style;
    return units_[units_.size() - count];
}

void TextLayout::AddStyle() {
    Style style{sizes_.back(), openBoldTags_ > 0};
    if (!colors_.empty()) style.color = colors_.back();
    // The index has to fit into the 16 bits of `Unit::style`. Once there are 65535 styles, later
    // units keep the last one.
    if (styles_.size() < std::numeric_limits<uint16_t>::max()) styles_.push_back(style);
}

// Returns the length of the tag, or 0 if this is no tag: then it is shown as text.
size_t TextLayout::ReadTag(std::string_view tag) {
    std::string_view inside = tag.substr(1, tag.size() - 2);
    bool isSquare = false;
    if (inside.starts_with("color=")) {
        auto color = ParseHashHexColor(Trim(inside.substr(6)));
        if (!color) return 0;
        colors_.push_back(*color);
    } else if (inside.starts_with("size=")) {
        auto size = TryParse<float>(Trim(inside.substr(5)));
        // Written this way round, the check refuses NaN as well as negative sizes.
        if (!size || !(*size >= 0)) return 0;
        sizes_.push_back(*size);
    } else if (inside == "b") {
        ++openBoldTags_;
    } else if (inside == "/color" && !colors_.empty()) {
        colors_.pop_back();
    } else if (inside == "/size" && sizes_.size() > 1) {
        // The first entry is the text's own size and has to stay, so an end tag without a start
        // tag is shown as text.
        sizes_.pop_back();
    } else if (inside == "/b" && openBoldTags_ > 0) {
        --openBoldTags_;
    } else if (inside.starts_with("quad ") || inside == "quad" || inside == "quad/") {
        isSquare = true;
    } else {
        return 0;
    }
    AddStyle();
    Unit& first = AddUnitsAndGetFirst(Utf16Length(tag));
    if (isSquare) {
        first.kind = Unit::Kind::Square;
        first.canBreakBefore = true;
        first.advance = sizes_.back();
    }
    return tag.size();
}

void TextLayout::BreakLines(float width) {
    if (brokenWidth_ == width) return;
    brokenWidth_ = width;
    lines_.clear();
    size_t first = 0, lastBreak = 0;
    float x = 0, widthAtBreak = 0;  // the width up to the last place where the line might end
    float visibleWidth = 0;         // up to the last character that is no blank
    // Blanks beyond the edge don't count for the line's width.
    auto lineWidth = [&] { return std::min(x, std::max(visibleWidth, width)); };
    // Example: "ab cd" with advances of 10 and a width of 35. Before "c" a line may end, which
    // notes unit 3 and the visible width 20. As "c" would reach 40, the first line gets the units
    // 0 to 2 with width 20, and the loop goes back to place "c" at 0.
    for (size_t i = 0; i < units_.size(); ++i) {
        Unit& unit = units_[i];
        if (unit.canBreakBefore && x > 0) {
            lastBreak = i;
            widthAtBreak = visibleWidth;
        }
        const bool takesRoom = unit.advance > 0 && !unit.blank;
        // `x > 0` gives each line at least one unit that takes room, however narrow the width is;
        // without it the loop would never get past a unit that is too wide. The small tolerance
        // absorbs rounding in the sums.
        if (takesRoom && x > 0 && x + unit.advance > width + 1e-3f) {
            size_t end = lastBreak > first ? lastBreak : i;
            EndLine(first, end, lastBreak > first ? widthAtBreak : visibleWidth);
            // The units behind the break are placed again, on the next line.
            first = end;
            i = end - 1;
            x = visibleWidth = 0;
            continue;
        }
        unit.x = x;
        x += unit.advance;
        if (takesRoom) visibleWidth = x;
        if (unit.kind == Unit::Kind::LineBreak) {
            EndLine(first, i + 1, lineWidth());
            first = i + 1;
            x = visibleWidth = 0;
        }
    }
    // Also adds the empty line behind a final line break, and the single line of a text without
    // units.
    EndLine(first, units_.size(), lineWidth());
}

void TextLayout::EndLine(size_t first, size_t end, float width) {
    Line line{first, end, width};
    line.left = width;
    float size = 0;
    for (size_t i = first; i < end; ++i) {
        const Unit& unit = units_[i];
        if (unit.kind == Unit::Kind::Nothing) continue;
        float unitSize = StyleOf(unit).size;
        size = std::max(size, unitSize);
        if (unit.kind == Unit::Kind::LineBreak || unit.blank) continue;
        float left = unit.glyph ? unit.glyph->left * unitSize : 0;
        float right = unit.glyph ? unit.glyph->right * unitSize : unit.advance;
        line.left = std::min(line.left, unit.x + left);
        line.right = std::max(line.right, unit.x + right);
    }
    if (line.right < line.left) line.left = line.right = 0;
    // An empty line is as high as the text around it.
    if (size == 0) size = units_.empty() ? styles_[0].size : StyleOf(units_[std::min(first, units_.size() - 1)]).size;
    if (font_) {
        line.ascent = font_->AscentInEms() * size;
        line.height = font_->LineHeightInEms() * size;
    }
    lines_.push_back(line);
}

float TextLayout::Width() const {
    float width = 0;
    for (const Line& line : lines_) width = std::max(width, line.width);
    return width;
}

float TextLayout::Height(float lineSpacing, size_t lineCount) const {
    float height = 0;
    // The spacing stretches all lines but the last: three lines of height 20 at a spacing of 1.5
    // need 30 + 30 + 20 = 80.
    for (size_t i = 0; i < lineCount; ++i) height += lines_[i].height * (i + 1 < lineCount ? lineSpacing : 1);
    return height;
}

}  // namespace engine
