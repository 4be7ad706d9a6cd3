// Records of the file "Data/skill/SkillClassDisplayDesc", which describes what the skills do on the client. Each
// element of a skill's row is one record, and the skill object creates a cell from it. Times are in seconds, distances
// in metres, angles in degrees. SkillCellData.cpp has the names that the fields have in the file.
#pragma once

#include <limits>

#include "actor/ActorType.h"
#include "config/DataFields.h"

namespace QEND {

struct ISkillCellData : engine::Record {
    using BaseRecord = ISkillCellData;
    static DataFields<ISkillCellData> Fields();

    std::string prefabPath;  // the template of the cell's object
    int32_t stage = 1;       // 0 while the skill is prepared, 1 when it is cast
};

// --- Areas

enum DamageTypeID : int32_t {
    DTID_FUN = 1,   // a fan, or a circle at 360 degrees
    DTID_RECT = 2,  // a rectangle
};

struct FunDamageNode {
    static DataFields<FunDamageNode> Fields();
    float angle = 0, radius = 0, offDistance = 0, offDistanceX = 0;
};

struct RectDamageNode {
    static DataFields<RectDamageNode> Fields();
    float width = 0, length = 0, offDistance = 0, offDistanceX = 0;
};

// A fan or a rectangle, as the owner's `type` says. Both use the same memory: whoever sets a rectangle's width also
// sets the fan's angle.
struct DamageNodeUnion {
    static DataFields<DamageNodeUnion> Fields();
    DamageNodeUnion() : funDamage() {}
    union {
        FunDamageNode funDamage;
        RectDamageNode rectDamage;
    };
};

// --- Parts of cells

struct FrameStopCellDesc : ISkillCellData {
    static DataFields<FrameStopCellDesc> Fields();
    float frameStopTime = 0;
};

struct CameraShakeCellDesc : ISkillCellData {
    static DataFields<CameraShakeCellDesc> Fields();
    float playTime = 0;
    bool activeWhenHit = false;
    bool bBlur = false;
    float fBlurTime = 0;
};

struct DizzyParamDesc : engine::Record {
    static DataFields<DizzyParamDesc> Fields();
    float keepTime = 0;
};

// --- Cells

// Hurts everybody in an area.
struct OneDamageInfo : ISkillCellData {
    static DataFields<OneDamageInfo> Fields();
    DamageTypeID type = {};
    std::vector<ActorType> aimActorTypeList;
    float hitTime = 0;
    bool isRepeatedly = false;
    float damageDiff = 0;
    int32_t keepTime = 0;
    int32_t resetSkillWeight = 0;
    bool isNotUseCurveMove = false;
    engine::Ptr<DizzyParamDesc> dizzyParamDesc;
    engine::Ptr<FrameStopCellDesc> frameStopDesc;
    engine::Ptr<CameraShakeCellDesc> cameraShakeDesc;
    DamageNodeUnion damageNode;
    bool m_bUseRemain = true;
    std::string efxWarning;  // the effect that marks the area before the blow
};

struct CameraZoomCellDesc : ISkillCellData {
    static DataFields<CameraZoomCellDesc> Fields();
    float playTime = 0;
    float distance = 0;
    float blurStart = -1;
    float blurDuration = 0;
};

// Moves the caster in a dash.
struct MovePosAttackDesc : ISkillCellData {
    static DataFields<MovePosAttackDesc> Fields();
    bool isCarryOffTarget = false;
    bool isStopForTarget = false;
    std::optional<std::vector<ActorType>> resetAimActorTypeList;
    std::string efxPrefab;
    float moveDistance = 0;
};

// Sends off projectiles.
struct FireFlyAttackDesc : ISkillCellData {
    static DataFields<FireFlyAttackDesc> Fields();
    float flySpeed = 0;
    float flyTime = 0;
    std::string firePos;  // the point of the caster's body from which they leave
    float fireTime = 0;
    float neerDistance = 0;
    std::vector<ActorType> aimActorTypeList;
    std::string bulletPrefab;
    int32_t bulletNum = 0;
    float fAngle = 0;
    bool bThroughFlag = false;
    bool bOnGound = false;
    float projectile = 0;
    int32_t TanTanLeCount = 0;
    float TanTanLeDis = 0;
    float dizzyTime = 0;
    bool bTakeAwayTarget = false;
    bool disappearWhenTouchWall = true;
    bool bCanNotMoveWhenTakenAway = false;
    bool bTraceTarget = false;
    bool bAttachToSkill = false;
    bool bAttackMoreThanOnce = false;
    bool bEndTheSkillWhenDisappear = false;
    float displayWidth = 1;
    float displayLength = 8;
    engine::Ptr<CameraShakeCellDesc> cameraShakeDesc;
};

// Hurts whomever the caster runs into.
struct CollideDamageDesc : ISkillCellData {
    static DataFields<CollideDamageDesc> Fields();
    float endCarryOffTargetTime = 0;
    std::vector<int32_t> aimActorTypeList;
};

struct OneCurveDamageInfo : engine::Record {
    static DataFields<OneCurveDamageInfo> Fields();
    float offsetAngle = 0;
    float length = 0;
    float hitTime = 0;
    float damageWidth = 0;
    float damageLength = 0;
};

// Lands blows one after another, each farther away from the caster.
struct CurveDamageCellDesc : ISkillCellData {
    static DataFields<CurveDamageCellDesc> Fields();
    std::vector<engine::Ptr<OneCurveDamageInfo>> curveDamageInfoList;
    std::vector<ActorType> aimActorTypeList;
};

// Makes the caster immune for a while.
struct ImmuneCellDesc : ISkillCellData {
    static DataFields<ImmuneCellDesc> Fields();
    float startTime = 0;
    float keepTime = 0;
};

// Breaks the preparation off when the caster takes enough damage.
struct BreakPrepareDesc : ISkillCellData {
    static DataFields<BreakPrepareDesc> Fields();
    int32_t breakDamageHP = 0;
    std::string behitAction;
    bool isUsedUI = false;
};

// Lifts the caster into the air and lets it come down on its target.
struct BossDeathFromSkyDesc : ISkillCellData {
    static DataFields<BossDeathFromSkyDesc> Fields();
    float riseTime = 0;
    float prepareDownTime = 0;
    float downTime = 0;
    std::string efxPrefab;
};

// Lets the caster do something at a moment of the skill: play a clip and sounds, and show an effect. A warning on the
// ground shows from the beginning of the skill. Each of these is optional.
struct ActionCellDesc : ISkillCellData {
    static DataFields<ActionCellDesc> Fields();
    DamageTypeID type = {};
    float playTime = 0;
    float delayTime = 0;
    std::string name;
    std::string efx;
    float setStartTime = 0;
    float speed = 1;
    int32_t sound1 = 0;
    int32_t sound2 = 0;
    DamageNodeUnion damageNode;
    std::string efxWarning;
    bool shouldAttachToOwner = true;
};

struct SummonCellDesc : ISkillCellData {
    static DataFields<SummonCellDesc> Fields();
    int32_t npcPosType = 0;
    int32_t npcID = 0;
    int32_t npcCount = 1;
    float npcDis = 3;
    int32_t killBefore = 0;
    int32_t buffID = 0;
    float lifeTime = std::numeric_limits<float>::max();
    bool deadthToKill = false;
    int32_t summonType = 0;
    bool followMe = false;
};

struct PointDesc : engine::Record {
    static DataFields<PointDesc> Fields();
    engine::Vec3 Point;
    bool BackToActor = false;
    bool EndSkill = false;
    bool SkipWhenTouch = false;  // counts as reached when the skill object touches somebody on its way there
};

struct RotationDesc : engine::Record {
    static DataFields<RotationDesc> Fields();
    float BeginRadius = 1;
    float EndRadius = 2;
    float Duration = 2;
    float Speed = 1;
};

// Moves the skill object onto a target, along points, or in circles.
struct PositionCellDesc : ISkillCellData {
    static DataFields<PositionCellDesc> Fields();
    bool AttachToActor = false;
    bool SyncRotation = false;
    bool SyncOwnerPosition = false;
    bool LookAtActor = true;
    bool Static = true;
    float Speed = 0;
    float DelayMovingTime = 0;
    engine::Vec3 AttachOffset;
    int32_t BehaviorSkillId = -1;
    std::vector<engine::Ptr<PointDesc>> PointList;
    std::vector<engine::Ptr<RotationDesc>> RotationList;
};

struct BuffFactoryCellDesc : ISkillCellData {
    static DataFields<BuffFactoryCellDesc> Fields();
    float Radius = 10;
    float Delay = 0;
};

// A cell towards which scripts pull the characters within `Radius`.
struct ForceFactoryCellDesc : ISkillCellData {
    static DataFields<ForceFactoryCellDesc> Fields();
    float Radius = 10;
    float Speed = 10;
    float Delay = 0;
    bool IsAoe = true;
    float LastTime = 1;
};

struct SubSkillDesc : engine::Record {
    static DataFields<SubSkillDesc> Fields();
    int32_t SkillId = 0;
    float DelayTime = 0;
};

struct CompositedSkillCellDesc : ISkillCellData {
    static DataFields<CompositedSkillCellDesc> Fields();
    std::vector<engine::Ptr<SubSkillDesc>> SkillList;
};

struct StealthCellDesc : ISkillCellData {
    static DataFields<StealthCellDesc> Fields();
    float startTime = 0;
    float durationTime = 0;
};

// --- The time between the start of a skill and its cast; no cell

struct PrepareStage : engine::Record {
    static DataFields<PrepareStage> Fields();
    bool open = false;
    float keepTime = 0;
    bool isLookAtTarget = false;
};

}  // namespace QEND
