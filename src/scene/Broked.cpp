/*
 * Breaks a scene object into its pieces when it is hit. The object registers with the scene
 * manager for as long as it exists, and its pieces rest without physics from the first frame.
 * DoBroked wakes them once, throws them, swaps the meshes, plays a sound and may leave an effect.
 * It also schedules the end: AutoCancelGravity stills the pieces, and AutoDisplay destroys the
 * whole object.
 */
#include "scene/Broked.h"

#include <cmath>

#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/GameSwitches.h"
#include "engine/audio/AudioSource.h"
#include "engine/math/Random.h"
#include "engine/object/Runtime.h"
#include "engine/physics/Layers.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/RigidBody.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/SkinnedMeshRenderer.h"
#include "fx/SoundEffectManager.h"
#include "res/ResourceLoader.h"
#include "scene/SceneMgr.h"

namespace QEND {

using engine::Vec3;

void Broked::Describe(engine::Type<Broked>& type) {
    type.Base<engine::Component>()
        .Fields<&Broked::m_staticMesh, &Broked::m_skinMesh, &Broked::m_Mass, &Broked::m_displayTime>()
        .Methods<&Broked::DoBroked, &Broked::PlaySound, &Broked::StopSound, &Broked::AutoCancelGravity,
                 &Broked::AutoDisplay>();
}

void Broked::OnCreated() { CoreEntry::gSceneMgr()->AddBroked(&Owner()); }

void Broked::OnDestroyed() {
    // The scene manager may be gone already when the game shuts down.
    if (auto scenes = CoreEntry::gSceneMgr()) scenes->RemoveBroked(&Owner());
}

void Broked::OnFirstFrame() {
    m_audioSource = Owner().GetOrAddComponent<engine::AudioSource>();
    CommonTools::SetLayer(&Owner(), engine::LayerNumber("broked"));
    // Physics engines commonly need convex shapes for mesh colliders on moving bodies.
    for (auto* piece : Owner().FindAllBelow<engine::MeshCollider>()) piece->SetConvex(true);
    // DoBroked can run before the first frame; stilling the pieces then would stop them in flight.
    if (!m_isHadBroked) DisablePiecePhysics();
}

void Broked::DisablePiecePhysics() {
    for (auto* piece : Owner().FindAllBelow<engine::RigidBody>()) {
        piece->SetKinematic(true);
        piece->SetUseGravity(false);
        piece->Sleep();
    }
}

void Broked::DoBroked(engine::SceneObject* attacker, int32_t skillWeight) {
    // The flag is set only when there is an attacker, so a call without one doesn't use up the
    // single break.
    if (!attacker || std::exchange(m_isHadBroked, true)) return;
    auto pieces = Owner().FindAllBelow<engine::RigidBody>();
    if (pieces.empty()) return;

    // The pieces fly where the attacker looks, or away from him when he looks elsewhere.
    Vec3 direction = attacker->GetTransform().ForwardAxis();
    const Vec3 away = GetTransform().Position() - attacker->GetTransform().Position();
    // The cosine of 60 degrees is 0.5, so a smaller product means that he looks more than 60
    // degrees past the object.
    if (engine::Dot(direction, engine::Unit(away)) < std::cos(engine::ToRadians(60.0f))) direction = away;
    const float mass = m_Mass > 0 ? m_Mass : 1, weight = static_cast<float>(skillWeight);
    // With weight 10 and mass 2, scatter is 200 / 2 + 80 = 180 and force is 100 / 2 + 120 = 170. A
    // mass of zero or less counts as 1, which avoids a division by zero.
    const float scatter = weight * 20 / mass + 80, force = weight * 10 / mass + 120;
    auto& random = engine::Random::OfThread();
    for (auto* piece : pieces) {
        piece->SetKinematic(false);
        piece->SetUseGravity(true);
        piece->Wake();
        // Drawn anew for each piece, so that they spread. No part is negative, so the scatter
        // always lifts.
        const Vec3 randomDirection{random.Range(0.5f, 1.0f), random.Range(0.5f, 1.0f), random.Range(0.5f, 1.0f)};
        piece->AddForce((engine::Unit(randomDirection) + engine::axis::Up) * scatter + engine::Unit(direction) * force);
    }
    if (m_staticMesh) m_staticMesh->SetEnabled(false);
    if (m_skinMesh) m_skinMesh->SetEnabled(true);

    constexpr const char* buffEffects[] = {"Effect/scence/sf_buff_baoji", "Effect/scence/sf_buff_fafang",
                                           "Effect/scence/sf_buff_shanbi"};
    // The upper bound is excluded: this gives 0 or 1, so an effect comes in half the cases, and
    // the index below is 0 to 2.
    if (random.Range(0, 2) == 1) {
        if (engine::SceneObject* buffObject = CoreEntry::gResLoader()->ClonePre(buffEffects[random.Range(0, 3)]))
            buffObject->GetTransform().SetPosition(GetTransform().Position());
    }
    StopSound();
    PlaySound("Sound/common/broked/xiangzi01");
    Schedule<&Broked::AutoCancelGravity>(10);
    // If m_displayTime is below 10, the object is gone before its pieces are stilled.
    Schedule<&Broked::AutoDisplay>(m_displayTime);
}

void Broked::PlaySound(const std::string& clip) {
    if (CoreEntry::Switches().cfg_bEaxToggle && m_audioSource)
        CoreEntry::SoundEffectMgr()->PlaySoundEffect(m_audioSource.Get(), clip);
}

void Broked::StopSound() {
    if (m_audioSource) m_audioSource->Stop();
}

void Broked::AutoCancelGravity() {
    // Drops the scheduled run when a script calls this earlier.
    CancelScheduled<&Broked::AutoCancelGravity>();
    DisablePiecePhysics();
}

void Broked::AutoDisplay() { engine::Runtime::Current().Destroy(&Owner()); }

}  // namespace QEND
