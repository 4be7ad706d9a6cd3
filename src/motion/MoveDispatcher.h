// Decides how the main player gets to where he wants to be.
#pragma once

#include "engine/object/Runtime.h"

namespace QEND {

class MoveDispatcher : public engine::Record {
public:
    static MoveDispatcher& Instance() { return engine::Shared<MoveDispatcher>(); }

    bool bFly = false;  // a teleport is under way: the server has not answered yet
};

}  // namespace QEND
