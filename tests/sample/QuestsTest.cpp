// Quests, the wanted list, the day's chests and the arena, as a game asks for them: what is done is paid, once, and
// kept.
#include "engine/io/TempFolder.h"
#include "net/msg/Activity.h"
#include "net/msg/Arena.h"
#include "net/msg/Boss.h"
#include "net/msg/Dungeon.h"
#include "net/msg/Quest.h"
#include "sample/SampleWorld.h"
#include "server/Accounts.h"
#include "server/Activities.h"
#include "server/Arena.h"
#include "server/Bag.h"
#include "server/Day.h"
#include "server/Dungeons.h"
#include "server/Fight.h"
#include "server/Growth.h"
#include "server/Letters.h"
#include "server/Maps.h"
#include "server/Quests.h"
#include "server/View.h"
#include "server/Wanted.h"

namespace {

using sample::Goal;
using sample::QuestData;
using sample::Role;

// Plays one role, `anna`, from both ends. Requests go out through her connection, and the tests
// judge the replies, while `role` is the same player inside the server's world, where a test can
// set a level, fill the bag or count a kill without playing for it. The helpers build on each
// other: `FulfilQuest` and `GoToNpc` move him with `PlacePlayer`, and `QuestState`, `Finish` and
// `Accept` cover the life of a quest. After a change made behind the connection, tests call
// `anna.Answers` before they look at its effects.
class SampleQuests : public SampleMaps {
protected:
    SampleQuests() {
        Load(anna);
        anna.Answers(2);
    }

    // Takes the request's id from its type, so a caller names only the answer's id, which also
    // fixes the type that is returned.
    template <class T, class Request>
    T Ask(const Request& request, MsgId<T> answer) {
        anna.Send(MsgId<Request>{Request::Id}, request);
        return anna.Await<T>(answer);
    }
    std::map<int32_t, MsgData_sQuestInfo> QueryQuests() {
        std::map<int32_t, MsgData_sQuestInfo> quests;
        // `questList` is a member of the temporary answer, so the loop's hidden reference keeps
        // the whole answer alive. Behind a function that returns a reference, the list could be
        // gone before the first pass.
        for (const auto& quest :
             Ask<MsgData_sQueryQuestResult>(MsgData_cQueryQuest(), NetMsgDef::S_QueryQuestResult).questList)
            quests[quest->id] = *quest;
        return quests;
    }
    // 0 is a quest on offer, 1 one that is accepted but not fulfilled, 2 one that is ready to be
    // finished. A quest that the server doesn't list, such as one already paid, gives -1.
    int32_t QuestState(int32_t id) {
        auto quests = QueryQuests();
        return quests.contains(id) ? quests.at(id).state : -1;
    }
    // Returns the server's code: 0 when the quest is paid, 1 when it isn't in hand (not yet
    // accepted, or paid before), 3 when the person who takes it isn't near.
    uint32_t Finish(int32_t id) {
        return Ask<MsgData_sFinishQuestResult>(MsgData_cFinishQuest(id, 0), NetMsgDef::S_FinishQuestResult).result;
    }
    // Doesn't say whether the server agreed, because some tests expect a refusal. Check
    // `QuestState` afterwards.
    void Accept(int32_t id) {
        anna.Send(NetMsgDef::C_AcceptQuest, MsgData_cAcceptQuest(id));
        anna.Answers();
    }

