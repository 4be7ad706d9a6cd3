/*
 * Hands out scene objects made from prefabs and takes them back for reuse. Instantiate loads a
 * template at its first use, creates a pool for it and spawns from that pool; the functions for
 * effects build on it. Effects with a time limit also go into m_autoReleaseList, which a repeating
 * task empties as their time comes. Instances return through Destroy, and ClearPool starts over
 * with a new SpawnPool when the event GE_FuBen_exit arrives.
 */
#include "res/GameObjPoolMgr.h"

#include <cmath>

#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/GameSwitches.h"
#include "core/Log.h"
#include "engine/object/Runtime.h"
#include "engine/spawn/SpawnPool.h"
#include "fx/SetRanderQueue.h"
#include "res/ResourceLoader.h"

namespace QEND {

void GameObjPoolMgr::Describe(engine::Type<GameObjPoolMgr>& type) {
    using Self = GameObjPoolMgr;
    type.Base<engine::Component>()
        .Methods<&Self::Instantiate, &Self::InstantiateEffect, &Self::InstantiateEffectAutoRelease,
                 &Self::InstantiateSkillBase, &Self::InstantiateSkillCell, &Self::Destroy, &Self::ClearPool,
                 &Self::OnExitFuBen>();
}

void GameObjPoolMgr::OnCreated() {
    gameObjPool = engine::Runtime::Current().Create("GameObjPool");
    // The pool outlives a change of scene, and so do the unused instances that Destroy puts below
    // it.
    gameObjPool->SurviveSceneLoads();
    spawnPool = gameObjPool->AddComponent<engine::SpawnPool>();
    CoreEntry::gEventMgr()->AddListener(GE_FuBen_exit, {this, &GameObjPoolMgr::OnExitFuBen}, true);
}

void GameObjPoolMgr::OnFirstFrame() { StartTask(AutoReleaseTick()); }

engine::SceneObject* GameObjPoolMgr::Instantiate(const std::string& prefabName) {
    auto source = m_pooledTemplates.find(prefabName);
    // A template that was loaded while dependencies were missing is requested again at each call,
    // until it is complete.
    if (source == m_pooledTemplates.end() || !source->second.hasAllDependencies) {
        auto found = CoreEntry::gResLoader()->LoadResource(prefabName);
        if (!found) {
            // The reason has been logged already.
            log::Info("GameObjPoolMgr:Instantiate 加载出错！ prefab: " + prefabName);
            return nullptr;
        }
        source = m_pooledTemplates.try_emplace(prefabName).first;
        auto& [loadedTemplate, poolName, hasAllDependencies] = source->second;
        hasAllDependencies = LoadModule::Instance()->HadAllDependencies(prefabName);
        // If the same template comes back, its pool is kept. For "fire", the first pool is named
        // "fire", and one for a different template later "firefire".
        if (loadedTemplate != found) {
            loadedTemplate = found;
            poolName += prefabName;  // a new name: the old pool stays, for the instances that are in use
            spawnPool->CreatePool(*loadedTemplate->Root(), {.preparedCount = 1, .limit = 300}, poolName);
        }
    }
    engine::SceneObject* instance = spawnPool->Spawn(source->second.poolName);
    if (!instance) {
        log::Error("GameObjPoolMgr:Instantiate Spawn fail！ prefab: " + prefabName);
        return nullptr;
    }
    // Moves the instance out of the pool's object; the caller decides where it belongs.
    instance->GetTransform().SetParent(nullptr);
    return instance;
}

engine::SceneObject* GameObjPoolMgr::InstantiateEffect(const std::string& prefabName) {
    engine::SceneObject* instance = nullptr;
    // With the switch on, "fire" is first tried as "fire_test"; if that gives nothing, the plain
    // prefab is used.
    if (CoreEntry::Switches().m_bUseExEff && !prefabName.empty()) instance = Instantiate(prefabName + "_test");
    if (!instance) instance = Instantiate(prefabName);
    if (!instance) return nullptr;
    // The last user may have changed the order in which it is drawn.
    SetRanderQueue::ChangeAllChild(-1, &instance->GetTransform());
    return instance;
}

engine::SceneObject* GameObjPoolMgr::InstantiateEffectAutoRelease(const std::string& prefabName, float time) {
    engine::SceneObject* instance = InstantiateEffect(prefabName);
    if (!instance) return nullptr;
    // If the time isn't a number, the effect is returned at the next check; if it is endless, never.
    double releaseTime = GameTime() + (std::isnan(time) ? 0 : time);
    // An effect started at 10 with a time of 2.5 is listed under 12.5, and returned at the first
    // check after that.
    if (std::isfinite(releaseTime)) m_autoReleaseList.emplace(releaseTime, instance);
    return instance;
}

engine::Task GameObjPoolMgr::AutoReleaseTick() {
    for (;;) {
        double now = GameTime();
        // The list is sorted by time, so the loop can stop at the first entry that isn't due.
        while (!m_autoReleaseList.empty() && m_autoReleaseList.begin()->first < now) {
            // Copied and erased before Destroy, which itself removes entries of this instance from
            // the list. It also lets the loop move on when Destroy ignores an instance that isn't
            // out.
            engine::Ref<engine::SceneObject> instance = m_autoReleaseList.begin()->second;
            m_autoReleaseList.erase(m_autoReleaseList.begin());
            Destroy(instance);
        }
        co_await engine::Seconds(0.2);
    }
}

void GameObjPoolMgr::Destroy(const engine::Ref<engine::SceneObject>& instance) {
    // When the game ends, the pool may be destroyed before its users.
    if (!spawnPool || !spawnPool->IsOut(instance)) return;
    // A new user must not lose the instance when this one's time is over.
    std::erase_if(m_autoReleaseList, [&](const auto& entry) { return entry.second == instance; });
    // Back below the pool's object, so that it isn't destroyed together with its last user's
    // object or scene.
    instance->GetTransform().SetParent(&gameObjPool->GetTransform());
    spawnPool->Despawn(instance);
}

void GameObjPoolMgr::RecycleOrDestroyEffect(const engine::Ref<engine::SceneObject>& effect) {
    Destroy(effect);
    // Still active means that Destroy didn't take it back, for example because it came from a pool
    // that was cleared since. An inactive one is left alone.
    if (effect && effect->ActiveSelf()) engine::Runtime::Current().Destroy(effect);
}

void GameObjPoolMgr::RecycleInstancesBelow(const engine::SceneObject& object) {
    for (engine::Ref<engine::SceneObject> child : object.Children()) {
        // Deepest first, so that a nested instance returns to its own pool and doesn't go into
        // another one along with its parent. The object itself isn't returned.
        if (child) RecycleInstancesBelow(*child);
        Destroy(child);
    }
}

void GameObjPoolMgr::ClearPool() {
    m_autoReleaseList.clear();
    // Destroyed at once, so that the old component is gone before its successor is added.
    engine::Runtime::Current().DestroyNow(spawnPool);
    spawnPool = gameObjPool->AddComponent<engine::SpawnPool>();
    // Entries that stayed would name pools that the new SpawnPool doesn't have. Instances still in
    // use are unknown to it, so Destroy ignores them from now on.
    m_pooledTemplates.clear();
}

void GameObjPoolMgr::OnExitFuBen(GameEvent, EventParameter*) { ClearPool(); }

}  // namespace QEND
