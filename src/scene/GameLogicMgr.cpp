#include "scene/GameLogicMgr.h"

#include "core/CoreEntry.h"

namespace QEND {

void Describe(engine::Type<PVP_TYPE>& type) {
    type.Name("PVP_TYPE_NONE", PVP_TYPE_NONE)
        .Name("PVP_TYPE_NOPE", PVP_TYPE_NOPE)
        .Name("PVP_TYPE_ARENA", PVP_TYPE_ARENA)
        .Name("PVP_TYPE_REAL_TIME", PVP_TYPE_REAL_TIME)
        .Name("PVP_TYPE_YUANZHENG", PVP_TYPE_YUANZHENG)
        .Name("PVP_TYPE_DUOBAO", PVP_TYPE_DUOBAO)
        .Name("PVP_TYPE_TEAM_BOSS", PVP_TYPE_TEAM_BOSS)
        .Name("PVP_TYPE_PLAYGROUND", PVP_TYPE_PLAYGROUND)
        .Name("PVP_TYPE_TAKE_LOVE", PVP_TYPE_TAKE_LOVE)
        .Name("PVP_TYPE_WORLDBOSS_DOUBLEATK", PVP_TYPE_WORLDBOSS_DOUBLEATK)
        .Name("PVP_TYPE_COMPETE", PVP_TYPE_COMPETE)
        .Name("PVP_TYPE_GUILDBOSS", PVP_TYPE_GUILDBOSS)
        .Name("PVP_TYPE_MOBA", PVP_TYPE_MOBA)
        .Name("PVP_TYPE_GUILDWAR", PVP_TYPE_GUILDWAR);
}

void GameLogicMgr::Describe(engine::Type<GameLogicMgr>& type) {
    type.Base<engine::Component>()
        .Property("PvpType", &GameLogicMgr::PvpType, &GameLogicMgr::SetPvpType)
        .Method("Init", &GameLogicMgr::Init)
        .Method("pauseGame", &GameLogicMgr::pauseGame)
        .Method("resumeGame", &GameLogicMgr::resumeGame)
        .Method("IsPvpState", &GameLogicMgr::IsPvpState)
        .Method("WaitingForRemotePlayers", &GameLogicMgr::WaitingForRemotePlayers);
}

void GameLogicMgr::pauseGame() { CoreEntry::SetGameStart(false); }

void GameLogicMgr::resumeGame() { CoreEntry::SetGameStart(true); }

engine::Task GameLogicMgr::WaitingForRemotePlayers() { co_await engine::NextFrame(); }

}  // namespace QEND
