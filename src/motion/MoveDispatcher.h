// Takes the server's word on where characters are.
#pragma once

#include "core/EventMgr.h"
#include "engine/object/Runtime.h"

namespace QEND {

class MoveDispatcher : public engine::Record {
public:
    static MoveDispatcher& Instance() { return engine::Shared<MoveDispatcher>(); }

    // Before each map.
    void Init();

    bool bFly = false;  // a teleport is under way: the server has not answered yet

private:
    void OnChangePos(GameEvent ge, EventParameter* parameter);
};

}  // namespace QEND
