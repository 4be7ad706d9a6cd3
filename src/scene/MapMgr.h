// Knows which map the player is in, and leads him from one scene to the next: into a map when the server says so, to
// the login, to the role selection and back to the game's start. Code that only asks where the player is uses the base,
// CurrentMap.
#pragma once

#include "core/CurrentMap.h"
#include "core/EventMgr.h"
#include "engine/object/Runtime.h"

namespace QEND {

struct MsgData_sEnterScene;

class MapMgr : public CurrentMap {
public:
    // The kinds of places, under the names that scripts use.
    enum MapType : int32_t {
        Map_None = Nowhere,
        Map_Login = AtLogin,
        Map_SelectRole = AtRoleChoice,
        Map_Common = InMap,
        Map_CrossServer = InCrossMap
    };

    static constexpr const char* mainCityMapName = "cs_zc_03";

    static void Describe(engine::Type<MapMgr>& type);

    static MapMgr& Instance();

    // Handles the server's messages about maps from now on. Call it after Account::Init: the account has to handle the
    // message first, while CurMapType still tells where the player comes from.
    void Init();

    // --- The map

    int32_t enterType = -1;  // the "EnterType" of the server's last message about a map
    bool FirstLoad = false;

    MapType CurMapType() const { return static_cast<MapType>(m_phase); }
    MapType LastMapType() const { return m_lastMapType; }
    // Returns the kind of a map by the "type" of its row.
    static MapType GetMapType(int32_t type);

    // --- From one scene to the next

    void DoEnterScene();
    void DoEnterScene(int32_t id);
    void EnterLoginScene();
    void EnterRoleSelectScene();
    // Goes to the login. From a map this leads through the scene "LoginOut", which cleans up.
    void EnterLoginOutScene();
    void EnterInitScene();
    void EnterUpdateScene() { EnterInitScene(); }

    // Sends a logout before it ends the connection. Without it, the server would keep the role in the game for a while,
    // and in its present map at the next login.
    static void LogOutAndDisconnect();
    // Leaves the game for the login from any place: the player's data is cleared and the connection closed.
    void DisconnectAndReturnToLogin();
    // Gives up a map that can't be entered: logs out, tells the player, and then leads him to the login.
    void GiveUpMap(const std::string& reason);
    // Gives up the login or the role selection when its scene or panel fails. From the role selection the player gets
    // to the login; if that fails, StartFailure shows the program's own dialog.
    void GiveUpLoginOrRoleScene(const std::string& reason);
    // Checks PlayerInitPos once the map is loaded: if it lies outside the map, moves it to a free place on it. A place
    // on the map stays, even if it isn't free.
    void EnsureInitPosOnMap();
    void NoteMapLoaded() { m_mapChangeStep = MapChangeStep::AwaitingServer; }
    // Returns whether GameLogicMgr shows how the player leaves his last map. It then calls DoEnterScene.
    bool IsLeavingPreviousMap() const { return m_mapChangeStep == MapChangeStep::Leaving; }
    // Called in each frame. Enters the next map if the player takes too long to leave the last one.
    void EnterMapIfLeavingTimesOut();

private:
    void GE_SC_ENTER_SCENE(const MsgData_sEnterScene& entry);
    void GE_SC_MAINPLAYER_ENTER_SCENE(GameEvent, EventParameter*) {
        m_mapChangeStep = IsChangingMap() ? m_mapChangeStep : MapChangeStep::Done;
    }
    void StartMapLoad();
    void PrepareSceneChange(MapType destination, GameEvent event);
    void NoteMapChange(MapType type);
    void EnterLoginOrRoleScene(MapType type, GameEvent beginEvent, const char* panel, const char* scene);

    MapType m_lastMapType = Map_SelectRole;
    double m_leaveDeadline = 0;  // unscaled time at which EnterMapIfLeavingTimesOut enters the next map
};

void Describe(engine::Type<MapMgr::MapType>& type);

}  // namespace QEND
