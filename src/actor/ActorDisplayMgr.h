// Shows as many other players as the picture setting allows: first the main player's team, then his enemies, friends
// and guild.
#pragma once

#include "core/EventMgr.h"

namespace QEND {

class ActorDisplayMgr : public engine::Record {
public:
    static void Describe(engine::Type<ActorDisplayMgr>& type);
    static ActorDisplayMgr& Instance();

    // Begins to listen to all events that change who is shown.
    void Init();
    void OnEvent(GameEvent ge, EventParameter* parameter);
    void RefreshDisplayActors();
};

}  // namespace QEND
