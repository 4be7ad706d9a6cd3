// The client's data on dungeons, and the arena: its lists, and its fights, whether the server or the client carries
// them out.
#include <cstdlib>
#include <ctime>

#include "actor/ActorMgr.h"
#include "actor/OtherPlayer.h"
#include "combat/ArenaMgr.h"
#include "combat/DamageParam.h"
#include "core/EventNames.h"
#include "data/BossFuBenDataMgr.h"
#include "data/DungeonMgr.h"
#include "data/ExpFuBenDataMgr.h"
#include "data/Hub.h"
#include "data/LevelFuBenDataMgr.h"
#include "data/MainRole.h"
#include "data/ResLevelData.h"
#include "data/SecretDuplDataMgr.h"
#include "data/TaskMgr.h"
#include "data/TongJiMgr.h"
#include "data/TreasureFuBenDataMgr.h"
#include "engine/text/Format.h"
#include "net/msg/Player.h"

namespace QEND {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class Dungeons : public Hub {
protected:
    // Builds an empty message of the type that belongs to the command, lets the caller fill it in,
    // and delivers it like an answer of the server. Fields that fill leaves alone keep their
    // defaults.
    template <class M, class F>
    void ServerSends(MsgId<M> cmd, F&& fill) {
        M msg;
        fill(msg);
        Tell(cmd, msg);
    }
};

TEST_F(Dungeons, RefusedEntryKeepsCurrentDungeon) {
    Run("t_zhiyuanfb = {[20001] = {daliyNum = 5}}");
    Begin();
    // Pairs the server's answer for one kind of dungeon with a way to read which dungeon its
    // manager holds as current, so that one loop can check all five.
    struct Entry {
        const char* what;
        std::function<void(int32_t result, int32_t id)> answer;
        std::function<int32_t()> currentDungeon;
    };
    // The message argument serves only to name the type M. The returned function captures the
    // command by value, because it is called long after this lambda has returned.
    auto answer = [this]<class M>(MsgId<M> cmd, M) {
        return [this, cmd](int32_t result, int32_t id) {
            M msg;
            // The messages spell their fields either Result and ID or result and id. The choice is
            // made at compile time, so the branch that does not fit the type is never compiled for
            // it.
            if constexpr (requires { msg.Result; }) {
                msg.Result = result;
                msg.ID = id;
            } else {
                msg.result = result;
                msg.id = id;
            }
            Tell(cmd, msg);
        };
    };
    const Entry entries[] = {
        {"stage", answer(NetMsgDef::S_BackDominateRouteChallenge, MsgData_sBackDominateRouteChallenge()),
         [] { return LevelFuBenDataMgr::Instance().EnterId; }},
        {"boss", answer(NetMsgDef::S_BackEnterResultPersonalBoss, MsgData_sBackEnterResultPersonalBoss()),
         [] { return BossFuBenDataMgr::Instance().EnterId; }},
        {"secret", answer(NetMsgDef::S_ResEnterSimpleSecrectDupl, MsgData_sResEnterSimpleSecrectDupl()),
         [] { return SecretDuplDataMgr::Instance().EnterID; }},
        {"treasure", answer(NetMsgDef::S_EnterTreasureDupl, MsgData_sEnterTreasureDupl()),
         [] { return TreasureFuBenDataMgr::Instance().EnterId; }},
        {"resources", answer(NetMsgDef::S_RESLEVEL_CHALLENGE, MsgData_sBackZhiYuanFbChallenge()),
         [] { return ResLevelData::Instance().mCurID; }},
    };
    for (const auto& entry : entries) {
        // Result 0 admits the player and any dungeon ID is then taken over. The refusal that
        // follows names dungeon 8, but 7 has to remain.
        entry.answer(0, 7);
        EXPECT_EQ(entry.currentDungeon(), 7) << entry.what;
        entry.answer(1, 8);
        EXPECT_EQ(entry.currentDungeon(), 7) << entry.what;
    }
    // The managers outlive a logout, so the cleanup event has to reset each of them to 0.
    CoreEntry::gEventMgr()->TriggerEvent(GE_CLEANUP_USER_DATA);
    for (const auto& entry : entries) EXPECT_EQ(entry.currentDungeon(), 0) << entry.what;
}

TEST_F(Dungeons, StagesDropsAndTimersAreTracked) {
    Begin();
    LevelFuBenDataMgr& stages = LevelFuBenDataMgr::Instance();
    // Two stages with 2 entries each add up to an enterNum of 4.
    for (int32_t id : {1, 2}) {
        ServerSends<MsgData_sDominateRouteUpDate>(NetMsgDef::S_DominateRouteUpDate, [&](auto& msg) {
            msg.id = id;
            msg.num = 2;
        });
    }
    EXPECT_EQ(stages.enterNum, 4);
    // The end message is given no stage. The rating is stored under EnterId, which therefore has
    // to be set before the message arrives.
    stages.EnterId = 3;
    ServerSends<MsgData_sBackDominateRouteEnd>(NetMsgDef::S_BackDominateRouteEnd, [](auto& msg) { msg.level = 5; });
    EXPECT_EQ(stages.mStage[3]->Evaluate, 5);

    BossFuBenDataMgr& bosses = BossFuBenDataMgr::Instance();
    // Asking for an unknown stage yields a stand-by record with -1 entries left, and must not add
    // it to the map as a side effect.
    EXPECT_EQ(bosses.GetStagevo(4)->leftNum, -1);
    EXPECT_TRUE(bosses.mStage.empty());
    bosses.EnterId = 4;
    for (auto [item, count] : {std::pair(2001, 1), std::pair(2002, 2), std::pair(2001, 3)})
        bosses.OnDropItem(GE_CC_PersonalBossList, IntParameter(item, count).Get());
    // Counts of the same item are added up: 2001 drops once and then three times, which gives 4.
    // Items are separated by "#".
    EXPECT_EQ(bosses.DropItemToString(), "2001,4#2002,2");
    // Entering a dungeon again starts with an empty list of drops.
    ServerSends<MsgData_sBackEnterResultPersonalBoss>(NetMsgDef::S_BackEnterResultPersonalBoss, [](auto&) {});
    EXPECT_EQ(bosses.DropItemToString(), "");

    PersonalBossVO boss;
    boss.remainTime = 60;
    // Part of a second counts as a whole one: after 59.6 of 60 seconds 0.4 are left, which reads
    // as 1. Once the time is over the result is 0 and not negative.
    for (auto [passed, left] : {std::pair(59.6, 1), std::pair(61.0, 0)}) {
        int32_t remaining = -1;
        engine::DateTime now;
        do {  // again when the machine was busy meanwhile
            // The start time and the check for delays use the same clock reading. A delay of up to
            // 0.3 seconds is harmless, since 59.6 + 0.3 = 59.9 still leaves 1 second after
            // rounding up.
            boss.date = now = engine::DateTime::LocalNow();
            boss.date.ticks -= static_cast<int64_t>(passed * engine::DateTime::ticksPerSecond);
            remaining = boss.GetRemainTime();
        } while (engine::DateTime::LocalNow() - now > 0.3);
        EXPECT_EQ(remaining, left);
    }
    WaterDungeonInfo& waves = *ExpFuBenDataMgr::Instance().mInfo;
    waves.SetTimeLeft(30);
    // 59 steps of half a second are 29.5 seconds, so half a second remains and is shown as 1.
    for (int i = 0; i < 59; ++i) runtime.Step(0.5);
    EXPECT_EQ(waves.rightTime(), 1);
    for (int i = 0; i < 10; ++i) {  // a new time counts from now on, whatever part of a second has passed
        runtime.Step(1 / 60.0);
        waves.SetTimeLeft(30);
        EXPECT_EQ(waves.rightTime(), 30);
    }

    // Scripts can't remove the records into which the server's answers are written.
    Run("kept = not pcall(function() Q.ExpFuBenDataMgr.Instance.Info = nil end)"
        " and not pcall(function() Q.TongJiMgr.Instance.info = nil end)"
        " and pcall(function() Q.DungeonMgr.Instance.questRsp = nil end)");
    // The first two records must refuse nil, while questRsp may be set to nil by a script.
    EXPECT_TRUE(Global<bool>("kept"));

    SecretDuplDataMgr& secret = SecretDuplDataMgr::Instance();
    requests.clear();
    // Three calls in a row lead to a single request. Release() forgets that it was sent, so the
    // next call sends the second one. Until() is needed because requests may take a moment to
    // arrive.
    for (int i = 0; i < 3; ++i) secret.SendInitDataInfo();
    secret.Release();
    secret.SendInitDataInfo();
    EXPECT_TRUE(Until([&] { return requests.size() == 2; }));
}

TEST_F(Dungeons, DaylightSavingKeepsWaitingTimes) {
    // The clocks go forward half an hour before now, which is between the start of the waiting
    // time an hour ago and the present.
    const std::time_t now = std::time(nullptr), begins = now - 1800;
    std::tm at{};
    gmtime_r(&begins, &at);
    const char* before = std::getenv("TZ");
    // The text is copied because the pointer from getenv may become invalid with the next setenv.
    // Afterwards the pointer only tells whether TZ was set at all.
    const std::string zone = before ? before : "";
    // A zone in the POSIX notation: AAA equals UTC, and BBB is one hour ahead of it. The days
    // count from 0 like tm_yday, and the start is given in AAA time, which is why gmtime_r fits.
    // Summer time ends about 180 days later, wrapping round at the end of the year.
    const std::string summer = engine::Format("AAA0BBB-1,{0}/{1}:{2}:{3},{4}/0", at.tm_yday, at.tm_hour, at.tm_min,
                                              at.tm_sec, (at.tm_yday + 180) % 365);
    setenv("TZ", summer.c_str(), 1);
    tzset();
    PersonalBossVO boss;
    boss.remainTime = 7200;
    boss.date = engine::DateTime::LocalFromUnix(now - 3600);
    // One real hour of two has passed, so 3600 seconds are left. The local clock has moved by two
    // hours, and a plain difference of local times would give 0.
    EXPECT_NEAR(boss.GetRemainTime(), 3600, 60);
    // The same times again for the other manager, which computes its waiting time from fields of
    // its own.
    TongJiMgr& wanted = TongJiMgr::Instance();
    wanted.leftTime = boss.remainTime;
    wanted.NowTime = boss.date;
    EXPECT_NEAR(wanted.GetCurLeftTime(), 3600, 60);
    // The zone belongs to the whole process, so it has to be restored for the tests that run
    // later. A variable that did not exist before is removed rather than set to an empty text.
    before ? setenv("TZ", zone.c_str(), 1) : unsetenv("TZ");
    tzset();
}

TEST_F(Dungeons, OnlyWonResourceStagesUseUpEntries) {
    Run("t_zhiyuanfb = {[20001] = {daliyNum = 5}, [20002] = {daliyNum = 5}}");
    Begin();
    ResLevelData& levels = ResLevelData::Instance();
    ServerSends<MsgData_sZhiYuanFbData>(NetMsgDef::S_RESLEVEL_INIT, [](auto& msg) {
        // Each number packs two counts: the low four bits are the entries used and the rest the
        // entries bought. 18 = 1 * 16 + 2 means 2 used and 1 bought, and 33 = 2 * 16 + 1 means 1
        // used and 2 bought. The unreadable "x" is skipped and takes up no chapter, so 33 belongs
        // to chapter 3.
        std::ranges::copy(std::string_view("3, 18,x,33"), msg.EnterNumList.begin());
        for (auto& each : msg.VeilList) each = engine::New<MsgData_sVeilvo>();
        msg.StageList.push_back(engine::New<MsgData_sStagevo>());
        msg.StageList.front()->ID = 20001;
        msg.StageList.front()->Num = 7;
        // The count is sent apart from the list and has to agree with its length.
        msg.StageListCount = 1;
    });
    auto used = [&] {
        return std::vector{levels.GetChapterNumber(1), levels.GetChapterNumber(2), levels.GetChapterNumber(3)};
    };
    EXPECT_THAT(used(), ElementsAre(3, 2, 1));
    EXPECT_EQ(levels.GetChapterBuyNumber(3), 2);
    // Chapter 4 has no number in the list and chapter 0 does not exist. Both read as 0.
    EXPECT_EQ(levels.GetChapterBuyNumber(4) + levels.GetChapterBuyNumber(0), 0);
    EXPECT_EQ(levels.GetStateNumber(20001) + levels.GetStateNumber(20002), 0);
    EXPECT_EQ(levels.GetCfgAllNum(), 5);
    // The chapter is the stage divided by 10000. 9999 and 40001 lead to the chapters 0 and 4,
    // which are ignored, and only 20001 raises chapter 2, from 2 to 4.
    for (int32_t stage : {9999, 20001, 40001}) levels.SubChapterNumber(stage, 2);
    EXPECT_THAT(used(), ElementsAre(3, 4, 1));

    // Only a win uses up an entry. GE_RESLEVEL_END says whether the stage had no rating before.
    struct {
        // The last two columns are the expected results. The lost fight leaves the 4 used entries
        // and gives no rating, so the win after it is still the first one. The second win finds a
        // rating and reports 0.
        int32_t result, level, used, first;
    } fights[] = {{0, 0, 4, 1}, {1, 2, 5, 1}, {1, 3, 6, 0}};
    for (const auto& fight : fights) {
        // The end of a fight resets the current stage to 0, so it has to be set again for each
        // fight.
        levels.mCurID = 20002;
        MsgData_sBackZhiYuanFbEnd end;
        end.Result = fight.result;
        end.Level = fight.level;
        int32_t first = -1;
        CoreEntry::gEventMgr()->AddListener(
            GE_RESLEVEL_END, [&](GameEvent, EventParameter* parameter) { first = parameter->intParameter2; });
        Tell(NetMsgDef::S_RESLEVEL_END, end);
        EXPECT_EQ(first, fight.first);
        EXPECT_EQ(levels.GetChapterNumber(2), fight.used);
        EXPECT_EQ(levels.mCurID, 0);
    }
    Run("levels = Q.PlayerData.Instance.ResLevelData\n"
        "seen = levels.IsInit and levels.StageInfo[20002].Evaluate == 3 and levels:GetMainConfig(20001).daliyNum == 5");
    EXPECT_TRUE(Global<bool>("seen"));
}

TEST_F(Dungeons, MonstersAreStoredOnceAndStateFollowsServer) {
    Begin();
    DungeonMgr& dungeons = DungeonMgr::Instance();
    auto monster = engine::New<MsgData_sSceneObjectEnterMonster>();
    dungeons.AddMonster(monster);
    // The same monster may be reported twice. It is stored once, so that a single removal by its
    // Guid is enough.
    dungeons.AddMonster(monster);
    EXPECT_EQ(dungeons.monsterList.size(), 1u);
    dungeons.RemoveMonster(monster->Guid);
    EXPECT_TRUE(dungeons.monsterList.empty());

    dungeons.Send_CS_EnterDungeonQuest(1005);
    // The dungeon is noted when the request is sent, before any answer of the server.
    EXPECT_EQ(dungeons.curFbId, 1005);
    // The state decides which kind of task is running: only state 1 leads to type 1 here.
    for (auto [state, type] : {std::pair(2, 0), std::pair(1, 1)}) {
        ServerSends<MsgData_sDungeonQuestStateUpdate>(NetMsgDef::S_DungeonQuestStateUpdate,
                                                      [&](auto& msg) { msg.state = static_cast<uint8_t>(state); });
        EXPECT_EQ(dungeons.questRsp->state, state);
        EXPECT_EQ(TaskMgr::RunTaskType(), type);
    }

    // The refusal comes first, while FbType is still 0. In the other order the 2 of the accepted
    // challenge would hide whether a refusal changes anything.
    for (int8_t result : {int8_t{1}, int8_t{0}}) {
        ServerSends<MsgData_sChallLingShouMuDi>(NetMsgDef::S_ChallLingShouMuDi,
                                                [&](auto& msg) { msg.result = result; });
        EXPECT_EQ(dungeons.FbType, result == 0 ? 2 : 0);
    }
    ServerSends<MsgData_sLingShouMuDiInfo>(NetMsgDef::S_LingShouMuDiInfo, [](auto& msg) {
        for (int32_t i = 0; i < 3; ++i) {
            msg.topList[static_cast<size_t>(i)] = engine::New<MsgData_sLingShouMuDiInfoTop>();
            msg.topList[static_cast<size_t>(i)]->maxLayer = i + 1;
        }
    });
    // Ranks count from 1, so rank 1 is element 0 of the list. Ranks outside 1 to 3 yield nothing
    // instead of reading past the array.
    EXPECT_EQ(dungeons.GetFabaoTopInfo(1)->maxLayer, 1);
    EXPECT_EQ(dungeons.GetFabaoTopInfo(3)->maxLayer, 3);
    EXPECT_FALSE(dungeons.GetFabaoTopInfo(0) || dungeons.GetFabaoTopInfo(4));
}

// --- The arena

class Arena : public Dungeons {
protected:
    Arena() {
        // Map 1002 already exists when this runs and only gets its type, which marks it as the
        // arena's map. Skills 2 and 3 share the highest priority, so that the order among equals
        // can be checked.
        Run(R"(
            t_map[1002].type = 42
            t_consts = {[3] = {fval = 1.5, param = "1,1"}, [61] = {param = ""}}
            ConfigData = {ConstsConfig = {NameToValue = {}}}
            t_lvup = {[50] = {lv_pvesubdamage = 10}}
            t_skill = {[1] = {priority = 5, cd = 1000}, [2] = {priority = 9, cd = 1000}, [3] = {priority = 9, cd = 1000}}
        )");
    }

