// The people whom one can talk to, and their patrols.
#pragma once

#include "engine/object/Runtime.h"

namespace QEND {

class NpcMgr : public engine::Record {
public:
    static void Describe(engine::Type<NpcMgr>& type);
    static NpcMgr& Instance() { return engine::Shared<NpcMgr>(); }

    // Whether the main player stands there, up to a diagonal of `r` away.
    bool bInArea(const engine::Vec3& tt, float r) const;
    // Stops the main player and opens the panel of this one, by its row in t_npc.
    void OpenNpcTk(int32_t npcId);
    // Sends him to the next point of his patrol; false when he has none.
    bool SetAutoMovePos(int32_t configId, int64_t RoleID, bool Init) {
        return (void)configId, (void)RoleID, (void)Init, false;
    }
};

}  // namespace QEND
