// A thing in the world that the main player's skills break: crates, jars. Its pieces fly apart, and at times it leaves
// something behind.
#pragma once

#include "engine/object/Component.h"

namespace engine {
class AudioSource;
class MeshRenderer;
class SkinnedMeshRenderer;
}  // namespace engine

namespace QEND {

class Broked : public engine::Component {
public:
    static void Describe(engine::Type<Broked>& type);

    engine::Ref<engine::MeshRenderer> m_staticMesh;       // while it is whole
    engine::Ref<engine::SkinnedMeshRenderer> m_skinMesh;  // its pieces
    float m_Mass = 1;                                     // the heavier, the less they fly
    float m_displayTime = 5;                              // seconds that they lie there

    // Once.
    void DoBroked(engine::SceneObject* attacker, int32_t skillWeight);
    void PlaySound(const std::string& clip);
    void StopSound();
    void AutoCancelGravity();
    void AutoDisplay();

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnDestroyed() override;

private:
    // Its pieces lie still.
    void Rest();

    engine::Ref<engine::AudioSource> m_audioSource;
    bool m_isHadBroked = false;
};

}  // namespace QEND
