/*
 * Keeps one GameObjectPool per model id and lends out instances. Entering a map runs
 * initObjectPool, which empties all pools and fills them again from the map's entities, the
 * player, his skills, common effects and the monster pool. PushToPool loads a template at once and
 * PushToPoolAsync in the background, with the waiting callbacks in m_resCallBack; both make the
 * pool through AddPool. ObtainObject takes an instance out from under ObjectPoolRoot,
 * RecycleObject puts it back there, and OnFrame shrinks pools that have rested long enough.
 */
#include "actor/ObjectPoolManager.h"

#include <set>

#include "actor/IdList.h"
#include "actor/MonsterPoolMgr.h"
#include "actor/MorphMgr.h"
#include "combat/SkillBase.h"
#include "config/ActorConfig.h"
#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "config/GameDBMgr.h"
#include "config/MapConfig.h"
#include "config/SkillConfig.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/CurrentMap.h"
#include "core/Log.h"
#include "data/PlayerData.h"
#include "data/SkillData.h"
#include "engine/base/Find.h"
#include "engine/object/Runtime.h"
#include "engine/spawn/PoolSnapshot.h"
#include "res/GameObjPoolMgr.h"
#include "res/ResourceLoader.h"

namespace QEND {
namespace {

// Returns the path of a model's template; empty without a model of this id.
std::string TemplatePath(int32_t resID, const std::string& ext) {
    // An empty path also tells the callers that there is nothing to load.
    const ConfigRow& model = ConfigManager::Instance().Common().GetModelConfig(resID);
    return model ? model->Get<std::string>("skl") + ext : std::string();
}

}  // namespace

void ObjectPoolManager::Describe(engine::Type<ObjectPoolManager>& type) {
    using Push = void (ObjectPoolManager::*)(int32_t, const std::string&, int32_t, bool);
    using ShortPush = void (ObjectPoolManager::*)(int32_t, int32_t);
    type.Base<engine::Component>()
        .Properties<&ObjectPoolManager::ObjectPoolRoot>()
        .ScriptOnlyField("ObjectPool", &ObjectPoolManager::m_ObjectPool)
        .ScriptOnlyField("MonsterPool", &ObjectPoolManager::m_MonsterPool)
        .Methods<&ObjectPoolManager::initObjectPool, &ObjectPoolManager::ReleaseObjectPool,
                 &ObjectPoolManager::ObtainObject, &ObjectPoolManager::RecycleObject>()
        .Method("PushToPool", static_cast<Push>(&ObjectPoolManager::PushToPool))
        .Method("PushToPool", static_cast<ShortPush>(&ObjectPoolManager::PushToPool))
        .Methods<&ObjectPoolManager::PushToPoolAsync, &ObjectPoolManager::PushPortalToPool,
                 &ObjectPoolManager::PreLoadSkill, &ObjectPoolManager::initMonsterSkillPool>();
}

engine::SceneObject& ObjectPoolManager::ObjectPoolRoot() {
    // Made on first use, and again after ClearPools has set the field to null.
    if (!m_ObjectPoolRoot) {
        m_ObjectPoolRoot = engine::Runtime::Current().Create("ObjectPoolRoot");
        m_ObjectPoolRoot->SurviveSceneLoads();
    }
    return *m_ObjectPoolRoot;
}

// --- Instances

engine::SceneObject* ObjectPoolManager::ObtainObject(int32_t iResid) {
    const auto pool = engine::Find(m_ObjectPool, iResid);
    engine::SceneObject* object = pool ? pool->ObtainPrefabInstance() : nullptr;
    // The body belongs to the scene from now on, and is destroyed with it.
    if (object) object->GetTransform().SetParent(nullptr);
    return object;
}

void ObjectPoolManager::RecycleObject(int32_t iResid, const engine::Ref<engine::SceneObject>& obj) {
    // Without a pool, for instance after ReleaseObjectPool, the body is destroyed instead of kept.
    const auto pool = engine::Find(m_ObjectPool, iResid);
    // A substitute for a model that was yet to come is no instance of it.
    if (!pool || (obj && !obj->GetComponent<engine::PoolSnapshot>())) return engine::Runtime::Current().Destroy(obj);
    if (obj) {
        // Under the root an idle body outlives a change of scene, which it would not do as part of
        // the scene.
        obj->GetTransform().SetParent(&ObjectPoolRoot().GetTransform());
        obj->GetTransform().SetPosition({});
    }
    pool->RecyclePrefabInstance(obj);
    // The parts that these bodies lack may be there by now: the next bodies are made anew.
    if (pool->UnrecycledPrefabCount() > 0 || m_incompleteModels.erase(iResid) == 0) return;
    // Reached only when no body is out any more and the model was marked in AddPool. The mark is
    // erased by the second half of the condition, so it stays as long as bodies are still in use.
    // With the pool gone, ObtainObject returns null for this model until a new push loads it
    // again.
    pool->ClearnAllPoolObject();
    m_ObjectPool.erase(iResid);
}

void ObjectPoolManager::OnFrame() {
    m_fTimes += FrameTime();
    // Time is gathered until it exceeds m_fRefReshTime, and then the whole sum is added to each
    // pool that is counting. A pool that starts at 0 stands at about 3, 6 and 9 seconds after
    // three checks, and passes the limit of 10 at the fourth, after about 12.
    if (m_fTimes <= m_fRefReshTime) return;
    for (auto& [resID, pool] : m_ObjectPool) {
        // A negative time means that this pool isn't counting.
        if (pool->HoldTime() < 0) continue;
        pool->SetHoldTime(pool->HoldTime() + m_fTimes);
        if (pool->HoldTime() > m_fHoldMaxTime) pool->RemoveEndObject();
    }
    m_fTimes = 0;
}

void ObjectPoolManager::ReleaseObjectPool() {
    ClearPools();
    // Loads still under way find nobody waiting and make no pool. initObjectPool calls only
    // ClearPools, so there such loads still finish and call back.
    m_resCallBack.clear();
}

void ObjectPoolManager::ClearPools() {
    m_ObjectPool.clear();
    m_MonsterPool.clear();
    m_incompleteModels.clear();
    // The field is null before the old root is destroyed, so ObjectPoolRoot makes a new one and
    // never hands out the old.
    engine::Runtime::Current().Destroy(std::exchange(m_ObjectPoolRoot, nullptr));
}

// --- Pools

void ObjectPoolManager::AddPool(int32_t resID, const std::string& path, const engine::Ptr<engine::Template>& source,
                                int32_t maxNum) {
    // The pool is made in spite of missing parts; the mark makes RecycleObject drop it once all
    // its bodies are back.
    if (!LoadModule::Instance()->HadAllDependencies(path)) m_incompleteModels.insert(resID);
    m_ObjectPool[resID] = engine::New<GameObjectPool>(source, &ObjectPoolRoot(), 1, 1, maxNum);
}

void ObjectPoolManager::PushToPool(int32_t resID, const std::string& ext, int32_t maxNum, bool isDelOldOne) {
    // The old pool goes before the new template is loaded. If the model is unknown or the load
    // fails, there is no pool at all afterwards.
    if (isDelOldOne) m_ObjectPool.erase(resID);
    if (m_ObjectPool.contains(resID)) return;
    std::string path = TemplatePath(resID, ext);
    if (path.empty()) return;
    if (auto source = CoreEntry::gResLoader()->LoadResource(path)) AddPool(resID, path, source, maxNum);
}

void ObjectPoolManager::PushToPoolAsync(int32_t resID, LoadedCallback onLoaded, const std::string& ext, int32_t maxNum,
                                        bool isDelOldOne) {
    if (isDelOldOne) m_ObjectPool.erase(resID);
    if (m_ObjectPool.contains(resID)) {
        // Calls back before this method returns. Without a callback no instance is taken, as
        // nobody would give it back.
        if (onLoaded) onLoaded(engine::ToValue(ObtainObject(resID)));
        return;
    }
    std::string path = TemplatePath(resID, ext);
    if (path.empty()) {
        if (onLoaded) onLoaded({});
        return;
    }
    // Only the first request for a model starts a load, and the others join its list. The first
    // one's path and `maxNum` hold for all: after requests with 5 and then 10, the pool keeps 5.
    // The list has to be filled before the load starts, because `loaded` gives up if it finds
    // none.
    auto [waiting, isFirst] = m_resCallBack.try_emplace(resID);
    waiting->second.push_back(std::move(onLoaded));
    if (!isFirst) return;
    // Holds a Ref instead of a bare pointer, since the manager may be gone when the load ends.
    auto loaded = [self = engine::Ref(this), resID, path, maxNum](const engine::Value& data) {
        auto source = engine::FromValue<engine::Ptr<engine::Template>>(data);
        if (!self) return;
        // Nobody waits any more if the pools were released meanwhile.
        auto waiting = self->m_resCallBack.extract(resID);
        if (!waiting) return;
        // PushToPool may have made the pool in the meantime; that pool stays. The callbacks run in
        // each case, also after a failed load.
        if (self->m_ObjectPool.contains(resID))
            log::Warning("同一份资源在同时加载");
        else if (source)
            self->AddPool(resID, path, source, maxNum);
        // The list was taken out of the map beforehand, so a callback may ask for the same model
        // again without changing the list being walked. A callback that fails doesn't keep the
        // others from running.
        for (const LoadedCallback& callback : waiting.mapped()) {
            if (callback) engine::RunAndLogFailure("model pool", [&] { callback(data); });
        }
    };
    CoreEntry::gResLoader()->LoadPrefabFromPoolAsync(path, loaded);
}

void ObjectPoolManager::PushPortalToPool(int32_t resID) {
    if (m_ObjectPool.contains(resID)) return;
    engine::SceneObject* portal = engine::Runtime::Current().Create("Portal");
    // This object is the pattern that the pool copies, so it lies under the root and lasts as long
    // as the pools do.
    portal->GetTransform().SetParent(&ObjectPoolRoot().GetTransform());
    m_ObjectPool[resID] = engine::New<GameObjectPool>(engine::Ref(portal), &ObjectPoolRoot(), 1, 1, 5);
}

// --- Entering a map

void ObjectPoolManager::initObjectPool() {
    // Has to come first: PushToPool keeps an existing pool, so those of the former map would stay.
    ClearPools();
    // If one of these fails, its bodies are made when they are needed.
    for (auto part :
         {&ObjectPoolManager::initSceneObjPool, &ObjectPoolManager::initPlayerPool, &ObjectPoolManager::initSkillPool,
          &ObjectPoolManager::initEffectPool, &ObjectPoolManager::initMonsterPool})
        engine::RunAndLogFailure("pools of the map", [&] { (this->*part)(); });
}

void ObjectPoolManager::initSceneObjPool() {
    const auto& sets = CoreEntry::gGameDBMgr()->GetEnityConfigInfo(CurrentMap::Instance().EnterMapId);
    if (!sets) return;
    auto& tables = ConfigManager::Instance();
    auto prepare = [&](EntityConfigType type, int32_t id) {
        if (type == ECT_MONSTER) {
            initMonsterSkillPool(id);
            PushToPool(Column<int32_t>(tables.Actor().GetMonsterConfig(id), "modelId"), 10);
        } else if (type == ECT_NPC) {
            PushToPool(Column<int32_t>(tables.Actor().GetNPCConfig(id), "look"), 10);
        } else if (type == ECT_COLLECTION) {
            PushToPool(Column<int32_t>(tables.Map().GetCollectionConfig(id), "modelId"), 10);
        } else if (type == ECT_PORTAL) {
            const ConfigRow& portal = tables.Map().GetPortalConfig(id);
            if (!portal) return;
            PushPortalToPool(portal->Get<int32_t>("modelId"));
            CoreEntry::gGameObjPoolMgr()->CreateInAdvance(portal->Get<std::string>("pfx"));
        }
    };
    // The type belongs to the key because, say, a monster and an NPC may share an id. A monster
    // placed twenty times is prepared once.
    std::set<std::pair<EntityConfigType, int32_t>> seen;
    for (const auto& set : *sets) {
        for (const auto& entity : set->entityList) {
            if (!seen.emplace(set->type, entity->configID).second) continue;
            // A failure costs only this one entity its pool; the loop goes on.
            engine::RunAndLogFailure("pool of a thing on the map", [&] { prepare(set->type, entity->configID); });
        }
    }
}

void ObjectPoolManager::initPlayerPool() {
    int32_t dress = PlayerData::Instance().GetDressModelID();
    if (dress != 0) PushToPool(dress, 10);
    // The game's own worlds meet these in every map. Where no table has them, nothing is made.
    constexpr int32_t metEverywhere[] = {10001, 700001001};
    // A model that already has a pool, from the map's entities or the dress, is passed over.
    for (int32_t model : metEverywhere) PushToPool(model, 10);
}

void ObjectPoolManager::initSkillPool() {
    for (const auto& [group, skill] : SkillData::Instance().Skills) PreLoadSkill(skill);
}

void ObjectPoolManager::initEffectPool() {
    auto effects = CoreEntry::gGameObjPoolMgr();
    for (const char* path : {"Effect/skill/buff/fx_buff_shengji", "Effect/skill/buff/fx_buff_fuhuo",
                             "Effect/zuoqi/Mount_vfx", "Effect/scence/sf_effect/sf_Spawn_vfx"})
        effects->CreateInAdvance(path);
    // Runs through fodder_blood01 to fodder_blood05, and gives each effect straight back to the
    // manager that made it.
    for (int32_t i = 1; i <= 5; ++i)
        effects->Destroy(effects->InstantiateEffect("Effect/skill/hurt/fodder_blood0" + std::to_string(i)));
    CoreEntry::gMorphMgr()->PreLoad();
}

void ObjectPoolManager::initMonsterPool() { CoreEntry::gMonsterPoolMgr()->InitMonterPool(); }

void ObjectPoolManager::initMonsterSkillPool(int32_t monsterID) {
    const ConfigRow& monster = ConfigManager::Instance().Actor().GetMonsterConfig(monsterID);
    if (!monster) return;
    // Collects the default skill, then the monster's own list, then those of its condition sets,
    // without repeats: a default of 5 and a list with 5 and 7 give 5, 7.
    std::vector<int32_t> skills = {monster->Get<int32_t>("default_skill_id")};
    auto add = [&](const std::string& list) {
        for (int32_t skill : ParseIds(list)) {
            if (!engine::Contains(skills, skill)) skills.push_back(skill);
        }
    };
    add(monster->Get<std::string>("skill_id"));
    // These are ids of rows in the monster skill table, not of skills; each row has a list of
    // skills in turn.
    for (int32_t set : ParseIds(monster->Get<std::string>("condition_skills"))) {
        add(Column<std::string>(ConfigManager::Instance().Skill().GetMonsterSkillConfig(set), "skill_id"));
    }
    for (int32_t skill : skills) PreLoadSkill(skill);
}

void ObjectPoolManager::PreLoadSkill(int32_t skillID) {
    engine::SceneObject* object = CoreEntry::gGameObjPoolMgr()->InstantiateSkillBase("Skill/SkillBase");
    // The object isn't given back here, since it recycles itself when it has done the preloading.
    if (auto* skill = object ? object->GetComponent<SkillBase>() : nullptr) skill->PreloadThenRecycleSelf(skillID);
}

}  // namespace QEND
