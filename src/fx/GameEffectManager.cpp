#include "fx/GameEffectManager.h"

#include "core/CoreEntry.h"
#include "engine/render/Camera.h"
#include "fx/CameraMgr.h"
#include "motion/BaseTool.h"
#include "scene/MapMgr.h"

namespace QEND {

void GameEffectManager::Describe(engine::Type<GameEffectManager>& type) {
    type.State("BossDeadEffect", &GameEffectManager::BossDeadEffect).Method("Load", &GameEffectManager::Load);
}

void GameEffectManager::Load() {
    if (MapMgr::Instance().InMainCity || BossDeadEffect->GameObj) return;
    BossDeadEffect->Load("Animation/effect/BossDeadEffect",
                         [](const engine::Ptr<ImbededAnimation>& effect, const engine::Ref<AnimationEventFromScript>&) {
                             if (effect && effect->GameObj) effect->GameObj->SetActive(false);
                         });
    engine::SceneObject* screen = BossDeadEffect->GameObj.Get();
    if (!screen) return;
    if (auto camera = CoreEntry::gCameraMgr()->MainCamera()) screen->GetTransform().SetParent(&camera->GetTransform());
    BaseTool::ResetTransform(&screen->GetTransform());
    screen->SetActive(false);
}

}  // namespace QEND
