// Shows text. With markup on it understands <color=#RRGGBB> or #RRGGBBAA, <size=24>, <b> (each up to its end tag) and
// <quad ...>, which keeps a square of the font size free; anything else in angle brackets is text.
//
// The mesh holds six corners for each UTF-16 unit of the text, markup, blanks and line breaks included: top left, top
// right, bottom right, bottom right, bottom left, top left. A unit that shows nothing has no size, stands where the pen
// is and has the texture coordinate (0, 0). Where the text is cut off, the mesh ends.
#pragma once

#include "engine/ui/Font.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/TextLayout.h"

namespace engine {

class Text : public Graphic {
public:
    static void Describe(Type<Text>& type);

    enum class Alignment : uint8_t { UpperLeft, Upper, UpperRight, Left, Center, Right, LowerLeft, Lower, LowerRight };

    const std::string& GetText() const { return text_; }
    virtual void SetText(const std::string& text);
    // Null = the standard font.
    const Ptr<Font>& FontIfSet() const { return font_; }
    void SetFont(Ptr<Font> font);
    float FontSize() const { return size_; }
    void SetFontSize(float size);
    Alignment GetAlignment() const { return alignment_; }
    void SetAlignment(Alignment alignment);
    bool Bold() const { return bold_; }
    void SetBold(bool bold);
    bool Markup() const { return markup_; }
    void SetMarkup(bool markup);
    // The distance between lines, as a multiple of the font's line height.
    float LineSpacing() const { return lineSpacing_; }
    void SetLineSpacing(float spacing);
    // Whether lines end at the right edge of the rectangle. Else they end only at the line breaks of the text.
    bool Wraps() const { return wraps_; }
    void SetWraps(bool wraps);
    // Whether lines that do not fit into the rectangle's height are left out. The first one is always shown.
    bool CutsOffLines() const { return cutsOff_; }
    void SetCutsOffLines(bool cutsOff);
    // Whether the visible shapes of the characters are aligned, and not the room that the characters take.
    bool AlignsByGeometry() const { return alignsByGeometry_; }
    void SetAlignsByGeometry(bool byGeometry);

    // The width that the whole text needs when its lines may be as long as they like.
    float PreferredWidth();
    // The height that the whole text needs in the rectangle's present width.
    float PreferredHeight();
    // Returns where the pen stands before a UTF-16 unit, on the base line, in the rectangle's space. For a position
    // beyond the end, this is behind the last unit.
    Vec2 PenAt(size_t utf16Index);
    // Returns the UTF-16 unit before which the pen stands nearest to a point of the rectangle's space.
    size_t CaretIndexAt(Vec2 point);

    void BuildMesh(UiMesh& mesh) override;
    bool UsesGlyphAtlas() const override { return true; }
    void OnBeforeDrawing(float pixelsPerWorldUnit) override;

protected:
    // Returns the text that is drawn; a derived class may draw another one than `GetText`.
    virtual const std::string& ShownText() const { return text_; }

private:
    // Where a shown line starts: the pen's x, and the height of the base line.
    struct LineStart {
        float x = 0, base = 0;
    };

    void MarkLayoutChanged();
    void UpdateLayoutText();
    const std::vector<LineStart>& PlaceLines();
    float ComputePixelsPerUnit() const;

    std::string text_;
    Ptr<Font> font_;
    float size_ = 20;
    float lineSpacing_ = 1;
    Alignment alignment_ = Alignment::UpperLeft;
    bool bold_ = false;
    bool markup_ = true;
    bool wraps_ = true;
    bool cutsOff_ = true;
    bool alignsByGeometry_ = false;

    TextLayout layout_;
    std::string layoutText_;  // the text that the layout was made from
    bool isLayoutOutdated_ = true;
    std::vector<LineStart> lineStarts_;
    // Pixels per unit: for which the glyphs were last drawn, and which the screen had in the last frame.
    float drawnPixelsPerUnit_ = 0, lastPixelsPerUnit_ = 0;
    uint32_t atlasGeneration_ = 0;
};

}  // namespace engine
