/*
 * Moves the player from scene to scene and keeps track of how far each change has got. A message
 * from the server goes through GE_SC_ENTER_SCENE, which either enters the map at once or waits in
 * the step Leaving for DoEnterScene; StartMapLoad then hands the scene to LoadingWindowImpl. The
 * login and the role selection share EnterLoginOrRoleScene. If the server names an unknown map or
 * the start of a load fails, GiveUpMap leads back to the login. These paths share m_phase for the
 * kind of place and m_mapChangeStep for the progress.
 */
#include "scene/MapMgr.h"

#include "config/ConfigManager.h"
#include "config/MapConfig.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "core/TryStep.h"
#include "data/MainRole.h"
#include "data/RegisterHandler.h"
#include "engine/base/Find.h"
#include "engine/scene/Scenes.h"
#include "motion/SceneDataMgr.h"
#include "net/NetMgr.h"
#include "net/NetReconnect.h"
#include "net/Send.h"
#include "net/msg/Player.h"
#include "platform/SDKMgr.h"
#include "scene/LoadingWindowImpl.h"
#include "scene/SceneMgr.h"
#include "scene/StartFailure.h"
#include "session/NetLogicGame.h"
#include "ui/MainPanelMgr.h"
#include "ui/MyLoc.h"
#include "ui/UITips.h"

