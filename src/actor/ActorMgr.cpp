/*
 * Keeps the characters of the scene in four lists, each with indexes by server id, entity id and
 * config id. AddActorObj chooses the list by ListedAs and enters the character in the list and its
 * indexes together; the removals by character or by id end in Unlist, which undoes both. The
 * lookups by id go through the indexes in the fixed order of the lists, and walk a list only for
 * what no index holds, such as the boss. List and indexes must change together, or a character
 * would be found after it has gone.
 */
#include "actor/ActorMgr.h"
#include "actor/MonsterObj.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/Log.h"

namespace QEND {

void ActorMgr::Describe(engine::Type<ActorMgr>& type) {
    using Self = ActorMgr;
    type.Base<engine::Component>()
        .ScriptOnlyFields<&Self::MainPlayer>()
        .Methods<&Self::AddActorObj, &Self::RemoveActor, &Self::ClearActor, &Self::OnSwitchLineClear,
                 &Self::GetActorByServerID, &Self::GetActorByEntityID, &Self::GetActorByConfigID,
                 &Self::RemoveActorByServerID, &Self::RemoveActorByEntityID, &Self::GetBoss, &Self::GetAllActors>();
    type.Methods<&Self::GetAllPlayerActors, &Self::GetPlayerActorByServerID, &Self::GetPlayerActorByEntityID,
                 &Self::RemovePlayerActorByServerID, &Self::RemovePlayerActorByEntityID, &Self::GetAllMonsterActors,
                 &Self::GetMonsterActorByServerID, &Self::GetMonsterActorByEntityID,
                 &Self::RemoveMonsterActorByServerID, &Self::RemoveMonsterActorByEntityID, &Self::GetAllNPCActors,
                 &Self::GetNPCActorByServerID, &Self::GetNPCActorByEntityID, &Self::RemoveNPCActorByServerID,
                 &Self::RemoveNPCActorByEntityID, &Self::GetAllPetActors, &Self::GetPetActorByServerID,
                 &Self::GetPetActorByEntityID, &Self::RemovePetActorByServerID, &Self::RemovePetActorByEntityID>();
}

void ActorMgr::AddActorObj(ActorObj* actor) {
    if (!actor || actor->ListedAs() == ActorList::None) return;
    IndexedActors& indexed = ListFor(actor->ListedAs());
    // A second entry would raise the count in each index, which Unlist lowers just once. The id
    // would then keep an entry after its character has gone, and a later one with this id would
    // not be found.
    if (indexed.Has(*actor)) return;
    indexed.actors.push_back(actor);
    indexed.AddIds(*actor);
}

// Looks only in the list that ListedAs names now, so this must still be the list that the
// character was added to.
bool ActorMgr::Unlist(ActorObj& actor) {
    if (actor.ListedAs() == ActorList::None) return false;
    IndexedActors& indexed = ListFor(actor.ListedAs());
    if (!indexed.Has(actor)) return false;
    // If A and B share config id 7 and A goes, the count of others falls from 1 to 0 and B is
    // found from then on.
    indexed.RemoveIds(actor);
    std::erase(indexed.actors, engine::Ref(&actor));
    return true;
}

bool ActorMgr::RemoveActor(ActorObj* actor) {
    return actor && (Unlist(*actor) || RemoveActorByServerID(actor->ServerID));
}

// Lists and indexes are replaced as a whole, so no id outlasts its list.
void ActorMgr::ClearActor() { m_lists = {}; }

void ActorMgr::OnSwitchLineClear() {
    log::DebugWarning("OnSwitchLineClearActor");
    CoreEntry::gEventMgr()->TriggerEvent(GE_OBJ_CLEAR);
}

ActorObj* ActorMgr::GetActorByServerID(int64_t serverID) const {
    for (const IndexedActors& indexed : m_lists) {
        if (ActorObj* found = indexed.byServerID.Find(serverID)) return found;
    }
    return nullptr;
}

ActorObj* ActorMgr::GetActorByEntityID(int32_t entityID) const {
    for (const IndexedActors& indexed : m_lists) {
        if (ActorObj* found = indexed.byEntityID.Find(entityID)) return found;
    }
    return nullptr;
}

// An unknown id gives a null pointer, for which the private overload of Unlist returns false.
bool ActorMgr::RemoveActorByServerID(int64_t serverID) { return Unlist(GetActorByServerID(serverID)); }
bool ActorMgr::RemoveActorByEntityID(int32_t entityID) { return Unlist(GetActorByEntityID(entityID)); }

ActorObj* ActorMgr::GetActorByConfigID(int32_t cfgid) const {
    if (cfgid == 0) return MainPlayer.Get();
    if (ActorObj* found = ListFor(ActorList::Monsters).byConfigID.Find(cfgid)) return found;
    // ConfigIDInStories has no index, so the monsters are walked. A monster whose own config id
    // fits has been preferred above.
    for (const auto& actor : GetAllMonsterActors()) {
        const auto monster = actor.As<MonsterObj>();
        if (monster && monster->ConfigIDInStories() == cfgid) return actor.Get();
    }
    for (ActorList list : {ActorList::NPCs, ActorList::Pets}) {
        if (ActorObj* found = ListFor(list).byConfigID.Find(cfgid)) return found;
    }
    return nullptr;
}

ActorObj* ActorMgr::GetBoss() const {
    return engine::Find(GetAllMonsterActors(), AT_BOSS, &ActorObj::mActorType).Get();
}

// Returns a copy, so the caller may add or remove characters while he walks it.
// GetAllMonsterActors and its like return the list itself.
ActorMgr::Actors ActorMgr::GetAllActors() const {
    Actors all;
    for (const IndexedActors& indexed : m_lists) all.insert(all.end(), indexed.actors.begin(), indexed.actors.end());
    return all;
}

}  // namespace QEND
