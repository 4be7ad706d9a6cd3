/*
 * Gives a renderer its own material, fills it from the fields, and then plays a sheet of tiles on
 * it. OnEnabled resets the playback; OnFrame waits for the delay, lets UpdateTile choose the tile
 * and sets the alpha last. An effect is hidden by alpha 0, both during the delay and after a
 * single run has ended. Times are unscaled.
 */
#include "fx/EffectMaterialScript.h"

#include <algorithm>
#include <cmath>

#include "core/Clock.h"
#include "engine/codec/Md5.h"
#include "engine/math/Random.h"
#include "engine/object/Runtime.h"
#include "engine/render/Renderer.h"
#include "fx/ImageEffectBase.h"

namespace QEND {
void EffectMaterialScript::Describe(engine::Type<EffectMaterialScript>& type) {
    using E = EffectMaterialScript;
    type.Base<engine::Component>()
        .Fields<&E::AlphaBlendShader, &E::AdditiveShader, &E::material, &E::blend, &E::layer, &E::seqType, &E::color,
                &E::brightness, &E::mainTex, &E::maskTex>();
    type.Fields<&E::uoffset, &E::voffset, &E::uscale, &E::vscale, &E::uvrotate, &E::maskuoffset, &E::maskvoffset,
                &E::maskuscale, &E::maskvscale, &E::maskuvrotate>();
    type.Fields<&E::tileCol, &E::tileRow, &E::seqValue, &E::delay, &E::once>()
        .ScriptOnlyFields<&E::bDelayStart, &E::bDelayEnd, &E::begintime, &E::startTime, &E::tile, &E::alphaChanged>()
        .Constant("EPSILON", E::EPSILON)
        .Methods<&E::RefreshTexture, &E::RefreshParameter, &E::ForceUpdate, &E::EncodePropertyLess>();
}

void EffectMaterialScript::OnCreated() {
    bool isNew = !material;
    startTime = UnscaledTime();
    if (isNew)
        material = engine::New<engine::Material>(blend == BlendMode::Additive ? AdditiveShader : AlphaBlendShader);
    if (auto* renderer = GetComponent<engine::Renderer>()) {
        // OnFrame compares the field with OwnMaterial, so it must hold what the renderer returns,
        // not the material handed in.
        renderer->SetSharedMaterial(material);
        material = renderer->OwnMaterial();
    }
    if (isNew) RefreshTexture();
    RefreshParameter();
}

// An effect out of a pool plays from the beginning. It may be drawn before its own first frame.
void EffectMaterialScript::OnEnabled() {
    bDelayStart = bDelayEnd = false;
    alphaChanged = true;
    begintime = 0;
    tile = 0;
    startTime = UnscaledTime();
    // Sets the tile and alpha now, since drawing may come before the next OnFrame. That uses up
    // alphaChanged, which is why it is set again below.
    OnFrame();
    alphaChanged = true;  // the code that has just made the effect may still colour it
}

void EffectMaterialScript::OnFirstFrame() { startTime = UnscaledTime(); }

void EffectMaterialScript::OnDestroyed() { DestroyMaterial(material); }

void EffectMaterialScript::RefreshTexture() {
    if (!material) return;
    material->SetMainTexture(mainTex);
    if (maskTex) material->SetTexture("_MaskTex", maskTex);
}

void EffectMaterialScript::RefreshParameter() {
    if (!material) return;
    material->SetKeywords({maskTex ? "MASK_ON" : "MASK_OFF"});
    material->SetMainColor(color);
    material->SetVector("_UVParam", {uoffset, voffset, uscale, vscale});
    material->SetFloat("_Rotate", uvrotate);
    material->SetVector("_MaskUVParam", {maskuoffset, maskvoffset, maskuscale, maskvscale});
    material->SetFloat("_MaskRotate", maskuvrotate);
    material->SetFloat("_Brightness", brightness);
    constexpr int32_t queues[] = {2999, 3000, 3001};
    // Values 0 to 2 pick a queue. A negative one becomes huge in the cast, so it fails the same
    // test and leaves the queue as it is.
    if (auto index = static_cast<size_t>(layer); index < std::size(queues)) material->SetQueue(queues[index]);
}

void EffectMaterialScript::OnFrame() {
    auto* renderer = GetComponent<engine::Renderer>();
    if (renderer && renderer->OwnMaterial() != material) {  // CameraFollow or the picture setting has exchanged it
        material = renderer->OwnMaterial();
        alphaChanged = true;
    }
    if (!material) return;
    double now = UnscaledTime();
    bool isDelayed = delay > 0 && !bDelayStart;
    // Tests the time measured in an earlier frame. With a delay of 0.5, the frame that measures
    // 0.51 is still hidden and the next one shows the effect. The start time is then reset, so the
    // tiles do not skip ahead by the delay.
    if (isDelayed && begintime > delay) {
        bDelayStart = true;
        startTime = now;
        isDelayed = false;
    }
    if (isDelayed)
        begintime = now - startTime;
    else if (!bDelayEnd)
        UpdateTile(now);

    engine::Color shownColor = material->MainColor();
    if (isDelayed || bDelayEnd) {
        // Stays set while hidden, so the first visible frame restores the alpha from color. After
        // that the material's colour is left alone, and other code may change it.
        alphaChanged = true;
        shownColor.a = 0;
    } else if (std::exchange(alphaChanged, false)) {
        shownColor.a = color.a;
    }
    material->SetMainColor(shownColor);
}

void EffectMaterialScript::UpdateTile(double now) {
    int32_t columns = std::max(tileCol, 1), rows = std::max(tileRow, 1);
    int64_t count = int64_t{columns} * rows;
    if (count == 1) {
        tile = 0;
    } else if (seqType == SeqType::FixedFrame) {
        // Here seqValue is a tile number: with 8 tiles, 9 shows tile 1, and a negative value shows
        // tile 0.
        tile = static_cast<int32_t>(std::max<int64_t>(static_cast<int64_t>(seqValue), 0) % count);
    } else {
        if (!(seqValue > 0)) seqValue = EPSILON;
        // At most 60 tiles a second. With the limit of 3600 seconds below, this bounds how many
        // steps the loop has to catch up.
        const double secondsPerTile = std::max<double>(seqValue, 1 / 60.0);
        if (!(std::abs(now - startTime) < 3600)) startTime = now;  // a script has set it too far away
        // Moves the start by whole steps and keeps the rest: at 0.1 seconds per tile, 0.35 seconds
        // make three steps and leave 0.05 for the next frame.
        for (; now - startTime >= secondsPerTile && !bDelayEnd; startTime += secondsPerTile) {
            int64_t next = int64_t{tile} + 1;
            if (seqType == SeqType::TimeRandom)
                next = static_cast<int64_t>(static_cast<float>(count) * engine::Random::OfThread().Fraction());
            else if (next >= count && once)
                bDelayEnd = true;
            // At the end of a single run this wraps to tile 0, which is not seen, as OnFrame hides
            // the effect in the same frame.
            tile = static_cast<int32_t>(next % count);
        }
    }
    auto width = static_cast<float>(columns), height = static_cast<float>(rows);
    // Tiles count from the top left, texture coordinates from the bottom. With 4 columns and 2
    // rows, tile 5 starts at (0.25, 0) and tile 1 at (0.25, 0.5).
    material->SetVector("_UVTile", {static_cast<float>(tile % columns) / width,
                                    static_cast<float>(rows - 1 - tile / columns) / height, 1 / width, 1 / height});
}

std::string EffectMaterialScript::EncodePropertyLess() const {
    constexpr size_t maxLength = 256;
    // Each name has its own 256 bytes, padded with zeros, so "ab" with "c" differs from "a" with
    // "bc". Longer names are cut, and a missing texture counts like an empty name. The last byte
    // is the blend mode; colours and offsets do not enter the key.
    std::array<uint8_t, 2 * maxLength + 1> block{};
    auto copyName = [&](const engine::Ptr<engine::Texture>& texture, size_t offset) {
        if (texture) std::copy_n(texture->Name().begin(), std::min(texture->Name().size(), maxLength), &block[offset]);
    };
    copyName(mainTex, 0);
    copyName(maskTex, maxLength);
    block.back() = static_cast<uint8_t>(blend);
    return engine::Md5::Of(block).UpperHex();
}

}  // namespace QEND
