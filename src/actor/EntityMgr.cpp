#include "actor/EntityMgr.h"

#include "engine/base/Find.h"

namespace QEND {

void EntityMgr::Describe(engine::Type<EntityMgr>& type) {
    type.Base<engine::Component>()
        .Method("AddCollection", &EntityMgr::AddCollection)
        .Method("AddPortal", &EntityMgr::AddPortal)
        .Method("AddTrap", &EntityMgr::AddTrap)
        .Method("AddCamp", &EntityMgr::AddCamp)
        .Method("GetAllCollections", &EntityMgr::GetAllCollections)
        .Method("GetAllPortals", &EntityMgr::GetAllPortals)
        .Method("GetAllTraps", &EntityMgr::GetAllTraps)
        .Method("GetAllCamps", &EntityMgr::GetAllCamps)
        .Method("GetCollectionByServerID", &EntityMgr::GetCollectionByServerID)
        .Method("GetPortalByServerID", &EntityMgr::GetPortalByServerID)
        .Method("GetTrapByServerID", &EntityMgr::GetTrapByServerID)
        .Method("GetCampByServerID", &EntityMgr::GetCampByServerID)
        .Method("GetCollectionByConfigID", &EntityMgr::GetCollectionByConfigID)
        .Method("GetPortalByConfigID", &EntityMgr::GetPortalByConfigID)
        .Method("RemoveCollectionByServerID", &EntityMgr::RemoveCollectionByServerID)
        .Method("RemovePortalByServerID", &EntityMgr::RemovePortalByServerID)
        .Method("RemoveTrapByServerID", &EntityMgr::RemoveTrapByServerID)
        .Method("RemoveCampByServerID", &EntityMgr::RemoveCampByServerID)
        .Method("GetAllEntities", &EntityMgr::GetAllEntities)
        .Method("ClearObjs", &EntityMgr::ClearObjs);
}

bool EntityMgr::Add(Entities& list, Entity* object) {
    if (!object || engine::Contains(list, engine::Ref(object))) return false;
    list.push_back(object);
    return true;
}

Entity* EntityMgr::Find(const Entities& list, int64_t serverID) {
    for (const auto& object : list) {
        if (object && object->ServerID == serverID) return object.Get();
    }
    return nullptr;
}

Entity* EntityMgr::FindConfig(const Entities& list, int32_t configID) {
    for (const auto& object : list) {
        if (object && object->ConfigID == configID) return object.Get();
    }
    return nullptr;
}

bool EntityMgr::Remove(Entities& list, int64_t serverID) {
    Entity* object = Find(list, serverID);
    return object && std::erase(list, engine::Ref(object)) > 0;
}

EntityMgr::Entities EntityMgr::GetAllEntities() const {
    Entities all;
    for (const Entities* list : {&mCollectionList, &mPortalList, &mTrapList, &mCampList})
        all.insert(all.end(), list->begin(), list->end());
    return all;
}

void EntityMgr::Forget(Entity& object) {
    for (Entities* list : {&mCollectionList, &mPortalList, &mTrapList, &mCampList})
        std::erase(*list, engine::Ref(&object));
}

void EntityMgr::ClearObjs() {
    for (Entities* list : {&mCollectionList, &mPortalList, &mTrapList, &mCampList}) list->clear();
}

}  // namespace QEND
