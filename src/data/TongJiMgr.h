// The wanted men that the player looks for.
#pragma once

#include "data/DataMgr.h"

namespace QEND {

class TongJiMgr : public DataMgr<TongJiMgr> {
public:
    static void Describe(engine::Type<TongJiMgr>& type) { type.State("IsOpenNpcTask", &TongJiMgr::IsOpenNpcTask); }

    bool IsOpenNpcTask = false;  // he is on his way to one
};

}  // namespace QEND
