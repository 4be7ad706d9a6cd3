// Registry of what the server placed in the scene and is no character: gathering points, portals, traps and camps.
// Characters are ActorMgr's. Reached through CoreEntry::gEntityMgr.
#pragma once

#include <vector>

#include "actor/Entity.h"

// X(kind)
#define PLACED_KINDS(X) X(Collection) X(Portal) X(Trap) X(Camp)

namespace QEND {

class EntityMgr : public engine::Component {
public:
    using Entities = std::vector<engine::Ref<Entity>>;

    static void Describe(engine::Type<EntityMgr>& type);

    // For each kind, in the order in which they came: AddPortal, GetAllPortals, GetPortalByServerID and so on. Adding
    // is false for one that stands there already, removing for an id that is unknown. Nobody is recycled here.
#define PLACED(kind)                                                                          \
    bool Add##kind(Entity* object) { return Add(m##kind##List, object); }                     \
    const Entities& GetAll##kind##s() const { return m##kind##List; }                         \
    Entity* Get##kind##ByServerID(int64_t id) const { return Find(m##kind##List, id); }       \
    Entity* Get##kind##ByConfigID(int32_t id) const { return FindConfig(m##kind##List, id); } \
    bool Remove##kind##ByServerID(int64_t id) { return Remove(m##kind##List, id); }
    PLACED_KINDS(PLACED)
#undef PLACED

    Entities GetAllEntities() const;
    void Forget(Entity& object);
    // Forgets all of them.
    void ClearObjs();

private:
    static bool Add(Entities& list, Entity* object);
    static Entity* Find(const Entities& list, int64_t serverID);
    static Entity* FindConfig(const Entities& list, int32_t configID);
    static bool Remove(Entities& list, int64_t serverID);

#define PLACED(kind) Entities m##kind##List;
    PLACED_KINDS(PLACED)
#undef PLACED
};

}  // namespace QEND
