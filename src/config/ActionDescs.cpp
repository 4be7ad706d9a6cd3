#include "config/ActionDescs.h"

namespace QEND {

void ActionLevel::Describe(engine::Type<ActionLevel>& type) {
    type.Constructor<>()
        .Field("strAction", &ActionLevel::strAction)
        .Field("level", &ActionLevel::level)
        .Field("strSound", &ActionLevel::strSound)
        .Field("strSound2", &ActionLevel::strSound2);
}

void ActionLevelDesc::Describe(engine::Type<ActionLevelDesc>& type) {
    type.Constructor<>()
        .Field("resID", &ActionLevelDesc::resID)
        .Field("strPrefabPath", &ActionLevelDesc::strPrefabPath)
        .Field("num", &ActionLevelDesc::num)
        .Field("actionLevel", &ActionLevelDesc::actionLevel);
}

void OneVoiceInfo::Describe(engine::Type<OneVoiceInfo>& type) {
    type.Constructor<>()
        .Field("playTime", &OneVoiceInfo::playTime)
        .Field("assetPath", &OneVoiceInfo::assetPath)
        .Field("resourcePath", &OneVoiceInfo::resourcePath)
        .Field("voiceObj", &OneVoiceInfo::voiceObj);
}

void ActionVoiceInfo::Describe(engine::Type<ActionVoiceInfo>& type) {
    type.Constructor<>()
        .Field("actionName", &ActionVoiceInfo::actionName)
        .Field("voiceInfoList", &ActionVoiceInfo::voiceInfoList);
}

void ActionVoiceDesc::Describe(engine::Type<ActionVoiceDesc>& type) {
    type.Constructor<>()
        .Field("resID", &ActionVoiceDesc::resID)
        .Field("actionVoiceInfoList", &ActionVoiceDesc::actionVoiceInfoList)
        .Method("DeepCopy", &ActionVoiceDesc::DeepCopy);
}

void CreatureActionDesc::Describe(engine::Type<CreatureActionDesc>& type) {
    type.Constructor<>()
        .Field("resID", &CreatureActionDesc::resID)
        .Field("beHitActions", &CreatureActionDesc::beHitActions)
        .Field("hitBackAction", &CreatureActionDesc::hitBackAction)
        .Field("hitDownAction", &CreatureActionDesc::hitDownAction)
        .Field("hitSkyStartAction", &CreatureActionDesc::hitSkyStartAction)
        .Field("hitSkyEndAction", &CreatureActionDesc::hitSkyEndAction)
        .Field("hitFlyAction", &CreatureActionDesc::hitFlyAction);
}

void OneAttachAnim::Describe(engine::Type<OneAttachAnim>& type) {
    type.Constructor<>()
        .Field("prefabPath", &OneAttachAnim::prefabPath)
        .Field("hangPoint", &OneAttachAnim::hangPoint)
        .Field("action", &OneAttachAnim::action);
}

void CreatureAttachAnimDesc::Describe(engine::Type<CreatureAttachAnimDesc>& type) {
    type.Constructor<>()
        .Field("resID", &CreatureAttachAnimDesc::resID)
        .Field("action", &CreatureAttachAnimDesc::action)
        .Field("attachList", &CreatureAttachAnimDesc::attachList);
}

void BossSkill::Describe(engine::Type<BossSkill>& type) {
    type.Constructor<>().Field("iSkillid", &BossSkill::iSkillid).Field("fLastTime", &BossSkill::fLastTime);
}

void CreatureDesc::Describe(engine::Type<CreatureDesc>& type) {
    type.Constructor<>()
        .Field("resID", &CreatureDesc::resID)
        .Field("strName", &CreatureDesc::strName)
        .Field("ctype", &CreatureDesc::ctype)
        .Field("hp", &CreatureDesc::hp)
        .Field("speed", &CreatureDesc::speed)
        .Field("standAction", &CreatureDesc::standAction)
        .Field("runAction", &CreatureDesc::runAction)
        .Field("dieAction", &CreatureDesc::dieAction)
        .Field("walkAction", &CreatureDesc::walkAction)
        .Field("defaultSkillID", &CreatureDesc::defaultSkillID)
        .Field("baseMoveDistance", &CreatureDesc::baseMoveDistance)
        .Field("baseBackDistance", &CreatureDesc::baseBackDistance)
        .Field("baseFlyDistance", &CreatureDesc::baseFlyDistance)
        .Field("BossSkillList", &CreatureDesc::BossSkillList)
        .Field("strPrefabPath", &CreatureDesc::strPrefabPath)
        .Field("behitefxPrefab", &CreatureDesc::behitefxPrefab);
}

}  // namespace QEND
