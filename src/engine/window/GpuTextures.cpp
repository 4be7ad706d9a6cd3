/*
 * Keeps textures on the graphics card up to date by version, and makes framebuffers for those that
 * are drawn onto. Both ways in, for sampling and for drawing, pass through FindOrUpload, which
 * uploads into whichever texture unit is active, so a unit has to be chosen before. Filtering and
 * wrapping come from shared samplers instead of the textures. A copy owns a share of its texture,
 * so it goes only when one of the two Drop methods finds no other owner.
 */
#include "engine/window/GpuTextures.h"

#include <algorithm>
#include <bit>
#include <utility>

#include "engine/object/Runtime.h"
#include "engine/ui/GlyphAtlas.h"

namespace engine {
namespace {

// Leaves the unit active and the texture bound, which the uploads in the constructor and in
// BindGlyphs rely on.
void BindTextureName(int unit, GLuint texture, GLuint sampler) {
    glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(unit));
    glBindTexture(GL_TEXTURE_2D, texture);
    glBindSampler(static_cast<GLuint>(unit), sampler);
}

// Halves the width and height of a picture; `onto` may be the same memory as `from`. Two channels are summed at a time.
void Halve(const Pixel* from, int32_t width, int32_t height, Pixel* onto) {
    // The mask leaves each channel 16 bits, enough for the largest sum, 4 * 255 + 2 = 1022. Adding
    // 2 before the division by 4 rounds to the nearest: 1 + 2 + 2 + 2 gives 9 >> 2 = 2.
    constexpr uint32_t channels = 0x00FF00FF, rounding = 0x00020002;
    // With a width or height of 1 the step is 0, and the same pixels count twice instead of others
    // beyond the edge.
    const size_t right = width > 1, up = height > 1 ? width : 0;
    // Moves on by two rows, or one if there is no second. An odd last row or column is left out:
    // width 5 gives 2 pixels. Writing never overtakes reading, which is why the memory may be the
    // same.
    for (int32_t y = 0; y < std::max(height / 2, 1); ++y, from += up + width) {
        for (int32_t x = 0; x < std::max(width / 2, 1); ++x) {
            uint32_t even = rounding, odd = rounding;
            for (size_t at : {size_t{0}, right, up, up + right}) {
                auto pixel = std::bit_cast<uint32_t>(from[size_t(x) * 2 + at]);
                even += pixel & channels;
                odd += pixel >> 8 & channels;
            }
            *onto++ = std::bit_cast<Pixel>((even >> 2 & channels) | (odd >> 2 & channels) << 8);
        }
    }
}

}  // namespace

GpuTextures::GpuTextures() {
    // The index has to match the values of Texture::Filter, which Bind casts to it.
    for (int filter = 0; filter < 3; ++filter) {
        constexpr GLint minFilters[] = {GL_NEAREST, GL_LINEAR, GL_LINEAR_MIPMAP_LINEAR};
        for (int clampsToEdge = 0; clampsToEdge < 2; ++clampsToEdge) {
            GLuint sampler = samplers_[filter][clampsToEdge].Name();
            glSamplerParameteri(sampler, GL_TEXTURE_MIN_FILTER, minFilters[filter]);
            // Mipmap levels serve only for shrinking, so enlarging knows just nearest and linear.
            glSamplerParameteri(sampler, GL_TEXTURE_MAG_FILTER, filter == 0 ? GL_NEAREST : GL_LINEAR);
            glSamplerParameteri(sampler, GL_TEXTURE_WRAP_S, clampsToEdge ? GL_CLAMP_TO_EDGE : GL_REPEAT);
            glSamplerParameteri(sampler, GL_TEXTURE_WRAP_T, clampsToEdge ? GL_CLAMP_TO_EDGE : GL_REPEAT);
            // Images of the UI stay crisp where they are shown a little smaller than they were drawn.
            if (clampsToEdge) glSamplerParameterf(sampler, GL_TEXTURE_LOD_BIAS, -0.5f);
        }
    }
    constexpr uint8_t white[] = {255, 255, 255, 255};
    // It has a single level, so Bind pairs it with the nearest sampler, which needs no others.
    BindTextureName(0, white_.Name(), 0);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, white);
}

// The reference stays valid while other copies are added, but not once this one is dropped.
GpuTextures::Copy& GpuTextures::FindOrUpload(const Texture& texture) {
    Copy& copy = copies_[&texture];
    if (!copy.texture.Stored()) copy.texture = Ptr<const Texture>(&texture);
    if (copy.version != texture.Version()) {
        copy.version = texture.Version();
        Upload(copy);
    }
    return copy;
}

