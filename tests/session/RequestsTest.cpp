// The messages that the server gets for the requests of scripts.
#include "actor/ActorCasts.h"
#include "actor/ActorMgr.h"
#include "combat/AutoAIMgr.h"
#include "config/ClientSetting.h"
#include "data/PlayerData.h"
#include "data/SecretDuplDataMgr.h"
#include "motion/MoveDispatcher.h"
#include "net/Send.h"
#include "net/msg/Growth.h"
#include "net/msg/Item.h"
#include "net/msg/Login.h"
#include "net/msg/SceneObject.h"
#include "net/msg/Skill.h"
#include "scene/MapMgr.h"
#include "session/GmMgr.h"
#include "session/OnlineSession.h"
#include "ui/UISwitchScene.h"
#include "update/CVersionManager.h"

namespace QEND {

// An item of the bag, as scripts have it.
struct BagItem : engine::Record {
    // Describes the constructor and the field to the script runtime; without them Lua could
    // neither create an item nor set its UID.
    static void Describe(engine::Type<BagItem>& type) { type.Constructor<>().Fields<&BagItem::UID>(); }
    int64_t UID = 0;
};

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Turns every request that reaches the sample server into one line of text, so that the tests can
// compare whole requests. A test must call Connect before TakeRequests, which waits for the
// server.
class Requests : public OnlineSession {
protected:
    Requests() {
        // Must happen before a script uses Q.BagItem.
        runtime.Types().Add<BagItem>();
        world.onRequest = [this](int16_t cmd, const MsgData* request) {
            // Heartbeats come by the clock and not by a call, so they would turn up at random
            // among the expected requests.
            if (cmd == NetMsgDef::C_HEART_BEAT) return;
            std::string text = request ? request->ToText() : "";
            // The text begins with the record's name, which is cut off in front of the space. The
            // space stays as separator, so number and rest give "3004 SrcX=1 ...". Without fields
            // or without a record only the number remains, as in "2032".
            size_t fields = text.find(' ');  // behind the record's name
            sent.push_back(std::to_string(cmd) + (fields == text.npos ? "" : text.substr(fields)));
            // The text hides these fields, so their real content is collected separately.
            if (auto* login = dynamic_cast<const MsgData_cLogin*>(request))
                secrets += login->Exts.Str() + login->Sign.Str();
            if (auto* device = dynamic_cast<const MsgData_cDeviceTokenInfo*>(request))
                secrets += device->m_szToken.Str();
        };
    }
    // Returns the requests that the server has received since the last call.
    std::vector<std::string> TakeRequests() {
        // Serves as an end mark. Requests of one connection arrive in the order in which they were
        // sent, so once 2906 is the last entry, everything sent before has arrived too.
        Send<MsgData_cLeaveGame>();
        EXPECT_TRUE(Until([&] { return !sent.empty() && sent.back() == "2906"; }));
        // Removes the mark. The list can be empty if the wait has failed, and pop_back on an empty
        // vector is undefined.
        if (!sent.empty()) sent.pop_back();
        return std::exchange(sent, {});
    }

