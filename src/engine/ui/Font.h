// A typeface from a TrueType or OpenType file: the measures of its characters, and their pictures at any size. A font
// can also combine several fonts: each character comes from the first of them that has it. Measures are in ems, so that
// they hold for every size.
#pragma once

#include <array>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/assets/AssetReader.h"

namespace engine {

class Font : public Asset {
public:
    static void Describe(Type<Font>& type) { type.Base<Asset>(); }
    // Adds the readers for font files and for ".font", a list of font files that are searched for each character in
    // this order. Names that begin with "/" are fonts installed on the machine.
    static void AddReaders(AssetReaders& readers);

    // All three throw when the source is no usable font. `FromFile` doesn't copy the file but keeps it open.
    static Ptr<Font> FromFile(const std::string& path);
    static Ptr<Font> FromBytes(std::string bytes);
    static Ptr<Font> FromFonts(std::vector<Ptr<Font>> fonts);
    // The font of texts that have none of their own: the installed fonts WenQuanYi Micro Hei (for Chinese) and DejaVu
    // Sans. Null when neither is installed.
    static const Ptr<Font>& Standard();

    Font();
    ~Font() override;

    // The distances from the base line up and down to the neighbouring lines, in ems.
    float AscentInEms() const { return ascent_; }
    float DescentInEms() const { return descent_; }
    float LineHeightInEms() const { return ascent_ + descent_; }

    struct Glyph {
        const Font* font = nullptr;  // the font that has it; null when there is nothing to show
        uint32_t index = 0;
        float advance = 0;
        float left = 0, right = 0;  // edges of the visible shape, from the pen; equal when nothing is visible
    };
    // Returns the glyph of a character, or that of an empty box if no font has it. The glyph stays valid as long as
    // this font.
    const Glyph& GetGlyph(char32_t character) const;

    // A picture of a glyph, drawn at a certain number of pixels per em: one byte of coverage for each pixel, rows from
    // the bottom up.
    struct Picture {
        int32_t width = 0, height = 0;
        int32_t left = 0, bottom = 0;  // its lower left corner, from the pen
        std::vector<uint8_t> coverage;
    };
    Picture DrawGlyph(uint32_t glyphIndex, float pixelsPerEm, bool bold) const;

    // A number that no other font gets while the program runs.
    uint32_t Id() const { return id_; }

private:
    struct Face;

    void ReadAscentAndDescent();
    bool Measure(char32_t character, Glyph& glyph) const;

    std::unique_ptr<Face> face_;
    std::vector<Ptr<Font>> fonts_;  // searched in this order for characters that the face doesn't have
    uint32_t id_;
    float ascent_ = 1, descent_ = 0;
    const Glyph& GetOrMeasureGlyph(char32_t character) const;
    mutable std::unordered_map<char32_t, Glyph> glyphs_;
    // The entries of `glyphs_` for the characters below 128, which are needed most.
    mutable std::array<const Glyph*, 128> latin_ = {};
};

}  // namespace engine
