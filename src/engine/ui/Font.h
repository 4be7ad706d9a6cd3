// A typeface out of a TrueType or OpenType file: the measures of its characters and their pictures at any size. A
// font can stand for several, each of them helping out where those before it have no character. Measures are in ems, so
// that they hold for every size.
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
    // Font files, and ".font": a list of such files, the first for all that it has and the others for the rest. Names
    // that begin with "/" are fonts installed on the machine.
    static void AddReaders(AssetReaders& readers);

    // All throw when it is no font. The file is not copied but stays open.
    static Ptr<Font> FromFile(const std::string& path);
    static Ptr<Font> FromBytes(std::string bytes);
    static Ptr<Font> FromFonts(std::vector<Ptr<Font>> fonts);
    // The one for texts that name none: the system's, with Chinese. None when nothing is installed.
    static const Ptr<Font>& Standard();

    Font();
    ~Font() override;

    // From the base line up and down to where neighbouring lines begin.
    float Ascent() const { return ascent_; }
    float Descent() const { return descent_; }
    float LineHeight() const { return ascent_ + descent_; }

    struct Glyph {
        const Font* font = nullptr;  // that has it; none when there is nothing to show
        uint32_t index = 0;
        float advance = 0;
        float left = 0, right = 0;  // of the ink, from the pen; the same when there is none
    };
    // Characters that no font has show as an empty box. Stays valid as long as the font.
    const Glyph& Find(char32_t character) const;

    // The coverage of a glyph at `pixels` an em, with rows from the bottom up.
    struct Picture {
        int32_t width = 0, height = 0;
        int32_t left = 0, bottom = 0;  // of its corner, from the pen
        std::vector<uint8_t> coverage;
    };
    Picture Draw(uint32_t glyph, float pixels, bool bold) const;

    // Tells fonts apart for as long as the program runs.
    uint32_t Id() const { return id_; }

private:
    struct Face;

    void Open();
    bool Measure(char32_t character, Glyph& glyph) const;

    std::unique_ptr<Face> face_;
    std::vector<Ptr<Font>> fonts_;  // asked in their order for what the face does not have
    uint32_t id_;
    float ascent_ = 1, descent_ = 0;
    const Glyph& Look(char32_t character) const;
    mutable std::unordered_map<char32_t, Glyph> glyphs_;
    mutable std::array<const Glyph*, 128> latin_ = {};  // those of them that are asked for most
};

}  // namespace engine
