/*
 * Keeps at most one pooled effect under the object, chosen by its camp type. ChangeType gives the
 * old effect back and hangs a new one below the object; RecycleObj gives it back before the object
 * that carries it is destroyed.
 */
#include "scene/CampObj.h"

#include "core/CoreEntry.h"
#include "engine/object/Runtime.h"
#include "res/GameObjPoolMgr.h"

namespace QEND {

void CampObj::Describe(engine::Type<CampObj>& type) {
    type.Base<Entity>()
        .Constant("effect_mine", effect_mine)
        .Constant("effect_enmy", effect_enmy)
        .ScriptOnlyFields<&CampObj::EffectSize>()
        .Properties<&CampObj::CampObjType, &CampObj::CampEffect>()
        .Methods<&CampObj::ChangeType>();
}

void CampObj::Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction, bool isNpc) {
    m_shadowType = 0;
    Entity::Init(resID, configID, serverID, strEnterAction, isNpc);
    m_CampType = CampType::NONE;
}

void CampObj::ChangeType(CampType type) {
    if (type == m_CampType) return;
    m_CampType = type;
    // The old mark goes back before the new type is judged, so a change from ENEMY to NEUTRAL
    // leaves no mark.
    ReturnEffectToPool();
    const bool isFriendly = type == CampType::ME || type == CampType::FRIEND;
    if (!isFriendly && type != CampType::ENEMY) return;
    m_CampEffect = CoreEntry::gGameObjPoolMgr()->Instantiate(isFriendly ? effect_mine : effect_enmy);
    if (!m_CampEffect) return;
    engine::Transform& mark = m_CampEffect->GetTransform();
    mark.SetParent(&GetTransform(), false);
    mark.SetLocalPosition({});
    mark.SetLocalRotation(engine::FromEuler({-90, 0, 90}));
    mark.SetLocalScale({EffectSize.x, EffectSize.y, 1});
}

// The field is emptied before the pool gets the effect, so a second call cannot return it twice.
void CampObj::ReturnEffectToPool() { CoreEntry::gGameObjPoolMgr()->Destroy(std::exchange(m_CampEffect, nullptr)); }

void CampObj::RecycleObj() {
    ReturnEffectToPool();
    engine::Runtime::Current().Destroy(&Owner());
}

}  // namespace QEND