    // Puts both fighters into the arena, the main player first, and begins the fight. With 0 as the result he wins.
    void StartFight(int32_t result) {
        MainRole::Instance().serverID = me;
        for (size_t i = 0; i < 2; ++i) {
            // The cast gives both branches a common type, which the conditional operator needs:
            // neither of the two classes is derived from the other.
            auto* body = i == 0 ? static_cast<PersonObj*>(runtime.Create()->AddComponent<PlayerObj>())
                                : runtime.Create()->AddComponent<OtherPlayer>();
            body->Init(0, 0, me + static_cast<int64_t>(i), {}, i == 1);
            if (i == 0) CoreEntry::gActorMgr()->MainPlayer = static_cast<PlayerObj*>(body);
            CoreEntry::gActorMgr()->AddActorObj(body);
            bodies[i] = body;
            auto fighter = arena.ArenaFighters[i] = engine::New<MsgData_sResArenaMemVo>();
            // The fighter's record and the body carry the same ID, me for the main player and me +
            // 1 for the opponent. This ties the figures used for the damage to the actor that is
            // hit.
            fighter->RoleID = me + static_cast<int64_t>(i);
            fighter->Level = i == 0 ? 60 : 50;
            fighter->Atk = 1000;
            fighter->SubDef = 100;
            fighter->Def = 500;
            fighter->DmgAdd = 10;
            fighter->DmgSub = 20;
            fighter->SkillIDs = {1, 2, 3};
        }
        arena.fighterHP = {2000, 2000};
        // The result is in place before the fight begins, as if the server had already decided it.
        arena.mFightResult = result;
        arena.SetIsArenaFight(true);
        arena.DoFight();
    }
    // Reports a hit without an amount: the arena works out the damage from the figures of the two
    // fighters. 1 - from is the index of the other one.
    void Strike(size_t from) {
        auto damage = engine::New<DamageParam>();
        damage->attackActor = bodies[from];
        damage->behitActor = bodies[1 - from];
        arena.OnSkillDamage(damage);
    }

