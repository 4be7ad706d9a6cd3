// The two kinds that consist of stages tell of each in the same words.
#pragma once

#include "net/msg/Dungeon.h"
#include "server/DungeonWords.h"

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

// Takes what a stage brings without a fight. One of the kinds writes the same columns in large letters, and each tells
// by a message of its own how the stage stands then.
template <class Answer, class End, class F>
void SweepStage(World& world, Role& role, DungeonKind kind, int32_t id, int32_t times, QEND::MsgId<Answer> answer,
                QEND::MsgId<End> end, const F& refresh) {
    const DungeonData* data = FindDungeon(world, kind, id);
    const int32_t result = data ? SweepDungeon(world, role, *data, times) : DUNGEON_REFUSED;
    const auto tell = [&](auto& message) {
        if constexpr (requires { message.ID; }) {
            message.ID = id;
            message.Num = times;
            message.Result = result;
        } else {
            message.id = id;
            message.num = times;
            message.result = result;
        }
    };
    Say(role, answer, tell);
    if (result != DUNGEON_OK) return;
    refresh(StageOf(role, *data));
    Say(role, end, tell);
}

}  // namespace sample
