#include "combat/SkillBase.h"

#include "core/CoreEntry.h"
#include "res/GameObjPoolMgr.h"

namespace QEND {

void SkillBase::Preload(ActorObj*, int32_t) {}

void SkillBase::BreakSkill(const StateParameter&) { CoreEntry::gGameObjPoolMgr()->Destroy(&Owner()); }

}  // namespace QEND
