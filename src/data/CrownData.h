// The bosses that guard the crowns.
#pragma once

#include "engine/base/Record.h"

namespace QEND {

class CrownData : public engine::Record {
public:
    int32_t CurCrownMapID = 0;  // the row of t_crownboss for the present map
};

}  // namespace QEND
