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

    engine::Ref<engine::MeshRenderer> m_staticMesh;       // shown until the thing breaks
    engine::Ref<engine::SkinnedMeshRenderer> m_skinMesh;  // the pieces, shown from then on
    float m_Mass = 1;                                     // the heavier, the less far the pieces fly
    float m_displayTime = 5;                              // seconds until the broken thing is destroyed

    // Breaks the thing; later calls do nothing. Its pieces fly where the attacker looks, or away from him if he looks
    // elsewhere.
    void DoBroked(engine::SceneObject* attacker, int32_t skillWeight);
    void PlaySound(const std::string& clip);
    void StopSound();
    void AutoCancelGravity();
    void AutoDisplay();

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnDestroyed() override;

private:
    // Switches the physics of the pieces off, so that they lie still.
    void DisablePiecePhysics();

    engine::Ref<engine::AudioSource> m_audioSource;
    bool m_isHadBroked = false;
};

}  // namespace QEND
