/*
 * Lists, record by record, the constructor and members that the engine's type description gets.
 * Each Describe names its members as template arguments, so a renamed or removed field stops the
 * build instead of failing at run time. A newly added field causes no such error and has to be
 * entered here by hand.
 */
#include "config/ActionDescs.h"

namespace QEND {

void ActionLevel::Describe(engine::Type<ActionLevel>& type) {
    // Constructor<> with no arguments fits because each field of the record has a default value.
    type.Constructor<>()
        .Fields<&ActionLevel::strAction, &ActionLevel::level, &ActionLevel::strSound, &ActionLevel::strSound2>();
}

void ActionLevelDesc::Describe(engine::Type<ActionLevelDesc>& type) {
    type.Constructor<>()
        .Fields<&ActionLevelDesc::resID, &ActionLevelDesc::strPrefabPath, &ActionLevelDesc::num,
                &ActionLevelDesc::actionLevel>();
}

void OneVoiceInfo::Describe(engine::Type<OneVoiceInfo>& type) {
    // voiceObj is listed beside the two paths, so the description covers the loaded sound as well
    // as where it comes from.
    type.Constructor<>()
        .Fields<&OneVoiceInfo::playTime, &OneVoiceInfo::assetPath, &OneVoiceInfo::resourcePath,
                &OneVoiceInfo::voiceObj>();
}

void ActionVoiceInfo::Describe(engine::Type<ActionVoiceInfo>& type) {
    type.Constructor<>().Fields<&ActionVoiceInfo::actionName, &ActionVoiceInfo::voiceInfoList>();
}

void ActionVoiceDesc::Describe(engine::Type<ActionVoiceDesc>& type) {
    // DeepCopy is the one method among these records; the others are described by their fields
    // alone.
    type.Constructor<>()
        .Fields<&ActionVoiceDesc::resID, &ActionVoiceDesc::actionVoiceInfoList>()
        .Methods<&ActionVoiceDesc::DeepCopy>();
}

void CreatureActionDesc::Describe(engine::Type<CreatureActionDesc>& type) {
    type.Constructor<>()
        .Fields<&CreatureActionDesc::resID, &CreatureActionDesc::beHitActions, &CreatureActionDesc::hitBackAction,
                &CreatureActionDesc::hitDownAction, &CreatureActionDesc::hitSkyStartAction,
                &CreatureActionDesc::hitSkyEndAction, &CreatureActionDesc::hitFlyAction>();
}

void OneAttachAnim::Describe(engine::Type<OneAttachAnim>& type) {
    type.Constructor<>().Fields<&OneAttachAnim::prefabPath, &OneAttachAnim::hangPoint, &OneAttachAnim::action>();
}

void CreatureAttachAnimDesc::Describe(engine::Type<CreatureAttachAnimDesc>& type) {
    type.Constructor<>()
        .Fields<&CreatureAttachAnimDesc::resID, &CreatureAttachAnimDesc::action, &CreatureAttachAnimDesc::attachList>();
}

void BossSkill::Describe(engine::Type<BossSkill>& type) {
    type.Constructor<>().Fields<&BossSkill::iSkillid, &BossSkill::fLastTime>();
}

void CreatureDesc::Describe(engine::Type<CreatureDesc>& type) {
    using Self = CreatureDesc;
    // The list has the same fields in the same order as the struct, which makes it easy to compare
    // the two after a change.
    type.Constructor<>()
        .Fields<&Self::resID, &Self::strName, &Self::ctype, &Self::hp, &Self::speed, &Self::standAction,
                &Self::runAction, &Self::dieAction, &Self::walkAction, &Self::defaultSkillID, &Self::baseMoveDistance,
                &Self::baseBackDistance, &Self::baseFlyDistance, &Self::BossSkillList, &Self::strPrefabPath,
                &Self::behitefxPrefab>();
}

}  // namespace QEND
