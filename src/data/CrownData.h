// The bosses that guard the crowns.
#pragma once

#include "data/DataMgr.h"

namespace QEND {

class CrownData : public DataMgr<CrownData> {
public:
    static void Describe(engine::Type<CrownData>& type) { type.State("CurCrownMapID", &CrownData::CurCrownMapID); }

    int32_t CurCrownMapID = 0;  // the row of t_crownboss for the present map
};

}  // namespace QEND
