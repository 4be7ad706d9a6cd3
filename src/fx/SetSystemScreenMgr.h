// Lets the game draw fewer pixels on weak machines, when scripts ask for it. Their table "t_SystemScreen" says which
// machines these are.
#pragma once

#include "engine/type/Type.h"

namespace QEND {

class SetSystemScreenMgr : public engine::Record {
public:
    static void Describe(engine::Type<SetSystemScreenMgr>& type);
    static SetSystemScreenMgr& Instance();

    // The properties of the machine, as they were read last.
    int32_t CpuCount = 0, systemMemorySize = 0, versionLevel = 1;

    // Makes the screen smaller: by the share of each row that fits the machine.
    void SetScreenByConfig();
};

}  // namespace QEND
