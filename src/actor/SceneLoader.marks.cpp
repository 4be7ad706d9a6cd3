// Marks that stand on a map for somebody: the ground of a camp, and the statues of heroes.
#include "actor/SceneLoader.h"
#include "actor/EntityMgr.h"
#include "actor/ObjectPoolManager.h"
#include "config/ConfigManager.h"
#include "config/StatueConfig.h"
#include "config/WornModels.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/Log.h"
#include "engine/object/Runtime.h"
#include "scene/CampObj.h"
#include "scene/StatueMgr.h"
#include "scene/StatueObj.h"

namespace QEND {

// Gives back the ground object, placed on the terrain and already entered in the entity manager.
// The height in pos is not kept: pos is a copy, and its y is overwritten with the terrain's height
// at that spot.
engine::SceneObject* SceneLoader::LoadCamp(int64_t serverID, Vec3 pos, const Vec3& scale) {
    SceneObject* mark = engine::Runtime::Current().Create("Camp");
    mark->GetTransform().SetParent(&CoreEntry::gObjPoolMgr()->ObjectPoolRoot().GetTransform());
    pos.y = CommonTools::GetTerrainHeight(pos);
    mark->GetTransform().SetPosition(pos);
    auto* camp = mark->AddComponent<CampObj>();
    camp->Init(0, 0, serverID, {}, false);
    camp->EffectSize = scale;
    CoreEntry::gEntityMgr()->AddCamp(camp);
    return mark;
}

// Can be called again at any time: it returns early once as many statues stand as are known, and
// otherwise fills only the gaps. Each statue is loaded in a run of its own, so that one failure is
// logged and the rest still get their turn.
void SceneLoader::LoadStatue() {
    const StatueMgr& statues = StatueMgr::Instance();
    if (statues.GetStatueCount() >= statues.DicStatueCount()) return;
    for (int32_t type : statues.GetLsStatueType()) {
        if (!statues.IsPlaced(type))
            engine::RunAndLogFailure("a statue", [&] { LoadStatueGameObject(statues.GetStatueData(type)); });
    }
}

engine::SceneObject* SceneLoader::LoadStatueGameObject(const engine::Ptr<MsgData_sSceneStatueData>& data) {
    if (!data) return nullptr;
    const ConfigRow& row = ConfigManager::Instance().StatueConfig().GetStatueConfig(data->Type);
    if (!row) return nullptr;
    auto number = [&](const char* column) { return row->Get<float>(column); };
    // The model follows from clothes, dress and profession, and is written back into the shared
    // data.
    data->ModelID = WornModels::GetClothesModelID(data->FashionClothes, data->Dress, data->Prof, 0);
    const float scale = number("scale");
    SceneObject* body = CreateGameObject(data->ModelID, {number("pox"), number("poy"), number("poz")},
                                         {0, number("dir"), 0}, {scale, scale, scale}, false);
    if (!body) {
        log::Error("加载场景object 错误:{0}", data->ModelID);
        return nullptr;
    }
    // The Entity has to be gone at once, before StatueObj takes over the body.
    engine::Runtime::Current().DestroyNow(body->GetComponent<Entity>());
    body->AddComponent<StatueObj>()->SetData(body, data);
    // Noted last, so a statue without data, config row or body is not entered as standing.
    StatueMgr::Instance().AddLsStatue(data->Type);
    return body;
}

}  // namespace QEND