void GpuTextures::Upload(Copy& copy) {
    const Texture& texture = *copy.texture;
    glBindTexture(GL_TEXTURE_2D, copy.picture.Name());
    if (const auto* surface = dynamic_cast<const RenderTexture*>(&texture)) {
        using Format = RenderTexture::Format;
        struct Storage {
            GLint internalFormat;
            GLenum format, type;
        };
        // In the order of RenderTexture::Format, which is the index.
        constexpr Storage storages[] = {{GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE},
                                        {GL_DEPTH_COMPONENT24, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT},
                                        {GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT}};
        static_assert(static_cast<int>(Format::Depth) == 1 && static_cast<int>(Format::HalfFloat) == 2);
        const Storage& storage = storages[static_cast<int>(surface->GetFormat())];
        // Only reserves the memory; the content comes from drawing.
        glTexImage2D(GL_TEXTURE_2D, 0, storage.internalFormat, texture.Width(), texture.Height(), 0, storage.format,
                     storage.type, nullptr);
        // The old framebuffer may have a depth buffer of another size, so GetOrCreateFramebuffer
        // has to make a new one.
        targets_.erase(&texture);
        return;
    }
    int32_t width = texture.Width(), height = texture.Height();
    copy.hasMipmapLevels = texture.GetFilter() == Texture::Filter::Mipmaps;
    // For 300 x 100, bit_width(300) - 1 = 8: the widths are 300, 150, 75, 37, 18, 9, 4, 2 and 1,
    // while the height stops at 1 earlier.
    const int32_t lastLevel = copy.hasMipmapLevels ? std::bit_width(uint32_t(std::max(width, height))) - 1 : 0;
    // Set before the first level comes, so that the driver makes room for all of them at once.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, lastLevel);
    const Pixel* pixels = texture.Pixels().data();
    // The smaller levels are computed here: where the processor draws, the driver would compile programs for that at
    // each start.
    std::vector<Pixel> smaller(copy.hasMipmapLevels ? size_t(std::max(width / 2, 1)) * std::max(height / 2, 1) : 0);
    for (int32_t level = 0;; ++level) {
        glTexImage2D(GL_TEXTURE_2D, level, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
        if (level == lastLevel) break;
        // The first round reads the texture's own pixels; later ones halve `smaller` in place. It
        // is large enough, as it was sized for level 1.
        Halve(std::exchange(pixels, smaller.data()), width, height, smaller.data());
        width = std::max(width / 2, 1);
        height = std::max(height / 2, 1);
    }
    // Has to wait for the loop, which reads these pixels for the first two levels.
    texture.DropCachedPixels();
}

void GpuTextures::Bind(int unit, const Texture* texture, bool clampsToEdge) {
    if (!texture || texture->IsReleased() || texture->Width() == 0 || texture->Height() == 0) {
        BindTextureName(unit, white_.Name(), samplers_[0][0].Name());
        return;
    }
    // Chosen before FindOrUpload, whose upload would otherwise replace the texture of another
    // unit.
    glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(unit));
    const Copy& copy = FindOrUpload(*texture);
    auto filter = static_cast<int>(texture->GetFilter());
    // A RenderTexture gets one level only, and OpenGL would treat it as incomplete with the mipmap
    // sampler.
    if (filter == 2 && !copy.hasMipmapLevels) filter = 1;
    clampsToEdge |= texture->GetWrap() == Texture::Wrap::Clamp;
    BindTextureName(unit, copy.picture.Name(), samplers_[filter][clampsToEdge].Name());
}

void GpuTextures::BindGlyphs(int unit) {
    auto& atlas = Shared<GlyphAtlas>();
    BindTextureName(unit, glyphs_.Name(), samplers_[1][1].Name());
    GlyphAtlas::Rows changes = atlas.TakeChangedRows();
    // A new height needs new storage, which starts without content, so all rows are uploaded
    // instead of just the changed ones.
    if (glyphsHeight_ != atlas.Height()) {
        glyphsHeight_ = atlas.Height();
        changes = {0, glyphsHeight_};
        // The single channel is read as the alpha of plain white.
        constexpr GLint coverage[] = {GL_ONE, GL_ONE, GL_ONE, GL_RED};
        glTexParameteriv(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_RGBA, coverage);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_R8, atlas.Width(), atlas.Height(), 0, GL_RED, GL_UNSIGNED_BYTE, nullptr);
    }
    if (changes.count == 0) return;
    glTexSubImage2D(GL_TEXTURE_2D, 0, 0, changes.first, atlas.Width(), changes.count, GL_RED, GL_UNSIGNED_BYTE,
                    &atlas.Coverage()[size_t(changes.first) * atlas.Width()]);
}

GLuint GpuTextures::GetOrCreateFramebuffer(const RenderTexture& texture) {
    glActiveTexture(GL_TEXTURE0);
    // Comes before the lookup in targets_, because an upload erases the target there. It may also
    // change what is bound to unit 0.
    const Copy& copy = FindOrUpload(texture);
    Target& target = targets_[&texture];
    if (!target.made) MakeTarget(texture, copy);
    return target.frame.Name();
}

// Leaves the new framebuffer bound, whereas one that exists already isn't bound by
// GetOrCreateFramebuffer.
void GpuTextures::MakeTarget(const RenderTexture& texture, const Copy& copy) {
    Target& target = targets_[&texture];
    target.made = true;
    bool depthOnly = texture.GetFormat() == RenderTexture::Format::Depth;
    glBindFramebuffer(GL_FRAMEBUFFER, target.frame.Name());
    glFramebufferTexture2D(GL_FRAMEBUFFER, depthOnly ? GL_DEPTH_ATTACHMENT : GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D,
                           copy.picture.Name(), 0);
    if (depthOnly) {
        // There is no color attachment to draw onto or read from.
        glDrawBuffer(GL_NONE);
        glReadBuffer(GL_NONE);
    } else if (texture.DepthBits() > 0) {
        glBindRenderbuffer(GL_RENDERBUFFER, target.depth.Name());
        // All framebuffers have the same depth format, so that depths can be copied.
        glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH_COMPONENT24, texture.Width(), texture.Height());
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, target.depth.Name());
    }
}

void GpuTextures::DropUnusedTargets() {
    std::erase_if(targets_, [&](const auto& entry) {
        auto copy = copies_.find(entry.first);
        // The copy may be gone already through DropUnusedCopies, which leaves the target for this
        // method.
        if (copy != copies_.end() && !copy->second.IsUnused()) return false;
        copies_.erase(entry.first);
        return true;
    });
}

void GpuTextures::DropUnusedCopies() {
    std::erase_if(copies_, [](const auto& entry) { return entry.second.IsUnused(); });
}

}  // namespace engine