    // Changes the map only when he isn't on it yet, since a new map also has to be loaded by the
    // client. The position is set in either case.
    void PlacePlayer(const sample::Place& place) {
        if (role.map != world.FindMap(place.map)) {
            sample::EnterMap(world, role, place);
            Load(anna);
        }
        PutAt(role, place.at);
        anna.Answers(2);
    }
    // Goes to the first match over all maps. `FAIL` leaves only this function, so after a miss the
    // calling test runs on with the player where he was.
    void GoToNpc(int32_t npc) {
        for (const sample::Map& map : world.maps) {
            for (const sample::Thing& thing : map.things) {
                if (thing.kind == EnEntType_NPC && thing.configId == npc)
                    return PlacePlayer({map.data->start.map, thing.place.at, 0});
            }
        }
        FAIL() << "nobody is " << npc;
    }
    // Does all that a quest asks for, at once.
    void FulfilQuest(const QuestData& quest) {
        // A kill quest with a count of 3 gets three kills. A delivery quest with `givesItem` gets
        // nothing here, because accepting it has already put the item into the bag.
        for (int i = 0; i < quest.count; ++i) {
            if (quest.goal == Goal::Kill) sample::CountKill(world, role, quest.targetId);
            if (quest.goal == Goal::Bring && !quest.givesItem) sample::Give(world, role, quest.targetId, 1);
        }
        if (quest.goal == Goal::Bring) anna.Answers(2);
        if (quest.goal == Goal::Reach) PlacePlayer(quest.place);
        if (quest.goal == Goal::Dungeon) {
            auto update = Ask<MsgData_sDungeonQuestStateUpdate>(MsgData_cDungeonQuestEnter(),
                                                                NetMsgDef::S_DungeonQuestStateUpdate);
            EXPECT_EQ(update.state, 2);
            Load(anna);
            anna.Answers(2);
            sample::CountKill(world, role, quest.targetId);
            // The two updates have to come in this order after a single kill: first 0, then 2.
            for (int state : {0, 2})  // its film plays, and he is still there
                EXPECT_EQ(anna.Await<MsgData_sDungeonQuestStateUpdate>(NetMsgDef::S_DungeonQuestStateUpdate).state,
                          state);
            // The same target falls a second time, which must not start the film again.
            sample::CountKill(world, role, quest.targetId);
            EXPECT_THAT(anna.Answers(), testing::Not(testing::Contains(NetMsgDef::S_DungeonQuestStateUpdate)))
                << "its film has played";
            // Quitting has to take him off the quest's map, so the client loads again before
            // anything else is asked.
            anna.Send(NetMsgDef::C_DungeonQuestQuit, MsgData_cDungeonQuestQuit());
            anna.Answers();
            EXPECT_NE(role.place.map, quest.place.map);
            Load(anna);
            anna.Answers(2);
        }
    }