    std::vector<std::string> sent;
    std::string secrets;  // the fields that `sent` shows as "***"
};

struct Case {
    // Lua text that the test puts behind "game:". It may use the helpers Item and Points, which
    // the test defines first.
    const char* call;
    // The message's number and then its fields in the record's order, including those that the
    // client fills in itself.
    const char* received;
};

// Many rows show values that the caller doesn't pass. Counts come from the lists: {8, 9} gives
// TargetCount=2, and a missing list gives 0. Sizes are in bytes: "明" has three in UTF-8, so
// PidSize=3. Other rows show arguments that aren't sent, as in SendReqBreakSkill, where only the
// first of four arrives. The mail id 9007199254740993 is 2^53 + 1, which a double can't hold, so
// it would arrive changed if it were passed as a floating-point number. SendEquipDecompose takes
// items as well as plain ids.
constexpr Case cases[] = {
    {R"(SendReqcLogin("anna", "pc", "game", 4294967295, 5, 1, "e", "s", "m", "1.0", "c"))",
     R"(1001 Account="anna" Platform="pc" GameName="game" ServerID=4294967295 ClientTime=5 IsAdult=1 Exts=*** Sign=*** Mac="m" Version="1.0" Channel="c")"},
    {"SendReqLogout()", "1903 AccountGUID=0"},
    {R"(SendReqGetRechargeorder(1, 2, 3, "明", ""))",
     R"(2915 ItemID=1 ItemNum=2 ServerID=3 PidSize=3 ServerNameSize=0 Pid="明" ServerName="")"},
    {R"(SendReqGetRechargeorder_VORKEL(1, 2, 3, "p", "name"))",
     R"(2925 ItemID=1 ItemNum=2 ServerID=3 PidSize=1 ServerNameSize=4 Pid="p" ServerName="name")"},
    {"SendReqMainPlayerEnterScene(1)", "3003 InitGame=1"},
    {"SendReqDianfengInfo()", "3646"},
    {"SendReqDianfengSave({Points(1, 2), Points(3, 4)})", "3644 ListSize=2 Data=[{ID=1 Num=2}, {ID=3 Num=4}]"},
    {"SendReqDianfengReset(2)", "3645 Type=2"},
    {"SendReqMoveTo(1, 2, 3, 4)", "3004 SrcX=1 SrcY=2 DestX=3 DestY=4"},
    {"SendReqChangeDir(1.5)", "3036 Dir=1.5"},
    {"SendReqMoveStop(1, 2, 3)", "3006 StopX=1 StopY=2 Dir=3"},
    {"SendReqCastSkill(1, 2, 3.5, 4.5, 5.5, 6.5, 7.5, {8, 9})",
     "3050 SkillID=1 TargetID=2 PosX=3.5 PosY=4.5 SelfPosX=5.5 SelfPosY=6.5 Dir=7.5 TargetCount=2 TargetList=[8, 9]"},
    {"SendReqCastSkill(1, 0, 0, 0, 0, 0, 0)",
     "3050 SkillID=1 TargetID=0 PosX=0 PosY=0 SelfPosX=0 SelfPosY=0 Dir=0 TargetCount=0 TargetList=[]"},
    {"SendReqBreakSkill(1, 2, 3, 4)", "3056 SkillID=1"},
    {"SendReqRevive(1, 2)", "3077 ReviveType=1 MoneyType=2"},
    {"SendReqPickUpItem({3, 4})", "3076 DataSize=2 IDs=[3, 4]"},
    {"DoTeleport(1, 2, 3, 4)", "3200 Type=1 MapID=2 X=3 Y=4"},
    {"SendReqMagicKeyDecompose({Item(7), Item(8)})", "3655 count=2 items=[{id=7}, {id=8}]"},
    {"SendMagkicKeyStarLevelUp(1)", "3735 guid=1"},
    {"SendMakeMagicKey(1, 2, 3, 4)", "3623 MakeOrder=1 MakeCount=2 bindFlag=3 IsVIP=4"},
    {"SendTrainMagicKey(1, 2)", "3626 guid=1 count=1 items=[{TrainDanguid=2 TrainDanNum=1}]"},
    {"SendRequestMagicKeySkillLingWu(1, 2, {3, 4})",
     "3879 magickId=1 itemID=2 count=2 items=[{indexNum=3}, {indexNum=4}]"},
    {"SendReqMagicKeyGodInset(1, 2, 3)", "3708 guid=1 magicGuid=2 type=3"},
    {"SendReqStoneInfo()", "3738"},
    {"SendReqStoneSlotOpen(1)", "3739 Pos=1"},
    {"SendReqStoneInset(1, 2, 3)", "3610 Pos=1 Guid=2 Type=3"},
    {"SendReqStoneLvUp(1)", "3157 ID=1 AutoBuy=0"},
    {"SendReqItemCompose(1, 2, 3)", "3204 ID=1 Type=2 Count=3"},
    {"SendReqHongyanAct(1, 2)", "3754 ID=1 Type=2"},
    {"SendReqHongyanFight(1, 2)", "3755 ID=1 State=2"},
    {"SendReqBeautyWomanUseAtt(1)", "3804 ID=1"},
    {"SendReqDominateRoute()", "3390"},
    {"SendReqDominateRouteChallenge(1)", "3392 id=1"},
    {"SendReqDominateRouteQuit()", "3393"},
    {"SendReqDominateRouteRequestReward(1)", "3394 id=1"},
    {"SendReqDominateRouteWipe(1, 2)", "3395 id=1 num=2"},
    {"SendReqEnterPersonalBoss(1)", "3561 id=1"},
    {"SendReqQuitPersonalBoss()", "3562"},
    {"SendReqPersonBossOneKeySweep()", "4021"},
    {"SendReqPersonalBossLoading()", "3568"},
    {"SendReqGetMailList()", "2032"},
    {"SendReqOpenMail(9007199254740993)", "2033 id=9007199254740993"},
    {"SendReqGetMailItem({1, 2})", "2034 count=2 items=[{id=1}, {id=2}]"},
    {"SendReqDelMail({})", "2035 count=0 items=[]"},
    {"SendReqWaterDungeonEnter()", "3439"},
    {"SendReqWaterDungeonExit()", "3440"},
    {"SendReqWaterDungeonInfo()", "3434"},
    {"SendReqOpenNode(1)", "3666 id=1"},
    {"SendReqSimpleSecrectDuplInfo()", "3627"},
    {"SendReqEnterSimpleSecrectDupl(1, 2, 3)", "3628 id=1 itemId=2 enterType=3"},
    {"SendReqExitSimpleSecrectDupl()", "3641"},
    {"SendReqBuySecrectDuplTili(1)", "3642 type=1"},
    {"SendReqJiHuoSecrectDupl(1, 2)", "3643 stepid=1 id=2"},
    {"SendReqSecretDungeonSweep(7, 3)", "3967 id=7 num=3"},
    {"SendReqSecretDungeonSweepReward(1)", "3968 id=1"},
    {"SendCreateRoom(5)", "2156 dungeonIndex=5 gloryLevelLimit=0 attrLimit=0 autoStart=1"},
    {"SendReqRoomStart()", "2163"},
    {"SendSecretTeamHeadNoticePrepare()", "2289"},
    {"SendSecretTeamStart(8)", "2907 dungeonID=8"},
    {"SendUpdateTeamTarget(1)", "2908 teamTargetID=1"},
    {"SendUpdateTeamLimit(1, 2)", "2909 teamTargetID=1000 powerLimit=1 gloryLevelLimit=2"},
    {"SendEnterTeamDungeonRequest(1, 2)", "2246 Prepare=1 Type=2"},
    {"SendEnterTreasureDupl(1)", "4940 id=1"},
    {"SendQuitTreasureDupl()", "4941"},
    {"SendReqFindTreasure(1)", "3476 quality=1"},
    {"SendReqFindTreasureCancel()", "3477"},
    {"SendReqFindTreasureCollect()", "3478"},
    {"SendReqTreasureAddTime(1, 2)", "3676 id=1 count=2"},
    {"SendQueryMonsterByPosition(1, 2)", "4939 x=1 y=2"},
    {"SendEquipInherit(1, 2, 3)", "3148 srcid=1 tarid=2 autoBuy=3"},
    {"SendEquipPeiYang(1)", "3850 id=1"},
    {"SendEquipPeiYangSet(1)", "3851 id=1"},
    {"SendEquipPosLevelUp(1, 2, 3)", "3690 pos=1 keepLvl=2 autobuy=3"},
    {"SendEquipPosStarLevelUp(1, 2)", "4956 pos=1 autobuy=2"},
    {"SendReqStarSelect(1)", "4986 star=1"},
    {"SendEquipDecompose({Item(1), Item(2)})", "3388 count=2 items=[{guid=1}, {guid=2}]"},
    {"SendEquipDecompose({3})", "3388 count=1 items=[{guid=3}]"},
    {"SendReqStaticTrigger(1)", "3070 cID=1"},
    {"SendStatueServer()", "2960"},
    {R"(SendDeviceTokenInfo("0123456789"))", "2951 m_szToken=***"},
};

TEST_F(Requests, TakeTheirArgumentsInOrder) {
    Connect();
    // Defined once as globals, since each call below runs as a script of its own.
    Run(R"(
        function Item(id) local item = Q.BagItem() item.UID = id return item end
        function Points(id, num) local points = Q.DianfengInfo_Attr() points.ID, points.Num = id, num return points end
    )");
    // Requests are collected after every call, so a call that sends nothing, or twice, fails at
    // its own row.
    for (const auto& [call, received] : cases) {
        Run(std::string("game:") + call);
        EXPECT_THAT(TakeRequests(), ElementsAre(received)) << call;
    }
    // "e" and "s" are Exts and Sign of the login row, followed by the token of the last row, in
    // the order of the table.
    EXPECT_EQ(secrets, "es0123456789");
    // Left behind by the row with SendSecretTeamStart(8), which remembers the dungeon besides
    // sending it.
    EXPECT_EQ(SecretDuplDataMgr::Instance().EnterTeamID, 8);
}

TEST_F(Requests, NativeCodeSendsRecords) {
    Connect();
    // The arguments fill the record's fields in their order.
    Send<MsgData_cMoveTo>(1, 2, 3, 4);
    // Only the list is passed; DataSize=2 is derived from it.
    Send<MsgData_cPickUpItem>(std::vector<int64_t>{5, 6});
    // A message without fields is sent by its id alone.
    Send(NetMsgDef::C_GetMailList);
    // The length is added by the client: "/createitem/5/1" has 11 + 2 + 2 = 15 characters.
    GmMgr::SendGMCommand(7, "/createitem/5/1");
    EXPECT_THAT(TakeRequests(), ElementsAre("3004 SrcX=1 SrcY=2 DestX=3 DestY=4", "3076 DataSize=2 IDs=[5, 6]", "2032",
                                            "2910 uid=7 length=15 command=\"/createitem/5/1\""));
}

TEST_F(Requests, InvalidArgumentsSendNothing) {
    Connect();
    // Too few arguments, too many, a surplus one hidden behind nils, a missing list, a list with a
    // wrong element, and a text where a number belongs. Each must fail before anything is sent.
    for (const char* call : {"SendReqOpenMail()", "SendReqOpenMail(1, 2)", "SendReqOpenMail(1, nil, nil, nil, {})",
                             "SendReqDelMail()", "SendReqDelMail({'x'})", "SendReqMoveTo(1, 2, 3, 'x')"})
        EXPECT_THROW(Run(std::string("game:") + call), engine::ScriptError) << call;
    // Drops whatever the failed scripts have logged, so that the count below covers only the three
    // calls that follow.
    log.Take();
    auto& game = NetLogicGame::Instance();
    // Called directly from C++, a text too long for its field throws nothing: each of the three
    // calls logs one problem and sends no request.
    game.SendDeviceTokenInfo(std::string(65, 'x'));
    game.SendReqGetRechargeorder(1, 1, 1, std::string(128, 'x'), "s");
    game.SendReqGetRechargeorder_VORKEL(1, 1, 1, "p", std::string(300, 'x'));
    EXPECT_EQ(Problems().size(), 3u);
    EXPECT_THAT(TakeRequests(), IsEmpty());
}

TEST_F(Requests, TooLongTextsLeaveFieldEmpty) {
    FixedText<64> field;
    // Exactly 64 bytes still fit, so the field needs no room for a closing zero.
    NetLogicGame::str2Bytes(std::string(64, 'x'), field);
    EXPECT_EQ(field.View().size(), 64u);
    // Emptied by hand, because a refused text leaves the former content in place.
    field = {};
    EXPECT_THAT(Problems(), IsEmpty());
    std::string chinese;
    // The limit counts bytes and not characters: 22 characters of three bytes each are 66, two
    // more than fit.
    for (int i = 0; i < 22; ++i) chinese += "明";  // 66 bytes
    NetLogicGame::str2Bytes(chinese, field);
    EXPECT_TRUE(field.empty());
    EXPECT_THAT(Problems(), ElementsAre("E 协议参数超过长度"));
}

TEST_F(Requests, CastSendsAtMost127Targets) {
    Connect();
    int8_t count = 0;
    size_t targets = 0;
    // Replaces the fixture's callback, so `sent` stays empty and TakeRequests can't be used in
    // this test.
    world.onRequest = [&](int16_t, const MsgData* request) {
        if (auto* cast = dynamic_cast<const MsgData_cCastMagic*>(request))
            count = cast->TargetCount, targets = cast->TargetList.size();
    };
    // Of 200 targets 127 are sent, the largest value of an int8_t like `count`. List and count
    // must be cut alike, or the receiver would read the record wrongly.
    NetLogicGame::Instance().SendReqCastSkill(1, 2, 3, 4, 5, 6, 7, std::vector<int64_t>(200, 8));
    // The count starts at 0, so any other value shows that the cast has arrived.
    ASSERT_TRUE(Until([&] { return count != 0; }));
    EXPECT_EQ(count, 127);
    EXPECT_EQ(targets, 127u);
}

// --- Teleports and portals

class Teleports : public Requests {
protected:
    // The player stands in map 1001, so a teleport to 1001 stays within the map, while 1002 leads
    // to another one.
    Teleports() {
        player = runtime.Create("player")->AddComponent<PlayerObj>();
        CoreEntry::gActorMgr()->MainPlayer = player;
        MapMgr::Instance().EnterMapId = 1001;
    }
    // Returns the tips that the fixture's Common.ShowTips has collected, and clears them for the
    // next check.
    std::vector<std::string> Tips() {
        auto shown = Global<std::vector<std::string>>("tips");
        Run("tips = {}");
        return shown;
    }
    engine::Ref<PlayerObj> player;
};

// Goes through one life of a teleport: refused, started, given up for lack of an answer, ended by
// a closed connection, and not started without one.
TEST_F(Teleports, StartOnlyWhenAllowedAndEndWithoutAnswer) {
    Connect();
    CoreEntry::gAutoAIMgr()->SetAutoFight(true);
    // From 0.1 to 4 it is only 3.9, which is too near for a teleport within the map. The height of
    // 50 must not count, or the distance would be far above the limit.
    player->GetTransform().SetPosition({0.1f, 50, 0});
    Run("game:SendTeleportRequest(1, 1001, 4, 0)");
    EXPECT_THAT(Tips(), ElementsAre("CS.NetLogicGame.320.0"));
    // A refused request must not stop the automatic fight; only a teleport that starts does so.
    EXPECT_TRUE(CoreEntry::gAutoAIMgr()->AutoFight());
    // The distance doesn't matter for another map, but this state forbids leaving.
    PlayerData::Instance().BaseAttr->SetUnitBit(UNIT_BIT_IN_PK, true);
    Run("game:SendTeleportRequest(1, 1002, 4, 0)");
    EXPECT_THAT(Tips(), ElementsAre("CS.NetLogicGame.311.0"));
    EXPECT_THAT(TakeRequests(), IsEmpty());

    PlayerData::Instance().BaseAttr->SetUnitBit(UNIT_BIT_IN_PK, false);
    player->GetTransform().SetPosition({0, 50, 0});
    player->Casts().RunsToAttack = true;
    Run("game:SendTeleportRequest(1, 1001, 4, 0)");  // exactly four away
    EXPECT_FALSE(player->Casts().RunsToAttack) << "he would run back";
    EXPECT_TRUE(MoveDispatcher::Instance().IsTeleporting());
    EXPECT_FALSE(CoreEntry::gAutoAIMgr()->AutoFight());
    EXPECT_THAT(TakeRequests(), ElementsAre("3200 Type=1 MapID=1001 X=4 Y=0"));
    EXPECT_THAT(Tips(), IsEmpty());

    // 60 frames of 0.1 seconds make 6 seconds, after which the client stops waiting for the
    // answer.
    for (int i = 0; i < 60; ++i) Frame();
    EXPECT_FALSE(MoveDispatcher::Instance().IsTeleporting()) << "the answer is lost";
    // Shows that giving up leaves nothing behind that would block the next request.
    Run("game:SendTeleportRequest(1, 1001, 4, 0)");
    EXPECT_TRUE(MoveDispatcher::Instance().IsTeleporting());

    NetLogicGame::Instance().onConnectedCloseGame();
    EXPECT_FALSE(MoveDispatcher::Instance().IsTeleporting()) << "no answer will come";
    CoreEntry::netMgr()->forceClose();
    // With the connection closed the request can't be sent, so the client must not begin to wait
    // for its answer.
    Run("game:SendTeleportRequest(1, 1002, 4, 0)");
    EXPECT_FALSE(MoveDispatcher::Instance().IsTeleporting());
}

TEST_F(Teleports, ReviewVersionAsksForConfirmation) {
    Connect();
    // The question appears because the client's version equals the one set in the next line.
    ClientSetting::Instance().ReloadBackParam("version=1.0");
    CVersionManager::SetReviewVersion("1.0");
    auto& question = UISwitchScene::Instance();
    // The second request takes the place of the first while the question is still open, so only
    // type 2 is sent.
    Run("game:SendTeleportRequest(1, 1002, 4, 5) game:SendTeleportRequest(2, 1002, 6, 7)");
    question.OnClickOK();
    // The first click has used up the request; a second one must not send it again.
    question.OnClickOK();
    EXPECT_THAT(TakeRequests(), ElementsAre("3200 Type=2 MapID=1002 X=6 Y=7"));
    Run("game:SendReqStaticTrigger(1) game:SendReqStaticTrigger(2)");
    // Cancelling drops the pending request, so the click on OK afterwards finds nothing to send.
    question.OnClickCancel();
    question.OnClickOK();
    EXPECT_THAT(TakeRequests(), IsEmpty());
    // A new request after a cancelled one asks again and is sent once confirmed.
    Run("game:SendReqStaticTrigger(3)");
    question.OnClickOK();
    EXPECT_THAT(TakeRequests(), ElementsAre("3070 cID=3"));
}

}  // namespace
}  // namespace QEND
