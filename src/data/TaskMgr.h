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
};

}  // namespace QEND
