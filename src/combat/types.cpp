#include "types.h"

#include "combat/AutoAIMgr.h"
#include "combat/BuffMgr.h"
#include "combat/CurveMoveParam.h"
#include "combat/DamageParam.h"
#include "combat/SkillBase.h"
#include "combat/SkillCastMgr.h"
#include "combat/SkillMgr.h"
#include "engine/type/TypeList.h"

#include "combat/Buff.h"
namespace QEND {

void AddCombatTypes(engine::TypeList& types) {
    types.Add<AutoAIMgr>().Add<BuffMgr>().Add<SkillBase>().Add<SkillCastMgr>().Add<SkillMgr>();
    types.Add<CurveMoveParam>().Add<DamageDisplayType>().Add<DamageParam>();
    types.Add<Buff>().Add<BuffData>().Add<BuffActionType>();
}

}  // namespace QEND
