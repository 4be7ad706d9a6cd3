// The main player's quests.
#pragma once

namespace QEND {

class TaskMgr {
public:
    // He is on his way for one by himself.
    static bool bRunAndTasking() { return false; }
    static void SetbRunAndTasking(bool) {}
};

}  // namespace QEND
