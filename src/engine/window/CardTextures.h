// The graphics card's copies of textures, and what cameras draw onto. Internal to the window.
#pragma once

#include <unordered_map>

#include "engine/render/RenderTexture.h"
#include "engine/window/GlObject.h"

namespace engine {

class CardTextures {
public:
    CardTextures();

    // None is plain white. Pictures of the UI end at their edge, surfaces as their texture says.
    void Bind(int unit, const Texture* texture, bool ends = false);
    // The texture that all texts are drawn from, brought up to date.
    void BindGlyphs(int unit);

    // What a camera draws onto to fill this texture.
    GLuint FrameOf(const RenderTexture& texture);

    // Drops the copies of textures that are gone.
    void Tidy();
    // What cameras drew onto is large, and cannot be made again: it goes at once, and no sooner.
    void TidyTargets();

private:
    struct Copy {
        Ptr<const Texture> texture;  // kept, so that no other can take its address
        uint32_t version = 0;
        GlTexture picture;
        bool hasSmaller = false;  // copies of half the size and so on

        // Nobody can ask for it again.
        bool Forgotten() const { return !texture || texture->Owners() == 1; }
    };
    struct Target {
        GlFrame frame;
        GlSurface depth;
        bool made = false;
    };

    Copy& Find(const Texture& texture);
    void Upload(Copy& copy);
    void MakeTarget(const RenderTexture& texture, const Copy& copy);

    std::unordered_map<const Texture*, Copy> copies_;
    std::unordered_map<const Texture*, Target> targets_;
    GlTexture white_, glyphs_;
    int32_t glyphsHeight_ = 0;
    GlSampler samplers_[3][2];  // by filter, repeating and ending
};

}  // namespace engine
