// Registry of the characters in the scene: players, monsters, NPCs and pets.
#pragma once

#include "actor/ActorObj.h"

namespace QEND {

class ActorMgr : public engine::Component {
public:
    static void Describe(engine::Type<ActorMgr>& type) {
        type.Base<engine::Component>().State("MainPlayer", &ActorMgr::MainPlayer);
    }

    engine::Ref<ActorObj> MainPlayer;  // none before the first map
    // Forgets all of them.
    void ClearActor() { MainPlayer = nullptr; }
    bool IsMainPlayer(int64_t serverID) const { return MainPlayer && MainPlayer->ServerID == serverID; }
};

}  // namespace QEND
