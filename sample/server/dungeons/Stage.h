// The two kinds that consist of stages tell of each in the same words.
#pragma once

#include "net/msg/Dungeon.h"
#include "server/Dungeons.h"

namespace sample {

inline QEND::MsgData_sStagevo StageOf(Role& role, const DungeonData& data) {
    const DungeonRecord& record = RecordOf(role, data);
    QEND::MsgData_sStagevo stage;
    stage.ID = data.id;
    stage.Num = record.tries;
    stage.MaxNum = data.tries + record.bought;
    stage.Evaluate = record.best;
    stage.State = record.best > 0;
    return stage;
}

}  // namespace sample
