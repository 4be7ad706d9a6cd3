// Shared by the two kinds of dungeons that consist of stages: their messages tell of each stage alike.
#pragma once

#include "net/msg/Dungeon.h"
#include "server/DungeonMessages.h"

namespace sample {

inline QEND::MsgData_sStagevo MakeStageMessage(Role& role, const DungeonData& stage) {
    const DungeonRecord& record = RecordOf(role, stage);
    QEND::MsgData_sStagevo message;
    message.ID = stage.id;
    message.Num = record.usedTries;
    message.MaxNum = stage.tries + record.boughtTries;
    message.Evaluate = record.bestStars;
    message.State = record.bestStars > 0;
    return message;
}

// Takes the rewards of a stage without a fight. In the messages of one kind the names begin with capitals. `refresh`
// sends the stage's new state, for which each kind has a message of its own.
template <class Answer, class End, class F>
void SweepStage(World& world, Role& role, DungeonKind kind, int32_t id, int32_t times,
                QEND::MsgId<Answer> answerMessage, QEND::MsgId<End> endMessage, const F& refresh) {
    const DungeonData* stage = FindDungeon(world, kind, id);
    const int32_t result = stage ? SweepDungeon(world, role, *stage, times) : DUNGEON_REFUSED;
    const auto fill = [&](auto& message) {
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
    SendTo(role, answerMessage, fill);
    if (result != DUNGEON_OK) return;
    refresh(MakeStageMessage(role, *stage));
    SendTo(role, endMessage, fill);
}

}  // namespace sample
