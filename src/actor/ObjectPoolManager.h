// A pool of instances for each model: characters, gathering points, portals. Filled while a map loads, so that creating
// a character takes an instance that is there already. Runs in fight mode only; reached through CoreEntry::gObjPoolMgr.
#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "res/GameObjectPool.h"
#include "res/LoadedCallback.h"

namespace QEND {

class ObjectPoolManager : public engine::Component {
public:
    static void Describe(engine::Type<ObjectPoolManager>& type);

    // Prepares everything that the map being entered will need.
    void initObjectPool();
    // Destroys all idle instances; those that are in use are destroyed when they come back.
    void ReleaseObjectPool();

    // Returns an active instance; null if there is no pool for this model.
    engine::SceneObject* ObtainObject(int32_t iResid);
    void RecycleObject(int32_t iResid, const engine::Ref<engine::SceneObject>& obj);

    // Makes the pool of a model, which keeps at most `maxNum` idle instances. An existing pool stays, unless
    // `isDelOldOne`. `ext` is added to the path of the model's template.
    void PushToPool(int32_t resID, const std::string& ext, int32_t maxNum, bool isDelOldOne);
    void PushToPool(int32_t resID, int32_t maxNum) { PushToPool(resID, {}, maxNum, false); }
    // Does the same as PushToPool, but in the background. Calls back with an instance if the pool is there already,
    // with the template if it was just made, and with nothing if it can't be made.
    void PushToPoolAsync(int32_t resID, LoadedCallback onLoaded, const std::string& ext, int32_t maxNum,
                         bool isDelOldOne);
    // Makes a pool of empty objects for a portal: only the effects of portals are seen.
    void PushPortalToPool(int32_t resID);

    // Loads the templates of a skill in advance, or those of all skills of a monster.
    void PreLoadSkill(int32_t skillID);
    void initMonsterSkillPool(int32_t monsterID);

    // Returns the parent of the idle instances. It stays when the scene changes: what is prepared while a map loads is
    // for that map.
    engine::SceneObject& ObjectPoolRoot();

    void OnFrame() override;

private:
    static constexpr float m_fHoldMaxTime = 10;  // seconds after its last return until a pool shrinks
    static constexpr float m_fRefReshTime = 3;   // seconds between two checks

    void ClearPools();
    void AddPool(int32_t resID, const std::string& path, const engine::Ptr<engine::Template>& source, int32_t maxNum);

    void initSceneObjPool();
    void initPlayerPool();
    void initSkillPool();
    void initEffectPool();
    void initMonsterPool();

    std::map<int32_t, engine::Ptr<GameObjectPool>> m_ObjectPool;
    std::set<int32_t> m_incompleteModels;  // models whose bodies lack something that is still to come
    std::map<int32_t, engine::Ptr<GameObjectPool>> m_MonsterPool;  // for scripts: the game puts nothing in it
    // the callbacks that wait for each model that is being loaded
    std::map<int32_t, std::vector<LoadedCallback>> m_resCallBack;
    engine::Ref<engine::SceneObject> m_ObjectPoolRoot;
    float m_fTimes = 0;
};

}  // namespace QEND
