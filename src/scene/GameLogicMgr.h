// The logic of the stage being played: pause and resume, the kind of fight between players. Runs in fight mode only.
#pragma once

#include "engine/object/Component.h"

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
void Describe(engine::Type<PVP_TYPE>& type);

class GameLogicMgr : public engine::Component {
public:
    static void Describe(engine::Type<GameLogicMgr>& type);

    void Init() {}
    void pauseGame();
    void resumeGame();
    PVP_TYPE PvpType() const { return m_PvpType; }
    void SetPvpType(PVP_TYPE type) { m_PvpType = type; }
    bool IsPvpState() const { return m_PvpType != PVP_TYPE_NOPE; }
    engine::Task WaitingForRemotePlayers();

private:
    PVP_TYPE m_PvpType = PVP_TYPE_NOPE;
};

}  // namespace QEND
