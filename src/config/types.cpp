/*
 * Enters the configuration types in the engine's type list, all in one function that keeps no
 * state of its own. The list mixes table classes, data records and enums, and Add takes them all
 * the same way. Classes such as TaskConfig bring their description in a static Describe, records
 * such as ComposeSkillDesc in a static Fields. A new type of this kind needs its own Add here.
 */
#include "types.h"

#include "config/ActionDescs.h"
#include "config/ActorConfig.h"
#include "config/BagItemConfig.h"
#include "config/BeautyWomanConfig.h"
#include "config/ClientSetting.h"
#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "config/ConstsConfig.h"
#include "config/DBC.h"
#include "config/GameDBMgr.h"
#include "config/GuildConfig.h"
#include "config/HeroConfig.h"
#include "config/JingJieConfig.h"
#include "config/MapConfig.h"
#include "config/RawLuaConfig.h"
#include "config/RideConfig.h"
#include "config/ShopConfig.h"
#include "config/SkillConfig.h"
#include "config/StatueConfig.h"
#include "config/TaskConfig.h"
#include "config/XmlData.h"
#include "engine/type/TypeList.h"

namespace QEND {

void AddConfigTypes(engine::TypeList& types) {
    // Add can be chained; splitting the calls into several statements only groups them for the
    // reader.
    types.Add<ClientSetting>().Add<SettingTable>().Add<XmlData>();
    types.Add<ConfigManager>().Add<RawLuaConfig>();
    types.Add<FileReaderProxy>().Add<DBC>().Add<DBC_Row>().Add<DBCUtil>();
    types.Add<SkillConfig>()
        .Add<BagItemConfig>()
        .Add<ShopConfig>()
        .Add<ConstsConfig>()
        .Add<CommonConfig>()
        .Add<GuildConfig>()
        .Add<JingJieConfig>();
    types.Add<ActorConfig>()
        .Add<RideConfig>()
        .Add<MapConfig>()
        .Add<ESceneType>()
        .Add<TaskConfig>()
        .Add<BeautyWomanConfig>()
        .Add<HeroConfig>()
        .Add<StatueConfig>();
    // PrepareStage is also the type of a field of SkillClassDisplayDesc, but has its own entry
    // like the other field types.
    types.Add<GameDBMgr>().Add<SkillClassDisplayDesc>().Add<PrepareStage>();
    // ChangeSkillDesc stores its changeType as a plain int32_t, so the enum doesn't appear among
    // its field types and is listed separately.
    types.Add<ComposeSkillDesc>().Add<ChangeSkillDesc>().Add<ChangeSkillType>();
    // The last two are the types of fields in SkillBehitDisplayDesc; NonControlSet is held there
    // by value and isn't an engine::Record.
    types.Add<SkillBehitDisplayDesc>().Add<NonControlSet>().Add<BehitType>();
    types.Add<SceneEntitySet>().Add<SceneEntityConfig>().Add<EntityConfigType>();
    types.Add<SpawnMonster>().Add<SpawnPlayer>().Add<MapZoneDesc>().Add<OneZoneData>();
    // ISkillCellData is the element type of both stage lists in SkillClassDisplayDesc.
    types.Add<ISkillCellData>().Add<DamageTypeID>().Add<DamageNodeUnion>().Add<FunDamageNode>().Add<RectDamageNode>();
    types.Add<OneDamageInfo>().Add<FrameStopCellDesc>().Add<CameraShakeCellDesc>().Add<DizzyParamDesc>();
    types.Add<CameraZoomCellDesc>().Add<MovePosAttackDesc>().Add<FireFlyAttackDesc>().Add<CollideDamageDesc>();
    types.Add<CurveDamageCellDesc>().Add<OneCurveDamageInfo>().Add<ImmuneCellDesc>().Add<BreakPrepareDesc>();
    types.Add<BossDeathFromSkyDesc>().Add<ActionCellDesc>().Add<SummonCellDesc>().Add<PositionCellDesc>();
    types.Add<PointDesc>().Add<RotationDesc>().Add<BuffFactoryCellDesc>().Add<ForceFactoryCellDesc>();
    types.Add<ActionLevel>().Add<ActionLevelDesc>().Add<OneVoiceInfo>().Add<ActionVoiceInfo>().Add<ActionVoiceDesc>();
    types.Add<CreatureActionDesc>().Add<OneAttachAnim>().Add<CreatureAttachAnimDesc>().Add<BossSkill>();
    types.Add<CreatureDesc>();
    types.Add<CompositedSkillCellDesc>().Add<SubSkillDesc>().Add<StealthCellDesc>();
}

}  // namespace QEND
