// Gives an effect its material: a texture, perhaps with a second one as its mask, that plays the pictures of a sheet,
// comes later and goes when the pictures are over.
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

    // What the material is made from, unless there is one already.
    engine::Ptr<engine::Shader> AlphaBlendShader, AdditiveShader;
    engine::Ptr<engine::Material> material;
    BlendMode blend = BlendMode::AlphaBlend;
    LayerMode layer = LayerMode::Middle;
    engine::Color color{1, 1, 1, 1};
    float brightness = 1;

    // How the textures lie: offset, scale, degrees.
    engine::Ptr<engine::Texture> mainTex, maskTex;
    float uoffset = 0, voffset = 0, uscale = 1, vscale = 1, uvrotate = 0;
    float maskuoffset = 0, maskvoffset = 0, maskuscale = 1, maskvscale = 1, maskuvrotate = 0;

    SeqType seqType = SeqType::TimeSequence;
    int32_t tileCol = 1, tileRow = 1;
    float seqValue = 0;  // seconds for each picture, a sixtieth at least, or the number of the only one
    float delay = 0;     // seconds of real time
    bool once = false;

    void RefreshTexture();
    void RefreshParameter();
    void ForceUpdate() { OnFrame(); }
    // The same for all that look alike.
    std::string EncodePropertyLess() const;

    void OnCreated() override;
    void OnEnabled() override;
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    void ShowTile(double now);

    bool bDelayStart = false, bDelayEnd = false;  // the delay is over; the pictures are
    double begintime = 0, startTime = 0;
    int32_t tile = 0;
    bool alphaChanged = true;
};

}  // namespace QEND
