#include "combat/SkillMgr.h"

#include "config/ConfigManager.h"
#include "config/SkillConfig.h"
#include "motion/BaseTool.h"
#include "core/CoreEntry.h"

namespace QEND {

bool SkillMgr::IsSkillDamageRange(int32_t skillID, engine::Transform* srcTransform, engine::Transform* dstTransform,
                                  float dstRadius) const {
    ConfigRow effect = ConfigManager::Instance().Skill().GetEffectConfig(skillID);
    if (!effect || !srcTransform || !dstTransform) return false;
    auto tool = CoreEntry::gBaseTool();
    engine::Vec3 from = srcTransform->Position(), to = dstTransform->Position();
    float distance = effect->Get<float>("distance"), angle = effect->Get<float>("angle");
    switch (effect->Get<int32_t>("range")) {
        case 1:
        case 2:
        case 5:
            return tool->IsPointInCircleXZ(from, to, distance, dstRadius);
        case 3:
            return tool->PointInFunXZ(from, srcTransform->Angles(), angle, distance, to, dstRadius);
        case 4:
            return tool->IsPointInRectangleXZ(from, srcTransform->Angles(), angle, distance, to);
        default:
            return false;
    }
}

ConfigRow SkillMgr::GetSkillActon(int32_t skillID) {
    return ConfigManager::Instance().Skill().GetSkillActionConfig(skillID);
}

}  // namespace QEND
