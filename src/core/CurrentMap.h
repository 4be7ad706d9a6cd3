// The state of the map that the player is in: which map it is, whether he is still on his way there, and who fights
// whom. MapMgr takes him from map to map, and keeps this record up to date.
#pragma once

#include "engine/base/Record.h"
#include "engine/math/Vector.h"

namespace QEND {

enum PVP_TYPE : int32_t {
    PVP_TYPE_NONE = -1,
    PVP_TYPE_NOPE = 0,
    PVP_TYPE_ARENA = 1,
    PVP_TYPE_REAL_TIME = 2,
    PVP_TYPE_YUANZHENG = 3,
    PVP_TYPE_DUOBAO = 4,
    PVP_TYPE_TEAM_BOSS = 5,
    PVP_TYPE_PLAYGROUND = 6,
    PVP_TYPE_TAKE_LOVE = 7,
    PVP_TYPE_WORLDBOSS_DOUBLEATK = 10,
    PVP_TYPE_COMPETE = 11,
    PVP_TYPE_GUILDBOSS = 12,
    PVP_TYPE_MOBA = 13,
    PVP_TYPE_GUILDWAR = 14,
};

class CurrentMap : public engine::Record {
public:
    // Returns the record that MapMgr keeps.
    static CurrentMap& Instance();

    // Where the player is: the login and the choice of a role have values of their own.
    enum GamePhase : int32_t { Nowhere = -2, AtLogin = -1, AtRoleChoice = 0, InMap = 1, InCrossMap = 2 };

    int32_t EnterMapId = 0;      // its row in t_map
    int32_t EnterMapType = 0;    // its "monsterType"
    int32_t Line = 0;            // the copy of the map that the server chose
    bool InMainCity = false;     // true from the first map on
    engine::Vec2 PlayerInitPos;  // x and z of the world
    // Sent when the main player enters a map: 0 for the first map after the login screens, then 1.
    int32_t EnterType = 0;
    PVP_TYPE PvpType = PVP_TYPE_NOPE;

    const engine::Vec2& PlayerLastPos() const { return m_PlayerLastPos; }
    void SetPlayerLastPos(const engine::Vec2& position) { m_PlayerLastPos = position; }
    const engine::Vec3& PlayerInitDir() const { return m_PlayerInitDir; }

    GamePhase CurrentPhase() const { return m_phase; }
    bool IsCrossMap() const { return m_phase == InCrossMap; }
    bool IsPvpState() const { return PvpType != PVP_TYPE_NOPE; }
    // GetCurSceneID and GetCurMapType return 0 outside of maps.
    int32_t GetCurSceneID() const { return m_phase > AtRoleChoice ? EnterMapId : 0; }
    int32_t GetCurMapType() const { return m_phase > AtRoleChoice ? EnterMapType : 0; }
    // Whether the player leaves his old map or the new one loads. Dialogs don't stay open over that.
    bool IsChangingMap() const { return m_mapChangeStep >= MapChangeStep::Loading; }
    // This number changes each time the player leaves for another place. A task that began on
    // one journey compares it, to find out whether that journey is over.
    uint32_t MapChangeNumber() const { return m_mapChangeNumber; }

protected:
    // The steps into a map, the last one first: the player is there; the server has yet to show the map; the map loads;
    // the player leaves the old map.
    enum class MapChangeStep : uint8_t { Done, AwaitingServer, Loading, Leaving };

    uint32_t m_mapChangeNumber = 0;
    GamePhase m_phase = AtRoleChoice;
    MapChangeStep m_mapChangeStep = MapChangeStep::Done;
    engine::Vec2 m_PlayerLastPos;
    engine::Vec3 m_PlayerInitDir;
};

}  // namespace QEND