    // A reference into the server's world, not a copy: what is written here is what the server
    // works with next.
    Role& role = RoleOf("anna");
};

TEST_F(SampleQuests, EveryStoryQuestPaysExactlyOnce) {
    // The order of the table matters: each quest has to be on offer when its turn comes, after
    // those before it have been paid.
    for (const QuestData& quest : world.data.story) {
        SCOPED_TRACE(quest.id);
        // Only ever raises the level. A player of level 5 keeps it for a quest that requires 3.
        if (role.Get(eaLevel) < quest.requiredLevel) role.attributes[eaLevel] = quest.requiredLevel;
        anna.Answers();
        ASSERT_EQ(QuestState(quest.id), 0);
        EXPECT_EQ(Finish(quest.id), 1u);
        Accept(quest.id);
        FulfilQuest(quest);
        ASSERT_EQ(QuestState(quest.id), 2);
        // A `finishNpc` of 0 means that the quest can be finished anywhere, so the refusal for
        // distance is tested only for the others.
        if (quest.finishNpc) {
            PlacePlayer({1002, {30, 30}, 0});
            EXPECT_EQ(Finish(quest.id), 3u) << "nobody is there";
            GoToNpc(quest.finishNpc);
        }
        // He keeps his earnings from quest to quest, so the reward is checked as a difference from
        // these figures, taken just before the payment.
        const double gold = role.Get(eaUnbindGold);
        const int32_t items = sample::CountItems(role, quest.reward.item);
        constexpr int32_t giant = 20;
        sample::GiveBuff(world, role, giant);
        EXPECT_EQ(Finish(quest.id), 0u);
        // Both sides are truth values: finishing with a person ends the transformation, finishing
        // without one leaves it on.
        EXPECT_EQ(sample::TransformationIdOf(role) == 0, quest.finishNpc != 0) << "people see him as he is";
        EXPECT_EQ(Finish(quest.id), 1u) << "it has been paid";
        EXPECT_EQ(role.Get(eaUnbindGold), gold + quest.reward.gold);
        EXPECT_EQ(sample::CountItems(role, quest.reward.item), items + quest.reward.items);
        EXPECT_TRUE(quest.goal != Goal::Bring || sample::CountItems(role, quest.targetId) == 0);
    }
    // Asked again after the whole story, so that a paid quest which a later one brings back would
    // show.
    for (const QuestData& quest : world.data.story) EXPECT_EQ(QuestState(quest.id), -1);
}

TEST_F(SampleQuests, QuestBossCountsWhenReachedOnFoot) {
    const QuestData& winter = world.data.story.back();
    // Reading a saved state puts the last story quest in hand without playing those before it. The
    // text is fixed while `winter` is looked up with `back()`, so a quest added to the end of the
    // story needs a change here too.
    sample::quests.read(world, role,
                        engine::Json::Parse(R"({"now": [[8, 1, 0, 0]], "done": [], "day": 0, "rounds": 0})"));
    // He gets there without `C_DungeonQuestEnter`, unlike in `FulfilQuest`, and the kill still has
    // to fulfil the quest.
    PlacePlayer(winter.place);
    sample::CountKill(world, role, winter.targetId);
    EXPECT_EQ(QuestState(winter.id), 2);
}

// Monsters that fall while his connection is lost count for his quest and the wanted list: his mates fight on.
TEST_F(SampleQuests, KillsCountForDisconnectedPlayer) {
    const QuestData& winter = world.data.story.back();
    sample::quests.read(world, role,
                        engine::Json::Parse(R"({"now": [[8, 1, 0, 0]], "done": [], "day": 0, "rounds": 0})"));
    const int32_t id =
        Ask<MsgData_sTongJiLvlRefreshResult>(MsgData_cTongJiLvlRefresh(1), NetMsgDef::S_TongJiLvlRefreshResult).id;
    Ask<MsgData_sAcceptTongJiResult>(MsgData_cAcceptTongJi(id), NetMsgDef::S_AcceptTongJiResult);
    const auto wanted = std::ranges::find(world.data.wanted, id, &sample::WantedData::id);
    // Without a client the role stays in the world, but has no connection. The pointer is kept,
    // because it must be back in place before the next question is asked.
    sample::Client* line = std::exchange(role.client, nullptr);
    sample::CountKill(world, role, winter.targetId);
    for (int i = 0; i < wanted->count; ++i) sample::CountKill(world, role, wanted->monster);
    role.client = line;
    EXPECT_EQ(QuestState(winter.id), 2);
    EXPECT_EQ(Ask<MsgData_sGetTongJiReward>(MsgData_cGetTongJiReward(id, 0), NetMsgDef::S_GetTongJiReward).result, 0);
}

TEST_F(SampleQuests, DeliveryQuestSurvivesLostItemAndFullBag) {
    const QuestData& bring = world.data.story[3];
    // The fourth quest is reached by really finishing the three before it.
    for (size_t i = 0; i < 3; ++i) {
        Accept(world.data.story[i].id);
        FulfilQuest(world.data.story[i]);
        anna.Answers();
        GoToNpc(world.data.story[i].finishNpc);
        ASSERT_EQ(Finish(world.data.story[i].id), 0u);
    }
    role.attributes[eaLevel] = 2;
    anna.Answers();
    Accept(bring.id);
    // Accepting hands him the item, so the quest is ready at once, without a state of 1 in
    // between.
    EXPECT_EQ(QuestState(bring.id), 2);
    // The state follows what is in the bag: without the item it falls from 2 back to 1.
    sample::TakeItems(role, bring.targetId, 1);
    anna.Answers();
    EXPECT_EQ(QuestState(bring.id), 1) << "he has lost it";
    auto given = Ask<MsgData_sGiveupQuestResult>(MsgData_cGiveUpQuest(bring.id), NetMsgDef::S_GiveupQuestResult);
    EXPECT_EQ(given.result, 0u);
    EXPECT_EQ(QuestState(bring.id), 0) << "it is offered again";
    // `Give` returns false once nothing more fits, which ends the loop with a full bag.
    while (sample::Give(world, role, 1, 1)) {
    }
    Accept(bring.id);
    EXPECT_EQ(QuestState(bring.id), 0) << "there is no room for it";
    // Frees just enough room for the quest's item.
    sample::TakeItems(role, 1, 1);
    Accept(bring.id);
    EXPECT_EQ(QuestState(bring.id), 2);
    GoToNpc(bring.finishNpc);
    // Fills the bag again with the quest's item inside. Finishing works only if that item is taken
    // before the reward is put in.
    while (sample::Give(world, role, 1, 1)) {
    }
    // The item that he hands over makes room for his reward.
    EXPECT_EQ(Finish(bring.id), 0u);
}

// Nobody can ask for the reward of a won fight again, so with a full bag its items come in a letter.
TEST_F(SampleQuests, FullBagSendsRewardByLetter) {
    constexpr int32_t sword = 1;
    while (sample::Give(world, role, sword, 1)) {
    }
    const double gold = role.Get(eaUnbindGold), experience = role.Get(eaExp);
    const sample::RewardData reward{.gold = 7, .experience = 1, .item = sword, .items = 2};
    // The two swords don't fit, so the call refuses the whole reward, gold included.
    EXPECT_FALSE(sample::GiveReward(world, role, reward));
    EXPECT_EQ(role.Get(eaUnbindGold), gold) << "all or nothing";
    // Gold and experience need no room and are paid at once: 7 and 1 more than before. Only the
    // two swords go into the letter.
    sample::GiveRewardOrMailIt(world, role, reward, "From the arena");
    EXPECT_EQ(role.Get(eaUnbindGold), gold + 7);
    EXPECT_EQ(role.Get(eaExp), experience + 1);
    const auto& letters = role.featureData.GetOrAdd<std::vector<sample::Letter>>();
    ASSERT_EQ(letters.size(), 1);
    EXPECT_EQ(letters[0].items.at(0).id, sword);
    EXPECT_EQ(letters[0].items.at(0).count, 2);
}

TEST_F(SampleQuests, WantedHuntsAndDailyChestsPayOnce) {
    auto wanted = world.data.wanted.end();
    // Takes one target through its whole life: no reward before the hunt, one after the last kill,
    // none when asked again. It leaves its target in `wanted`.
    auto hunt = [&](int32_t id) {
        wanted = std::ranges::find(world.data.wanted, id, &sample::WantedData::id);
        ASSERT_NE(wanted, world.data.wanted.end());
        auto reward = [&] {
            return Ask<MsgData_sGetTongJiReward>(MsgData_cGetTongJiReward(id, 0), NetMsgDef::S_GetTongJiReward).result;
        };
        EXPECT_NE(reward(), 0);
        Ask<MsgData_sAcceptTongJiResult>(MsgData_cAcceptTongJi(id), NetMsgDef::S_AcceptTongJiResult);
        for (int i = 0; i < wanted->count; ++i) sample::CountKill(world, role, wanted->monster);
        EXPECT_EQ(anna.Await<MsgData_sFinishTongJi>(NetMsgDef::S_FinishTongJi).id, id);
        EXPECT_EQ(reward(), 0);
        EXPECT_NE(reward(), 0);
    };
    hunt(Ask<MsgData_sTongJiLvlRefreshResult>(MsgData_cTongJiLvlRefresh(1), NetMsgDef::S_TongJiLvlRefreshResult).id);

    auto chest = [&](int32_t number) {
        return Ask<MsgData_sHuoYueReward>(MsgData_cHuoYueReward(number), NetMsgDef::S_HuoYueReward).result;
    };
    EXPECT_NE(chest(1), 0) << "too few points";
    const QuestData* daily = nullptr;
    // Not every daily quest has to be on offer, so the server is asked about each. The last one on
    // offer is taken.
    for (const QuestData& each : world.data.dailyQuests) {
        if (QuestState(each.id) == 0) daily = &each;
    }
    ASSERT_TRUE(daily);
    Accept(daily->id);
    if (daily->goal == Goal::Bring) sample::Give(world, role, daily->targetId, daily->count);
    FulfilQuest(*daily);
    anna.Answers();
    if (daily->finishNpc) GoToNpc(daily->finishNpc);
    EXPECT_EQ(Finish(daily->id), 0u);
    // The finished daily quest has brought the points that were missing above. The chest then
    // opens once.
    EXPECT_EQ(chest(1), 0);
    EXPECT_NE(chest(1), 0);

    // Accepting the id 0 takes no target. The server answers it with the one that it shows at
    // present.
    const auto next = [&] { return Ask<MsgData_sTongJiInfo>(MsgData_cAcceptTongJi(0), NetMsgDef::S_TongJiInfo).id; };
    const int32_t shown = next();
    role.attributes[eaLevel] = 20;
    anna.Answers();
    EXPECT_EQ(next(), shown) << "he may be reading who it is";
    // A rise to level 20 doesn't replace the target on show. Only after this hunt is the next one
    // chosen by the new level.
    hunt(shown);
    wanted = std::ranges::find(world.data.wanted, next(), &sample::WantedData::id);
    EXPECT_GT(wanted->requiredLevel, 10) << "he has outgrown the others";
}

TEST_F(SampleQuests, QuestProgressSurvivesRestart) {
    Accept(1);
    GoToNpc(4);
    EXPECT_EQ(Finish(1), 0u);
    Accept(2);
    anna.Answers();
    sample::CountKill(world, role, 101);
    // Declared before the second world, so it is destroyed after it and the saved file exists as
    // long as that world does.
    engine::TempFolder folder;
    sample::SaveAccounts(world, folder / "accounts.json");
    sample::World restarted("sample/content", folder / "accounts.json");
    sample::GameServer second(restarted, util);
    WirePlayer back(second, util);
    back.LogIn("anna");
    EXPECT_EQ(back.EnterGame(annasRole), sample::ENTER_GAME_OK);
    back.Send(NetMsgDef::C_QueryQuest, MsgData_cQueryQuest());
    auto list = back.Await<MsgData_sQueryQuestResult>(NetMsgDef::S_QueryQuestResult);
    // Stops the test here if nothing was kept, because `front` on an empty list is undefined.
    ASSERT_FALSE(list.questList.empty());
    EXPECT_EQ(list.questList.front()->id, 2);
    EXPECT_EQ(list.questList.front()->state, 1);
    // The one kill from before the restart, so the progress inside a quest is saved and not just
    // its state.
    EXPECT_EQ(list.questList.front()->goalsList[0]->curCount, 1);
}

TEST_F(SampleQuests, ArenaFightsDecideRankAndReturnPlayer) {
    const sample::Place before = role.place;
    auto info = [&] { return Ask<MsgData_sResMeArenaInfo>(MsgData_cReqMeArenaInfo(), NetMsgDef::S_ARENAINFO); };
    int32_t rank = info().Rank;
    const auto last = static_cast<int32_t>(world.data.arena.fighters.size());
    // A newcomer stands behind all fighters of the table: with 10 of them he has rank 11.
    EXPECT_EQ(rank, last + 1);
    EXPECT_EQ(Ask<MsgData_sResArenaList>(MsgData_cReqArenaList(0), NetMsgDef::S_ARENALIST).List.size(), 3u);
    // The refusal comes as the arena's info instead of a fight, and it uses up none of his tries.
    anna.Send(NetMsgDef::C_ARENACHALLENGE, MsgData_cReqArenaChallenge(1));  // far above him
    EXPECT_EQ(anna.Await<MsgData_sResMeArenaInfo>(NetMsgDef::S_ARENAINFO).ChallengeTimes, 0);
    // Ends a visit to the arena: he has to be back on his old map and alive. It then waits until
    // `CD` has run down, at most 1000 rounds, so that the next challenge isn't refused.
    auto leave = [&] {
        anna.Send(NetMsgDef::C_ARENAEXIT, MsgData_cReqExitArena());
        anna.Answers();
        EXPECT_EQ(role.place.map, before.map);
        EXPECT_FALSE(role.dead);
        Load(anna);
        // Afterwards the server accepts the next challenge at once.
        for (int steps = 0; info().CD > 0; ++steps) {
            ASSERT_LT(steps, 1000);
            anna.Answers();
        }
    };

    // The game only shows this fight: the server has decided it.
    auto shown = Ask<MsgData_sResArenaChallenge>(MsgData_cReqArenaChallenge(last), NetMsgDef::S_ARENACHALLENGE);
    EXPECT_EQ(role.place.map, world.data.arena.start.map);
    rank = info().Rank;
    // Either outcome is right, as long as rank and result agree. With 10 fighters a win brings
    // rank 10, and a defeat leaves him at 11.
    EXPECT_EQ(rank, shown.Result == 0 ? last : last + 1);
    leave();

    // The server steers the opponent, until one of them falls.
    role.attributes[eaHp] = 1;
    // Looks upwards from the rank above his for the nearest fighter whom the server steers. Ranks
    // count from 1 and the table from 0, so rank 5 is at index 4. The table needs such a fighter
    // above him, or the search runs past its start.
    int32_t steered = rank - 1;
    while (!world.data.arena.fighters[static_cast<size_t>(steered) - 1].steered) --steered;
    auto enter = Ask<MsgData_sResEnterArena>(MsgData_cReqArenaChallenge(steered), NetMsgDef::S_ARENAENTER);
    EXPECT_EQ(role.Get(eaHp), role.Get(eaMaxHp)) << "as his opponent";
    Load(anna);
    anna.Answers(2);
    sample::Entity* opponent = sample::FindEntity(*role.map, enter.guidVirtualPlayer);
    ASSERT_TRUE(opponent);
    // An unusual figure, so that the message awaited below can be recognised as the opponent's
    // present health.
    opponent->attributes[eaHp] = 7;
    // The server forgets that this player knows the opponent, and has to send the opponent's
    // figures once more.
    role.knownIds.erase(opponent->id);  // as after a lost line
    anna.pace = 0.1;
    const auto figures = anna.Await<MsgData_sRoleAttrInfoNotify>(NetMsgDef::S_ROLEATTRINFO);
    EXPECT_EQ(figures.RoleID, opponent->id);
    EXPECT_TRUE(std::ranges::any_of(figures.AttrList, [](const auto& one) { return one->AttrValue == 7; }));
    sample::AsThing(*opponent)->staysUntil = 0;  // he is gone
    // With the opponent gone the fight is his, and he takes the rank that he challenged.
    EXPECT_EQ(anna.Await<MsgData_sResArenaChallenge>(NetMsgDef::S_ARENACHALLENGE).Rank, steered);
    leave();

    // A player who leaves in the middle of the fight has lost.
    steered = info().Rank - 1;
    while (!world.data.arena.fighters[static_cast<size_t>(steered) - 1].steered) --steered;
    Ask<MsgData_sResEnterArena>(MsgData_cReqArenaChallenge(steered), NetMsgDef::S_ARENAENTER);
    // He leaves without finishing the fight. A result of 0 is a victory, so anything else counts
    // as the defeat expected here.
    anna.Send(NetMsgDef::C_ARENAEXIT, MsgData_cReqExitArena());
    EXPECT_NE(anna.Await<MsgData_sResArenaChallenge>(NetMsgDef::S_ARENACHALLENGE).Result, 0);
}

TEST_F(SampleQuests, NewDayAndLevelAreAnnouncedOnce) {
    const std::pair<const sample::Feature*, int16_t> news[] = {{&sample::activities, NetMsgDef::S_Activity},
                                                               {&sample::day, NetMsgDef::S_DailyActivy},
                                                               {&sample::dungeons, NetMsgDef::S_PersonalBossList},
                                                               {&sample::wanted, NetMsgDef::S_TongJiInfo}};
    for (auto [feature, message] : news) {
        // Writes out the feature's state, dates it back to yesterday and reads it in again, so the
        // server meets a new day without waiting for one. The message must then come exactly once,
        // not with each step.
        engine::Json kept = feature->write(role);
        kept.Set("day", sample::Today() - 1);
        feature->read(world, role, kept);
        EXPECT_EQ(Count(anna.Answers(2), message), 1u) << feature->name;
    }
    sample::GainExperience(world, role, 1000);
    EXPECT_EQ(anna.Await<MsgData_sAddExpInfo>(NetMsgDef::S_AddExpInfo).exp, 1000);
    EXPECT_EQ(Count(anna.Answers(2), NetMsgDef::S_HuoYueDu), 1u) << "points for his rank";
}

TEST_F(SampleQuests, TopArenaFighterCanLoseRank) {
    using engine::Json;
    // Puts him at the top through the saved form, instead of winning his way up.
    sample::arena.read(
        world, role,
        Json::Object({{"rank", 1}, {"day", sample::Today()}, {"tries", 0}, {"wins", 0}, {"records", Json::Array()}}));
    auto opponents = [&] { return Ask<MsgData_sResArenaList>(MsgData_cReqArenaList(0), NetMsgDef::S_ARENALIST).List; };
    // Nobody is above rank 1, so the list holds just the fighter below him, whom he may challenge.
    ASSERT_EQ(opponents().size(), 1u);
    EXPECT_EQ(opponents()[0]->Rank, 2);
    Ask<MsgData_sResEnterArena>(MsgData_cReqArenaChallenge(2), NetMsgDef::S_ARENAENTER);
    anna.Send(NetMsgDef::C_ARENAEXIT, MsgData_cReqExitArena());
    // Leaving the fight loses it, and the two change places: he falls to 2, and the only opponent
    // listed afterwards has rank 1.
    EXPECT_EQ(anna.Await<MsgData_sResArenaChallenge>(NetMsgDef::S_ARENACHALLENGE).Rank, 2);
    ASSERT_EQ(opponents().size(), 1u);
    EXPECT_EQ(opponents()[0]->Rank, 1);
}

}  // namespace
