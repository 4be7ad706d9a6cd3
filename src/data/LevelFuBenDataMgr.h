// The levels of the challenge route.
#pragma once

#include "data/DataMgr.h"

namespace QEND {

class LevelFuBenDataMgr : public DataMgr<LevelFuBenDataMgr> {
public:
    static void Describe(engine::Type<LevelFuBenDataMgr>& type) { type.State("EnterId", &LevelFuBenDataMgr::EnterId); }

    int32_t EnterId = 0;  // the one being entered
};

}  // namespace QEND
