/*
 * Describes a component that holds one actor reference, reachable from scripts.
 */
#include "hud/BossBloodShow.h"

#include "actor/ActorObj.h"

namespace QEND {

void BossBloodShow::Describe(engine::Type<BossBloodShow>& type) {
    type.Base<engine::Component>().ScriptOnlyFields<&BossBloodShow::m_actor>();
}

}  // namespace QEND
