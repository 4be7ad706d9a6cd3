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
    if (CurrentMap::Instance().InMainCity || BossDeadEffect->GameObj) return;
    BossDeadEffect->Load("Animation/effect/BossDeadEffect",
                         [](const engine::Ptr<ImbededAnimation>& effect, const engine::Ref<AnimationEventFromScript>&) {
                             if (effect && effect->GameObj) effect->GameObj->SetActive(false);
                         });
    engine::SceneObject* screen = BossDeadEffect->GameObj.Get();
    if (!screen) return;
    screen->SetActive(true);
    if (auto main = CoreEntry::gCameraMgr()->MainCamera()) {
        // If the effect has its own camera, that sees just what the main one sees.
        if (auto* own = screen->FindBelow<engine::Camera>()) {
            own->CopySettings(*main);
            CommonTools::ResetTransform(own->GetTransform());
        }
        screen->GetTransform().SetParent(&main->GetTransform());
    }
    CommonTools::ResetTransform(screen->GetTransform());
    screen->SetActive(false);
    BossDeadEffect_PlayAction = screen->GetComponent<PlayAction>();
}

}  // namespace QEND
