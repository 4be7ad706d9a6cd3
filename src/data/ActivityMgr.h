// The activities that are open to the player.
#pragma once

#include "engine/object/Runtime.h"

namespace QEND {

class ActivityMgr : public engine::Record {
public:
    static void Describe(engine::Type<ActivityMgr>& type) {
        type.StaticProperty("Instance", &ActivityMgr::Instance).State("CurActiveId", &ActivityMgr::CurActiveId);
    }

    static ActivityMgr& Instance() { return engine::Shared<ActivityMgr>(); }

    int32_t CurActiveId = 0;  // the one he is in
};

}  // namespace QEND
