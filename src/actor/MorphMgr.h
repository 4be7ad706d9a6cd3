// Keeps the transformations of the players.
#pragma once

#include "engine/object/Component.h"
#include "net/msg/Growth.h"

namespace QEND {

class MorphMgr : public engine::Component {
public:
    static void Describe(engine::Type<MorphMgr>& type) { type.Base<engine::Component>(); }

    // Has the effects of the transformations ready.
    void PreLoad() {}

    bool IsInMorph(int64_t serverID) const { return (void)serverID, false; }

    void OnChangeBegin(const MsgData_sChangeBegin& msg);
    void OnChangeEnd(const MsgData_sChangeEnd& msg);
};

}  // namespace QEND
