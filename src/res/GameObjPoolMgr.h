// Effects and skill objects by their path, out of pools: ask here, and give back with Destroy what nobody needs any
// more. Reached through CoreEntry::gGameObjPoolMgr.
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

    // An active instance without a parent; none when there is no such template, or 300 of its instances are out.
    engine::SceneObject* Instantiate(const std::string& prefabName);
    // The same; with CoreEntry's switch `m_bUseExEff` on, the trial version of the effect if there is one.
    engine::SceneObject* InstantiateEffect(const std::string& prefabName);
    // Comes back by itself after `time` seconds of game time.
    engine::SceneObject* InstantiateEffectAutoRelease(const std::string& prefabName, float time);
    engine::SceneObject* InstantiateSkillBase(const std::string& prefabName) { return Instantiate(prefabName); }
    engine::SceneObject* InstantiateSkillCell(const std::string& prefabName) { return Instantiate(prefabName); }
    // Whatever is not out of these pools is left alone.
    void Destroy(const engine::Ref<engine::SceneObject>& instance);
    // The same, but an effect that the pools have forgotten ends: on a panel it goes along into the next map.
    void End(const engine::Ref<engine::SceneObject>& effect);
    // All that hang somewhere below it.
    void DestroyBelow(const engine::SceneObject& object);
    // Has an instance ready for its first use.
    void Warm(const std::string& prefabName) { Destroy(Instantiate(prefabName)); }

    // Instances that are out now are no longer the pools' business.
    void ClearPool();
    void OnExitFuBen(GameEvent ge, EventParameter* parameter);

    void OnCreated() override;
    void OnFirstFrame() override;

private:
    struct Source {
        engine::Ptr<engine::Template> made{};
        std::string pool{};
        bool whole = false;  // one that lacks something is asked for again
    };

    engine::Task AutoReleaseTick();

    engine::Ref<engine::SceneObject> gameObjPool;
    engine::Ref<engine::SpawnPool> spawnPool;
    std::unordered_map<std::string, Source> m_sources;                          // of the pools, by path
    std::multimap<double, engine::Ref<engine::SceneObject>> m_autoReleaseList;  // by game time
};

}  // namespace QEND
