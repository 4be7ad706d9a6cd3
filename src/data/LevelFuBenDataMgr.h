// The levels of the challenge route.
#pragma once

#include "engine/type/Type.h"

namespace QEND {

class LevelFuBenDataMgr : public engine::Record {
public:
    static void Describe(engine::Type<LevelFuBenDataMgr>& type) { type.State("EnterId", &LevelFuBenDataMgr::EnterId); }

    int32_t EnterId = 0;  // the one being entered
};

}  // namespace QEND
