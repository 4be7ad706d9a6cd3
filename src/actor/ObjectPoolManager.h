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

    // Makes everything ready that the map being entered will need.
    void initObjectPool();
    // Destroys what is idle; instances that are out are destroyed when they come back.
    void ReleaseObjectPool();

    // An active instance, or none without a pool for this model.
    engine::SceneObject* ObtainObject(int32_t iResid);
    void RecycleObject(int32_t iResid, const engine::Ref<engine::SceneObject>& obj);

    // Makes the pool of a model that keeps at most `maxNum` idle instances, unless there is one or the old one is to
    // go. `ext` is added to the path of the model's template.
    void PushToPool(int32_t resID, const std::string& ext, int32_t maxNum, bool isDelOldOne);
    void PushToPool(int32_t resID, int32_t maxNum) { PushToPool(resID, {}, maxNum, false); }
    // The same in the background. Calls back with an instance when the pool is there already, with the template when it
    // was just made, and with none when it cannot be made.
    void PushToPoolAsync(int32_t resID, LoadedCallback onLoaded, const std::string& ext, int32_t maxNum,
                         bool isDelOldOne);
    // Portals are empty objects; their effects are what one sees.
    void PushPortalToPool(int32_t resID);

    // Has the templates of a skill ready, and those of a monster's skills.
    void PreLoadSkill(int32_t skillID);
    void initMonsterSkillPool(int32_t monsterID);

    // Where idle instances wait. Stays when the scene changes: what is made ready while a map loads is for the map.
    engine::SceneObject& ObjectPoolRoot();

    void OnFrame() override;

private:
    static constexpr float m_fHoldMaxTime = 10;  // seconds after its last return until a pool shrinks
    static constexpr float m_fRefReshTime = 3;   // seconds between two looks

    void ClearPools();
    bool MakeRoom(int32_t resID, bool isDelOldOne);
    void AddPool(int32_t resID, const std::string& path, const engine::Ptr<engine::Template>& source, int32_t maxNum);

    void initSceneObjPool();
    void initPlayerPool();
    void initSkillPool();
    void initEffectPool();
    void initMonsterPool();

    std::map<int32_t, engine::Ptr<GameObjectPool>> m_ObjectPool;
    std::set<int32_t> m_lacking;  // models whose bodies lack something that is still to come
    std::map<int32_t, engine::Ptr<GameObjectPool>> m_MonsterPool;  // for scripts: the game puts nothing in it
    std::map<int32_t, std::vector<LoadedCallback>> m_resCallBack;  // who waits for a model that is being loaded
    engine::Ref<engine::SceneObject> m_ObjectPoolRoot;
    float m_fTimes = 0;
};

}  // namespace QEND
