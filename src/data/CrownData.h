// The bosses that guard the crowns.
#pragma once

#include "engine/type/Type.h"

namespace QEND {

class CrownData : public engine::Record {
public:
    static void Describe(engine::Type<CrownData>& type) { type.State("CurCrownMapID", &CrownData::CurCrownMapID); }

    int32_t CurCrownMapID = 0;  // the row of t_crownboss for the present map
};

}  // namespace QEND
