#include "fx/SceneEfxPool.h"

#include "core/CoreEntry.h"
#include "res/GameObjPoolMgr.h"

namespace QEND {

void SceneEfxPool::Describe(engine::Type<SceneEfxPool>& type) {
    type.Base<engine::Component>()
        .Method("Init", &SceneEfxPool::Init)
        .Method("AutoDestory", &SceneEfxPool::AutoDestory);
}

engine::SceneObject* SceneEfxPool::Play(const std::string& path, const engine::Vec3& position, float seconds) {
    engine::SceneObject* effect = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(path);
    if (effect) effect->GetOrAddComponent<SceneEfxPool>()->Init(position, seconds);
    return effect;
}

void SceneEfxPool::Init(const engine::Vec3& position, float destoryTime) {
    GetTransform().SetPosition(position);
    CancelScheduled("AutoDestory");
    Schedule("AutoDestory", destoryTime);
}

void SceneEfxPool::AutoDestory() {
    CancelScheduled("AutoDestory");
    CoreEntry::gGameObjPoolMgr()->Destroy(&Owner());
}

}  // namespace QEND
