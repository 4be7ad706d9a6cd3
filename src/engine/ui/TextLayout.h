// Computes where each character of a text stands: reads the markup, measures, breaks lines. Positions count UTF-16
// units, as all stored text positions do. Internal to the UI and the window.
#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "engine/ui/Font.h"

namespace engine {

class TextLayout {
public:
    // How a stretch of text looks.
    struct Style {
        float size = 0;
        bool bold = false;
        std::optional<Color> color = {};  // none = the text's own
        bool operator==(const Style&) const = default;
    };
    // One UTF-16 unit. Markup, line breaks and second halves of characters show nothing and take no room.
    struct Unit {
        enum class Kind : uint8_t { Nothing, Glyph, Square, LineBreak };
        Kind kind = Kind::Nothing;
        bool canBreakBefore = false;  // a line may end here
        bool blank = false;
        uint16_t style = 0;
        float advance = 0;
        float x = 0;  // of the pen, from the start of the line
        const Font::Glyph* glyph = nullptr;
    };
    struct Line {
        size_t first = 0, end = 0;
        float width = 0;            // without the blanks at which it was broken
        float left = 0, right = 0;  // edges of the visible shapes
        float ascent = 0, height = 0;
    };

    void Read(std::string_view text, const Ptr<Font>& font, float size, bool bold, bool markup);

    // Breaks the text into lines of at most this width; with infinity, only at its own line breaks. There is always at
    // least one line.
    void BreakLines(float width);
    const std::vector<Line>& Lines() const { return lines_; }
    float Width() const;
    float Height(float lineSpacing, size_t lineCount) const;

    const std::vector<Unit>& Units() const { return units_; }
    const Style& StyleOf(const Unit& unit) const { return styles_[unit.style]; }

private:
    size_t ReadTag(std::string_view tag);
    Unit& AddUnitsAndGetFirst(size_t count);
    void AddStyle();
    void EndLine(size_t first, size_t end, float width);

    Ptr<Font> font_;
    std::vector<Unit> units_;
    std::vector<Style> styles_;
    std::vector<Line> lines_;
    float brokenWidth_ = -1;

    // Open tags, the innermost last.
    std::vector<Color> colors_;
    std::vector<float> sizes_;
    int openBoldTags_ = 0;
};

}  // namespace engine
