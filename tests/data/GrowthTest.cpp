// The things besides equipment in which the main player grows: which data the server's answers change.
#include "core/EventNames.h"
#include "data/BeautyWomanMgr.h"
#include "data/CrownData.h"
#include "data/FashionData.h"
#include "data/FunctionData.h"
#include "data/Hub.h"
#include "data/JingJieData.h"
#include "data/NeiGonginDataMgr.h"
#include "data/OtherPlayerData.h"
#include "data/PerfusionMgr.h"
#include "data/RideData.h"
#include "data/ShenBingMgr.h"
#include "data/StoneData.h"
#include "data/TitleMgr.h"
#include "data/TreasureMgr.h"

namespace QEND {
namespace {

using testing::ElementsAre;

// Checks that the server's answers change the right data of the main player, and that refused,
// late or incomplete ones leave it alone. Each test first sets the Lua tables that it needs and
// connects, then sends messages and reads the managers, which are singletons reached through
// Instance(). Where the game has to speak, the test looks at the requests that arrive at the
// server's end. Many tests send a refusal and a success of the same message, so that a handler
// that ignores the result is noticed.
class Growth : public Hub {
protected:
    void BeginWithTables(const std::string& tables) {
        // A test may bring its own ConfigData, which is then kept as it is. It has to contain the
        // ItemConfig itself, since nothing is merged.
        Run(tables + " ConfigData = ConfigData or {ItemConfig = {BagInitSize = 40, StorageInitSize = 20}}");
        Begin();
    }
    // Puts one stack of items into the common bag.
    void PutIntoBag(int32_t id, int32_t count) {
        // The message describes the whole bag, so a test calls this once with all that it needs.
        MsgData_sQueryItemResult bag;
        bag.Size = 10;
        bag.ItemCount = 1;
        bag.ItemInfoList = {engine::New<MsgData_sItemInfo>()};
        bag.ItemInfoList[0]->UID = 1;
        bag.ItemInfoList[0]->ID = id;
        bag.ItemInfoList[0]->Count = count;
        Tell(NetMsgDef::S_QUERY_ITEM_RESULT, bag);
    }
};

TEST_F(Growth, MountAdvancesWithEnoughItems) {
    // Each stage costs two of item 5. Stage 4 is the last row, so the mount can't advance from
    // there even though the bag still holds the two items.
    BeginWithTables(
        "t_item = {[5] = {repeats = 99}} t_horse = {[3] = {consume_item = {5, 2}}, [4] = {consume_item = {5, 2}}}");
    RideData& rides = RideData::Instance();
    MsgData_sRideInfo info;
    info.Stage = 3;
    info.StarProgress = 6;
    info.RideID = 101;
    info.FeatureRideCount = 1;
    info.FeatureRideList = {engine::New<MsgData_sFeatureRide>()};
    info.FeatureRideList[0]->RideID = 8;
    Tell(NetMsgDef::S_RIDE_INFO, info);
    EXPECT_TRUE(rides.GetFeatureRideInfo(8));
    EXPECT_FALSE(rides.IsCanAdvance());
    PutIntoBag(5, 2);
    EXPECT_TRUE(rides.IsCanAdvance());

    std::string previousProgress;
    // The event has to carry the stage and the progress from before the change, as "3#6", because
    // the data already shows the new stage by the time the test reads it.
    CoreEntry::gEventMgr()->AddListener(GE_RIDE_LEVEL_UP,
                                        [&](GameEvent, EventParameter* p) { previousProgress = p->stringParameter; });
    MsgData_sRideLvlUpInfo grown;
    grown.RideLevel = 4;
    grown.Result = 1;
    Tell(NetMsgDef::S_RIDE_LEVEL_UP, grown);
    EXPECT_EQ(std::pair(rides.mStage, rides.mRideID), std::pair(3, 101)) << "it has failed";
    grown.Result = 0;
    Tell(NetMsgDef::S_RIDE_LEVEL_UP, grown);
    // The mount's id follows the new stage: 101 becomes 4.
    EXPECT_EQ(std::tuple(previousProgress, rides.mStage, rides.mRideID), std::tuple("3#6", 4, 4));
    EXPECT_FALSE(rides.IsCanAdvance()) << "there is no further stage";
}

TEST_F(Growth, RideStateIsRequestedOnlyWhenChanged) {
    BeginWithTables("");
    RideData& rides = RideData::Instance();
    MsgData_sChangeRideState stateMessage;
    stateMessage.RideState = 1;
    Tell(NetMsgDef::S_CHANGE_RIDE_STATE, stateMessage);
    requests.clear();
    // Mounted is what the server has already reported, so this one must not be sent. The two
    // requests expected below are those that follow.
    rides.SendChangeRideStateRequest(1);
    // The player gets off his mount, and on again before the server has answered.
    rides.SendChangeRideStateRequest(0);
    // The server's last word is still 1 here. A comparison with that alone would drop this request
    // and leave the player on foot, so the state asked for last has to count.
    rides.SendChangeRideStateRequest(1);
    EXPECT_TRUE(Until([&] { return requests.size() == 2; }));
    EXPECT_THAT(requests, ElementsAre(testing::HasSubstr("RideState=0"), testing::HasSubstr("RideState=1")));
}

TEST_F(Growth, RankAnswersMatchTheirRequests) {
    BeginWithTables("t_guanzhi = {[1] = {next_id = 2}}");
    TitleMgr& title = TitleMgr::Instance();
    MsgData_sGuanZhiInfo rank;
    rank.id = 1;
    rank.val = 20;
    Tell(NetMsgDef::S_GuanZhiInfo, rank);
    title.curContValue = 100;
    // The answers don't say which request they belong to, so the game has to match them in the
    // order of sending: the investment first, then the promotion.
    title.Send_CS_GuanZhiLevelUp(TitleMgr::invest);
    title.Send_CS_GuanZhiLevelUp(TitleMgr::promote);
    MsgData_sGuanZhiLevelUp answer;
    answer.val = 50;
    // For an investment the value is the new total: it rises from 20 to 50, and the 30 points are
    // taken from the 100, which leaves 70.
    Tell(NetMsgDef::S_GuanZhiLevelUp, answer);
    EXPECT_EQ(std::tuple(title.curContValue, title.SendStartVital, title.SendEndVital, title.info->val),
              std::tuple(70, 20, 50, 50));
    answer.val = 30;
    // For a promotion the value is the price: 70 less 30 leaves 40. The rank moves on to the
    // next_id of row 1 and starts again at 0.
    Tell(NetMsgDef::S_GuanZhiLevelUp, answer);
    EXPECT_EQ(std::tuple(title.curContValue, title.info->id, title.info->val), std::tuple(40, 2, 0));
}

TEST_F(Growth, RealmPointsAreCountedPerBranch) {
    BeginWithTables(R"(t_dianfengnode = {[11] = {nodeType = 1}, [12] = {nodeType = 1}, [21] = {nodeType = 4}}
            t_dianfenglvup = {[0] = {nodeType = 1, point = 1}, [1] = {nodeType = 2, point = 5}, [9] = {nodeType = 1, point = 50}})");
    // Level 1 takes in the rows 0 and 1 of t_dianfenglvup but not row 9, so its 50 points must not
    // appear in the sums.
    data.BaseAttr->SetJingJieLevel(1);
    MsgData_sDianfengInfo info;
    // The nodes 11 and 12 share a branch and add up to 7. Node 21 is of another type and 99 has no
    // row, so neither may add its 9 points to the sums below.
    for (auto [node, points] : {std::pair{11, 3}, {12, 4}, {21, 9}, {99, 9}}) {
        info.Data.push_back(engine::New<DianfengInfo_Attr>());
        info.Data.back()->ID = node;
        info.Data.back()->Num = points;
    }
    info.ListSize = 4;
    Tell(NetMsgDef::S_DianfengInfo, info);
    JingJieData& realm = JingJieData::Instance();
    std::vector<int32_t> points;
    for (auto branch : {JingJieType::ATTACK, JingJieType::Defense, JingJieType::MAX}) {
        points.push_back(realm.GetUsedPoint(branch));
        points.push_back(realm.GetAllPoint(branch));
    }
    EXPECT_THAT(points, ElementsAre(7, 1, 0, 5, 0, 0));

    requests.clear();
    Run("Q.PlayerData.Instance.JingJieData:SendSavePoint({[12] = 5, [11] = 4})");
    EXPECT_TRUE(Until([&] { return !requests.empty(); }));
    // The nodes go out sorted by id. The order in which Lua walks such a table is not defined, so
    // the request must not depend on it.
    EXPECT_THAT(requests[0], testing::HasSubstr("{ID=11 Num=4}, {ID=12 Num=5}"));
}

TEST_F(Growth, CrownsUnlockInOrderAndFightsAreTimed) {
    BeginWithTables(R"(ConfigData = {ItemConfig = {BagInitSize = 40, StorageInitSize = 20},
                          CrownConfig = {CrownCfg = {[1] = {}, [2] = {FrontID = 1}, [3] = {FrontID = 2}}}})");
    CrownData& crowns = CrownData::Instance();
    auto states = [&] {
        std::vector<int32_t> states;
        // Id 4 has no configuration and must stay at state 1 throughout, like a crown whose
        // predecessor is still missing.
        for (int32_t id = 1; id <= 4; ++id) states.push_back(static_cast<int32_t>(crowns.GetCrwonState(id)));
        return states;
    };
    EXPECT_THAT(states(), ElementsAre(4, 1, 1, 1));
    MsgData_sResCrownActive won;
    won.ID = 1;
    Tell(NetMsgDef::S_CROWNACTIVE, won);
    // Winning crown 1 moves it from 4 to 2 and lifts crown 2, whose FrontID it is, from 1 to 4.
    // Crown 3 still waits for crown 2.
    EXPECT_THAT(states(), ElementsAre(2, 4, 1, 1));
    EXPECT_EQ(crowns.CurShowCrown, 0);
    MsgData_sResCrownSkillUp chosen;
    chosen.ID = 1;
    chosen.SkillID = 5;
    Tell(NetMsgDef::S_CROWNSKILLUP, chosen);
    EXPECT_THAT(states(), ElementsAre(3, 4, 1, 1));

