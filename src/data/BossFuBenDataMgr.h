// The dungeons with a boss for one player.
#pragma once

#include "data/DataMgr.h"

namespace QEND {

class BossFuBenDataMgr : public DataMgr<BossFuBenDataMgr> {
public:
    static void Describe(engine::Type<BossFuBenDataMgr>& type) {
        type.StaticProperty("Instance", &BossFuBenDataMgr::Instance).State("EnterId", &BossFuBenDataMgr::EnterId);
    }

    int32_t EnterId = 0;  // the one being entered
};

}  // namespace QEND