    ArenaMgr& arena = ArenaMgr::Instance();
    engine::Ref<ActorObj> bodies[2];
};

TEST_F(Arena, FightEndsWithServerResult) {
    Begin();
    StartFight(0);
    Strike(0);
    EXPECT_EQ(arena.fighterHP[1], 2000 - 850);  // the loser takes 1.5 times the damage
    // Low values make the next hits decisive. The opponent's 300 are less than the 850 of one hit.
    arena.fighterHP = {100, 300};
    Strike(1);
    EXPECT_EQ(arena.fighterHP[0], 100) << "the winner does not fall";
    EXPECT_FALSE(arena.isFightOver);
    Strike(0);
    // 300 - 850 would be negative, so health stops at 0.
    EXPECT_EQ(arena.fighterHP[1], 0);
    EXPECT_TRUE(arena.isFightOver);
    EXPECT_TRUE(bodies[1]->IsDeath() && !bodies[0]->IsDeath());
    // Hits may still come in after the end, and they change nothing.
    Strike(0);
    EXPECT_EQ(arena.fighterHP[1], 0);

    // The highest priority goes first, and among equals the skill that comes first in the list: 2,
    // then 3, then 1. Each choice starts the cooldown of the skill. No time passes here, so the
    // fourth call finds nothing ready and returns -1.
    EXPECT_EQ(arena.ChooseSkillID(bodies[0].Get()), 2);
    EXPECT_EQ(arena.ChooseSkillID(bodies[0].Get()), 3);
    EXPECT_EQ(arena.ChooseSkillID(bodies[0].Get()), 1);
    EXPECT_EQ(arena.ChooseSkillID(bodies[0].Get()), -1);
}

TEST_F(Arena, SkippedFightEndsAtOnce) {
    Begin();
    // Any result other than 0 means that the main player loses. Skipping applies this at once,
    // without a single hit.
    StartFight(2);
    arena.DoSkipFight();
    EXPECT_EQ(arena.fighterHP[0], 0);
    EXPECT_TRUE(arena.isFightOver && bodies[0]->IsDeath());
}

// Nobody falls before the server has sent the result of this fight. Until then the result of the last fight is still
// stored.
TEST_F(Arena, FightersSurviveUntilServerDecides) {
    Begin();
    // Leaves 1 behind as the stored result, the opposite of what the server sends below. If the
    // old value were used, the wrong fighter would fall.
    StartFight(1);
    arena.SendReqChallenge(1);
    MapMgr::Instance().EnterMapId = 1002;
    CoreEntry::gEventMgr()->TriggerEvent(GE_BEGIN_LOADSCENE);
    // With 100 health each, the next strikes would end the fight if its result were known.
    arena.fighterHP = {100, 100};
    Strike(0);
    Strike(1);
    for (int time = 0; time < 2; ++time) arena.DoSkipFight();
    EXPECT_FALSE(arena.isFightOver);
    // The answer alone ends the fight that the player has already asked to skip: no further hit or
    // call is needed.
    ServerSends<MsgData_sResArenaChallenge>(NetMsgDef::S_ARENACHALLENGE, [](auto& msg) { msg.Result = 0; });
    EXPECT_TRUE(arena.isFightOver && bodies[1]->IsDeath() && !bodies[0]->IsDeath());
}

// An arena fight that breaks off leaves no state behind, whether another map or a logout ends it.
TEST_F(Arena, InterruptedFightLeavesNoState) {
    Begin();
    for (GameEvent end : {GE_AFTER_LOADSCENE, GE_CLEANUP_USER_DATA}) {
        // The server's entry leads to the arena itself, and the script's call to a fight within
        // it. They set separate states, and both have to be cleared.
        for (bool byServer : {true, false}) {
            MapMgr::Instance().EnterMapId = 1002;
            if (byServer)
                ServerSends<MsgData_sResEnterArena>(NetMsgDef::S_ARENAENTER, [](auto&) {});
            else
                arena.SetIsArenaFight(true);
            // Loading the arena's own map must keep the state. The same event clears it further
            // down, when the map is another one.
            CoreEntry::gEventMgr()->TriggerEvent(GE_AFTER_LOADSCENE);
            EXPECT_EQ(arena.IsArena(), byServer);
            EXPECT_EQ(arena.IsArenaFight(), !byServer);
            arena.DoFight();
            MapMgr::Instance().EnterMapId = 1001;
            CoreEntry::gEventMgr()->TriggerEvent(end);
            // After the break the list of enemies is gone as well, and the fight counts as over,
            // so nothing of it can reach the next one.
            EXPECT_FALSE(arena.IsArena() || arena.IsArenaFight() || arena.ArenaEnemyIds || !arena.isFightOver);
        }
    }
}

// The player is in the arena only if its map is the last one that the server sends: it may send another map before or
// after that.
TEST_F(Arena, LastMapFromServerDecidesEntry) {
    Begin();
    auto send = [](int32_t map) {
        auto entry = engine::New<MsgData_sEnterScene>();
        entry->MapID = map;
        // The parameter holds messages through their base class, hence the conversion.
        CoreEntry::gEventMgr()->TriggerEvent(GE_SC_ENTER_SCENE, EventParameter::Get(engine::Ptr<MsgData>(entry)));
    };
    for (bool otherMapComesFirst : {true, false}) {
        arena.SetIsArenaFight(true);
        arena.SendReqChallenge(1);
        // The first round sends 1001, the entry and 1002, so the player ends up in the arena. The
        // second sends the entry, 1002 and 1001, and the arena has been left again.
        if (otherMapComesFirst) send(1001);
        ServerSends<MsgData_sResEnterArena>(NetMsgDef::S_ARENAENTER, [](auto&) {});
        send(1002);
        if (!otherMapComesFirst) send(1001);
        EXPECT_EQ(arena.IsArena(), otherMapComesFirst);
    }
}

// Scripts prepare an arena fight before the server answers, which may never happen. The fight only begins when the
// arena's map is being loaded.
TEST_F(Arena, FightBeginsWhenArenaMapLoads) {
    Begin();
    arena.SetIsArenaFight(true);
    arena.SendReqChallenge(1);
    // The open challenge holds the prepared fight back. Were it reported already, a server that
    // never answers would leave the player in a fight outside the arena.
    EXPECT_FALSE(arena.IsArenaFight());
    // The map has to be set before the event, which itself does not say which map is being loaded.
    MapMgr::Instance().EnterMapId = 1002;
    CoreEntry::gEventMgr()->TriggerEvent(GE_BEGIN_LOADSCENE);
    EXPECT_TRUE(arena.IsArenaFight());
}

TEST_F(Arena, OpponentsAndRecordsAreSorted) {
    Begin();
    ServerSends<MsgData_sResArenaList>(NetMsgDef::S_ARENALIST, [](auto& msg) {
        // The server sends the opponents in any order, and they are stored by rising rank.
        for (int32_t rank : {7, 3, 5}) {
            msg.List.push_back(engine::New<MsgData_sResArenaRoleVo>());
            msg.List.back()->Rank = rank;
        }
        msg.Size = 3;
    });
    std::vector<int32_t> ranks;
    for (const auto& entry : arena.mChallengeList) ranks.push_back(entry->Rank);
    EXPECT_THAT(ranks, ElementsAre(3, 5, 7));

    ServerSends<MsgData_sResArenaRecord>(NetMsgDef::S_ARENARECORD, [](auto& msg) {
        // Records are sorted the other way round, with the latest time first.
        for (int64_t time : {100, 300, 200}) {
            msg.List.push_back(engine::New<MsgData_sResArenaRecordItem>());
            msg.List.back()->Time = time;
            msg.List.back()->Param = "abc";
        }
        msg.Size = 3;
    });
    std::vector<int64_t> times;
    for (const auto& entry : arena.mRecords) times.push_back(entry->Time);
    EXPECT_THAT(times, ElementsAre(300, 200, 100));
    // The name shown for a record is taken from its Param.
    EXPECT_EQ(arena.mRecords.front()->Name, "abc");

    // The first of these messages comes before there is any information on the player to write to,
    // and must do no harm. Only the one after S_ARENAINFO sets the number to 9.
    ServerSends<MsgData_sResBuyArenaTimes>(NetMsgDef::S_ARENABUYTIMES, [](auto& msg) { msg.Times = 9; });
    ServerSends<MsgData_sResMeArenaInfo>(NetMsgDef::S_ARENAINFO, [](auto&) {});
    ServerSends<MsgData_sResBuyArenaTimes>(NetMsgDef::S_ARENABUYTIMES, [](auto& msg) { msg.Times = 9; });
    EXPECT_EQ(arena.mMeArenaInfo->MaxChallengeTimes, 9);
    // The result is stored even though no fight is under way.
    ServerSends<MsgData_sResArenaChallenge>(NetMsgDef::S_ARENACHALLENGE, [](auto& msg) { msg.Result = 1; });
    EXPECT_EQ(arena.mFightResult, 1);
}

}  // namespace
}  // namespace QEND
