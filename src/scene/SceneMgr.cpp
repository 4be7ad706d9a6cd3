/*
 * Passes scene loads on to LoadModule and, when a map's scene is there, brings the map up in a
 * fixed order: modules, skills, camera, main player, and then GE_AFTER_LOADSCENE. That event lets
 * SceneObjMgr begin to create the others who were announced during loading, so whatever they
 * depend on has to be ready before it.
 */
#include "scene/SceneMgr.h"

#include "actor/ActorMgr.h"
#include "actor/EntityMgr.h"
#include "actor/ObjectPoolManager.h"
#include "actor/SceneLoader.h"
#include "combat/SkillCastMgr.h"
#include "config/ConfigManager.h"
#include "config/MapConfig.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/GameSwitches.h"
#include "core/ModuleServer.h"
#include "engine/physics/Layers.h"
#include "motion/SceneDataMgr.h"
#include "res/LoadModule.h"
#include "scene/GameLogicMgr.h"
#include "scene/LoadingWindowImpl.h"
#include "scene/MapMgr.h"
#include "ui/MainPanelMgr.h"

namespace QEND {

void SceneMgr::Describe(engine::Type<SceneMgr>& type) {
    using Self = SceneMgr;
    type.Base<engine::Component>()
        .Methods<&Self::LoadScene, &Self::PreloadScene>()
        .Properties<&Self::SceneLoading>()
        .Methods<&Self::ClearPools, &Self::InitPools>()
        .Property<&Self::curOpenZoneID, &Self::SetCurOpenZoneID>()
        .Properties<&Self::brokedObjArray>()
        .Methods<&Self::RemoveBroked, &Self::CloseDoor, &Self::IsPlayerOnElevator>();
}

bool SceneMgr::LoadScene(const std::string& path, bool async) {
    // LoadModule reports twice: about the bundle, and about the scene in it.
    struct Outcome : engine::Record {
        bool failed = false;
    };
    // The callback may run after this method has returned, so it shares a record instead of
    // referring to a local variable. One bad report is enough: a good one doesn't reset it.
    auto outcome = engine::New<Outcome>();
    auto loaded = [outcome](const engine::Value& data) {
        if (!data.IsTruthy()) outcome->failed = true;
    };
    LoadModule::Instance()->LoadScene(path, loaded, async, true);
    return !outcome->failed;
}

void SceneMgr::PreloadScene(const std::string& path) {
    // Set before the call, so that a report made during it isn't overwritten. A failed load clears
    // the flag too, as the callback doesn't look at the value.
    m_sceneLoading = true;
    auto loaded = [self = engine::Ref(this)](const engine::Value&) {
        if (self) self->m_sceneLoading = false;
    };
    LoadModule::Instance()->LoadScene(path, loaded, true, false);
}

void SceneMgr::ClearPools(int32_t mapID) {
    if (mapID <= 0) return;
    // The id only guards the call: the lists are emptied whole, whichever map it names.
    CoreEntry::gActorMgr()->ClearActor();
    CoreEntry::gEntityMgr()->ClearObjs();
}

void SceneMgr::InitPools(int32_t mapID) {
    if (mapID <= 0) return;
    CoreEntry::gObjPoolMgr()->initObjectPool();
    SceneDataMgr::Instance().LoadSceneData(mapID);
}

// --- After a map has been loaded

void SceneMgr::OnFrame() {
    MapMgr::Instance().EnterMapIfLeavingTimesOut();
    LoadingWindowImpl::GiveUpMapIfStuck();
}

void SceneMgr::OnLevelLoaded() {
    const std::string& scene = engine::Runtime::Current().ActiveScene();
    int32_t mapID = MapMgr::Instance().GetCurSceneID();
    if (scene == "loadingscene" || scene == "LoginOut" || mapID <= 0) return;
    // Each step is guarded by itself: the map works without one of its modules or its music.
    engine::RunAndLogFailure("the modules of the map", [] { CoreEntry::InitUI(); });
    engine::RunAndLogFailure("the skills", [] {
        if (auto skillCasts = ModuleServer::MS().GSkillCastMgr) skillCasts->Enable();
    });
    if (auto camera = CoreEntry::gMainPanelMgr()->uiCamera()) camera->layers = engine::LayerMask({"UI"});
    // The body has to exist before the event below, because SceneObjMgr then subtracts the main
    // player from the players it counts: 5 bodies and nobody on the way make 4 others.
    bool hasPlayerBody = LoadSceneObjects(mapID);
    MapMgr::Instance().NoteMapLoaded();
    CoreEntry::gEventMgr()->TriggerEvent(GE_AFTER_LOADSCENE, EventParameter::Get(mapID));
    LoadingWindowImpl::ShowHud();
    if (!hasPlayerBody) MapMgr::Instance().GiveUpMap(engine::Format("the player has no body in map {0}", mapID));
}

bool SceneMgr::LoadSceneObjects(int32_t mapID) {
    // SceneObjMgr reads this row during GE_AFTER_LOADSCENE to tell whether the monsters have to
    // wait.
    CoreEntry::Switches().gCurrentMapDesc = ConfigManager::Instance().Map().GetMapConfig(mapID);
    MapMgr::Instance().EnsureInitPosOnMap();
    // Stays null if LoadPlayer fails, so a failure and a missing body both return false, and
    // OnLevelLoaded gives the map up.
    engine::SceneObject* player = nullptr;
    engine::RunAndLogFailure("main player", [&] { player = CoreEntry::gSceneLoader()->LoadPlayer(); });
    CoreEntry::gGameMgr()->StartTask<&GameLogicMgr::LoadInterChuanSongEffect>();
    StartTask(PlayMusic());
    return player;
}

engine::Task SceneMgr::PlayMusic() {
    auto* object = engine::Runtime::Current().Find("Audio1");
    if (auto* music = object ? object->GetComponent<engine::AudioSource>() : nullptr) {
        CoreEntry::Switches().g_CurrentSceneMusic = music;
        music->mute = !CoreEntry::bMusicToggle();
        if (!music->mute) music->Stop();
    }
    // Reached even if the scene has no Audio1; g_CurrentSceneMusic then keeps its former value.
    co_await engine::Seconds(0.1);
    CoreEntry::PlayOrStopMusic();
}

}  // namespace QEND
