// The stage dungeons, one stage behind the other: how often the player has been in each, and how well he did.
#pragma once

#include <map>

#include "data/DataMgr.h"
#include "net/msg/Dungeon.h"

namespace QEND {

// The player's state in one stage.
struct Stagevo : engine::Record {
    static void Describe(engine::Type<Stagevo>& type);

    int32_t Num = 0;  // entries used
    int32_t ID = 0;
    int32_t State = 0;
    int64_t TimeNum = 0;
    int32_t MaxNum = 0;
    int32_t Evaluate = 0;  // the grade of the best run
    int32_t RewardType = 0;
};

class LevelFuBenDataMgr : public DataMgr<LevelFuBenDataMgr> {
public:
    static void Describe(engine::Type<LevelFuBenDataMgr>& type);

    void ResisterMsg();

    std::map<int32_t, engine::Ptr<Stagevo>> mStage;
    int32_t EnterId = 0;   // the stage that the player entered last
    int32_t enterNum = 0;  // entries used in all stages

    // Returns the record of a stage. Makes a new one if the server has not told of the stage.
    const engine::Ptr<Stagevo>& GetStagevo(int32_t id);
    void UpdateStagevo(const MsgData_sStagevo& item);

private:
    void OnDominateRouteData(MsgData_sDominateRouteData& msg);
    void OnDominateRouteUpDate(MsgData_sDominateRouteUpDate& msg);
    void OnBackDominateRouteChallenge(MsgData_sBackDominateRouteChallenge& msg);
    void OnBackDominateRouteEnd(MsgData_sBackDominateRouteEnd& msg);
};

}  // namespace QEND
