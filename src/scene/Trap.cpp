/*
 * Sets up a trap as an Entity and hands its object back to the pool.
 */
#include "scene/Trap.h"

#include "core/CoreEntry.h"
#include "res/GameObjPoolMgr.h"

namespace QEND {

void Trap::Describe(engine::Type<Trap>& type) {
    type.Base<Entity>().Methods<&Trap::OnTrigger, &Trap::PlayAction, &Trap::showDecal, &Trap::hideDecel>();
}

void Trap::Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction, bool isNpc) {
    // Set before Entity::Init, so that the value is in place while that runs.
    m_shadowType = 0;
    Entity::Init(resID, configID, serverID, strEnterAction, isNpc);
}

void Trap::RecycleObj() { CoreEntry::gGameObjPoolMgr()->Destroy(&Owner()); }

}  // namespace QEND
