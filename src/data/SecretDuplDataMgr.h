// The secret dungeons, alone and in a team: the player's stamina for them, how deep he has come, and the sweep that
// runs.
#pragma once

#include "data/DataMgr.h"
#include "net/msg/Boss.h"

namespace QEND {

class SecretDuplDataMgr : public DataMgr<SecretDuplDataMgr> {
public:
    static void Describe(engine::Type<SecretDuplDataMgr>& type);

    void ResisterMsg();

    int32_t tili = 0;    // the player's stamina for these dungeons
    int32_t counts = 0;  // entries left
    int32_t vlaTag = 0;
    int32_t vlaTagTeam = 0;
    int32_t simpleMaxLayerCount = 0;

    // The dungeons that the player entered last, alone and with a team, the layer, and when that was by the server's
    // clock.
    int32_t EnterID = 0;
    int32_t EnterTeamID = 0;
    int32_t EnterLayer = 0;
    int64_t EnterTime = 0;

    // The goal in the dungeon.
    int32_t num = 0;
    int32_t value = 0;
    int32_t id = 0;

    // The seconds of the sweep that were left at `date`.
    int32_t second = 0;
    engine::DateTime date = engine::DateTime::LocalNow();
    int32_t GetRemainTime() const { return SecondsLeft(second, date); }

    // Asks the server for all of this, once for each role.
    void SendInitDataInfo();
    bool bSend = true;  // SendInitDataInfo() has not asked yet
    void Release() { bSend = true; }

private:
    void OnResSimpleSecrectDuplInfo(MsgData_sResSimpleSecrectDuplInfo& msg);
    void onSecretDungeonSweep(MsgData_sSecretDungeonSweep& msg);
    void onSimpleSecrectDuplTrace(MsgData_sSimpleSecrectDuplTrace& msg);
    void onResEnterSimpleSecrectDupl(MsgData_sResEnterSimpleSecrectDupl& msg);
    void onUpdateSecrectDuplTili(GameEvent ge, EventParameter* parameter);
    void onSecretDungeonSweepInfo(MsgData_sSecretDungeonSweepInfo& msg);
};

}  // namespace QEND
