/*
 * Announces gatherable objects to the rest of the game and hangs a banner on them according to
 * their type. Init, OnEnabled and OnDisabled raise events that carry the object itself, with
 * ServerID deciding whether an enabled object is announced. RecycleObj destroys an object whose
 * type has been set and leaves the others to Entity, clearing ServerID so that enabling them stays
 * silent until the next Init.
 */
#include "scene/CollectionObj.h"

#include "combat/SkillMgr.h"
#include "config/ConfigManager.h"
#include "config/MapConfig.h"
#include "core/CommonTools.h"
#include "core/EventNames.h"
#include "data/RaiseEvent.h"
#include "engine/object/Runtime.h"
#include "res/GameObjPoolMgr.h"

namespace QEND {

void CollectionObj::Describe(engine::Type<CollectionObj>& type) {
    type.Base<Entity>()
        .Constant("effect_mine", effect_mine)
        .Constant("effect_enmy", effect_enmy)
        .Properties<&CollectionObj::Name, &CollectionObj::Type>()
        .ScriptOnlyFields<&CollectionObj::Flag>()
        .Methods<&CollectionObj::Change, &CollectionObj::SelectTarget>();
}

std::string CollectionObj::Name() const {
    if (ServerID == 0) return {};
    return Column<std::string>(ConfigManager::Instance().Map().GetCollectionConfig(ConfigID), "name");
}

void CollectionObj::RaiseCollectionEvent(GameEvent event) {
    auto parameter = EventParameter::Get();
    parameter->objParameter = engine::ToValue(this);
    // The event manager is gone already when the whole game ends.
    if (auto events = CoreEntry::gEventMgr()) events->TriggerEvent(event, parameter);
}

void CollectionObj::Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction,
                         bool isNpc) {
    m_shadowType = 0;
    Entity::Init(resID, configID, serverID, strEnterAction, isNpc);
    m_Type = CollectionType::NONE;
    m_Childs.clear();
    for (engine::Transform* child : GetTransform().Children()) m_Childs.push_back(child);
    // Comes last, so that handlers find the type reset and the list of children filled.
    RaiseCollectionEvent(GE_COLLECT_INFO_CREATE);
}

// An object that comes out of its pool has no id yet: Init raises the event for it.
void CollectionObj::OnEnabled() {
    if (ServerID != 0) RaiseCollectionEvent(GE_COLLECT_INFO_CREATE);
}
void CollectionObj::OnDisabled() { RaiseCollectionEvent(GE_COLLECT_INFO_DESTORY); }

void CollectionObj::Change(CollectionType type) {
    if (type == m_Type) return;
    m_Type = type;
    CoreEntry::gGameObjPoolMgr()->Destroy(std::exchange(effectObj, nullptr));
    // From here on the list no longer holds the children that Init collected, only the banner if
    // there is one.
    m_Childs.clear();
    const bool isFriendly = type == CollectionType::ME || type == CollectionType::FRIEND;
    if (!isFriendly && type != CollectionType::ENEMY) return;
    effectObj = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(isFriendly ? effect_mine : effect_enmy);
    if (!effectObj) return;
    engine::Transform& banner = effectObj->GetTransform();
    banner.SetParent(&GetTransform(), false);
    CommonTools::ResetTransform(banner);
    m_Childs.push_back(&banner);
}

void CollectionObj::SelectTarget() {
    auto skills = CoreEntry::gSkillMgr();
    engine::SceneObject* mark = skills ? skills->GetSelectTag(0) : nullptr;
    if (!mark) return;
    mark->SetActive(true);
    // The mark itself moves here from wherever it hung. Its position, scale and rotation are set
    // afterwards because they count relative to this object.
    mark->GetTransform().SetParent(&GetTransform(), false);
    mark->GetTransform().SetLocalPosition({0, 0.1f, 0});
    mark->GetTransform().SetLocalScale({1, 1, 1});
    mark->GetTransform().SetLocalRotation({});
}

void CollectionObj::RecycleObj() {
    if (m_Type != CollectionType::NONE) {
        CoreEntry::gGameObjPoolMgr()->Destroy(std::exchange(effectObj, nullptr));
        return engine::Runtime::Current().Destroy(&Owner());
    }
    Entity::RecycleObj();
    // Cleared after Entity::RecycleObj, so that code running within that call still sees the id.
    ServerID = 0;
}

}  // namespace QEND
