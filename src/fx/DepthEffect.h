// Shows characters who stand behind something: a second camera draws some layers apart, and a material lays them over
// the picture of the effect's own camera, which leaves them out.
#pragma once

#include "fx/ImageEffectBase.h"

namespace QEND {

class DepthEffect : public ImageEffectBase {
public:
    static void Describe(engine::Type<DepthEffect>& type);

    engine::Color blendColor{0, 1, 1, 1};
    float ZOffset = 0.5f;  // how far the second camera stands before the own one
    std::vector<std::string> MaskLayer{"player"};
    // With true, the layers show through everything. With false, the material compares depths, which costs two more
    // passes over the picture.
    bool Simple = true;

    void Init();

    void OnEnabled() override;
    void OnFirstFrame() override;
    void OnLateFrame() override;
    void OnDisabled() override;
    void OnDestroyed() override;
    bool ChangesPicture() const override { return rt && (m_Material || shader); }
    void OnImagePass(const engine::Ptr<engine::RenderTexture>& source) override;

private:
    // Let the second camera draw the layers in place of the effect's own one, and end that.
    void StartSecondCamera();
    void StopSecondCamera();
    std::pair<int32_t, int32_t> WantedTextureSize() const;
    void BorrowSecondCameraTarget();

    engine::Ref<engine::Camera> cam;
    engine::Ptr<engine::RenderTexture> rt;
    engine::Ref<engine::SceneObject> obj;
    engine::Ptr<engine::Material> genDepth;
    bool isInit = false;
    int32_t m_takenLayers = 0;                           // the layers taken from the own camera
    engine::Camera::DepthMode m_previousDepthMode = {};  // the own camera's, as it was before
};

}  // namespace QEND
