/*
 * Enters the data layer's managers, records and enums into a type list that the caller owns. The
 * types are template arguments, so each has to be declared by one of the headers above, and a
 * misspelt name fails to compile. A new type needs its header here and an `Add` in one of the
 * chains below.
 */
#include "types.h"

#include "data/ActivityMgr.h"
#include "data/BagData.h"
#include "data/BeautyWomanMgr.h"
#include "data/BossFuBenDataMgr.h"
#include "data/ChatData.h"
#include "data/CrownData.h"
#include "data/DailyMgr.h"
#include "data/DungeonMgr.h"
#include "data/EquipDataMgr.h"
#include "data/ExpFuBenDataMgr.h"
#include "data/FashionData.h"
#include "data/FriendData.h"
#include "data/FunctionData.h"
#include "data/GuildData.h"
#include "data/JingJieData.h"
#include "data/LevelFuBenDataMgr.h"
#include "data/MagicKeyDataMgr.h"
#include "data/MailDataMgr.h"
#include "data/NeiGonginDataMgr.h"
#include "data/OtherPlayerData.h"
#include "data/PerfusionMgr.h"
#include "data/PlayerData.h"
#include "data/ResLevelData.h"
#include "data/RideData.h"
#include "data/RoleUtility.h"
#include "data/SecretDuplDataMgr.h"
#include "data/ShenBingMgr.h"
#include "data/ShieldMgr.h"
#include "data/SkillData.h"
#include "data/StoneData.h"
#include "data/TaskMgr.h"
#include "data/TeamData.h"
#include "data/TitleMgr.h"
#include "data/TongJiMgr.h"
#include "data/TreasureFuBenDataMgr.h"
#include "data/TreasureMgr.h"
#include "engine/type/TypeList.h"

namespace QEND {

// Managers stand beside the types that their members use. TreasurebossInfo is the type of
// TreasureFuBenDataMgr's `BossInfo`, TitleMgr::TitleEnum is a parameter of TitleMgr's SendMsg, and
// OtherTaskData is what TongJiMgr wraps into its event. TitleMgr::Request isn't entered;
// Send_CS_GuanZhiLevelUp takes that kind as a plain number.
void AddDataTypes(engine::TypeList& types) {
    types.Add<PlayerData>()
        .Add<BagData>()
        .Add<BagInfo>()
        .Add<ItemInfo>()
        .Add<BagType>()
        .Add<ShopData>()
        .Add<TeamData>()
        .Add<TitleMgr>()
        .Add<GuildData>()
        .Add<EquipDataMgr>()
        .Add<EquipPosInfo>()
        .Add<RoleUtility>()
        .Add<CurrencyType>()
        .Add<PKMode>()
        .Add<PKStatus>()
        .Add<SkillData>()
        .Add<ResLevelData>()
        .Add<LevelFuBenDataMgr>()
        .Add<Stagevo>()
        .Add<CrownData>()
        .Add<ActivityMgr>()
        .Add<BossFuBenDataMgr>()
        .Add<PersonalBossVO>()
        .Add<BossDropItem>()
        .Add<ExpFuBenDataMgr>()
        .Add<WaterDungeonInfo>()
        .Add<TreasureFuBenDataMgr>()
        .Add<TreasurebossInfo>()
        .Add<DungeonMgr>()
        .Add<SecretDuplDataMgr>()
        .Add<RideData>()
        .Add<FriendData>()
        .Add<TaskMgr>()
        .Add<TaskMgr::TaskEnum>()
        .Add<OtherTaskType>()
        .Add<OtherTaskState>()
        .Add<OtherTaskData>()
        .Add<DailyActivyTaskData>()
        .Add<TongJiMgr>()
        .Add<TongJiMgr::TongJiEnum>()
        .Add<DailyMgr>()
        .Add<ShenBingMgr>()
        .Add<MagicKeyDataMgr>()
        .Add<PlayerEquipPos>()
        .Add<EquipSuperVO>()
        .Add<EquipNewSuperVO>()
        .Add<EquipAttInfo>()
        .Add<EquipTipInfo>()
        .Add<RideEquipPos>()
        .Add<FeatureRideInfo>()
        .Add<JingJieData>()
        .Add<JingJieType>()
        .Add<CROWNSTATE>()
        .Add<BeautyWomanMgr>()
        .Add<TreasureMgr>()
        .Add<TitleMgr::TitleEnum>()
        .Add<ShieldMgr>()
        .Add<PerfusionMgr>()
        .Add<AttrDanEnumType>()
        .Add<FashionData>()
        .Add<StoneData>()
        .Add<NeiGonginDataMgr>()
        .Add<FunctionData>()
        .Add<FunctionType>()
        .Add<OtherPlayerData>()
        .Add<OtherPlayerInfoType>();

    // Chat is complete in this one chain, with its manager, records and enums.
    types.Add<ChatData>().Add<ChatMessage>().Add<RecentPrivateChatInfo>().Add<ChatChannel>().Add<ChatParamType>();
    // FriendData itself is entered in the long chain above. A nested type isn't covered by its
    // class and needs an `Add` of its own.
    types.Add<FriendData::RoleSimpleInfo>().Add<RelationType>();
    // The same holds for these two records of TeamData.
    types.Add<TeamData::RequestJoinInfo>().Add<TeamData::InviteJoinInfo>();
    types.Add<PatrolEnterStruct>().Add<BiaoCheEnterStruct>();
    // These go with GuildData, which is also in the long chain.
    types.Add<GuildPos>().Add<GuildAuthority>().Add<GuildEvent>();
    // Unlike the three groups for friends, teams and guilds, this one brings its manager along.
    types.Add<MailDataMgr>().Add<MailVo>().Add<OpenMailResult>().Add<MailItemVo>();
}

}  // namespace QEND
