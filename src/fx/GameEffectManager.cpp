/*
 * Prepares the effect of a boss's death ahead of time, so that a script only has to switch it on.
 * Load does it in one pass: it fetches the object, fits the effect's own camera to the main one,
 * hangs the object below that camera and notes its PlayAction.
 */
#include "fx/GameEffectManager.h"

#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/CurrentMap.h"
#include "engine/render/Camera.h"
#include "fx/CameraMgr.h"

namespace QEND {

void GameEffectManager::Describe(engine::Type<GameEffectManager>& type) {
    type.ScriptOnlyFields<&GameEffectManager::BossDeadEffect, &GameEffectManager::BossDeadEffect_PlayAction>()
        .Methods<&GameEffectManager::Load>();
}

void GameEffectManager::Load() {
    // While GameObj is set, a further call changes nothing; while it is null, each call outside of
    // the main city tries to load again.
    if (CurrentMap::Instance().InMainCity || BossDeadEffect->GameObj) return;
    BossDeadEffect->Load("Animation/effect/BossDeadEffect",
                         [](const engine::Ptr<ImbededAnimation>& effect, const engine::Ref<AnimationEventFromScript>&) {
                             if (effect && effect->GameObj) effect->GameObj->SetActive(false);
                         });
    // The steps below need the object right after the call of Load, and are left out if it isn't
    // there.
    engine::SceneObject* effectObject = BossDeadEffect->GameObj.Get();
    if (!effectObject) return;
    effectObject->SetActive(true);
    if (auto main = CoreEntry::gCameraMgr()->MainCamera()) {
        // If the effect has its own camera, that sees just what the main one sees.
        if (auto* effectCamera = effectObject->FindBelow<engine::Camera>()) {
            effectCamera->CopySettings(*main);
            CommonTools::ResetTransform(effectCamera->GetTransform());
        }
        effectObject->GetTransform().SetParent(&main->GetTransform());
    }
    CommonTools::ResetTransform(effectObject->GetTransform());
    effectObject->SetActive(false);
    BossDeadEffect_PlayAction = effectObject->GetComponent<PlayAction>();
}

}  // namespace QEND
