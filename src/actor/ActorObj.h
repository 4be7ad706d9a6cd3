// A character in the scene.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class ActorObj : public engine::Component {
public:
    static void Describe(engine::Type<ActorObj>& type) {
        type.Base<engine::Component>()
            .State("ServerID", &ActorObj::ServerID)
            .State("AutoPathFind", &ActorObj::AutoPathFind);
    }

    int64_t ServerID = 0;
    bool AutoPathFind = false;  // it is being led along a path

    // Where it stands; other systems are told unless `bSendEvent` is false.
    void StopMove(bool) { AutoPathFind = false; }
};

}  // namespace QEND
