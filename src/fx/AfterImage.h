// Leaves a trail behind a model: copies of its mesh as it stood in the last frames, the older the fainter.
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
        int32_t tick = 0;  // steps since it was taken, at most sixty a second; negative before the first time
    };

    static void Describe(engine::Type<AfterImage>& type);

    int32_t frameCount = 3;  // the number of copies
    engine::Ptr<engine::Shader> transparentShader;

    void ReCreateImageNodes();

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnFrame() override;

private:
    std::vector<ImageNode> imageNodes;
    int32_t currentArraySize = 0;
    float m_stepProgress = 0;  // the part of a step that has passed; near 1 the next step is due
    engine::Ref<engine::SkinnedMeshRenderer> skinnedMeshRenderer;
};

}  // namespace QEND