    // The clock of a fight starts in its map, whether the server's answer comes before that or after it.
    Run("t_map = {[1001] = {type = 1}, [2001] = {type = 43}}");
    MapMgr& maps = MapMgr::Instance();
    for (bool answersFirst : {true, false}) {
        maps.EnterMapId = 1001;
        crowns.EnterFightTime = 0;
        if (!answersFirst) maps.EnterMapId = 2001;
        // With the answer first, the player is still in map 1001 and the clock stays at 0 until
        // the scene of map 2001 loads. In the other round the map is already right, so the answer
        // itself starts the clock.
        Tell(NetMsgDef::S_EnterDungeonResult, MsgData_sEnterDungeonResult());
        EXPECT_EQ(crowns.EnterFightTime != 0, !answersFirst);
        maps.EnterMapId = 2001;
        CoreEntry::gEventMgr()->TriggerEvent(GE_BEGIN_LOADSCENE);
        EXPECT_NE(crowns.EnterFightTime, 0);
    }
}

TEST_F(Growth, SentBeautyReplacesActiveBeauty) {
    BeginWithTables("");
    BeautyWomanMgr& beauties = BeautyWomanMgr::Instance();
    MsgData_sBeautyWomanInfo info;
    info.count = 2;
    for (int32_t id : {3, 4}) {
        info.items.push_back(engine::New<MsgData_sBeautyWomanVo>());
        info.items.back()->ID = id;
        info.items.back()->actState = id == 3 ? 2 : 1;
    }
    Tell(NetMsgDef::S_BeautyWomanInfo, info);
    MsgData_sHongyanFight sent;
    sent.State = 2;
    Tell(NetMsgDef::S_HONGYANFIGHT, sent);
    EXPECT_EQ(beauties.GetBeautyWoman(3)->actState, 2) << "nobody was sent";
    // The id 405 stands for beauty 4: the last two digits are not part of her number. Only one
    // beauty can be active, so number 3 falls back from 2 to 1.
    sent.ID = 405;
    Tell(NetMsgDef::S_HONGYANFIGHT, sent);
    EXPECT_EQ(std::pair(beauties.GetBeautyWoman(3)->actState, beauties.GetBeautyWoman(4)->actState), std::pair(1, 2));
}

TEST_F(Growth, TreasuresAreSubmittableUpToLimit) {
    // The list of a map is text from the tables: the second 7 and the x, which is no number, are
    // dropped. Treasure 8 takes item 5 (its imgUrl), treasure 7 takes item 6, which the bag never
    // holds here.
    BeginWithTables(R"(t_item = {[5] = {repeats = 99}} t_zhenbaoMap = {{id = 10, zhenbaoID = '7#8#7#x'}}
            t_zhenbao = {[7] = {imgUrl = 6, maxSubmit = 3}, [8] = {imgUrl = 5, maxSubmit = 3}})");
    TreasureMgr& treasures = TreasureMgr::Instance();
    EXPECT_THAT(*treasures.GetCurMapInfo(10), ElementsAre(7, 8));
    PutIntoBag(5, 1);
    EXPECT_FALSE(treasures.IsHaveSubmitItem(10)) << "the server has not told of it";
    MsgData_sZhenBaoGe progress;
    progress.count = 1;
    progress.list = {engine::New<MsgData_sZhenBaoGeList>()};
    progress.list[0]->id = 8;
    progress.list[0]->submitNum = 2;
    Tell(NetMsgDef::S_ZhenBaoGe, progress);
    // Two of three are submitted, so one more fits. At three the limit is reached, although the
    // item is still in the bag.
    EXPECT_TRUE(treasures.IsHaveSubmitItem(10));
    progress.list[0]->submitNum = 3;
    Tell(NetMsgDef::S_ZhenBaoGe, progress);
    EXPECT_FALSE(treasures.IsHaveSubmitItem(10));
    EXPECT_FALSE(treasures.IsHaveSubmitItem(11));
}

TEST_F(Growth, FashionsGemsAndWeaponsFollowServer) {
    BeginWithTables("t_shenbing = {[205] = {model = 31}}");
    MsgData_sFashionsInfo fashions;
    fashions.Count = 4;
    // A time of -1 means no limit, and 0 means that the fashion is gone. The second entry for 3
    // therefore removes what the first one added, and only 2 has a time limit.
    for (auto [id, time] : {std::pair{1, -1}, {2, 60}, {3, 9}, {3, 0}}) {
        fashions.Fashions.push_back(engine::New<MsgData_sFashionVO>());
        fashions.Fashions.back()->ID = id;
        fashions.Fashions.back()->Time = time;
    }
    Tell(NetMsgDef::S_FASHION_INFO, fashions);
    EXPECT_THAT(FashionData::Instance().GetAllFashion(), ElementsAre(1, 2));
    EXPECT_EQ(FashionData::Instance().GetTimeLimitFashion().size(), 1u);

    MsgData_sReqGemSlotOpen cell;
    cell.Pos = 4;
    cell.Result = 1;
    Tell(NetMsgDef::S_GEMSLOTOPEN, cell);
    EXPECT_FALSE(StoneData::Instance().IsOpen(4));
    cell.Result = 0;
    Tell(NetMsgDef::S_GEMSLOTOPEN, cell);
    EXPECT_TRUE(StoneData::Instance().IsOpen(4));

    // The numbers arrive out of order on purpose: the highest one counts, so the 7 must not
    // replace the 11.
    for (int32_t line : {3, 11, 7}) {
        MsgData_sOpenNode node;
        node.id = line;
        Tell(NetMsgDef::S_OpenNode, node);
    }
    EXPECT_EQ(NeiGonginDataMgr::Instance().GetID(), 11);

    MsgData_sMagicWeaponInfo weapon;
    weapon.modelLevel = 5;
    Tell(NetMsgDef::S_MagicWeaponInfo, weapon);
    // The message is left at its defaults, so its model is 0 and the weapon from before stays.
    Tell(NetMsgDef::S_MagicWeaponChangeModel, MsgData_sMagicWeaponChangeModel());
    EXPECT_EQ(data.ShenBingId, 5) << "0 is no weapon";
    EXPECT_EQ(ShenBingMgr::Instance().GetShenBingModelId(205), 31);

    MsgData_sUseAttrDan pill;
    pill.Type = 6;
    pill.PillNumber = 4;
    EXPECT_THAT(Tell(NetMsgDef::S_USE_ATTR_DAN, pill), testing::Contains(Heard{GE_CC_USE_ATTR_DAN}));
    // The refused answer has another number than the first one, so that the check for 4 would
    // notice if it were stored.
    pill.Result = pill.PillNumber = 1;
    EXPECT_THAT(Tell(NetMsgDef::S_USE_ATTR_DAN, pill), testing::Not(testing::Contains(Heard{GE_CC_USE_ATTR_DAN})));
    EXPECT_EQ(PerfusionMgr::Instance().GetEnumTypeValue(AttrDanEnumType::PiFeng), 4);
    // Listeners share one parameter object. Those that hear of the event earlier must leave the
    // message in it for those that come later.
    Run("On(E.GE_SC_USE_ATTR_DAN, function(event, p) pill = p.msgParameter end)"
        " Q.CoreEntry.gEventMgr:TriggerEvent(E.GE_SC_USE_ATTR_DAN, Q.EventParameter.Get(Q.MsgData_sUseAttrDan()))"
        " assert(pill, 'whoever hears of it later finds nothing')");

    MsgData_sModleFightChange power;
    power.ModleType = 8;
    // The value needs more than 32 bits. Merely cut down to them it would become 705032704, a
    // believable but wrong number, so it has to stop at the largest int32_t.
    power.Value = 5'000'000'000;
    Tell(NetMsgDef::S_MODLE_FIGHT_CHANGE, power);
    EXPECT_EQ(NeiGonginDataMgr::Instance().Power, 0x7fffffff) << "as much as it can hold";
}

TEST_F(Growth, FunctionsOpenInConfiguredOrder) {
    BeginWithTables(
        R"(ConfigData = {ItemConfig = {BagInitSize = 40, StorageInitSize = 20}, CommonConfig = {FuncOrder = {21, 23}}})");
    FunctionData& functions = FunctionData::Instance();
    EXPECT_EQ(std::pair(functions.IsFunctionOpen(0), functions.NextOpenFunc()), std::pair(true, 21));
    MsgData_sFunctionList list;
    list.count = 2;
    // The same function comes twice with different states. It must give one entry, and the first
    // state, 1, stays.
    for (uint16_t state : {1, 2}) {
        list.functionList.push_back(engine::New<MsgData_sFunctionUnit>());
        list.functionList.back()->id = 21;
        list.functionList.back()->rewardState = state;
    }
    Tell(NetMsgDef::S_FUNCTION_LIST, list);
    EXPECT_EQ(std::pair(functions.functionList.size(), functions.GetFunctionListById(21)), std::pair(1ul, 1));
    MsgData_sFunctionOpen opened;
    opened.functionID = 23;
    Tell(NetMsgDef::S_FUNCTION_OPEN, opened);
    // Function 21 is open through the list and 23 through this message, so no next one is left and
    // the answer is 0.
    EXPECT_EQ(std::pair(functions.NextOpenFunc(), functions.GetFunctionListById(23)), std::pair(0, 0));
    Run("assert(Q.PlayerData.Instance.FuncData:IsFunctionOpen(Q.FunctionType.Vitality)) "
        "assert(Q.FunctionType.RedEquip == 403)");
}

TEST_F(Growth, InspectionShowsOnlyRequestedPlayer) {
    BeginWithTables("t_equip = {[9] = {pos = 0}}");
    OtherPlayerData& other = OtherPlayerData::Instance();
    other.SendInfoQueryRequest(7, INFO_TYPE_BASIC);
    MsgData_sOtherHumanBSInfoRet basic;
    basic.RoleID = 7;
    basic.Prof = 2;
    // The three highest bits are flags, here 1, 0 and 1, and the level is in the bits below. As an
    // int32_t the number is negative, so the flags have to be masked off before the level is 5.
    basic.VIPLevel = static_cast<int32_t>(0xa0000005);
    basic.ItemEquipCount = 1;
    basic.ItemEquipList = {engine::New<MsgData_sOtherHumanItemEquipVO>()};
    basic.ItemEquipList[0]->TID = 9;
    Tell(NetMsgDef::S_OTHER_PLAYER_BASE, basic);
    EXPECT_EQ(other.BasicInfo->VIPLevel, 5);
    EXPECT_THAT(other.VIPState, ElementsAre(true, false, true));
    EXPECT_EQ(std::tuple(other.GetEquipID(0), other.GetEquipID(1), other.Prof()), std::tuple(9, 0, 2));
    // Asking for more about the same player keeps what is known of him. Asking for another one
    // drops it at once, and the getters then return 0.
    other.SendInfoQueryRequest(7, INFO_TYPE_MOUNT);
    EXPECT_TRUE(other.BasicInfo);
    other.SendInfoQueryRequest(8, INFO_TYPE_BASIC);
    EXPECT_EQ(std::tuple(other.Prof(), other.GetDressModelID(), other.GetWeaponModelID()), std::tuple(0, 0, 0));
    Tell(NetMsgDef::S_OTHER_PLAYER_BASE, basic);
    EXPECT_FALSE(other.BasicInfo) << "that answer came too late";
}

}  // namespace
}  // namespace QEND
