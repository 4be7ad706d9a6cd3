// The levels of the challenge route.
#pragma once

#include "engine/base/Record.h"

namespace QEND {

class LevelFuBenDataMgr : public engine::Record {
public:
    int32_t EnterId = 0;  // the one being entered
};

}  // namespace QEND
