#include "motion/StateParameter.h"

#include "actor/ActorObj.h"
#include "config/ConfigManager.h"
#include "config/SkillConfig.h"

namespace QEND {

void StateParameter::Describe(engine::Type<StateParameter>& type) {
    type.Constructor<>()
        .State("state", &StateParameter::state)
        .State("IsHitBack", &StateParameter::IsHitBack)
        .State("skillID", &StateParameter::skillID)
        .State("AttackActor", &StateParameter::AttackActor)
        .State("HitActor", &StateParameter::HitActor)
        .State("isComposeSkill", &StateParameter::isComposeSkill)
        .State("composeSkillDesc", &StateParameter::composeSkillDesc)
        .State("animInStory", &StateParameter::animInStory)
        .Constant("ANI_NAME_RUN", ANI_NAME_RUN)
        .Constant("ANI_NAME_STAND", ANI_NAME_STAND)
        .Constant("ANI_NAME_MOUNT_RUN", ANI_NAME_MOUNT_RUN)
        .Constant("ANI_NAME_MOUNT_STAND", ANI_NAME_MOUNT_STAND)
        .Constant("ANI_NAME_FLY_RUN", ANI_NAME_FLY_RUN)
        .Constant("ANI_NAME_FLY_STAND", ANI_NAME_FLY_STAND)
        .Constant("ANI_NAME_MOUNT_BEHIT", ANI_NAME_MOUNT_BEHIT)
        .Constant("ANI_NAME_FLY_BEHIT", ANI_NAME_FLY_BEHIT)
        .Constant("ANI_NAME_DIE", ANI_NAME_DIE);
}

void TimerStateParam::Describe(engine::Type<TimerStateParam>& type) {
    type.Constructor<>().State("keepTime", &TimerStateParam::keepTime).State("iState", &TimerStateParam::iState);
}

void LimitParam::Describe(engine::Type<LimitParam>& type) {
    type.Base<TimerStateParam>()
        .Constructor<>()
        .State("bStopActor", &LimitParam::bStopActor)
        .State("buffid", &LimitParam::buffid)
        .Method("TestCanDo", &LimitParam::TestCanDo);
}

void FearParam::Describe(engine::Type<FearParam>& type) { type.Base<TimerStateParam>().Constructor<>(); }

void SheepParam::Describe(engine::Type<SheepParam>& type) {
    type.Base<TimerStateParam>().Constructor<>().State("iResID", &SheepParam::iResID);
}

void DizzyParam::Describe(engine::Type<DizzyParam>& type) {
    type.Constructor<>().State("keepTime", &DizzyParam::keepTime);
}

void CharmParam::Describe(engine::Type<CharmParam>& type) {
    type.Constructor<>()
        .State("keepTime", &CharmParam::keepTime)
        .State("iState", &CharmParam::iState)
        .State("nTeamType", &CharmParam::nTeamType);
}

void DisarmParam::Describe(engine::Type<DisarmParam>& type) {
    type.Constructor<>().State("keepTime", &DisarmParam::keepTime).State("iState", &DisarmParam::iState);
}

void BehitParam::Describe(engine::Type<BehitParam>& type) {
    type.Constructor<>()
        .State("hp", &BehitParam::hp)
        .State("displayType", &BehitParam::displayType)
        .State("damgageInfo", &BehitParam::damgageInfo)
        .Method("clean", &BehitParam::clean);
}

bool LimitParam::TestCanDo(const StateParameter& param) const {
    if (param.state == AS_RUN) return iState != Rooted;
    if (param.state != AS_ATTACK || (iState != Disarmed && iState != Silenced)) return true;
    const ConfigRow& skill = ConfigManager::Instance().Skill().GetSkillConfig(param.skillID);
    if (!skill) return true;
    bool isNormalAttack = skill->Get<int32_t>("showtype") == 2;
    return iState != (isNormalAttack ? Disarmed : Silenced);
}

void BehitParam::clean() {
    if (damgageInfo) damgageInfo->clean();
    damgageInfo = nullptr;
}

}  // namespace QEND
