/*
 * Binds the fields of the skill cell records to their names in the data file. Every Fields()
 * returns one static table, whose entries pair a member with its name and, for many, with a rule
 * for reading it and a different name in the file. A slash in such a name reaches into a nested
 * part, and a name that ends in a slash belongs to a field that holds further records, one or a
 * list. The defaults are not here but in the header's member initialisers, so a change to a field
 * often concerns both places.
 */
#include "config/SkillCellData.h"

namespace QEND {

using enum AttributeRule;

// These two fields are common to the cells. The lists of the derived records leave them out, and
// BaseRecord in the header names this type as their base, so a new common field belongs here.
DataFields<ISkillCellData> ISkillCellData::Fields() {
    using T = ISkillCellData;
    // The array is static so that it outlives the call and the returned value may refer to it.
    static constexpr std::array fields{
        Field<&T::prefabPath>("prefabPath", Optional),
        Field<&T::stage>("stage"),
    };
    return fields;
}

// The struct's four floats stand in the same order as those of RectDamageNode, with which it
// shares memory: angle lies over width, and radius over length. Reordering one struct alone would
// break that match.
DataFields<FunDamageNode> FunDamageNode::Fields() {
    using T = FunDamageNode;
    static constexpr std::array fields{
        Field<&T::angle>("angle", Required),
        Field<&T::radius>("radius", Required),
        Field<&T::offDistance>("offDistance", Optional),
        Field<&T::offDistanceX>("offDistanceX", Optional),
    };
    return fields;
}

// A rectangle 4 wide and 6 long also reads as a fan with angle 4 and radius 6, so code has to look
// at the owner's type before it uses either node.
DataFields<RectDamageNode> RectDamageNode::Fields() {
    using T = RectDamageNode;
    static constexpr std::array fields{
        Field<&T::width>("width", Required),
        Field<&T::length>("length", Required),
        Field<&T::offDistance>("offDistance", Optional),
        Field<&T::offDistanceX>("offDistanceX", Optional),
    };
    return fields;
}

// Both members are listed although only one is meant at a time. The union can't tell which, since
// the type lies in its owner, a OneDamageInfo or an ActionCellDesc. Its constructor starts the
// fan, so the memory begins as four zeros.
DataFields<DamageNodeUnion> DamageNodeUnion::Fields() {
    using T = DamageNodeUnion;
    static constexpr std::array fields{
        Field<&T::funDamage>("funDamage"),
        Field<&T::rectDamage>("rectDamage"),
    };
    return fields;
}

// The file calls the value just "time". As the record derives from the cell base, it has a stage
// and a template path even as a part of a OneDamageInfo.
DataFields<FrameStopCellDesc> FrameStopCellDesc::Fields() {
    using T = FrameStopCellDesc;
    static constexpr std::array fields{
        Field<&T::frameStopTime>("frameStopTime", Required, "time"),
    };
    return fields;
}

// OneDamageInfo and FireFlyAttackDesc both hold this record under "cameraShake/", so a change to
// this list affects both.
DataFields<CameraShakeCellDesc> CameraShakeCellDesc::Fields() {
    using T = CameraShakeCellDesc;
    static constexpr std::array fields{
        Field<&T::playTime>("playTime"),
        Field<&T::activeWhenHit>("activeWhenHit", Optional),
        Field<&T::bBlur>("bBlur"),
        Field<&T::fBlurTime>("fBlurTime"),
    };
    return fields;
}

// A plain record and not a cell: it has no stage or template path of its own.
DataFields<DizzyParamDesc> DizzyParamDesc::Fields() {
    using T = DizzyParamDesc;
    static constexpr std::array fields{
        Field<&T::keepTime>("keepTime", Required),
    };
    return fields;
}

// The values for repeated blows lie together under "repeate", so damageDiff and keepTime belong
// with isRepeatedly. The names are keys of the file and have to match it letter by letter. Here
// keepTime is a whole number, unlike the float of the same name in DizzyParamDesc.
DataFields<OneDamageInfo> OneDamageInfo::Fields() {
    using T = OneDamageInfo;
    // A type that was never set is 0, which is neither a fan nor a rectangle. The dizzy, frame
    // stop and camera shake parts are Optional and held by pointer, so code that uses them has to
    // check for null.
    static constexpr std::array fields{
        Field<&T::type>("type", Required),
        Field<&T::aimActorTypeList>("aimActorTypeList"),
        Field<&T::hitTime>("hitTime", Required),
        Field<&T::isRepeatedly>("isRepeatedly", TrueElseFalse, "repeate/value"),
        Field<&T::damageDiff>("damageDiff", Required, "repeate/diff"),
        Field<&T::keepTime>("keepTime", Required, "repeate/keep"),
        Field<&T::resetSkillWeight>("resetSkillWeight", Required, "skillWeight/resetValue"),
        Field<&T::isNotUseCurveMove>("isNotUseCurveMove", TrueElseDefault, "notUseCurveMove/value"),
        Field<&T::dizzyParamDesc>("dizzyParamDesc", Optional, "dizzyState/"),
        Field<&T::frameStopDesc>("frameStopDesc", Optional, "frameStop/"),
        Field<&T::cameraShakeDesc>("cameraShakeDesc", Optional, "cameraShake/"),
        Field<&T::damageNode>("damageNode"),
        Field<&T::m_bUseRemain>("m_bUseRemain", Optional, "bUseRemain"),
        Field<&T::efxWarning>("efxWarning"),
    };
    return fields;
}

// The header starts blurStart at -1, so a blur that begins at 0 stays distinct from one that was
// never set.
DataFields<CameraZoomCellDesc> CameraZoomCellDesc::Fields() {
    using T = CameraZoomCellDesc;
    static constexpr std::array fields{
        Field<&T::playTime>("playTime", Required),
        Field<&T::distance>("distance", Required),
        Field<&T::blurStart>("blurStart", OptionalOrBlank),
        Field<&T::blurDuration>("blurDuration", OptionalOrBlank),
    };
    return fields;
}

// resetAimActorTypeList is an optional vector, where the other cells have plain ones, so that no
// list at all can be told from an empty list.
DataFields<MovePosAttackDesc> MovePosAttackDesc::Fields() {
    using T = MovePosAttackDesc;
    static constexpr std::array fields{
        Field<&T::isCarryOffTarget>("isCarryOffTarget", TrueElseDefault, "isCarryOffTarget/value"),
        Field<&T::isStopForTarget>("isStopForTarget", TrueElseDefault, "isStopForTarget/value"),
        Field<&T::resetAimActorTypeList>("resetAimActorTypeList"),
        Field<&T::efxPrefab>("efxPrefab", Optional, "efx/prefab"),
        Field<&T::moveDistance>("moveDistance", Required),
    };
    return fields;
}

// Many of the projectile's values are nested under "bullet", but bThroughFlag, projectile and the
// TanTanLe values lie directly in the cell. The prefix follows the layout of the file and can't be
// guessed from the field's name.
DataFields<FireFlyAttackDesc> FireFlyAttackDesc::Fields() {
    using T = FireFlyAttackDesc;
    // Three of this record's own defaults are neither zero nor false: disappearWhenTouchWall is
    // true, displayWidth is 1 and displayLength is 8. Choose the default of a new Optional field
    // in the header just as deliberately.
    static constexpr std::array fields{
        Field<&T::flySpeed>("flySpeed", Required),
        Field<&T::flyTime>("flyTime", Required),
        Field<&T::firePos>("firePos", Optional, "firePosObj"),
        Field<&T::fireTime>("fireTime", Required),
        Field<&T::neerDistance>("neerDistance", Required),
        Field<&T::aimActorTypeList>("aimActorTypeList"),
        Field<&T::bulletPrefab>("bulletPrefab", Optional, "bullet/prefab"),
        Field<&T::bulletNum>("bulletNum", Required, "bullet/num"),
        Field<&T::fAngle>("fAngle", Required, "bullet/angle"),
        Field<&T::bThroughFlag>("bThroughFlag", Required),
        Field<&T::bOnGound>("bOnGound", Optional),
        Field<&T::projectile>("projectile", Optional),
        Field<&T::TanTanLeCount>("TanTanLeCount", Optional),
        Field<&T::TanTanLeDis>("TanTanLeDis", Optional),
        Field<&T::dizzyTime>("dizzyTime", Optional),
        Field<&T::bTakeAwayTarget>("bTakeAwayTarget", Optional, "bullet/bTakeAwayTarget"),
        Field<&T::disappearWhenTouchWall>("disappearWhenTouchWall", Optional, "bullet/disappearWhenTouchWall"),
        Field<&T::bCanNotMoveWhenTakenAway>("bCanNotMoveWhenTakenAway", Optional, "bullet/bCanNotMoveWhenTakenAway"),
        Field<&T::bTraceTarget>("bTraceTarget", Optional, "bullet/bTraceTarget"),
        Field<&T::bAttachToSkill>("bAttachToSkill"),
        Field<&T::bAttackMoreThanOnce>("bAttackMoreThanOnce"),
        Field<&T::bEndTheSkillWhenDisappear>("bEndTheSkillWhenDisappear", Optional, "bullet/bEndTheSkillWhenDisappear"),
        Field<&T::displayWidth>("displayWidth", Optional),
        Field<&T::displayLength>("displayLength", Optional),
        Field<&T::cameraShakeDesc>("cameraShakeDesc", Optional, "cameraShake/"),
    };
    return fields;
}

// aimActorTypeList holds plain whole numbers here but ActorType values in the other cells, so code
// shared between them has to convert.
DataFields<CollideDamageDesc> CollideDamageDesc::Fields() {
    using T = CollideDamageDesc;
    static constexpr std::array fields{
        Field<&T::endCarryOffTargetTime>("endCarryOffTargetTime", Required, "endCarryOffTargetTime/value"),
        Field<&T::aimActorTypeList>("aimActorTypeList"),
    };
    return fields;
}

// length and damageLength are two different values: the first is "length" of the curve itself, the
// second "length" of the "damageCell" inside it.
DataFields<OneCurveDamageInfo> OneCurveDamageInfo::Fields() {
    using T = OneCurveDamageInfo;
    static constexpr std::array fields{
        Field<&T::offsetAngle>("offsetAngle", Required),
        Field<&T::length>("length", Required),
        Field<&T::hitTime>("hitTime", Required, "damageCell/hitTime"),
        Field<&T::damageWidth>("damageWidth", Required, "damageCell/width"),
        Field<&T::damageLength>("damageLength", Required, "damageCell/length"),
    };
    return fields;
}

// Each blow has its own record in curveDamageInfoList, while the types of actors are given once,
// on the cell.
DataFields<CurveDamageCellDesc> CurveDamageCellDesc::Fields() {
    using T = CurveDamageCellDesc;
    static constexpr std::array fields{
        Field<&T::curveDamageInfoList>("curveDamageInfoList", Optional, "curve/"),
        Field<&T::aimActorTypeList>("aimActorTypeList"),
    };
    return fields;
}

// Both times are Required, in contrast to those of StealthCellDesc, which go by ZeroIfBad.
DataFields<ImmuneCellDesc> ImmuneCellDesc::Fields() {
    using T = ImmuneCellDesc;
    static constexpr std::array fields{
        Field<&T::startTime>("startTime", Required),
        Field<&T::keepTime>("keepTime", Required),
    };
    return fields;
}

// Only the damage threshold is Required. The header starts behitAction empty and isUsedUI false.
DataFields<BreakPrepareDesc> BreakPrepareDesc::Fields() {
    using T = BreakPrepareDesc;
    static constexpr std::array fields{
        Field<&T::breakDamageHP>("breakDamageHP", Required),
        Field<&T::behitAction>("behitAction", Optional, "behitAction/action"),
        Field<&T::isUsedUI>("isUsedUI", TrueElseDefault, "UI/used"),
    };
    return fields;
}

// Each of the three times is Required on its own, and the record holds no total. The effect is
// Optional and starts as an empty string.
DataFields<BossDeathFromSkyDesc> BossDeathFromSkyDesc::Fields() {
    using T = BossDeathFromSkyDesc;
    static constexpr std::array fields{
        Field<&T::riseTime>("riseTime", Required),
        Field<&T::prepareDownTime>("prepareDownTime", Required),
        Field<&T::downTime>("downTime", Required),
        Field<&T::efxPrefab>("efxPrefab", Optional),
    };
    return fields;
}

// type, damageNode and efxWarning describe the warning on the ground. Unlike OneDamageInfo, the
// record has no hit time and no list of targets. speed starts at 1 and shouldAttachToOwner at
// true, so zeroing the record would not restore its defaults.
DataFields<ActionCellDesc> ActionCellDesc::Fields() {
    using T = ActionCellDesc;
    static constexpr std::array fields{
        Field<&T::type>("type"),
        Field<&T::playTime>("playTime", Optional),
        Field<&T::delayTime>("delayTime", Optional),
        Field<&T::name>("name", Optional),
        Field<&T::efx>("efx", Optional, "efx/value"),
        Field<&T::setStartTime>("setStartTime", Required, "setStartTime/value"),
        Field<&T::speed>("speed", Required, "speed/value"),
        Field<&T::sound1>("sound1", Required, "sound1/value"),
        Field<&T::sound2>("sound2", Required, "sound2/value"),
        Field<&T::damageNode>("damageNode"),
        Field<&T::efxWarning>("efxWarning"),
        Field<&T::shouldAttachToOwner>("shouldAttachToOwner", Optional),
    };
    return fields;
}

// Everything but "posType" is nested under "npc". The defaults stand for one character at a
// distance of 3 metres, and lifeTime starts at the largest float, which is in effect no time
// limit.
DataFields<SummonCellDesc> SummonCellDesc::Fields() {
    using T = SummonCellDesc;
    static constexpr std::array fields{
        Field<&T::npcPosType>("npcPosType", Optional, "posType"),
        Field<&T::npcID>("npcID", Optional, "npc/npcID"),
        Field<&T::npcCount>("npcCount", Optional, "npc/count"),
        Field<&T::npcDis>("npcDis", Optional, "npc/dis"),
        Field<&T::killBefore>("killBefore", Optional, "npc/killBefore"),
        Field<&T::buffID>("buffID", Optional, "npc/buffID"),
        Field<&T::lifeTime>("lifeTime", Optional, "npc/lifeTime"),
        Field<&T::deadthToKill>("deadthToKill", TrueOrFalse, "npc/deadthToKill"),
        Field<&T::summonType>("summonType", Optional, "npc/summonType"),
        Field<&T::followMe>("followMe", TrueOrFalse, "npc/followMe"),
    };
    return fields;
}

// The vector is a single entry, listed under the name of its x coordinate. The members start with
// capitals and the file's names with small letters, hence the third argument on each line.
DataFields<PointDesc> PointDesc::Fields() {
    using T = PointDesc;
    static constexpr std::array fields{
        Field<&T::Point>("Point", Optional, "x"),
        Field<&T::BackToActor>("BackToActor", Optional, "backToActor"),
        Field<&T::EndSkill>("EndSkill", Optional, "endSkill"),
        Field<&T::SkipWhenTouch>("SkipWhenTouch", Optional, "skipWhenTouch"),
    };
    return fields;
}

// A rotation left at its defaults has radii from 1 to 2 metres and a duration of 2 seconds.
DataFields<RotationDesc> RotationDesc::Fields() {
    using T = RotationDesc;
    static constexpr std::array fields{
        Field<&T::BeginRadius>("BeginRadius", Optional, "beginRadius"),
        Field<&T::EndRadius>("EndRadius", Optional, "endRadius"),
        Field<&T::Duration>("Duration", Optional, "duration"),
        Field<&T::Speed>("Speed", Optional, "speed"),
    };
    return fields;
}

// Static has neither a rule nor a separate file name, unlike its neighbours, and starts as true.
// BehaviorSkillId starts at -1 where other ids start at 0, so a check against 0 does not find an
// unset one. AttachOffset is listed by its x coordinate, as Point is.
DataFields<PositionCellDesc> PositionCellDesc::Fields() {
    using T = PositionCellDesc;
    static constexpr std::array fields{
        Field<&T::AttachToActor>("AttachToActor", Optional, "attachToActor"),
        Field<&T::SyncRotation>("SyncRotation", Optional, "syncRotation"),
        Field<&T::SyncOwnerPosition>("SyncOwnerPosition", Optional, "syncOwnerPosition"),
        Field<&T::LookAtActor>("LookAtActor", Optional, "lookAtActor"),
        Field<&T::Static>("Static"),
        Field<&T::Speed>("Speed", Optional, "speed"),
        Field<&T::DelayMovingTime>("DelayMovingTime", Optional, "delayMovingTime"),
        Field<&T::AttachOffset>("AttachOffset", Optional, "attachOffsetX"),
        Field<&T::BehaviorSkillId>("BehaviorSkillId", Optional, "behaviorSkillId"),
        Field<&T::PointList>("PointList", Optional, "point/"),
        Field<&T::RotationList>("RotationList", Optional, "rotation/"),
    };
    return fields;
}

// Radius is a float under the rule WholeNumber, so the member's type alone does not tell which
// values the file may have.
DataFields<BuffFactoryCellDesc> BuffFactoryCellDesc::Fields() {
    using T = BuffFactoryCellDesc;
    static constexpr std::array fields{
        Field<&T::Radius>("Radius", WholeNumber, "radius"),
        Field<&T::Delay>("Delay", Optional, "delay"),
    };
    return fields;
}

// Radius and Speed go by WholeNumber as in BuffFactoryCellDesc, the rest by Optional. The header
// gives a LastTime of 1 second and starts IsAoe as true.
DataFields<ForceFactoryCellDesc> ForceFactoryCellDesc::Fields() {
    using T = ForceFactoryCellDesc;
    static constexpr std::array fields{
        Field<&T::Radius>("Radius", WholeNumber, "radius"),    Field<&T::Speed>("Speed", WholeNumber, "speed"),
        Field<&T::Delay>("Delay", Optional, "delay"),          Field<&T::IsAoe>("IsAoe", Optional, "isAoe"),
        Field<&T::LastTime>("LastTime", Optional, "lastTime"),
    };
    return fields;
}

// One entry of a CompositedSkillCellDesc; its delay starts at 0.
DataFields<SubSkillDesc> SubSkillDesc::Fields() {
    using T = SubSkillDesc;
    static constexpr std::array fields{
        Field<&T::SkillId>("SkillId", Optional, "skillId"),
        Field<&T::DelayTime>("DelayTime", Optional, "delayTime"),
    };
    return fields;
}

// Apart from the common fields the cell has just this list. Two "subSkillDesc" parts with delays
// of 0 and 1.5 make two records, each with its own skill id and delay.
DataFields<CompositedSkillCellDesc> CompositedSkillCellDesc::Fields() {
    using T = CompositedSkillCellDesc;
    static constexpr std::array fields{
        Field<&T::SkillList>("SkillList", Optional, "subSkillDesc/"),
    };
    return fields;
}

// The file says "disappearTime" and "duration", so a search of the data for the members' names
// finds neither.
DataFields<StealthCellDesc> StealthCellDesc::Fields() {
    using T = StealthCellDesc;
    static constexpr std::array fields{
        Field<&T::startTime>("startTime", ZeroIfBad, "disappearTime"),
        Field<&T::durationTime>("durationTime", ZeroIfBad, "duration"),
    };
    return fields;
}

// Not a cell, so it has no stage or template path. The flag open lies directly in the record,
// while isLookAtTarget is nested in a "value".
DataFields<PrepareStage> PrepareStage::Fields() {
    using T = PrepareStage;
    static constexpr std::array fields{
        Field<&T::open>("open", TrueElseFalse),
        Field<&T::keepTime>("keepTime", Required),
        Field<&T::isLookAtTarget>("isLookAtTarget", TrueElseDefault, "isLookAtTarget/value"),
    };
    return fields;
}

}  // namespace QEND
