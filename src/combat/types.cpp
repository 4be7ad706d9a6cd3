#include "types.h"

#include "combat/AutoAIMgr.h"
#include "combat/BuffMgr.h"
#include "combat/SkillCastMgr.h"
#include "combat/SkillMgr.h"
#include "engine/type/TypeList.h"

namespace QEND {

void AddCombatTypes(engine::TypeList& types) {
    types.Add<AutoAIMgr>().Add<BuffMgr>().Add<SkillCastMgr>().Add<SkillMgr>();
}

}  // namespace QEND
