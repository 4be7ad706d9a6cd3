// The wanted men that the player looks for.
#pragma once

#include "engine/object/Runtime.h"

namespace QEND {

class TongJiMgr : public engine::Record {
public:
    static void Describe(engine::Type<TongJiMgr>& type) { type.State("IsOpenNpcTask", &TongJiMgr::IsOpenNpcTask); }
    static TongJiMgr& Instance() { return engine::Shared<TongJiMgr>(); }

    bool IsOpenNpcTask = false;  // he is on his way to one
};

}  // namespace QEND
