/*
 * Lets explosions shake the main camera while the main player stands in their volumes. OnCreated
 * turns each child into an ExplosionNode, whose trigger shows its effect and reports to EnterNode
 * and ExitNode. EnterNode schedules DoShake, which schedules itself again and again; EndShake ends
 * a shake, and OnFrame moves the camera in between. The flag m_cameraShake belongs to the camera,
 * and DoShake begins nothing while it is set.
 */
#include "scene/ExplosionMgr.h"

#include "actor/ActorMgr.h"
#include "actor/PlayerObj.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "engine/physics/Collider.h"
#include "engine/render/ParticleSystem.h"
#include "fx/CameraBase.h"
#include "fx/CameraMgr.h"

namespace QEND {

void ExplosionNode::Describe(engine::Type<ExplosionNode>& type) {
    type.Base<engine::Component>()
        .Fields<&ExplosionNode::mEffectGo>()
        .Methods<&ExplosionNode::Init>()
        .Statics<&ExplosionNode::IsPositiveCollider>();
}

// A node without an effect still reports the player, with a duration of 0.
void ExplosionNode::Init(int32_t index, const Enter& enterCallback, const Exit& exitCallback) {
    mIndex = index;
    mEnterCallback = enterCallback;
    mExitCallback = exitCallback;
    if (!mEffectGo) return;
    if (auto* particles = mEffectGo->GetComponent<engine::ParticleSystem>()) mDuration = particles->duration;
    mEffectGo->SetActive(false);
}

bool ExplosionNode::IsPositiveCollider(const engine::Collider& other) {
    const ActorObj* actor = other.GetComponent<ActorObj>();
    return actor && actor->IsMainPlayer();
}

void ExplosionNode::OnTriggerEnter(engine::Collider& other) {
    if (!IsPositiveCollider(other)) return;
    if (mEffectGo) mEffectGo->SetActive(true);
    if (mEnterCallback) mEnterCallback(mIndex, mDuration);
}

void ExplosionNode::OnTriggerExit(engine::Collider& other) {
    if (!IsPositiveCollider(other)) return;
    if (mEffectGo) mEffectGo->SetActive(false);
    if (mExitCallback) mExitCallback(mIndex);
}

void ExplosionMgr::Describe(engine::Type<ExplosionMgr>& type) {
    type.Base<engine::Component>()
        .Fields<&ExplosionMgr::mAniCurve, &ExplosionMgr::Delay>()
        .Methods<&ExplosionMgr::EnterNode, &ExplosionMgr::ExitNode, &ExplosionMgr::DoShake, &ExplosionMgr::EndShake>();
}

void ExplosionMgr::OnCreated() {
    for (int32_t i = 0; i < GetTransform().ChildCount(); ++i) {
        auto* node = GetTransform().Child(i)->Owner().GetOrAddComponent<ExplosionNode>();
        node->Init(i, {this, &ExplosionMgr::EnterNode}, {this, &ExplosionMgr::ExitNode});
        mNodes.push_back(node);
    }
}

void ExplosionMgr::EnterNode(int32_t index, float duration) {
    mEnterIndex = index;
    mDuration = duration;
    CancelScheduled<&ExplosionMgr::DoShake>();
    Schedule<&ExplosionMgr::DoShake>(Delay);
}

// Where volumes overlap, the player may enter node 2 before he leaves node 1. mEnterIndex is 2 by
// then, so the exit from 1 leaves the shakes of 2 alone. A shake under way runs to its end.
void ExplosionMgr::ExitNode(int32_t index) {
    mExitIndex = index;
    if (index == mEnterIndex) CancelScheduled<&ExplosionMgr::DoShake>();
}

void ExplosionMgr::DoShake() {
    if (auto camera = CoreEntry::gCameraMgr()->MainCamera(); camera && !mCameraBase)
        mCameraBase = camera->GetComponent<CameraBase>();
    // Skips this round if a shake is under way, even one of its own. With a curve of 1 s and an
    // mDuration of 0.6 s, rounds come at 0, 0.6 and 1.2 s, and the second is skipped.
    if (mAniCurve && mCameraBase && !mCameraBase->IsDisableCameraShake() && !mCameraBase->m_cameraShake) {
        m_isShaking = mCameraBase->m_cameraShake = true;
        mStartAniTime = GameTime();
        Schedule<&ExplosionMgr::EndShake>(mAniCurve->LastTime());
    }
    Schedule<&ExplosionMgr::DoShake>(mDuration);
}

void ExplosionMgr::OnFrame() {
    if (!m_isShaking || !mCameraBase || !mCameraBase->ControlsCamera()) return;
    mCameraBase->m_cameraShake = true;  // another shake may have cleared it at its end
    engine::Transform& camera = mCameraBase->UpdateMainCameraTransform();
    const double elapsed = GameTime() - mStartAniTime;
    camera.SetPosition(camera.Position() + engine::Vec3{0, mAniCurve->Evaluate(static_cast<float>(elapsed)), 0});
}

// The cancel matters when OnDisabled calls this early: the pending end could otherwise cut short a
// later shake. The camera's flag is cleared only if this object was shaking.
void ExplosionMgr::EndShake() {
    CancelScheduled<&ExplosionMgr::EndShake>();
    if (std::exchange(m_isShaking, false) && mCameraBase) mCameraBase->m_cameraShake = false;
}

// Also ends a shake that is under way: nothing else could shake the camera any more.
void ExplosionMgr::OnDisabled() {
    CancelScheduled<&ExplosionMgr::DoShake>();
    EndShake();
}

}  // namespace QEND
