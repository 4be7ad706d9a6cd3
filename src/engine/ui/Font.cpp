/*
 * Reads typefaces with FreeType, measures their characters in ems and draws their glyphs as
 * coverage pictures. A font has either a face of its own, from a file or from bytes, or a list of
 * other fonts to search. `GetGlyph` finds and caches the measures and records which font has the
 * glyph; `DrawGlyph` must then be called on that font, since a combined one has no face to draw
 * with.
 */
#include "engine/ui/Font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include <algorithm>
#include <atomic>
#include <cmath>
#include <filesystem>

#include "engine/object/Runtime.h"
#include "engine/text/Json.h"

namespace engine {
namespace {

// Atomic because font files may be read on any thread. The glyph atlas tells the glyphs of
// different fonts apart by this number.
uint32_t NextId() {
    static std::atomic<uint32_t> next{1};
    return next++;
}

// Bold letters are drawn this much thicker, in ems.
constexpr float boldness = 1.0f / 28;

// Space between lines, in ems, so that the lowest characters of one line don't touch the highest ones of the next. Rich
// texts recognise the lines of their links by this gap.
constexpr float lineGap = 0.08f;

struct StandardFont {
    StandardFont() {
        std::vector<Ptr<Font>> installed;
        // The order matters: the first installed font is searched first and also sets the line
        // height.
        for (const char* path :
             {"/usr/share/fonts/truetype/wqy/wqy-microhei.ttc", "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf"}) {
            if (std::filesystem::exists(path)) installed.push_back(Font::FromFile(path));
        }
        if (installed.empty())
            log::Error("no font is installed; texts without a font of their own stay empty");
        else
            font = Font::FromFonts(std::move(installed));
    }
    Ptr<Font> font;
};

}  // namespace

// Each font has a FreeType library of its own, as one library must not be used by several threads
// at once while faces are opened.
struct Font::Face {
    Face() {
        if (FT_Init_FreeType(&library)) throw std::runtime_error("fonts cannot be read on this machine");
    }
    // This also frees the face that was opened with the library. `bytes` is destroyed after this
    // body, so the data outlives its reader.
    ~Face() { FT_Done_FreeType(library); }

