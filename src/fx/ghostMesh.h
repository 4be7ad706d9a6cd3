// Leaves fading likenesses of a body behind while an effect shows. Whoever shows the effect puts the body's mesh into
// the first place in the same frame.
#pragma once

#include "engine/math/Gradient.h"
#include "engine/render/SkinnedMeshRenderer.h"

namespace QEND {

class ghostMesh : public engine::Component {
public:
    static void Describe(engine::Type<ghostMesh>& type);

    std::vector<engine::Ref<engine::SkinnedMeshRenderer>> characterMesh;  // forgotten whenever the effect shows or goes
    // In seconds.
    float delayTime = 0;
    float intervalTime = 0.05f;
    float ghostLife = 0.2f;
    float stopTime = 1;  // no more of them from then on
    engine::Ptr<engine::Material> ghostMat;
    engine::Ptr<engine::Gradient> alphaKey;  // the colour over the life of each

    // Leaves a likeness of each mesh.
    void bakeMesh();
    // The time begins anew.
    void Restart();

    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    void Rest();

    float m_fCurrentTime = 0;
};

// Colours such a likeness over its life and ends it.
class destroyClone : public engine::Component {
public:
    static void Describe(engine::Type<destroyClone>& type);

    float destroyTime = 1;  // seconds until its end,
    float lifeTime = 0;     // and over which the colours run
    engine::Ptr<engine::Gradient> getKey;

    void OnFirstFrame() override;
    void OnFrame() override;

private:
    engine::Ptr<engine::Mesh> cloneMesh;
    engine::Color rgba{0, 0, 0, 0};
    double getTime = 0;  // when it started
    float tTime = 0;     // 0 to 1 over its life
};

}  // namespace QEND
