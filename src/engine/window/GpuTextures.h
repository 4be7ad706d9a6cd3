// The graphics card's copies of textures, and the framebuffers onto which cameras draw. Internal to the window.
#pragma once

#include <unordered_map>

#include "engine/render/RenderTexture.h"
#include "engine/window/GlObject.h"

namespace engine {

class GpuTextures {
public:
    GpuTextures();

    // Binds a texture to a unit; null = plain white. With `clampsToEdge` it is not repeated beyond its edges, else its
    // own wrap mode decides.
    void Bind(int unit, const Texture* texture, bool clampsToEdge = false);
    // Binds the texture that all texts are drawn from, after an update.
    void BindGlyphs(int unit);

    // Returns the framebuffer for drawing onto this texture.
    GLuint GetOrCreateFramebuffer(const RenderTexture& texture);

    // Drops the copies of textures that are gone.
    void DropUnusedCopies();
    // Frees what cameras drew onto once nobody holds the texture any more. Called in each frame, as it is large; not
    // freed earlier, as it can't be made again.
    void DropUnusedTargets();

private:
    struct Copy {
        Ptr<const Texture> texture;  // kept, so that no other can take its address
        uint32_t version = 0;
        GlTexture picture;
        bool hasMipmapLevels = false;

        // Whether nobody else holds the texture any more.
        bool IsUnused() const { return !texture || texture->OwnerCount() == 1; }
    };
    struct Target {
        GlFramebuffer frame;
        GlRenderbuffer depth;
        bool made = false;
    };

    Copy& FindOrUpload(const Texture& texture);
    void Upload(Copy& copy);
    void MakeTarget(const RenderTexture& texture, const Copy& copy);

    std::unordered_map<const Texture*, Copy> copies_;
    std::unordered_map<const Texture*, Target> targets_;
    GlTexture white_, glyphs_;
    int32_t glyphsHeight_ = 0;
    GlSampler samplers_[3][2];  // by filter; then repeating, or ending at the edges
};

}  // namespace engine
