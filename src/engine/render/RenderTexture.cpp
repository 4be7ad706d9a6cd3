/*
 * Lends out textures from a shared list of idle ones, to save making a new one for each short use.
 * `Borrow` takes a texture out of the list and `GiveBack` puts it in, so a texture that is lent
 * out isn't in the list.
 */
#include "engine/render/RenderTexture.h"

#include <algorithm>

#include "engine/base/Find.h"
#include "engine/object/Runtime.h"

namespace engine {
namespace {

struct RenderTexturePool {
    std::vector<Ptr<RenderTexture>> idle;
};

}  // namespace

void RenderTexture::Describe(Type<RenderTexture>& type) {
    type.Base<Texture>()
        .Constructor<int32_t, int32_t>()
        .Constructor<int32_t, int32_t, int32_t>()
        .Constructor<int32_t, int32_t, int32_t, Format>()
        .Property("depthBits", &RenderTexture::DepthBits)
        .Property("format", &RenderTexture::GetFormat)
        .Statics<&RenderTexture::Borrow>()
        .Defaults(0, Format::Color)
        .Statics<&RenderTexture::GiveBack>();
}

RenderTexture::RenderTexture(int32_t width, int32_t height, int32_t depthBits, Format format)
    : depthBits_(depthBits), format_(format) {
    SetSizeOnly(width, height);
}

Ptr<RenderTexture> RenderTexture::Borrow(int32_t width, int32_t height, int32_t depthBits, Format format) {
    auto& idle = Shared<RenderTexturePool>().idle;
    auto fits = [&](const Ptr<RenderTexture>& texture) {
        return texture && texture->Width() == width && texture->Height() == height &&
               texture->depthBits_ == depthBits && texture->format_ == format;
    };
    // Size, depth bits and format must match exactly; a larger texture isn't used in place of a
    // smaller one.
    auto found = std::ranges::find_if(idle, fits);
    if (found == idle.end()) return New<RenderTexture>(width, height, depthBits, format);
    // Taken before the erase, which makes `found` invalid.
    Ptr<RenderTexture> texture = *found;
    idle.erase(found);
    // The last borrower may have changed these settings. The picture itself isn't cleared here.
    texture->SetFilter(Filter::Linear);
    texture->SetWrap(Wrap::Repeat);
    return texture;
}

void RenderTexture::GiveBack(const Ptr<RenderTexture>& texture) {
    if (!texture) return;
    auto& idle = Shared<RenderTexturePool>().idle;
    // A texture listed twice could be lent to two borrowers at once.
    if (Contains(idle, texture)) return;
    // Only a few sizes are in use at a time, so 8 free textures are enough. The one that was given back first goes.
    if (idle.size() == 8) idle.erase(idle.begin());
    idle.push_back(texture);
}

}  // namespace engine
