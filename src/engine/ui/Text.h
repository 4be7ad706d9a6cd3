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
    const Ptr<Font>& GetFont() const { return font_; }
    // None = the standard font.
    void SetFont(Ptr<Font> font);
    float FontSize() const { return size_; }
    void SetFontSize(float size);
    Alignment GetAlignment() const { return alignment_; }
    void SetAlignment(Alignment alignment);
    bool Bold() const { return bold_; }
    void SetBold(bool bold);
    bool Markup() const { return markup_; }
    void SetMarkup(bool markup);
    // Of the line height.
    float LineSpacing() const { return lineSpacing_; }
    void SetLineSpacing(float spacing);
    // Lines end at the right edge of the rectangle; else only where the text says so.
    bool Wraps() const { return wraps_; }
    void SetWraps(bool wraps);
    // Lines that do not fit into the rectangle's height are left out; the first one always shows.
    bool CutsOff() const { return cutsOff_; }
    void SetCutsOff(bool cutsOff);
    // Lines up what is to be seen of the characters, not the room that they take.
    bool AlignsByGeometry() const { return alignsByGeometry_; }
    void SetAlignsByGeometry(bool byGeometry);

    // The size that the whole text needs: on lines as long as they like, and with lines of the rectangle's width.
    float PreferredWidth();
    float PreferredHeight();
    // Where the pen stands before a UTF-16 unit, on the base line, in the rectangle's space; behind the last unit for a
    // position beyond the end.
    Vec2 PenAt(size_t position);
    // The unit before which the pen stands nearest to a point of the rectangle's space.
    size_t UnitAt(Vec2 point);

    void BuildMesh(UiMesh& mesh) override;
    bool ShowsGlyphs() const override { return true; }
    void OnShow(float pixelsPerWorldUnit) override;

protected:
    // What is shown in place of the text itself.
    virtual const std::string& ShownText() const { return text_; }

private:
    // The lines that are shown and where each one starts.
    struct Start {
        float x = 0, base = 0;
    };

    void TouchLayout();
    void Read();
    const std::vector<Start>& Place();
    float FindPixelsPerUnit() const;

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
    std::string read_;  // the text that the layout was made from
    bool readAnew_ = true;
    std::vector<Start> starts_;
    // Pixels a unit: what the glyphs were last drawn for, and what the screen showed in the frame before.
    float drawnFor_ = 0, seen_ = 0;
    uint32_t generation_ = 0;
};

}  // namespace engine
