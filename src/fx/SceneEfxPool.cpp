/*
 * Places an effect and sets a timer that ends it. SceneEfx destroys its object, while SceneEfxPool
 * hands it back to the pool, from which Play took it.
 */
#include "fx/SceneEfxPool.h"

#include "core/CoreEntry.h"
#include "engine/object/Runtime.h"
#include "res/GameObjPoolMgr.h"

namespace QEND {

void SceneEfx::Describe(engine::Type<SceneEfx>& type) {
    // Init is overloaded, so each version is named with its full signature.
    type.Base<engine::Component>()
        .Method<SceneEfx, void, const engine::Vec3&, float>("Init", &SceneEfx::Init)
        .Method<SceneEfx, void, float, float, float, float>("Init", &SceneEfx::Init)
        .Methods<&SceneEfx::AutoDestory>();
}

void SceneEfx::Init(const engine::Vec3& position, float destoryTime) {
    GetTransform().SetPosition(position);
    // An effect that is used again may still have a timer running. Init with 5 seconds, called
    // again after 3, ends the effect at 8 and not at 5.
    CancelScheduled<&SceneEfx::AutoDestory>();
    // AutoDestory is virtual, so the timer set here also serves SceneEfxPool.
    Schedule<&SceneEfx::AutoDestory>(destoryTime);
}

void SceneEfx::AutoDestory() {
    CancelScheduled<&SceneEfx::AutoDestory>();
    engine::Runtime::Current().Destroy(&Owner());
}

void SceneEfxPool::Describe(engine::Type<SceneEfxPool>& type) {
    type.Base<SceneEfx>().Methods<&SceneEfxPool::OnReturned>().Statics<&SceneEfxPool::Play>();
}

engine::SceneObject* SceneEfxPool::Play(const std::string& path, const engine::Vec3& position, float seconds) {
    engine::SceneObject* effect = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(path);
    // An object from the pool may already have the component from its last use.
    if (effect) effect->GetOrAddComponent<SceneEfxPool>()->Init(position, seconds);
    return effect;
}

void SceneEfxPool::AutoDestory() {
    CancelScheduled<&SceneEfxPool::AutoDestory>();
    CoreEntry::gGameObjPoolMgr()->RecycleOrDestroyEffect(&Owner());
}

}  // namespace QEND
