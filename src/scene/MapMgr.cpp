#include "scene/MapMgr.h"

#include <algorithm>

#include "config/ConfigManager.h"
#include "config/MapConfig.h"
#include "core/CoreEntry.h"
#include "core/LogMgr.h"
#include "core/LuaMgr.h"
#include "data/MainRole.h"
#include "engine/scene/Scenes.h"
#include "net/NetMgr.h"
#include "net/NetReconnect.h"
#include "net/msg/Player.h"
#include "platform/SDKMgr.h"
#include "scene/LoadingWindowImpl.h"
#include "scene/SceneMgr.h"
#include "ui/MainPanelMgr.h"
#include "ui/MyLoc.h"
#include "ui/UITips.h"

namespace QEND {

void MapMgr::Describe(engine::Type<MapMgr>& type) {
    type.StaticProperty("Instance", &MapMgr::Instance)
        .Constant("mainCityMapName", mainCityMapName)
        .State("EnterMapId", &MapMgr::EnterMapId)
        .State("EnterMapType", &MapMgr::EnterMapType)
        .State("Line", &MapMgr::Line)
        .State("InMainCity", &MapMgr::InMainCity)
        .State("PlayerInitPos", &MapMgr::PlayerInitPos)
        .State("enterType", &MapMgr::enterType)
        .State("EnterType", &MapMgr::EnterType)
        .State("FirstLoad", &MapMgr::FirstLoad)
        .Property("PlayerLastPos", &MapMgr::PlayerLastPos)
        .Property("PlayerInitDir", &MapMgr::PlayerInitDir)
        .Property("CurMapType", &MapMgr::CurMapType)
        .Property("LastMapType", &MapMgr::LastMapType)
        .Method("Init", &MapMgr::Init)
        .Method("SetPlayerLastPos", &MapMgr::SetPlayerLastPos)
        .Static("GetMapType", &MapMgr::GetMapType)
        .Method("IsCrossMap", &MapMgr::IsCrossMap)
        .Method("GetCurSceneID", &MapMgr::GetCurSceneID)
        .Method("GetCurMapType", &MapMgr::GetCurMapType)
        .Method("DoEnterScene", static_cast<void (MapMgr::*)()>(&MapMgr::DoEnterScene))
        .Method("DoEnterScene", static_cast<void (MapMgr::*)(int32_t)>(&MapMgr::DoEnterScene))
        .Method("EnterLoginScene", &MapMgr::EnterLoginScene)
        .Method("EnterRoleSelectScene", &MapMgr::EnterRoleSelectScene)
        .Method("EnterLoginOutScene", &MapMgr::EnterLoginOutScene)
        .Method("EnterInitScene", &MapMgr::EnterInitScene)
        .Method("EnterUpdateScene", &MapMgr::EnterUpdateScene);
}

MapMgr& MapMgr::Instance() { return engine::Shared<MapMgr>(); }

void MapMgr::Init() {
    m_curMapType = m_lastMapType = Map_None;
    CoreEntry::gEventMgr()->AddListener(QEND::GE_SC_ENTER_SCENE, {this, &MapMgr::GE_SC_ENTER_SCENE});
}

MapMgr::MapType MapMgr::GetMapType(int32_t type) {
    constexpr int32_t cross[] = {16, 26, 27, 28, 29, 33, 34, 35, 36, 37, 38, 40, 50};
    return std::ranges::find(cross, type) != std::end(cross) ? Map_CrossServer : Map_Common;
}

void MapMgr::SetMapType(MapType type) { m_lastMapType = std::exchange(m_curMapType, type); }

// --- Into a map

void MapMgr::GE_SC_ENTER_SCENE(GameEvent, EventParameter* parameter) {
    auto entry = parameter ? parameter->msgParameter.As<MsgData_sEnterScene>() : nullptr;
    if (!entry) return;
    if (FirstLoad) SDKMgr::Instance().TrackGameLog("6000", "进入loading");
    const auto& map = ConfigManager::Instance().Map().GetMapConfig(entry->MapID);
    if (!map) return GiveUpMap(engine::Format("there is no map {0}", entry->MapID));

    Line = entry->LineID;
    PlayerInitPos = {static_cast<float>(entry->PosX), static_cast<float>(entry->PosY)};
    m_PlayerInitDir = {0, static_cast<float>(entry->Dir), 0};
    EnterMapId = entry->MapID;
    enterType = entry->EnterType;
    // Between common maps the stage shows how the player leaves, and then calls DoEnterScene.
    if (IsCrossMap() || GetMapType(map->Get<int32_t>("type")) == Map_CrossServer)
        DoEnterScene();
    else
        CoreEntry::gEventMgr()->TriggerEvent(GE_BEFORE_LOADSCENE);
}

void MapMgr::DoEnterScene(int32_t id) {
    EnterMapId = id;
    DoEnterScene();
}

void MapMgr::DoEnterScene() {
    const auto& map = ConfigManager::Instance().Map().GetMapConfig(EnterMapId);
    if (!map) return LogMgr::ErrorSink(engine::Format("there is no map {0}", EnterMapId));
    EnterMapType = map->Get<int32_t>("monsterType");
    SetMapType(GetMapType(map->Get<int32_t>("type")));
    CoreEntry::gEventMgr()->TriggerEvent(GE_BEGIN_LOADSCENE);
    MainRole::Instance().m_mapid = EnterMapId;
    CoreEntry::CoreInit();
    CoreEntry::enterFight();
    CoreEntry::SetInFightScene(false);
    InMainCity = true;
    LoadingWindowImpl::LoadScene(map->Get<std::string>("res"));
}

void MapMgr::GiveUpMap(const std::string& reason) {
    LogMgr::ErrorSink(reason);
    bool asks(LuaMgr::Instance()->Globals()->GetPath<engine::Callback<void()>>("Common.ShowTipSinginDlg"));
    if (!asks) return ReturnToLogin();
    UITips::ShowTipSinginDlg(MyLoc::Get("提示"), MyLoc::Get("无法进入地图，请重新登录"),
                             {this, &MapMgr::ReturnToLogin});
}

void MapMgr::ReturnToLogin() {
    if (const auto& reconnect = CoreEntry::netMgr()->Reconnect())
        reconnect->onBtnGotoLogin();
    else
        EnterLoginOutScene();
    CoreEntry::netMgr()->disconnect();
}

// --- Other scenes

void MapMgr::EnterLoginScene() {
    EnterPanelScene(Map_Login, GE_BEGIN_LOADSCENE_LOGIN, "LoginPanel", "Scene/ui/LoginUI");
}

void MapMgr::EnterRoleSelectScene() {
    EnterPanelScene(Map_SelectRole, GE_BEGIN_LOADSCENE_CREATE_ROLE, "UIRoleSelect", "Scene/ui/RoleUI");
}

void MapMgr::EnterPanelScene(MapType type, GameEvent event, const char* panel, const char* scene) {
    SetMapType(type);
    CoreEntry::gEventMgr()->TriggerEvent(event);
    LoadingWindowImpl::Cancel();
    MainPanelMgr::gotoPanel(panel);
    CoreEntry::gSceneMgr()->LoadScene(scene, false);
    FirstLoad = true;
    EnterType = 0;
}

void MapMgr::EnterLoginOutScene() {
    SetMapType(Map_Login);
    CoreEntry::gEventMgr()->TriggerEvent(GE_BEGIN_LOADSCENE_LOGIN);
    LoadingWindowImpl::Cancel();
    const std::string& scene = engine::Runtime::Current().ActiveScene();
    if (scene == "LoginUI" || scene == "RoleUI")
        EnterLoginScene();
    else
        engine::Shared<engine::Scenes>().Load("LoginOut");
}

void MapMgr::EnterInitScene() { engine::Shared<engine::Scenes>().Load("Init"); }

}  // namespace QEND
