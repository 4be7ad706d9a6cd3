// The stages that one fights for resources.
#pragma once

#include "data/DataMgr.h"

namespace QEND {

class ResLevelData : public DataMgr<ResLevelData> {
public:
    static void Describe(engine::Type<ResLevelData>& type) { type.State("CurID", &ResLevelData::CurID); }

    int32_t CurID = 0;  // 0 after the end of a stage
};

}  // namespace QEND
