// Registry of the things that the server has placed in the scene and that are no characters: gathering points, portals,
// traps and camps. Characters are ActorMgr's. Reached through CoreEntry::gEntityMgr.
#pragma once

#include <vector>

#include "actor/Entity.h"

namespace QEND {

class EntityMgr : public engine::Component {
public:
    using Entities = std::vector<engine::Ref<Entity>>;

    static void Describe(engine::Type<EntityMgr>& type);

    // Each list is in the order in which its things came. Adding returns false for a thing that is listed already,
    // removing for an unknown id. Removing does not return a body to its pool.

    bool AddCollection(Entity* object) { return Add(mCollectionList, object); }
    const Entities& GetAllCollections() const { return mCollectionList; }
    Entity* GetCollectionByServerID(int64_t id) const { return Find(mCollectionList, id); }
    Entity* GetCollectionByConfigID(int32_t id) const { return FindByConfigID(mCollectionList, id); }
    bool RemoveCollectionByServerID(int64_t id) { return Remove(mCollectionList, id); }

    bool AddPortal(Entity* object) { return Add(mPortalList, object); }
    const Entities& GetAllPortals() const { return mPortalList; }
    Entity* GetPortalByServerID(int64_t id) const { return Find(mPortalList, id); }
    Entity* GetPortalByConfigID(int32_t id) const { return FindByConfigID(mPortalList, id); }
    bool RemovePortalByServerID(int64_t id) { return Remove(mPortalList, id); }

    bool AddTrap(Entity* object) { return Add(mTrapList, object); }
    const Entities& GetAllTraps() const { return mTrapList; }
    Entity* GetTrapByServerID(int64_t id) const { return Find(mTrapList, id); }
    bool RemoveTrapByServerID(int64_t id) { return Remove(mTrapList, id); }

    bool AddCamp(Entity* object) { return Add(mCampList, object); }
    const Entities& GetAllCamps() const { return mCampList; }
    Entity* GetCampByServerID(int64_t id) const { return Find(mCampList, id); }
    bool RemoveCampByServerID(int64_t id) { return Remove(mCampList, id); }

    Entities GetAllEntities() const;
    void Unlist(Entity& object);
    // Empties all lists.
    void ClearObjs();

private:
    static bool Add(Entities& list, Entity* object);
    static Entity* Find(const Entities& list, int64_t serverID);
    static Entity* FindByConfigID(const Entities& list, int32_t configID);
    static bool Remove(Entities& list, int64_t serverID);

    Entities mCollectionList;
    Entities mPortalList;
    Entities mTrapList;
    Entities mCampList;
};

}  // namespace QEND
