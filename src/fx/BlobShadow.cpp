/*
 * Keeps up to two shadow objects for a body: `blob`, a child of the body, and `shadowPro`, which
 * only the local player gets. Init reads the picture setting and makes them, ShowShadow and
 * HideShadow switch them, and ChangeShow adapts them to a new setting. DestroyShadow clears the
 * references and the cached values, so that Init can start again with another entity.
 */
#include "fx/BlobShadow.h"

#include "actor/PlayerObj.h"
#include "core/CoreEntry.h"
#include "core/Log.h"
#include "engine/render/Camera.h"
#include "engine/render/Projector.h"
#include "fx/CameraLock.h"
#include "fx/SettingManager.h"
#include "motion/BaseTool.h"
#include "res/ResourceLoader.h"

namespace QEND {
namespace {

engine::SceneObject* MakeShadow(const char* path) {
    if (auto source = CoreEntry::gResLoader()->Load(path)) return engine::Runtime::Current().Copy(source->Root());
    log::Error("找不到 prefab: {0}", path);
    return nullptr;
}

}  // namespace

void BlobShadow::Describe(engine::Type<BlobShadow>& type) {
    using Self = BlobShadow;
    type.Base<engine::Component>()
        .ScriptOnlyFields<&Self::scaleX, &Self::scaleY>()
        .Methods<&Self::Init, &Self::ShowShadow, &Self::HideShadow, &Self::ChangeShow, &Self::UpdatePostion,
                 &Self::DestroyShadow, &Self::ShadowProCreateOrDestroy>();
}

bool BlobShadow::IsLocalPlayer() const { return m_entity.As<PlayerObj>().Alive(); }

void BlobShadow::ReadShadowType() { shadowType = SettingManager::Instance().PicSetting() - 1; }

void BlobShadow::Init(Entity* entity, int32_t) {
    // Set before ShadowProCreateOrDestroy, which asks IsLocalPlayer.
    m_entity = entity;
    ReadShadowType();
    if (!blob) {
        blob = MakeShadow("Effect/common/fx_shadow");
        if (!blob) return;
        engine::Transform& transform = blob->GetTransform();
        transform.SetLocalScale({3, 3, 3});
        transform.SetParent(&GetTransform());
        UpdatePostion();
    }
    ShadowProCreateOrDestroy(shadowType == 2);
}

void BlobShadow::ShadowProCreateOrDestroy(bool create) {
    if (!create) return engine::Runtime::Current().DestroyNow(shadowPro);
    if (shadowPro || !IsLocalPlayer()) return;
    shadowPro = MakeShadow("Effect/common/fx_shadow_pro");
    if (!shadowPro) return;
    BaseTool::ResetTransform(&shadowPro->GetTransform());
    // Unlike the blob, the better shadow is not made a child of the body; its CameraLock gets the
    // body as its target instead.
    if (auto* lock = shadowPro->GetComponent<CameraLock>()) lock->m_TargetObj = &Owner();
    if (m_shadowProSize) SetShadowProSize(*m_shadowProSize);
}

void BlobShadow::SetShadowProSize(float size) {
    // Kept even without a shadow, for ShadowProCreateOrDestroy to apply when it makes one.
    m_shadowProSize = size;
    if (!shadowPro) return;
    if (auto* camera = shadowPro->GetComponent<engine::Camera>()) camera->size = size;
    if (auto* projector = shadowPro->GetComponent<engine::Projector>()) projector->size = size;
}

void BlobShadow::ShowShadow() {
    m_isBodyShown = true;
    // At 1 only the player has a blob; at 2 the others have one and he has the better shadow; at 0
    // both stay off.
    if (blob) blob->SetActive(shadowType == (IsLocalPlayer() ? 1 : 2));
    if (shadowPro) shadowPro->SetActive(shadowType == 2);
}

void BlobShadow::HideShadow() {
    m_isBodyShown = false;
    if (blob) blob->SetActive(false);
    if (shadowPro) shadowPro->SetActive(false);
}

void BlobShadow::ChangeShow(int32_t) {
    ReadShadowType();
    // Comes before the switch below, so that a shadow made just now is hidden too if the body is.
    ShadowProCreateOrDestroy(shadowType == 2);
    m_isBodyShown ? ShowShadow() : HideShadow();
}

void BlobShadow::UpdatePostion() {
    constexpr float minMovement = 0.1f, aboveGround = 0.1f;
    engine::Vec3 position = GetTransform().Position();
    // Measured from the last placement, not from the last call, so slow steps add up: with 0.04
    // per call, the third, at 0.12, looks for the ground again.
    if (!blob || engine::Distance(position, m_cachePos) <= minMovement) return;
    m_cachePos = position;
    blob->GetTransform().SetPosition(CoreEntry::gBaseTool()->GetGroundPoint(position) + engine::axis::Up * aboveGround);
}

void BlobShadow::DestroyShadow() {
    engine::Runtime::Current().Destroy(blob);
    engine::Runtime::Current().DestroyNow(shadowPro);
    blob = shadowPro = nullptr;
    m_entity = nullptr;
    m_shadowProSize = {};
    m_cachePos = {};
}

}  // namespace QEND
