#include "actor/ActorMgr.h"

#include <algorithm>

namespace QEND {

void ActorMgr::Describe(engine::Type<ActorMgr>& type) {
    type.Base<engine::Component>()
        .State("MainPlayer", &ActorMgr::MainPlayer)
        .Method("AddActorObj", &ActorMgr::AddActorObj)
        .Method("GetActorByServerID", &ActorMgr::GetActorByServerID)
        .Method("ClearActor", &ActorMgr::ClearActor);
}

void ActorMgr::AddActorObj(ActorObj* actor) {
    if (!dynamic_cast<PlayerObj*>(actor)) return;
    if (std::ranges::find(mPlayerList, engine::Ref(actor)) == mPlayerList.end()) mPlayerList.push_back(actor);
}

void ActorMgr::SetServerID(ActorObj& actor, int64_t serverID) { actor.ServerID = serverID; }

ActorObj* ActorMgr::GetActorByServerID(int64_t serverID) const {
    auto found = std::ranges::find_if(
        mPlayerList, [serverID](const auto& player) { return player && player->ServerID == serverID; });
    return found == mPlayerList.end() ? nullptr : found->Get();
}

}  // namespace QEND
