// Registry of the characters in the scene, and the way to the main player. Reached through CoreEntry::gActorMgr.
#pragma once

#include <vector>

#include "actor/PlayerObj.h"

namespace QEND {

class ActorMgr : public engine::Component {
public:
    static void Describe(engine::Type<ActorMgr>& type);

    engine::Ref<PlayerObj> MainPlayer;  // none before the first map
    bool IsMainPlayer(int64_t serverID) const { return MainPlayer && MainPlayer->ServerID == serverID; }

    // Each one once; only players are kept.
    void AddActorObj(ActorObj* actor);
    // For one whose id the server tells when he stands here already.
    void SetServerID(ActorObj& actor, int64_t serverID);
    // None when nobody here has this id.
    ActorObj* GetActorByServerID(int64_t serverID) const;
    // Forgets all of them. `MainPlayer` stays as long as he lives.
    void ClearActor() { mPlayerList.clear(); }

private:
    std::vector<engine::Ref<ActorObj>> mPlayerList;
};

}  // namespace QEND
