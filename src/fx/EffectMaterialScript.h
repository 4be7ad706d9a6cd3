// Gives an effect its material: a texture, perhaps with a second one as its mask. The material can play the pictures of
// a sheet, appear after a delay, and disappear when the pictures are over.
#pragma once

#include "engine/object/SceneObject.h"
#include "engine/render/Material.h"

namespace QEND {

class EffectMaterialScript : public engine::Component {
public:
    static void Describe(engine::Type<EffectMaterialScript>& type);

    enum class BlendMode : int32_t { AlphaBlend, Additive };
    enum class LayerMode : int32_t { Front, Middle, Back };
    enum class SeqType : int32_t { TimeSequence, TimeRandom, FixedFrame };
    static constexpr float EPSILON = 0.00001f;

    // The shaders for a new material. One is made if `material` is null.
    engine::Ptr<engine::Shader> AlphaBlendShader, AdditiveShader;
    engine::Ptr<engine::Material> material;
    BlendMode blend = BlendMode::AlphaBlend;
    LayerMode layer = LayerMode::Middle;
    engine::Color color{1, 1, 1, 1};
    float brightness = 1;

    // The textures, and how they lie: offset, scale, rotation in degrees.
    engine::Ptr<engine::Texture> mainTex, maskTex;
    float uoffset = 0, voffset = 0, uscale = 1, vscale = 1, uvrotate = 0;
    float maskuoffset = 0, maskvoffset = 0, maskuscale = 1, maskvscale = 1, maskuvrotate = 0;

    SeqType seqType = SeqType::TimeSequence;
    int32_t tileCol = 1, tileRow = 1;
    float seqValue = 0;  // seconds for each picture, a sixtieth at least; with FixedFrame the number of the picture
    float delay = 0;     // seconds of real time
    bool once = false;

    void RefreshTexture();
    void RefreshParameter();
    void ForceUpdate() { OnFrame(); }
    // A text that is equal for effects with the same textures and the same way of blending.
    std::string EncodePropertyLess() const;

    void OnCreated() override;
    void OnEnabled() override;
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    void UpdateTile(double now);

    bool bDelayStart = false, bDelayEnd = false;  // the delay is over; the pictures are over
    double begintime = 0, startTime = 0;
    int32_t tile = 0;
    bool alphaChanged = true;
};

}  // namespace QEND
