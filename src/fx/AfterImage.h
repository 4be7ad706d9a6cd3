// A trail on a model: a few likenesses that show how it stood in the last frames, the older the fainter.
#pragma once

#include "engine/render/MeshRenderer.h"
#include "engine/render/SkinnedMeshRenderer.h"

namespace QEND {

class AfterImage : public engine::Component {
public:
    struct ImageNode {
        static void Describe(engine::Type<ImageNode>& type);

        engine::Ref<engine::SceneObject> go;
        engine::Ptr<engine::Mesh> mesh;
        engine::Ref<engine::MeshRenderer> meshRenderer;
        int32_t tick = 0;  // frames since it was taken; below 0: until its first time
    };

    static void Describe(engine::Type<AfterImage>& type);

    int32_t frameCount = 3;  // how many there are
    engine::Ptr<engine::Shader> transparentShader;

    void ReCreateImageNodes();

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnFrame() override;

private:
    std::vector<ImageNode> imageNodes;
    int32_t currentArraySize = 0;
    float m_due = 0;  // grows to 1, when the next likeness is taken
    engine::Ref<engine::SkinnedMeshRenderer> skinnedMeshRenderer;
};

}  // namespace QEND