namespace QEND {
namespace {

constexpr double maxLeavingSeconds = 15;  // GameLogicMgr takes ten at most

}  // namespace

void MapMgr::Describe(engine::Type<MapMgr>& type) {
    type.StaticProperties<&MapMgr::Instance>()
        .Constant("mainCityMapName", mainCityMapName)
        .ScriptOnlyFields<&MapMgr::EnterMapId, &MapMgr::EnterMapType, &MapMgr::Line, &MapMgr::InMainCity,
                          &MapMgr::PlayerInitPos, &MapMgr::enterType, &MapMgr::EnterType, &MapMgr::FirstLoad>()
        .Properties<&MapMgr::PlayerLastPos, &MapMgr::PlayerInitDir, &MapMgr::CurMapType, &MapMgr::LastMapType>()
        .Methods<&MapMgr::Init, &MapMgr::SetPlayerLastPos>()
        .Statics<&MapMgr::GetMapType>()
        .Methods<&MapMgr::IsCrossMap, &MapMgr::GetCurSceneID, &MapMgr::GetCurMapType>()
        .Method("DoEnterScene", static_cast<void (MapMgr::*)()>(&MapMgr::DoEnterScene))
        .Method("DoEnterScene", static_cast<void (MapMgr::*)(int32_t)>(&MapMgr::DoEnterScene))
        .Methods<&MapMgr::EnterLoginScene, &MapMgr::EnterRoleSelectScene, &MapMgr::EnterLoginOutScene,
                 &MapMgr::EnterInitScene, &MapMgr::EnterUpdateScene>();
}

void Describe(engine::Type<MapMgr::MapType>& type) { type.Name("Map_None", MapMgr::Map_None).AddNamesOfSmallValues(); }

MapMgr& MapMgr::Instance() { return engine::Shared<MapMgr>(); }
// Both accessors give the same object, so code that knows only CurrentMap reads the state that
// MapMgr writes.
CurrentMap& CurrentMap::Instance() { return MapMgr::Instance(); }

void MapMgr::Init() {
    m_phase = Nowhere;
    m_lastMapType = Map_None;
    RegisterHandler<&MapMgr::GE_SC_ENTER_SCENE>(QEND::GE_SC_ENTER_SCENE);
    RegisterHandler<&MapMgr::GE_SC_MAINPLAYER_ENTER_SCENE>(QEND::GE_SC_MAINPLAYER_ENTER_SCENE);
}

// A type that is not in the list counts as common: 26 gives Map_CrossServer, 25 gives Map_Common.
MapMgr::MapType MapMgr::GetMapType(int32_t type) {
    constexpr int32_t cross[] = {16, 26, 27, 28, 29, 33, 34, 35, 36, 37, 38, 40, 50};
    return engine::Contains(cross, type) ? Map_CrossServer : Map_Common;
}

void MapMgr::NoteMapChange(MapType type) {
    // CurMapType reads m_phase, so the last type has to be taken before the phase is overwritten.
    m_lastMapType = CurMapType();
    m_phase = static_cast<GamePhase>(type);
    ++m_mapChangeNumber;
}

// --- Into a map

void MapMgr::GE_SC_ENTER_SCENE(const MsgData_sEnterScene& entry) {
    if (FirstLoad) SDKMgr::Instance().TrackGameLog("6000", "进入loading");
    const auto& map = ConfigManager::Instance().Map().GetMapConfig(entry.MapID);
    // The row is looked up before anything is stored, so a message with an unknown map leaves
    // Line, PlayerInitPos and EnterMapId as they were.
    if (!map)
        return GiveUpMap(engine::Format("t_map has no row {0}, but the server sends the player there", entry.MapID));

    Line = entry.LineID;
    // EnsureInitPosOnMap looks whether this place lies on the map, once the ground is loaded.
    const engine::Vec2 place{static_cast<float>(entry.PosX), static_cast<float>(entry.PosY)};
    // The exchange stores the new place and yields the old one, so a single step both updates it
    // and tells whether the server has moved the player.
    const bool isNewPlace = std::exchange(PlayerInitPos, place) != place;
    auto direction = static_cast<float>(entry.Dir);
    // NaN or an infinite direction becomes 0, so that m_PlayerInitDir stays finite.
    m_PlayerInitDir = {0, std::isfinite(direction) ? direction : 0, 0};
    enterType = entry.EnterType;
    // The server names the same map again, as it does after a lost connection. If that still loads, or the player has
    // not seen it yet and his place is the same, nothing begins anew.
    if (EnterMapId == entry.MapID &&
        (IsChangingMap() || (m_mapChangeStep == MapChangeStep::AwaitingServer && !isNewPlace))) {
        // The map is loaded already and no load begins here, so the message is sent again from
        // this place. While the change is still under way, nothing is sent.
        if (!IsChangingMap()) Send<MsgData_cMainPlayerEnterScene>(EnterType);
        return;
    }
    EnterMapId = entry.MapID;
    // Between common maps, GameLogicMgr shows how the player leaves, and then calls DoEnterScene. A player who is
    // between two maps has left already.
    if (LoadingWindowImpl::IsLoadingMap() || IsCrossMap() || GetMapType(map->Get<int32_t>("type")) == Map_CrossServer)
        return DoEnterScene();
    // The step and the deadline are set before the event. If a handler calls DoEnterScene at once,
    // its step Loading must not be overwritten by Leaving afterwards.
    m_mapChangeStep = MapChangeStep::Leaving;
    m_leaveDeadline = UnscaledTime() + maxLeavingSeconds;
    CoreEntry::gEventMgr()->TriggerEvent(GE_BEFORE_LOADSCENE);
}

void MapMgr::EnterMapIfLeavingTimesOut() {
    // The deadline counts only in the step Leaving. If the player begins to leave at 100 seconds,
    // he is sent on at 115; DoEnterScene then sets the step to Loading, so this happens once for a
    // change.
    if (!IsLeavingPreviousMap() || UnscaledTime() < m_leaveDeadline) return;
    log::Error("the player does not get out of the last map; he goes on to map {0}", EnterMapId);
    DoEnterScene();
}

void MapMgr::DoEnterScene(int32_t id) {
    // The id is checked before it is stored, so an unknown one leaves EnterMapId unchanged.
    if (!ConfigManager::Instance().Map().GetMapConfig(id)) return log::Error("t_map has no row {0}", id);
    EnterMapId = id;
    DoEnterScene();
}

void MapMgr::DoEnterScene() {
    const auto& map = ConfigManager::Instance().Map().GetMapConfig(EnterMapId);
    if (!map) return log::Error("t_map has no row {0}", EnterMapId);
    m_mapChangeStep = MapChangeStep::Loading;
    // StartMapLoad may fail after it has changed the phase and called other modules. That isn't
    // undone step by step; the player goes to the login instead.
    if (!TryStep("entering a map", [&] { StartMapLoad(); }))
        GiveUpMap(engine::Format("map {0} can't be entered; the error above says why", EnterMapId));
}

void MapMgr::StartMapLoad() {
    // DoEnterScene has made sure that this row exists, so it is used without a check.
    const auto& map = ConfigManager::Instance().Map().GetMapConfig(EnterMapId);
    EnterMapType = map->Get<int32_t>("monsterType");
    // EnterMapType comes from the column "monsterType", but the phase comes from "type". The phase
    // changes before the event, so handlers already see the new map's kind in CurMapType and the
    // old one in LastMapType.
    NoteMapChange(GetMapType(map->Get<int32_t>("type")));
    CoreEntry::gEventMgr()->TriggerEvent(GE_BEGIN_LOADSCENE);
    MainRole::Instance().m_mapid = EnterMapId;
    CoreEntry::CoreInit();
    CoreEntry::enterFight();
    CoreEntry::SetInFightScene(false);
    InMainCity = true;
    // The load is requested last, so it doesn't begin if one of the steps above fails.
    LoadingWindowImpl::LoadScene(map->Get<std::string>("res"));
}

void MapMgr::EnsureInitPosOnMap() {
    constexpr float maxCoordinate = 1e5f;  // no map reaches so far
    // The comparison is false for NaN, so NaN is rejected along with infinite and huge values.
    auto isInRange = [](float place) { return std::abs(place) <= maxCoordinate; };
    const Grid* grid = SceneDataMgr::Instance().SceneGrid();
    engine::Vec2 place = PlayerInitPos;
    bool isValid = isInRange(place.x) && isInRange(place.y);
    // The y of the place is the z of the ground. Without a grid only the range can be checked, and
    // a place within it stays.
    if (isValid && (!grid || grid->Inside(grid->NodeAt({place.x, 0, place.y})))) return;

    PlayerInitPos = {};
    if (grid) {
        // A place in range but off the grid moves to the nearest free node. One out of range says
        // nothing useful, so the search begins in the middle: at node 50, 40 on a grid of 100 by
        // 80. Without a grid, the default place set above remains.
        Node middle{grid->width() / 2, grid->height() / 2};
        PlayerInitPos = grid->MiddleOf(grid->NearestFree(isValid ? place : grid->MiddleOf(middle)));
    }
    log::Error("the server puts the player beside map {0}: {1}, {2}; he stands at {3}, {4}", EnterMapId, place.x,
               place.y, PlayerInitPos.x, PlayerInitPos.y);
}

void MapMgr::GiveUpMap(const std::string& reason) {
    log::Error(reason);
    LoadingWindowImpl::CancelLoad();
    m_mapChangeStep = MapChangeStep::Done;
    ++m_mapChangeNumber;  // a player who is still leaving his last map goes nowhere
    // The game logs out before the player has read the message, as he may end the game or lose the connection
    // meanwhile. If the connection is lost already, it may still come back: then the game logs out when he closes the
    // message.
    if (CoreEntry::netMgr()->IsConnected()) LogOutAndDisconnect();
    // This stays false if showing the message fails in any way. The player then has nothing to
    // close, so he is led to the login at once.
    bool isDialogShown = false;
    engine::RunAndLogFailure("the message about a map", [&] {
        CoreEntry::gMainPanelMgr()->SetUIVisible(true);
        isDialogShown = UITips::ShowTipSinginDlg(MyLoc::Get("提示"), MyLoc::Get("无法进入地图，请重新登录"),
                                                 {this, &MapMgr::DisconnectAndReturnToLogin});
    });
    if (!isDialogShown) DisconnectAndReturnToLogin();
}

void MapMgr::LogOutAndDisconnect() {
    // This can run twice for one map, from GiveUpMap and from DisconnectAndReturnToLogin, so the
    // logout depends on whether there is still a connection.
    if (CoreEntry::netMgr()->IsConnected()) NetLogicGame::Instance().SendReqLogout();
    CoreEntry::netMgr()->disconnect();
}

void MapMgr::DisconnectAndReturnToLogin() {
    LogOutAndDisconnect();
    auto reconnect = CoreEntry::netMgr()->Reconnect();
    bool isOnTheWay = reconnect && TryStep("leaving for the login", [&] { reconnect->onBtnGotoLogin(); });
    // If there is no reconnect object or its way to the login fails, the scene is changed
    // directly.
    if (!isOnTheWay) EnterLoginOutScene();
}

// --- Other scenes

void MapMgr::EnterLoginScene() {
    // A failure here is only logged, and the login is entered all the same.
    engine::RunAndLogFailure("the pictures of the login", [] { LoadingScreen::LoadLoginPictures(); });
    EnterLoginOrRoleScene(Map_Login, GE_BEGIN_LOADSCENE_LOGIN, "LoginPanel", "Scene/ui/LoginUI");
}

void MapMgr::EnterRoleSelectScene() {
    EnterLoginOrRoleScene(Map_SelectRole, GE_BEGIN_LOADSCENE_CREATE_ROLE, "UIRoleSelect", "Scene/ui/RoleUI");
}

void MapMgr::EnterLoginOrRoleScene(MapType type, GameEvent beginEvent, const char* panel, const char* scene) {
    PrepareSceneChange(type, beginEvent);
    FirstLoad = true;
    EnterType = 0;
    bool isLoaded = false;
    engine::RunAndLogFailure(scene, [&] {
        // The panel is named before the scene loads, because MainUIScene asks for the first panel
        // in the scene's first frame.
        MainPanelMgr::gotoPanel(panel);
        isLoaded = CoreEntry::gSceneMgr()->LoadScene(scene, false);
    });
    if (!isLoaded) GiveUpLoginOrRoleScene(std::string("the scene cannot be loaded: ") + scene);
}

void MapMgr::GiveUpLoginOrRoleScene(const std::string& reason) {
    // PrepareSceneChange has already set the phase to the scene being entered. From the role
    // selection there is still the login to go back to; if the login itself fails, trying it again
    // could go round in circles.
    if (m_phase == AtRoleChoice) return GiveUpMap(reason);
    log::Error(reason);
    StartFailure::Show();
}

void MapMgr::EnterLoginOutScene() {
    PrepareSceneChange(Map_Login, GE_BEGIN_LOADSCENE_LOGIN);
    const std::string& scene = engine::Runtime::Current().ActiveScene();
    // These are the scenes that EnterLoginScene and EnterRoleSelectScene load. They hold no map to
    // clean up, so the login follows directly, as it does if "LoginOut" can't be loaded.
    bool isWithoutMap = scene == "LoginUI" || scene == "RoleUI";
    if (isWithoutMap || !engine::Shared<engine::Scenes>().Load("LoginOut")) EnterLoginScene();
}

void MapMgr::EnterInitScene() {
    LoadingWindowImpl::CancelLoad();
    m_mapChangeStep = MapChangeStep::Done;
    // A failure is only logged, so that it can't block the way back to the start. Unlike
    // PrepareSceneChange, this method leaves the phase as it is.
    engine::RunAndLogFailure("the end of the game before", [] { CoreEntry::leaveFight(); });
    if (!engine::Shared<engine::Scenes>().Load("Init")) StartFailure::Show();
}

void MapMgr::PrepareSceneChange(MapType destination, GameEvent event) {
    NoteMapChange(destination);
    CoreEntry::gEventMgr()->TriggerEvent(event);
    LoadingWindowImpl::CancelLoad();
    // The step is set after the event, so Done holds whatever a handler has done to it.
    m_mapChangeStep = MapChangeStep::Done;
}

}  // namespace QEND
