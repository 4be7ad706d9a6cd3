/*
 * Moves textures by setting values on materials. OffsetChange starts over at each enabling, then
 * advances its offsets every frame by speed and frame time, and writes them when they or the
 * material have changed. ScaleTexcoord works once: OnCreated turns the sprite's area into shares
 * of the atlas, and OnFirstFrame hands these to the image's material.
 */
#include "fx/TextureAnimators.h"

#include <cmath>

#include "core/Clock.h"
#include "engine/render/Renderer.h"
#include "engine/ui/Image.h"

namespace QEND {
namespace {

// Returns the offset at which the texture begins: it flows in from outside.
float StartOffset(float speed) { return speed > 0 ? -1.0f : speed < 0 ? 1.0f : 0.0f; }

// Keeps an offset between -1 and 1: past one end it goes on from the other.
float WrapOffset(float offset) { return std::remainder(offset, 2.f); }

}  // namespace

void OffsetChange::Describe(engine::Type<OffsetChange>& type) {
    using Self = OffsetChange;
    type.Base<engine::Component>()
        .Fields<&Self::LoopCount, &Self::AStartTime, &Self::AXSpeed, &Self::AYSpeed, &Self::BStartTime, &Self::BXSpeed,
                &Self::BYSpeed>()
        .ScriptOnlyFields<&Self::xoffset, &Self::yoffset, &Self::prevXoffset, &Self::prevYoffset, &Self::bFirstEnter,
                          &Self::timer, &Self::UseMaterial>()
        .Methods<&Self::Reset>();
}

void OffsetChange::Reset() {
    auto* renderer = GetComponent<engine::Renderer>();
    UseMaterial = renderer ? renderer->OwnMaterial() : nullptr;
    xoffset = StartOffset(AXSpeed);
    yoffset = StartOffset(AYSpeed);
    bFirstEnter = true;
    timer = 0;
    // Lies outside the range of -1 to 1, so the first frame after a reset is sure to write its
    // offset.
    prevXoffset = prevYoffset = -10;
    if (UseMaterial) UseMaterial->SetTextureOffset("_MainTex", {});
}

void OffsetChange::OnFrame() {
    auto step = FrameTime();
    timer += step;
    auto moveOffset = [&](float x, float y) {
        // The clamp ends a flow: at speed 1 the offset goes from -1 to 1 in two seconds and then
        // stays there.
        xoffset = engine::Clamp(xoffset + step * x, -1, 1);
        yoffset = engine::Clamp(yoffset + step * y, -1, 1);
    };
    if (LoopCount <= 0) {
        // Without end, the start times don't count. An offset of 1.1 wraps to -0.9.
        xoffset = WrapOffset(xoffset + step * AXSpeed);
        yoffset = WrapOffset(yoffset + step * AYSpeed);
    } else if (LoopCount == 1 || timer < BStartTime) {
        // With a LoopCount of 1 the first flow is never replaced. Until AStartTime the offsets
        // rest at their start.
        if (timer >= AStartTime) moveOffset(AXSpeed, AYSpeed);
    } else {
        // Puts the offsets at the start of the second flow just once; Reset arms this again.
        if (std::exchange(bFirstEnter, false)) {
            xoffset = StartOffset(BXSpeed);
            yoffset = StartOffset(BYSpeed);
        }
        moveOffset(BXSpeed, BYSpeed);
    }
    auto* renderer = GetComponent<engine::Renderer>();
    // Fetched anew each frame, as the renderer may have got another material, which then needs the
    // offset even if that stands still.
    const auto before = std::exchange(UseMaterial, renderer ? renderer->OwnMaterial() : nullptr);
    if (UseMaterial && (UseMaterial != before || xoffset != prevXoffset || yoffset != prevYoffset))
        UseMaterial->SetTextureOffset("_MainTex", {xoffset, yoffset});
    prevXoffset = xoffset;
    prevYoffset = yoffset;
}

void ScaleTexcoord::Describe(engine::Type<ScaleTexcoord>& type) {
    type.Base<engine::Component>()
        .ScriptOnlyFields<&ScaleTexcoord::wr, &ScaleTexcoord::hr, &ScaleTexcoord::offX, &ScaleTexcoord::offY>();
}

// If there is no usable sprite, the shares stay 0, and OnFirstFrame still passes them on.
void ScaleTexcoord::OnCreated() {
    const auto* image = GetComponent<engine::Image>();
    if (!image || !image->GetSprite() || !image->GetSprite()->GetTexture()) return;
    const engine::Texture& atlas = *image->GetSprite()->GetTexture();
    const engine::Rect& area = image->GetSprite()->Area();
    auto width = static_cast<float>(atlas.Width()), height = static_cast<float>(atlas.Height());
    if (width <= 0 || height <= 0) return;
    wr = area.width / width;
    offX = area.x / width;
    hr = area.height / height;
    // In an atlas 1024 high, a sprite at y = 256 gives 0.75.
    offY = (height - area.y) / height;  // its lower edge, counted from the top
}

void ScaleTexcoord::OnFirstFrame() {
    auto* image = GetComponent<engine::Image>();
    if (!image || !image->material) return;
    image->material->SetFloat("_WidthRate", wr);
    image->material->SetFloat("_HeightRate", hr);
    image->material->SetFloat("_XOffset", offX);
    image->material->SetFloat("_YOffset", offY);
}

}  // namespace QEND
