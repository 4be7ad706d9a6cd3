// The main player's quests, as far as they lead him through the world.
#pragma once

#include <map>

#include "data/DataMgr.h"

namespace QEND {

class TaskMgr : public DataMgr<TaskMgr> {
public:
    static void Describe(engine::Type<TaskMgr>& type);

    // He is on his way for one by himself.
    static bool bRunAndTasking() { return Instance().m_runs; }
    static void SetbRunAndTasking(bool runs) { Instance().m_runs = runs; }
    static int32_t RunTaskType() { return Instance().m_runType; }
    static void SetRunTaskType(int32_t type) { Instance().m_runType = type; }
    // The states of quests by whom they end with, his row in t_npc, and their own ids. Scripts keep it.
    std::map<int32_t, std::map<int32_t, int32_t>> npcList;
    // The highest of his; 2 when one is done.
    static int32_t CheckNpcWithTaskState(int32_t npcId);

    // Where the main player stands; (0, 0, 0) without him.
    static engine::Vec3 MyPlayPos();
    // Sends him there, on his mount when it is far; map 0 is the one that he is in.
    void MoveToPos(const engine::Vec3& end, int32_t mapId, bool autoFight);

private:
    bool m_runs = false;
    int32_t m_runType = 0;
};

}  // namespace QEND