    FT_Library library = nullptr;
    FT_Face face = nullptr;
    std::string bytes;  // the data of a font that doesn't come from a file; FreeType goes on reading it
};

Font::Font() : face_(std::make_unique<Face>()), id_(NextId()) {}
// Defined here because `unique_ptr` needs the complete `Face` to delete it.
Font::~Font() = default;

Ptr<Font> Font::FromFile(const std::string& path) {
    auto font = New<Font>();
    if (FT_New_Face(font->face_->library, path.c_str(), 0, &font->face_->face))
        throw std::runtime_error(path + " is no font");
    font->SetName(std::filesystem::path(path).stem().string());
    font->ReadAscentAndDescent();
    return font;
}

Ptr<Font> Font::FromBytes(std::string bytes) {
    auto font = New<Font>();
    Face& face = *font->face_;
    // The bytes must reach their final place before the face is opened, because FreeType keeps the
    // pointer and makes no copy.
    face.bytes = std::move(bytes);
    if (FT_New_Memory_Face(face.library, reinterpret_cast<const FT_Byte*>(face.bytes.data()),
                           static_cast<FT_Long>(face.bytes.size()), 0, &face.face))
        throw std::runtime_error("no TrueType or OpenType font");
    font->ReadAscentAndDescent();
    return font;
}

Ptr<Font> Font::FromFonts(std::vector<Ptr<Font>> fonts) {
    // Null entries are dropped, so the ascent and descent come from the first font that is left.
    // They hold for the whole combined font, so a line keeps its height whichever font supplies
    // its characters.
    std::erase_if(fonts, [](const Ptr<Font>& font) { return !font; });
    if (fonts.empty()) throw std::runtime_error("a font needs at least one font file");
    auto font = New<Font>();
    font->ascent_ = fonts[0]->ascent_;
    font->descent_ = fonts[0]->descent_;
    font->fonts_ = std::move(fonts);
    return font;
}

void Font::AddReaders(AssetReaders& readers) {
    auto read = [](const AssetSource& source) { return FromBytes(std::string(source.bytes)); };
    for (const char* extension : {".ttf", ".ttc", ".otf"})
        readers.Add(extension, read, AssetReaders::ReaderThread::AnyThread);
    readers.Add(".font", [](const AssetSource& source) {
        std::vector<Ptr<Font>> fonts;
        Json names = Json::ParseContentFile(source.bytes);
        for (const Json& name : names.Items()) {
            source.positionInFile = "line " + std::to_string(name.Line());
            fonts.push_back(name.Text().starts_with('/') ? FromFile(name.Text())
                                                         : source.LoadOrReport<Font>(name.Text()));
        }
        return FromFonts(std::move(fonts));
    });
}

const Ptr<Font>& Font::Standard() { return Shared<StandardFont>().font; }

// FreeType counts the descender as negative below the base line, hence the minus. Each side gets
// half of the line gap: with 1000 units per em, an ascender of 900 and a descender of -200, the
// results are 0.94 and 0.24.
void Font::ReadAscentAndDescent() {
    FT_Face face = face_->face;
    if (!FT_IS_SCALABLE(face)) throw std::runtime_error("a font of fixed sizes cannot be used");
    auto em = static_cast<float>(face->units_per_EM);
    ascent_ = static_cast<float>(face->ascender) / em + lineGap / 2;
    descent_ = static_cast<float>(-face->descender) / em + lineGap / 2;
}

// Returns false when this font lacks the character, so that the caller can try the next one.
// FreeType uses glyph 0 for missing characters; asking for character 0 accepts that glyph on
// purpose.
bool Font::Measure(char32_t character, Glyph& glyph) const {
    FT_Face face = face_->face;
    if (!face) return false;
    glyph.index = FT_Get_Char_Index(face, character);
    if (glyph.index == 0 && character != 0) return false;
    glyph.font = this;
    // A glyph that exists but fails to load counts as found, with no advance and no visible shape.
    if (FT_Load_Glyph(face, glyph.index, FT_LOAD_NO_SCALE)) return true;
    const FT_Glyph_Metrics& metrics = face->glyph->metrics;
    auto em = static_cast<float>(face->units_per_EM);
    glyph.advance = static_cast<float>(metrics.horiAdvance) / em;
    glyph.left = static_cast<float>(metrics.horiBearingX) / em;
    glyph.right = static_cast<float>(metrics.horiBearingX + metrics.width) / em;
    return true;
}

const Font::Glyph& Font::GetGlyph(char32_t character) const {
    if (character >= latin_.size()) return GetOrMeasureGlyph(character);
    // The cached pointers remain valid when `glyphs_` grows, because an `unordered_map` doesn't
    // move its elements.
    const Glyph*& cached = latin_[character];
    if (!cached) cached = &GetOrMeasureGlyph(character);
    return *cached;
}

const Font::Glyph& Font::GetOrMeasureGlyph(char32_t character) const {
    // The entry is made before the search, so a character that no font has is also searched for
    // just once.
    auto [found, isNew] = glyphs_.try_emplace(character);
    Glyph& glyph = found->second;
    if (!isNew) return glyph;
    if (Measure(character, glyph)) return glyph;
    for (const Ptr<Font>& font : fonts_) {
        if (font->Measure(character, glyph)) return glyph;
    }
    // Falls back to the box for missing characters, from the own face or, in a combined font, from
    // the first of the list.
    if (!Measure(0, glyph) && !fonts_.empty()) fonts_[0]->Measure(0, glyph);
    return glyph;
}

Font::Picture Font::DrawGlyph(uint32_t glyphIndex, float pixelsPerEm, bool bold) const {
    FT_Face face = face_->face;
    Picture picture;
    // FreeType takes sizes in 1/64 points; at 72 dots per inch a point is a pixel. 20.5 pixels
    // become 1312.
    FT_Set_Char_Size(face, 0, static_cast<FT_F26Dot6>(std::lround(pixelsPerEm * 64)), 72, 72);
    // Light hinting puts level strokes on whole pixels and leaves the widths alone.
    if (FT_Load_Glyph(face, glyphIndex, FT_LOAD_TARGET_LIGHT | FT_LOAD_NO_BITMAP)) return picture;
    FT_GlyphSlot slot = face->glyph;
    // The strength is in 1/64 pixels too: at 28 pixels per em, bold adds 64, which is one pixel.
    // The advance from `Measure` doesn't include it.
    if (bold) FT_Outline_Embolden(&slot->outline, std::lround(pixelsPerEm * boldness * 64));
    if (FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL)) return picture;
    const FT_Bitmap& bitmap = slot->bitmap;
    picture.width = static_cast<int32_t>(bitmap.width);
    picture.height = static_cast<int32_t>(bitmap.rows);
    picture.left = slot->bitmap_left;
    // `bitmap_top` is the height of the upper edge above the base line. A letter with top 10 and
    // 14 rows has its bottom at -4.
    picture.bottom = slot->bitmap_top - picture.height;
    picture.coverage.reserve(size_t(picture.width) * picture.height);
    // The bitmap's rows run from the top down, so they are copied from the last to the first.
    // `pitch` is the step between rows and can be larger than the width.
    for (int32_t row = picture.height - 1; row >= 0; --row) {
        const uint8_t* start = bitmap.buffer + ptrdiff_t{row} * bitmap.pitch;
        picture.coverage.insert(picture.coverage.end(), start, start + picture.width);
    }
    return picture;
}

}  // namespace engine
