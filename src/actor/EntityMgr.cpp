/*
 * Keeps four separate lists of placed things and answers searches by going through one of them.
 * The named functions for each kind in the header lead to the shared Add, Find and Remove here,
 * which get the list as an argument. The lists hold references only, and ids are read from the
 * things at each search.
 */
#include "actor/EntityMgr.h"

#include "engine/base/Find.h"

namespace QEND {

void EntityMgr::Describe(engine::Type<EntityMgr>& type) {
    using Self = EntityMgr;
    type.Base<engine::Component>()
        .Methods<&Self::AddCollection, &Self::AddPortal, &Self::AddTrap, &Self::AddCamp, &Self::GetAllCollections,
                 &Self::GetAllPortals, &Self::GetAllTraps, &Self::GetAllCamps, &Self::GetCollectionByServerID,
                 &Self::GetPortalByServerID, &Self::GetTrapByServerID, &Self::GetCampByServerID,
                 &Self::GetCollectionByConfigID, &Self::GetPortalByConfigID, &Self::RemoveCollectionByServerID,
                 &Self::RemovePortalByServerID, &Self::RemoveTrapByServerID, &Self::RemoveCampByServerID,
                 &Self::GetAllEntities, &Self::ClearObjs>();
}

// Duplicates are told by object, not by id: two things with the same ServerID can both be listed.
bool EntityMgr::Add(Entities& list, Entity* object) {
    if (!object || engine::Contains(list, engine::Ref(object))) return false;
    list.push_back(object);
    return true;
}

Entity* EntityMgr::Find(const Entities& list, int64_t serverID) {
    return engine::Find(list, serverID, &Entity::ServerID).Get();
}

Entity* EntityMgr::FindByConfigID(const Entities& list, int32_t configID) {
    return engine::Find(list, configID, &Entity::ConfigID).Get();
}

// Erases the very object that Find returned, so another one with the same id stays.
bool EntityMgr::Remove(Entities& list, int64_t serverID) {
    Entity* object = Find(list, serverID);
    return object && std::erase(list, engine::Ref(object)) > 0;
}

// The result is a copy, so the caller may add or remove things while walking through it.
// Collections come first, then portals, traps and camps.
EntityMgr::Entities EntityMgr::GetAllEntities() const {
    Entities all;
    for (const Entities* list : {&mCollectionList, &mPortalList, &mTrapList, &mCampList})
        all.insert(all.end(), list->begin(), list->end());
    return all;
}

// Works without an id or a kind, and does nothing for a thing that is not listed.
void EntityMgr::Unlist(Entity& object) {
    for (Entities* list : {&mCollectionList, &mPortalList, &mTrapList, &mCampList})
        std::erase(*list, engine::Ref(&object));
}

void EntityMgr::ClearObjs() {
    for (Entities* list : {&mCollectionList, &mPortalList, &mTrapList, &mCampList}) list->clear();
}

}  // namespace QEND
