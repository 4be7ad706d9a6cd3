// Gives out effects and skill objects by their paths, from pools. Return an object with Destroy when you don't need it
// any more. Reached through CoreEntry::gGameObjPoolMgr.
#pragma once

#include <map>
#include <string>
#include <unordered_map>

#include "core/GameEvent.h"
#include "engine/scene/Template.h"

namespace engine {
class SpawnPool;
}

namespace QEND {

class EventParameter;

class GameObjPoolMgr : public engine::Component {
public:
    static void Describe(engine::Type<GameObjPoolMgr>& type);

    // Returns an active instance without a parent. Null when there is no such template, or when 300 of its instances
    // are in use.
    engine::SceneObject* Instantiate(const std::string& prefabName);
    // Returns an instance of an effect, as Instantiate. While CoreEntry's switch `m_bUseExEff` is on, it is the
    // effect's trial version, if there is one.
    engine::SceneObject* InstantiateEffect(const std::string& prefabName);
    // Returns an instance of an effect, which goes back to its pool after `time` seconds of game time.
    engine::SceneObject* InstantiateEffectAutoRelease(const std::string& prefabName, float time);
    engine::SceneObject* InstantiateSkillBase(const std::string& prefabName) { return Instantiate(prefabName); }
    engine::SceneObject* InstantiateSkillCell(const std::string& prefabName) { return Instantiate(prefabName); }
    // Returns an instance to its pool. Does nothing for objects that aren't from these pools.
    void Destroy(const engine::Ref<engine::SceneObject>& instance);
    // Returns an effect to its pool, as Destroy() does. An effect that the pools no longer know is destroyed: they are
    // emptied while a map loads, and an effect on a panel outlives that.
    void RecycleOrDestroyEffect(const engine::Ref<engine::SceneObject>& effect);
    // Returns all instances that hang somewhere below the object to their pools.
    void RecycleInstancesBelow(const engine::SceneObject& object);
    // Creates an instance in advance, so that the first use is quick.
    void CreateInAdvance(const std::string& prefabName) { Destroy(Instantiate(prefabName)); }

    // Empties the pools. Instances that are in use now no longer belong to them.
    void ClearPool();
    void OnExitFuBen(GameEvent ge, EventParameter* parameter);

    void OnCreated() override;
    void OnFirstFrame() override;

private:
    struct PooledTemplate {
        engine::Ptr<engine::Template> loadedTemplate{};
        std::string poolName{};
        // If false, a dependency was missing, and the template is loaded again at the next use.
        bool hasAllDependencies = false;
    };

    engine::Task AutoReleaseTick();

    engine::Ref<engine::SceneObject> gameObjPool;
    engine::Ref<engine::SpawnPool> spawnPool;
    std::unordered_map<std::string, PooledTemplate> m_pooledTemplates;          // by the paths of the templates
    std::multimap<double, engine::Ref<engine::SceneObject>> m_autoReleaseList;  // by the game time at which they end
};

}  // namespace QEND
