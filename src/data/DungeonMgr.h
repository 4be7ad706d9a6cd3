// The two dungeons with many layers, HunLingXianYu and LingShouMuDi, and the dungeon of a dungeon quest: their state,
// the player's requests, and the monsters that wait until a dungeon's fight begins.
#pragma once

#include <vector>

#include "data/DataMgr.h"
#include "net/msg/Boss.h"
#include "net/msg/Dungeon.h"
#include "net/msg/SceneObject.h"

namespace QEND {

class DungeonMgr : public DataMgr<DungeonMgr> {
public:
    static void Describe(engine::Type<DungeonMgr>& type);

    void RegisterNetMsg();

    bool bLoadFirstUI = false;  // fight mode has begun, and the dungeon's DungeonMono has not noticed it yet
    int32_t FbType = 0;  // the dungeon with many layers that the player entered last: 1 HunLingXianYu, 2 LingShouMuDi
    int64_t m_EnterTime = 0;  // when the player entered a dungeon, by the server's clock
    int64_t EnterTime() const { return m_EnterTime; }

    engine::Ptr<MsgData_sHunLingXianYuInfo> rideInfo;
    engine::Ptr<MsgData_sLingShouMuDiInfo> fabaoInfo;
    // Returns one of the three players who came farthest, counted from 1; null for other numbers.
    engine::Ptr<MsgData_sLingShouMuDiInfoTop> GetFabaoTopInfo(int32_t index) const;

    // The monsters that are in the dungeon already and wait for its fight to begin, each once. The next map empties the
    // list.
    std::vector<engine::Ptr<MsgData_sSceneObjectEnterMonster>> monsterList;
    void AddMonster(const engine::Ptr<MsgData_sSceneObjectEnterMonster>& monster);
    // Removes a monster that goes before the fight has begun.
    void RemoveMonster(int64_t id);

    // --- The dungeon quest

    int32_t curFbId = 0;                                     // the dungeon that the player asked for last
    engine::DateTime curTime;                                // when the player asked for it
    engine::Ptr<MsgData_sDungeonQuestStateUpdate> questRsp;  // null until the server tells the state of the quest
    int64_t resultDateTime = 0;                              // when the quest's dungeon ended, by the server's clock
    void Send_CS_EnterDungeonQuest(int32_t fbId);
    void Send_CS_QuitDungeonQuest() { Send<MsgData_cDungeonQuestQuit>(); }

    // --- Dungeons with many layers

    void Send_CS_HunLingXianYuInfo() { Send<MsgData_cHunLingXianYuInfo>(); }
    void Send_CS_ResetHunLingXianYu() { Send<MsgData_cResetHunLingXianYu>(); }
    void Send_CS_ChallHunLingXianYu(int32_t layer) { Send<MsgData_cChallHunLingXianYu>(layer); }
    void Send_CS_ScanHunLingXianYu() { Send<MsgData_cCanHunLingXianYu>(); }
    void Send_CS_HunLingXianYuQuit() { Send<MsgData_cHunLingXianYuQuit>(); }
    void Send_CS_HunLingXianYuGetAward() { Send<MsgData_cLicaiInfoGetAward>(); }
    void Send_CS_LingShouMuDiInfo() { Send<MsgData_cLingShouMuDiInfo>(); }
    void Send_CS_ResetLingShouMuDi() { Send<MsgData_cResetLingShouMuDi>(); }
    void Send_CS_ChallLingShouMuDi(int32_t layer) { Send<MsgData_cChallLingShouMuDi>(layer); }
    void Send_CS_ScanLingShouMuDi() { Send<MsgData_cCanLingShouMuDi>(); }
    void Send_CS_LingShouMuDiQuit() { Send<MsgData_cLingShouMuDiQuit>(); }

private:
    void OnHunlingXianYuInfo(MsgData_sHunLingXianYuInfo& msg);
    void OnChallHunLingXianYu(MsgData_sChallHunLingXianYu& msg);
    void OnLingShouMuDiInfo(MsgData_sLingShouMuDiInfo& msg);
    void OnChallLingShouMuDi(MsgData_sChallLingShouMuDi& msg);
    void OnEnterDungeonResult(MsgData_sEnterDungeonResult& msg);
    void OnDungeonQuestUpdate(MsgData_sDungeonQuestStateUpdate& msg);
    // Only scripts call these two, with the records of the messages.
    void OnResetHunLingXianYu(MsgData_sResetHunLingXianYu& msg);
    void OnResetLingShouMuDi(MsgData_sResetLingShouMuDi& msg);
};

}  // namespace QEND
