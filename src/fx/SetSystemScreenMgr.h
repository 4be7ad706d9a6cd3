// Draws with fewer pixels, when scripts ask for it, where their table "t_SystemScreen" says that the machine is too
// weak for all of them.
#pragma once

#include "engine/type/Type.h"

namespace QEND {

class SetSystemScreenMgr : public engine::Record {
public:
    static void Describe(engine::Type<SetSystemScreenMgr>& type);
    static SetSystemScreenMgr& Instance();

    // As they were measured last.
    int32_t CpuCount = 0, systemMemorySize = 0, versionLevel = 1;

    // Each row that fits makes the screen smaller by its share.
    void SetScreenByConfig();
};

}  // namespace QEND
