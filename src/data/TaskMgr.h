// The main player's quests.
#pragma once

#include <cstdint>

namespace QEND {

class TaskMgr {
public:
    // He is on his way for one by himself.
    static bool bRunAndTasking() { return false; }
    static int32_t RunTaskType() { return 0; }
    static void SetbRunAndTasking(bool) {}
    // The highest state of the quests that end with him, by his row in t_npc; 2 when one is done.
    static int32_t CheckNpcWithTaskState(int32_t npcId) { return (void)npcId, 0; }
};

}  // namespace QEND
