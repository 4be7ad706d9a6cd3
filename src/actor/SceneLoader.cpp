#include "actor/SceneLoader.h"

#include "actor/ActorMgr.h"
#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/LogMgr.h"
#include "data/MainRole.h"
#include "data/PlayerData.h"
#include "fx/CameraFollow.h"
#include "fx/CameraMgr.h"
#include "res/ObjectPoolManager.h"
#include "res/ResourceLoader.h"
#include "scene/MapMgr.h"
#include "session/NetLogicGame.h"

namespace QEND {

using engine::SceneObject;
using engine::Vec3;

void SceneLoader::Describe(engine::Type<SceneLoader>& type) { type.Base<engine::Component>(); }

// --- Bodies

SceneObject* SceneLoader::CreateGameObject(int32_t modelID) {
    if (!ConfigManager::Instance().Common().GetModelConfig(modelID)) return nullptr;
    auto pools = CoreEntry::gObjPoolMgr();
    if (SceneObject* body = pools->ObtainObject(modelID)) return body;
    LogMgr::LogSink(engine::Format("ObjPoolMgr ObtainObject error: 1 {0}", modelID));
    pools->PushToPool(modelID, 10);
    SceneObject* body = pools->ObtainObject(modelID);
    if (!body) LogMgr::LogSink(engine::Format("ObjPoolMgr ObtainObject error: 2 {0}", modelID));
    return body;
}

SceneObject* SceneLoader::CreateGameObject(int32_t modelID, Vec3 position, const Vec3& eulerAngle, const Vec3& scale,
                                           bool grounded) {
    SceneObject* body = CreateGameObject(modelID);
    if (!body) return nullptr;
    if (grounded) position.y = CommonTools::GetTerrainHeight(position);
    body->GetTransform().SetPosition(position);
    body->GetTransform().SetAngles(eulerAngle);
    body->GetTransform().SetLocalScale(scale);
    return body;
}

// --- The main player

SceneObject* SceneLoader::LoadPlayer(int32_t modelID) {
    SceneObject* body = CreateGameObject(modelID);
    if (!body) body = CoreEntry::gResLoader()->ClonePre("Animation/player/zhanshi/zhanshi_M_1_pre");
    if (!body) return nullptr;
    // The one who had it before.
    engine::Runtime::Current().DestroyNow(body->GetComponent<ActorObj>());
    auto* player = body->AddComponent<PlayerObj>();
    player->Init(modelID, modelID, MainRole::Instance().serverID, {}, false);
    player->mBaseAttr->Faction = MainRole::Instance().faction;
    auto actors = CoreEntry::gActorMgr();
    actors->MainPlayer = player;
    player->setMainPlayer(true);
    if (auto follow = CoreEntry::gCameraMgr()->Follow()) follow->jumpToTarget(&body->GetTransform());
    actors->AddActorObj(player);
    CoreEntry::gEventMgr()->TriggerEvent(GE_PLAYER_LOADING_OVER);
    return body;
}

SceneObject* SceneLoader::LoadPlayer() {
    MapMgr& map = MapMgr::Instance();
    SceneObject* body = nullptr;
    engine::Guard("the main player's body", [&] {
        body = LoadPlayer(PlayerData::Instance().GetDressModelID());
        if (!body) return;
        body->GetComponent<PlayerObj>()->SetPosition(map.PlayerInitPos.x, map.PlayerInitPos.y);
        body->GetTransform().SetAngles(map.PlayerInitDir());
    });
    NetLogicGame::Instance().SendReqMainPlayerEnterScene(map.EnterType);
    map.EnterType = 1;
    return body;
}

}  // namespace QEND
