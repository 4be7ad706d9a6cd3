// Which map the player is in, and the ways from one scene to the next: into a map when the server says so, to the
// login, to the role selection and back to the game's start. What others ask of it stands in CurrentMap.
#pragma once

#include "core/CurrentMap.h"
#include "core/EventMgr.h"
#include "engine/object/Runtime.h"

namespace QEND {

struct MsgData_sEnterScene;

class MapMgr : public CurrentMap {
public:
    // The places, under the names that scripts know.
    enum MapType : int32_t {
        Map_None = Nowhere,
        Map_Login = AtLogin,
        Map_SelectRole = AtRoles,
        Map_Common = InMap,
        Map_CrossServer = InCrossMap
    };

    static constexpr const char* mainCityMapName = "cs_zc_03";

    static void Describe(engine::Type<MapMgr>& type);

    static MapMgr& Instance();

    // Hears of the server's maps from now on. Call it after Account::Init: the account has to hear of a new map first,
    // while this still tells where the player comes from.
    void Init();

    // --- The map

    int32_t enterType = -1;  // as the server told it
    bool FirstLoad = false;

    MapType CurMapType() const { return static_cast<MapType>(m_place); }
    MapType LastMapType() const { return m_lastMapType; }
    // By the "type" of a map's row.
    static MapType GetMapType(int32_t type);

    // --- The ways

    void DoEnterScene();
    void DoEnterScene(int32_t id);
    void EnterLoginScene();
    void EnterRoleSelectScene();
    // Leaves a map for the login, past the scene that tidies up behind it.
    void EnterLoginOutScene();
    void EnterInitScene();
    void EnterUpdateScene() { EnterInitScene(); }

    // Out of the game from wherever it is: the player's data and the connection go too.
    void ReturnToLogin();
    // A map that cannot be entered: the player is told, and his way on is the login.
    void GiveUpMap(const std::string& reason);
    // The same for the login and the roles, when their scene or their panel fails. Without the login there is only the
    // program's own dialog.
    void GiveUpPanel(const std::string& reason);
    // Puts the place where the player will stand onto the ground of the map that has been loaded.
    void CheckInitPos();
    // The map stands.
    void Arrive() { m_entry = Entry::Unseen; }
    // Somebody shows how the player leaves his last map, and then calls DoEnterScene.
    bool Leaving() const { return m_entry == Entry::Leaving; }
    // In each frame: nobody waits for ever for a player who leaves his last map.
    void Watch();

private:
    void GE_SC_ENTER_SCENE(const MsgData_sEnterScene& entry);
    void GE_SC_MAINPLAYER_ENTER_SCENE(GameEvent, EventParameter*) { m_entry = Entering() ? m_entry : Entry::Done; }
    void Enter();
    void Leave(MapType to, GameEvent event);
    void SetMapType(MapType type);
    void EnterPanelScene(MapType type, GameEvent event, const char* panel, const char* scene);

    MapType m_lastMapType = Map_SelectRole;
    double m_leavesBy = 0;  // unscaled time
};

void Describe(engine::Type<MapMgr::MapType>& type);

}  // namespace QEND
