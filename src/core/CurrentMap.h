// What everybody asks about the map that the player is in: which one it is, whether he is still on his way there, and
// who fights whom. MapMgr brings him from one to the next, and writes it down here.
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
    // The one that MapMgr keeps.
    static CurrentMap& Instance();

    // The login and the choice of a role are told apart like maps.
    enum Place : int32_t { Nowhere = -2, AtLogin = -1, AtRoles = 0, InMap = 1, InCrossMap = 2 };

    int32_t EnterMapId = 0;      // its row in t_map
    int32_t EnterMapType = 0;    // its "monsterType"
    int32_t Line = 0;            // the copy of the map that the server chose
    bool InMainCity = false;     // true since the first map
    engine::Vec2 PlayerInitPos;  // x and z of the world
    int32_t EnterType = 0;  // for the request of the main player: 0 for the first map after the login screens, then 1
    PVP_TYPE PvpType = PVP_TYPE_NOPE;

    const engine::Vec2& PlayerLastPos() const { return m_PlayerLastPos; }
    void SetPlayerLastPos(const engine::Vec2& position) { m_PlayerLastPos = position; }
    const engine::Vec3& PlayerInitDir() const { return m_PlayerInitDir; }

    Place CurPlace() const { return m_place; }
    bool IsCrossMap() const { return m_place == InCrossMap; }
    bool IsPvpState() const { return PvpType != PVP_TYPE_NOPE; }
    // Both are 0 outside of maps.
    int32_t GetCurSceneID() const { return m_place > AtRoles ? EnterMapId : 0; }
    int32_t GetCurMapType() const { return m_place > AtRoles ? EnterMapType : 0; }
    // From the server's word to the moment when the map stands. Dialogs do not outlast that.
    bool Entering() const { return m_entry >= Entry::Loading; }
    // Another number each time that he leaves for somewhere: what belongs to one journey knows it by this.
    uint32_t Journey() const { return m_journey; }

protected:
    // Passed from the last to the first: he leaves the old map, the new one loads, the server has yet to show it, done.
    enum class Entry : uint8_t { Done, Unseen, Loading, Leaving };

    uint32_t m_journey = 0;
    Place m_place = AtRoles;
    Entry m_entry = Entry::Done;
    engine::Vec2 m_PlayerLastPos;
    engine::Vec3 m_PlayerInitDir;
};

}  // namespace QEND
