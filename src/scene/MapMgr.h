// Which map the player is in, and the ways from one scene to the next: into a map when the server says so, to the
// login, to the role selection and back to the game's start.
#pragma once

#include "core/EventMgr.h"
#include "engine/math/Vector.h"
#include "engine/object/Runtime.h"

namespace QEND {

class MapMgr : public engine::Record {
public:
    enum MapType : int32_t { Map_None = -2, Map_Login = -1, Map_SelectRole = 0, Map_Common = 1, Map_CrossServer = 2 };

    static constexpr const char* mainCityMapName = "cs_zc_03";

    static void Describe(engine::Type<MapMgr>& type);

    static MapMgr& Instance();

    // Hears of the server's maps from now on. Behind the account's, which asks for the map before.
    void Init();

    // --- The map

    int32_t EnterMapId = 0;      // its row in t_map
    int32_t EnterMapType = 0;    // its "monsterType"
    int32_t Line = 0;            // the copy of the map that the server chose
    bool InMainCity = false;     // true since the first map
    engine::Vec2 PlayerInitPos;  // x and z of the world
    const engine::Vec2& PlayerLastPos() const { return m_PlayerLastPos; }
    void SetPlayerLastPos(const engine::Vec2& position) { m_PlayerLastPos = position; }
    const engine::Vec3& PlayerInitDir() const { return m_PlayerInitDir; }

    int32_t enterType = -1;  // as the server told it
    int32_t EnterType = 0;   // for the request of the main player: 0 for the first map after the login screens, then 1
    bool FirstLoad = false;

    MapType CurMapType() const { return m_curMapType; }
    MapType LastMapType() const { return m_lastMapType; }
    // By the "type" of a map's row.
    static MapType GetMapType(int32_t type);
    bool IsCrossMap() const { return m_curMapType == Map_CrossServer; }
    // Both are 0 outside of maps.
    int32_t GetCurSceneID() const { return m_curMapType > Map_SelectRole ? EnterMapId : 0; }
    int32_t GetCurMapType() const { return m_curMapType > Map_SelectRole ? EnterMapType : 0; }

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
    // From the server's word to the moment when the map stands. Dialogs do not outlast that.
    bool Entering() const { return m_entering; }
    void Arrive() { m_entering = false; }
    // Somebody shows how the player leaves his last map, and then calls DoEnterScene.
    bool Leaving() const { return m_leavesBy != 0; }
    // In each frame: nobody waits for ever for a player who leaves his last map.
    void Watch();

private:
    void GE_SC_ENTER_SCENE(GameEvent ge, EventParameter* parameter);
    void Enter();
    void Leave(MapType to, GameEvent event);
    void SetMapType(MapType type);
    void EnterPanelScene(MapType type, GameEvent event, const char* panel, const char* scene);

    MapType m_curMapType = Map_SelectRole;
    MapType m_lastMapType = Map_SelectRole;
    bool m_entering = false;
    double m_leavesBy = 0;  // unscaled time; 0 = nobody shows how he leaves
    engine::Vec2 m_PlayerLastPos;
    engine::Vec3 m_PlayerInitDir;
};

}  // namespace QEND
