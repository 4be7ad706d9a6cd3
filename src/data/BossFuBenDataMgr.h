// The dungeons with a boss for one player.
#pragma once

#include "engine/object/Runtime.h"

namespace QEND {

class BossFuBenDataMgr : public engine::Record {
public:
    static void Describe(engine::Type<BossFuBenDataMgr>& type) {
        type.StaticProperty("Instance", &BossFuBenDataMgr::Instance).State("EnterId", &BossFuBenDataMgr::EnterId);
    }

    static BossFuBenDataMgr& Instance() { return engine::Shared<BossFuBenDataMgr>(); }

    int32_t EnterId = 0;  // the one being entered
};

}  // namespace QEND
