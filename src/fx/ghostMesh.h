// Leaves fading copies of a body's mesh behind while an effect shows. The code that shows the effect puts the mesh into
// characterMesh[0] in the same frame.
#pragma once

#include "engine/math/Gradient.h"
#include "engine/render/SkinnedMeshRenderer.h"

namespace QEND {

class ghostMesh : public engine::Component {
public:
    static void Describe(engine::Type<ghostMesh>& type);

    // Cleared whenever the effect is switched on or off.
    std::vector<engine::Ref<engine::SkinnedMeshRenderer>> characterMesh;
    // Seconds until the first copy. The next three are in seconds, too.
    float delayTime = 0;
    float intervalTime = 0.05f;
    float ghostLife = 0.2f;
    float stopTime = 1;  // no more copies from then on
    engine::Ptr<engine::Material> ghostMat;
    engine::Ptr<engine::Gradient> alphaKey;  // the colour over the life of each copy

    // Leaves a copy of each mesh.
    void bakeMesh();
    // Begins anew with the delay.
    void Restart();

    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    void StopAndForgetMeshes();

    float m_fCurrentTime = 0;
};

// Colours such a copy over its life, and destroys it.
class destroyClone : public engine::Component {
public:
    static void Describe(engine::Type<destroyClone>& type);

    float destroyTime = 1;  // seconds until the copy is destroyed
    float lifeTime = 0;     // seconds over which the colours run
    engine::Ptr<engine::Gradient> getKey;

    void OnFirstFrame() override;
    void OnFrame() override;

private:
    engine::Ptr<engine::Mesh> cloneMesh;
    engine::Color rgba{0, 0, 0, 0};
    double getTime = 0;  // game time of its first frame
    float tTime = 0;     // 0 to 1 over its life
};

}  // namespace QEND
