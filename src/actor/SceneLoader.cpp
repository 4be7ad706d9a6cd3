/*
 * Gets model bodies out of the object pools, at once or through a callback, and turns one of them
 * into the main player. The forms of CreateGameObject and CreateGameObjectAsync that take no
 * position do the pool work, and the placing and player variants build on them. For the main
 * player, LoadPlayer() chooses the model, LoadPlayer(modelID) fetches the body, and MakeMainPlayer
 * gives it a new PlayerObj and registers that. Place, scale and arrival are settled only
 * afterwards, and the message to the server goes out last.
 */
#include "actor/SceneLoader.h"

#include "actor/ActorMgr.h"
#include "actor/MorphMgr.h"
#include "actor/ObjectPoolManager.h"
#include "actor/OtherPlayer.h"
#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "config/WornModels.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/CurrentMap.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "data/MainRole.h"
#include "data/PlayerData.h"
#include "engine/behavior/BehaviorAgent.h"
#include "fx/CameraFollow.h"
#include "fx/CameraMgr.h"
#include "net/Send.h"
#include "net/msg/Arena.h"
#include "net/msg/Player.h"
#include "res/ResourceLoader.h"
#include "scene/SceneObjMgr.h"

namespace QEND {
namespace {

using engine::SceneObject;
using engine::Vec3;

// Removes the character of the body's last owner, and switches the body's behaviour agent off.
void RemoveCharacter(SceneObject& body) {
    // The old character has to go immediately: MakeMainPlayer adds a PlayerObj to the same body
    // right after this, and with a delayed removal the body would carry two characters for a
    // while.
    engine::Runtime::Current().DestroyNow(body.GetComponent<ActorObj>());
    if (auto* agent = body.GetComponent<engine::BehaviorAgent>()) agent->SetEnabled(false);
}

// The last resort if a model gives no body. It is cloned from a fixed template, not obtained from
// the pool, so it looks the same whatever model was asked for.
SceneObject* CreatePlainPlayer() {
    return CoreEntry::gResLoader()->ClonePre("Animation/player/zhanshi/zhanshi_M_1_pre");
}

}  // namespace

void SceneLoader::Describe(engine::Type<SceneLoader>& type) {
    using Created = SceneObject* (SceneLoader::*)(int32_t);
    using CreatedAsync = void (SceneLoader::*)(int32_t, const LoadedCallback&);
    // The casts choose one overload each, as several functions are registered under the same name
    // and differ only in their parameters.
    type.Base<engine::Component>()
        .Method("CreateGameObject", static_cast<Created>(&SceneLoader::CreateGameObject))
        .Method("CreateGameObject",
                static_cast<SceneObject* (SceneLoader::*)(int32_t, const Vec3&, const Vec3&, const Vec3&, bool)>(
                    &SceneLoader::CreateGameObject))
        .Method("CreateGameObject", static_cast<SceneObject* (SceneLoader::*)(int32_t, const Vec3&, const Vec3&, bool)>(
                                        &SceneLoader::CreateGameObject))
        .Method("CreateGameObjectAsync", static_cast<CreatedAsync>(&SceneLoader::CreateGameObjectAsync))
        .Method("CreateGameObjectAsync",
                static_cast<void (SceneLoader::*)(int32_t, const LoadedCallback&, const Vec3&, const Vec3&, const Vec3&,
                                                  bool)>(&SceneLoader::CreateGameObjectAsync))
        .Method("LoadPlayer", static_cast<SceneObject* (SceneLoader::*)()>(&SceneLoader::LoadPlayer))
        .Method("LoadPlayer", static_cast<Created>(&SceneLoader::LoadPlayer))
        .Method("LoadOtherPlayer", static_cast<Created>(&SceneLoader::LoadOtherPlayer))
        .Method("LoadOtherPlayerAsync", static_cast<CreatedAsync>(&SceneLoader::LoadOtherPlayerAsync));
    // Each entry fixes a kind and its record type. LoadOtherPlayer has two meanings by now: with a
    // model id it only returns a body, with a record it brings the announced player into the
    // world.
    type.Method("LoadMonster", &SceneLoader::LoadNow<EnEntType_Monster, MsgData_sSceneObjectEnterMonster>)
        .Method("LoadMonsterAsync", &SceneLoader::LoadAsync<EnEntType_Monster, MsgData_sSceneObjectEnterMonster>)
        .Method("LoadNPC", &SceneLoader::LoadNow<EnEntType_NPC, MsgData_sSceneObjectEnterNPC>)
        .Method("LoadNPCAsync", &SceneLoader::LoadAsync<EnEntType_NPC, MsgData_sSceneObjectEnterNPC>)
        .Method("LoadPet", &SceneLoader::LoadNow<EnEntType_Pet, MsgData_sSceneObjectEnterPet>)
        .Method("LoadPetAsync", &SceneLoader::LoadAsync<EnEntType_Pet, MsgData_sSceneObjectEnterPet>)
        .Method("LoadBiaoChe", &SceneLoader::LoadNow<EnEntType_BiaoChe, MsgData_sSceneObjectEnterBiaoChe>)
        .Method("LoadBiaoCheAsync", &SceneLoader::LoadAsync<EnEntType_BiaoChe, MsgData_sSceneObjectEnterBiaoChe>)
        .Method("LoadOtherPlayer", &SceneLoader::LoadNow<EnEntType_Player, MsgData_sSceneObjectEnterHuman>)
        .Method("LoadOtherPlayerAsync", &SceneLoader::LoadAsync<EnEntType_Player, MsgData_sSceneObjectEnterHuman>)
        .Method("LoadVirtualPlayer",
                &SceneLoader::LoadNow<EntType_VirtualPlayer, MsgData_sSceneObjectEnterVirtualPlayer>)
        .Method("LoadVirtualPlayerAsync",
                &SceneLoader::LoadAsync<EntType_VirtualPlayer, MsgData_sSceneObjectEnterVirtualPlayer>)
        .Method("LoadCollection", &SceneLoader::LoadNow<EnEntType_GatherObj, MsgData_sSceneObjectEnterCollection>)
        .Method("LoadCollectionAsync",
                &SceneLoader::LoadAsync<EnEntType_GatherObj, MsgData_sSceneObjectEnterCollection>)
        .Method("LoadStaticObj", &SceneLoader::LoadNow<EnEntType_StaticObj, MsgData_sSceneObjectEnterStaticObj>)
        .Method("LoadStaticObjAsync", &SceneLoader::LoadAsync<EnEntType_StaticObj, MsgData_sSceneObjectEnterStaticObj>)
        .Method("LoadTrap", &SceneLoader::LoadNow<EnEntType_Trap, MsgData_sSceneObjectEnterTrap>)
        .Methods<&SceneLoader::LoadCamp, &SceneLoader::LoadStatue, &SceneLoader::LoadStatueGameObject>();
    type.Statics<&SceneLoader::LoadModelObject, &SceneLoader::LoadModelObjectAsync>()
        .Methods<&SceneLoader::LoadWeapon, &SceneLoader::LoadWeaponAsync, &SceneLoader::LoadMagicKey,
                 &SceneLoader::LoadMagicKeyAsync, &SceneLoader::ChangePlayerShow, &SceneLoader::ChangeOtherPlayerShow,
                 &SceneLoader::ChangeVirtualPlayerShow>()
        .Statics<&WornModels::GetClothesModelID, &WornModels::GetWingModelID, &WornModels::GetZhanNuModelID,
                 &WornModels::GetWeaponModelID>();
}

// --- Bodies

SceneObject* SceneLoader::CreateGameObject(int32_t modelID) {
    // A model without a row in the configuration ends here, before any pool is touched.
    if (!ConfigManager::Instance().Common().GetModelConfig(modelID)) return nullptr;
    auto pools = CoreEntry::gObjPoolMgr();
    if (SceneObject* body = pools->ObtainObject(modelID)) return body;
    log::Info("ObjPoolMgr ObtainObject error: 1 {0}", modelID);
    // The pool had nothing to give, so it is filled and asked once more. If that fails too, the
    // caller decides: LoadOtherPlayer takes the plain body, ChangeBody leaves the player as he is.
    pools->PushToPool(modelID, 10);
    SceneObject* body = pools->ObtainObject(modelID);
    if (!body) log::Info("ObjPoolMgr ObtainObject error: 2 {0}", modelID);
    return body;
}

void SceneLoader::CreateGameObjectAsync(int32_t modelID, const LoadedCallback& onLoaded) {
    // Here and when the pool has a body ready, the callback runs before this function returns.
    // Callers must not count on it coming later.
    if (!ConfigManager::Instance().Common().GetModelConfig(modelID)) return onLoaded({});
    auto pools = CoreEntry::gObjPoolMgr();
    if (SceneObject* body = pools->ObtainObject(modelID)) return onLoaded(engine::ToValue(body));
    // The body is taken from the pool only when the filling is over. If there is still none, the
    // callback runs all the same, so it has to check what it gets.
    auto onPoolReady = [modelID, onLoaded](const engine::Value&) {
        onLoaded(engine::ToValue(CoreEntry::gObjPoolMgr()->ObtainObject(modelID)));
    };
    pools->PushToPoolAsync(modelID, onPoolReady, {}, 20, false);
}

namespace {

// Passes null through, so callers need no check of their own. With `grounded` the given height is
// replaced: (3, 50, 7) over ground at height 12 becomes (3, 12, 7).
SceneObject* PlaceBody(SceneObject* body, Vec3 position, const Vec3& eulerAngle, const Vec3& scale, bool grounded) {
    if (!body) return nullptr;
    if (grounded) position.y = CommonTools::GetTerrainHeight(position);
    body->GetTransform().SetPosition(position);
    body->GetTransform().SetAngles(eulerAngle);
    body->GetTransform().SetLocalScale(scale);
    return body;
}

}  // namespace

SceneObject* SceneLoader::CreateGameObject(int32_t modelID, const Vec3& position, const Vec3& eulerAngle,
                                           const Vec3& scale, bool grounded) {
    return PlaceBody(CreateGameObject(modelID), position, eulerAngle, scale, grounded);
}

void SceneLoader::CreateGameObjectAsync(int32_t modelID, const LoadedCallback& onLoaded, const Vec3& position,
                                        const Vec3& eulerAngle, const Vec3& scale, bool grounded) {
    // Captures copies, since the caller's vectors may be gone when the model is loaded.
    CreateGameObjectAsync(modelID, [=](const engine::Value& data) {
        PlaceBody(engine::FromValue<engine::Ref<SceneObject>>(data).Get(), position, eulerAngle, scale, grounded);
        // Comes after the placing, so the callback finds the body where it belongs. It is also
        // called if there is no body.
        onLoaded(data);
    });
}

SceneObject* SceneLoader::LoadOtherPlayer(int32_t modelID) {
    SceneObject* body = CreateGameObject(modelID);
    if (!body) body = CreatePlainPlayer();
    if (body) RemoveCharacter(*body);
    return body;
}

// Unlike LoadOtherPlayer, this has no plain body to fall back on: the callback gets nothing if the
// model can't be made.
void SceneLoader::LoadOtherPlayerAsync(int32_t modelID, const LoadedCallback& onLoaded) {
    CreateGameObjectAsync(modelID, [onLoaded](const engine::Value& data) {
        if (auto body = engine::FromValue<engine::Ref<SceneObject>>(data)) RemoveCharacter(*body);
        onLoaded(data);
    });
}

// --- The main player

SceneObject* SceneLoader::LoadPlayer(int32_t modelID) {
    SceneObject* body = LoadOtherPlayer(modelID);
    if (body) MakeMainPlayer(*body, modelID);
    return body;
}

void SceneLoader::MakeMainPlayer(SceneObject& body, int32_t modelID) {
    // A repetition for bodies from LoadOtherPlayer, but ChangeBody passes one straight from
    // CreateGameObject, which may still carry a character.
    RemoveCharacter(body);
    auto* player = body.AddComponent<PlayerObj>();
    // The model id serves as the configuration id too, as it does for other players.
    player->Init(modelID, modelID, MainRole::Instance().serverID, {}, false);
    player->Faction = player->mBaseAttr->Faction;
    player->SetShadow(&body, modelID);
    auto actors = CoreEntry::gActorMgr();
    // ChangeBody reads MainPlayer as soon as this function returns, to restore the state of the
    // old character to it.
    actors->MainPlayer = player;
    player->setMainPlayer(true);
    if (auto follow = CoreEntry::gCameraMgr()->FindFollowCamera()) follow->jumpToTarget(&body.GetTransform());
    actors->AddActorObj(player);
    LinkPetsTo(*player);
    // Dressing goes on over several frames, so he may not wear everything yet when the event below
    // is raised.
    StartTask(ChangePlayerShow(player));
    // Raised before LoadPlayer() or ChangeBody has put him to his place, so listeners can't rely
    // on his position yet.
    CoreEntry::gEventMgr()->TriggerEvent(GE_PLAYER_LOADING_OVER);
}

SceneObject* SceneLoader::LoadPlayer() {
    CurrentMap& map = CurrentMap::Instance();
    SceneObject* body = nullptr;
    // A failure in here is logged and goes no further, so the message to the server below is still
    // sent.
    engine::RunAndLogFailure("the main player's body", [&] {
        auto morphs = CoreEntry::gMorphMgr();
        // While he is transformed, the shape's model takes precedence over his clothes.
        body = LoadPlayer(morphs->IsMorphing() ? morphs->MorphModelID() : PlayerData::Instance().GetDressModelID());
        // Leaves only the lambda; the server is told even without a body.
        if (!body) return;
        body->GetComponent<PlayerObj>()->SetPosition(map.PlayerInitPos.x, map.PlayerInitPos.y);
        body->GetTransform().SetAngles(map.PlayerInitDir());
        // Multiplies the scale that the body has already: 1.2 with a morph scale of 1.5 gives 1.8.
        body->GetTransform().SetLocalScale(body->GetTransform().LocalScale() * morphs->Scale());
        auto* player = body->GetComponent<PlayerObj>();
        CoreEntry::gSceneObjMgr()->FinishArrival(*player);
        // The player may be dead when he enters the map.
        if (player->maxHp() > 0 && player->curHp() <= 0 && !player->IsDeath()) player->ForceDeathState();
        // The first picture of the map is drawn before the camera has had a frame.
        CoreEntry::gEventMgr()->TriggerEvent(GE_UPDATE_CAMERA_POSITION_IMMEDIATE);
    });
    Send<MsgData_cMainPlayerEnterScene>(map.EnterType);
    // Reset only after the message has carried the old value; the next entry sends 1 unless
    // another value is set before it.
    map.EnterType = 1;
    return body;
}

}  // namespace QEND
