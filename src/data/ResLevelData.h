// The stages that one fights for resources.
#pragma once

#include "engine/base/Record.h"

namespace QEND {

class ResLevelData : public engine::Record {
public:
    int32_t CurID = 0;  // 0 after the end of a stage
};

}  // namespace QEND
