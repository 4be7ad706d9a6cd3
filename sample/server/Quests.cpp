/*
 * Keeps a role's quests from the offer to the pay. Their state is a RoleQuests in the role's
 * feature data: OfferNewQuests puts quests in, AcceptQuest starts them, SetProgressCount moves
 * them on, and FinishQuest or GiveUpQuest takes them out and offers anew. Kills and gathered
 * plants are counted when other code reports them, while places and things in the bag are looked
 * at again in each step by UpdateQuests. An id in openQuests must have a row in today's tables,
 * because the code dereferences FindQuest for it without a check.
 */
#include "server/Quests.h"

#include <algorithm>
#include <set>

#include "engine/base/Find.h"
#include "net/NetMsgDef.h"
#include "net/msg/Activity.h"
#include "net/msg/Boss.h"
#include "net/msg/Quest.h"
#include "server/Accounts.h"
#include "server/Bag.h"
#include "server/Chat.h"
#include "server/Client.h"
#include "server/Day.h"
#include "server/Fight.h"
#include "server/Growth.h"
#include "server/Letters.h"
#include "server/Maps.h"
#include "server/View.h"
#include "server/Wanted.h"

namespace sample {
namespace {

using engine::Json;
using QEND::NetMsgDef;

// Accepting takes a quest from QUEST_OFFERED to QUEST_RUNS, or straight to QUEST_DONE if it asks
// only for a talk. QUEST_DONE means ready to be handed in; once paid for, the quest is no longer
// in openQuests. A quest that asks for things falls back to QUEST_RUNS when they leave the bag.
// The numbers are saved with the role and sent to the game, so they must keep their meaning.
enum State : int32_t { QUEST_OFFERED = 0, QUEST_RUNS = 1, QUEST_DONE = 2 };
// Goes out in the answers to giving up and to finishing. QUEST_NOT_DONE also stands for a quest
// that is not open at all.
enum QuestResult : uint32_t { QUEST_OK = 0, QUEST_NOT_DONE = 1, QUEST_NO_ROOM = 2, QUEST_TOO_FAR = 3 };
// The state of a quest's dungeon. A game that hears inside that it is over plays the scripted scene of a victory.
enum QuestDungeonState : uint8_t { DUNGEON_OVER = 0, DUNGEON_RUNS = 2 };

constexpr float talkDistance = 12;  // some people walk about
constexpr int32_t dailyQuestTask = 108;

// LoadQuests fills this by position, so the order of the fields must stay that of the saved
// numbers behind the id.
struct QuestProgress {
    int32_t state = QUEST_OFFERED;
    int32_t count = 0;
    int32_t round = 0;  // which of the day's quests it is, from 1 on; 0 if it is no daily one
};

struct RoleQuests {
    std::map<int32_t, QuestProgress> openQuests;
    // Kept apart so that nobody looks up a row that is not there. SaveQuests writes them back, so
    // they are open again once their rows return.
    std::map<int32_t, QuestProgress> unknownQuests;  // quests whose rows today's tables lack
    std::set<int32_t> finishedQuests;                // ids of those finished for good
    int64_t day = 0;
    int32_t finishedDailies = 0;  // how many daily quests are finished today
    // Not saved: a loaded role starts with 0, which differs from its real level and so leads to a
    // fresh look at the offers.
    int32_t level = 0;            // the role's level when quests were last offered
    int32_t dungeonMap = 0;       // the map into which a quest has taken the role; 0: none
};

// Searches the three tables in turn, so an id has to be unique across all of them; otherwise the
// story's row hides the others. Returns null if no table has the id.
const QuestData* FindQuest(const World& world, int32_t id) {
    for (const auto* rows : {&world.data.story, &world.data.sideQuests, &world.data.dailyQuests}) {
        if (const QuestData* quest = engine::Find(*rows, id, &QuestData::id)) return quest;
    }
    return nullptr;
}

bool IsDaily(const World& world, int32_t id) { return engine::Contains(world.data.dailyQuests, id, &QuestData::id); }

// --- Messages to the game

engine::Ptr<QEND::MsgData_sQuestGoalInfo> GoalRecord(const QuestData& quest, const QuestProgress& progress) {
    auto goal = engine::New<QEND::MsgData_sQuestGoalInfo>();
    goal->goalId = quest.targetId;
    goal->curCount = progress.count;
    return goal;
}

// The round sits above the lower 16 bits: round 2 gives 131072, and a quest that is no daily one
// gives 0.
int32_t RoundFlagOf(const QuestProgress& progress) { return progress.round << 16; }

template <class M>
void SendQuest(const Role& role, QEND::MsgId<M> message, const QuestData& quest, const QuestProgress& progress) {
    // A role without a client loses nothing: its progress is stored already, and
    // SendQuestsOnConnect sends the whole list later.
    if (!role.client) return;
    M record;
    record.id = static_cast<uint32_t>(quest.id);
    record.state = progress.state;
    record.flag = RoundFlagOf(progress);
    record.goalsList.push_back(GoalRecord(quest, progress));
    record.goalListCount = 1;
    role.client->Send(message, record);
}

void SendQuestUpdate(const Role& role, const QuestData& quest, const QuestProgress& progress) {
    SendQuest(role, NetMsgDef::S_QuestUpdate, quest, progress);
}

void SendQuests(World& world, Client& client, const QEND::MsgData_cQueryQuest&) {
    QEND::MsgData_sQueryQuestResult list;
    for (const auto& [id, progress] : client.role->featureData.GetOrAdd<RoleQuests>().openQuests) {
        const QuestData& quest = *FindQuest(world, id);
        auto entry = engine::New<QEND::MsgData_sQuestInfo>();
        entry->id = id;
        entry->state = progress.state;
        entry->flag = RoundFlagOf(progress);
        entry->goalsList[0] = GoalRecord(quest, progress);
        // A quest has a single goal, but the list has a fixed number of places, so the others get
        // blank goals.
        for (size_t i = 1; i < entry->goalsList.size(); ++i)
            entry->goalsList[i] = engine::New<QEND::MsgData_sQuestGoalInfo>();
        list.questList.push_back(std::move(entry));
    }
    list.questListCount = static_cast<uint32_t>(list.questList.size());
    client.Send(NetMsgDef::S_QueryQuestResult, list);
}

void SendQuestDungeonState(const Role& role, int32_t quest, QuestDungeonState state, int32_t kills = 0) {
    if (!role.client) return;
    QEND::MsgData_sDungeonQuestStateUpdate update;
    update.id = static_cast<uint32_t>(quest);
    update.state = state;
    update.num = static_cast<uint8_t>(kills);
    role.client->Send(NetMsgDef::S_DungeonQuestStateUpdate, update);
}

// --- Offers

int32_t DailyQuestLimit(const World& world) {
    const DailyTaskData* task = engine::Find(world.data.dailyTasks, dailyQuestTask, &DailyTaskData::id);
    // Without a row for this task the limit is 0, and no daily quests are offered.
    return task ? task->maxTimes : 0;
}

// Does nothing for a quest that is already open, so it can be called again and again without
// resetting progress. If the level is too low nothing is remembered; UpdateQuests tries again when
// the level changes.
void OfferQuest(Role& role, RoleQuests& own, const QuestData& quest, int32_t round = 0) {
    if (own.openQuests.contains(quest.id) || role.Get(QEND::eaLevel) < quest.requiredLevel) return;
    QuestProgress& progress = own.openQuests[quest.id];
    progress.round = round;
    SendQuest(role, NetMsgDef::S_QuestAdd, quest, progress);
}

void OfferNewQuests(const World& world, Role& role, RoleQuests& own) {
    own.level = role.GetInt(QEND::eaLevel);
    auto isNew = [&](const QuestData& quest) { return !own.finishedQuests.contains(quest.id); };
    // Only the first unfinished quest of the story is tried, in the order of the table. If the
    // role's level is too low for it, the later ones wait as well, whereas each side quest is
    // judged on its own.
    if (const QuestData* next = engine::FindIf(world.data.story, isNew)) OfferQuest(role, own, *next);
    for (const QuestData& side : world.data.sideQuests) {
        if (isNew(side)) OfferQuest(role, own, side);
    }
    const auto& dailies = world.data.dailyQuests;
    // One daily quest at a time. One left open from yesterday also holds back the next, and
    // finishing it counts for today.
    const bool has = std::ranges::any_of(own.openQuests, [&](const auto& each) { return IsDaily(world, each.first); });
    if (has || dailies.empty() || own.finishedDailies >= DailyQuestLimit(world)) return;
    // Walks through the table from a start that moves by one each day. With 7 daily quests, day 20
    // offers the rows 6, 0 and 1 one after the other: 20 % 7, 21 % 7 and 22 % 7. Since the row
    // depends only on the day and the number finished, a daily quest given up on the same day
    // comes back as the same one.
    const size_t next = static_cast<size_t>(own.day + own.finishedDailies) % dailies.size();
    OfferQuest(role, own, dailies[next], own.finishedDailies + 1);
}

// The day and the count must be set before the offers, which pick the daily quest and its round
// from them. Open quests stay open.
void BeginQuestDay(const World& world, Role& role, RoleQuests& own) {
    own.day = Today();
    own.finishedDailies = 0;
    OfferNewQuests(world, role, own);
}

// --- Progress

void SetProgressCount(Role& role, const QuestData& quest, QuestProgress& progress, int32_t count) {
    // The count stops at what the quest asks for: with 5 wanted, 7 things in the bag show as 5 of
    // 5. If the count falls to 3, the state goes back to QUEST_RUNS.
    count = std::min(count, quest.count);
    const int32_t state = count >= quest.count ? QUEST_DONE : QUEST_RUNS;
    // RecountQuests comes here in every step, so without this check the game would get the same
    // message over and over.
    if (count == progress.count && state == progress.state) return;
    progress.count = count;
    progress.state = state;
    SendQuestUpdate(role, quest, progress);
    // The rest concerns only a role whom this quest has taken into its dungeon; kills of the same
    // monster elsewhere count too, but send no dungeon state.
    if (quest.goal != Goal::Dungeon || role.featureData.GetOrAdd<RoleQuests>().dungeonMap != quest.place.map) return;
    if (state == QUEST_DONE) SendQuestDungeonState(role, quest.id, DUNGEON_OVER, count);
    SendQuestDungeonState(role, quest.id, DUNGEON_RUNS, count);  // he is in it until he leaves
}

// Adds 1 to the running quests of this kind that ask for `targetId`.
void CountProgress(const World& world, Role& role, Goal goal, int32_t targetId) {
    // SetProgressCount changes an entry but adds and removes none, so the loop over the map stays
    // valid.
    for (auto& [id, progress] : role.featureData.GetOrAdd<RoleQuests>().openQuests) {
        const QuestData& quest = *FindQuest(world, id);
        if (progress.state == QUEST_RUNS && quest.goal == goal && quest.targetId == targetId)
            SetProgressCount(role, quest, progress, progress.count + 1);
    }
}

// Counts anew for quests that ask for a place or for things in the bag.
void RecountQuests(const World& world, Role& role, RoleQuests& own) {
    for (auto& [id, progress] : own.openQuests) {
        if (progress.state == QUEST_OFFERED) continue;
        const QuestData& quest = *FindQuest(world, id);
        // Done quests are counted too, not only running ones, because things can be used up or
        // sold before they are handed in.
        if (quest.goal == Goal::Bring) SetProgressCount(role, quest, progress, CountItems(role, quest.targetId));
        // Reaching a place counts once: the quest is then done and stays so when the role walks
        // away.
        if (quest.goal == Goal::Reach && progress.state == QUEST_RUNS && role.place.map == quest.place.map &&
            Distance(role.place.at, quest.place.at) <= quest.radius)
            SetProgressCount(role, quest, progress, quest.count);
    }
}

// This request has no answer but the message that the quest has changed.
void AcceptQuest(World& world, Client& client, const QEND::MsgData_cAcceptQuest& request) {
    Role& role = *client.role;
    auto& own = role.featureData.GetOrAdd<RoleQuests>();
    QuestProgress* progress = engine::Find(own.openQuests, request.questId);
    if (!progress || progress->state != QUEST_OFFERED) return;
    const QuestData& quest = *FindQuest(world, request.questId);
    // Things that the quest itself hands out must be in the bag before it starts. If there is no
    // room, the quest stays offered and can be accepted later. A role who already has enough of
    // them gets no more.
    if (quest.givesItem && CountItems(role, quest.targetId) < quest.count &&
        !Give(world, role, quest.targetId, quest.count))
        return Inform(role, NOTICE_NO_ROOM);
    // There is nothing to count for a talk, so the quest can be handed in at once; TryFinish
    // checks that the right person is near.
    progress->state = quest.goal == Goal::Talk ? QUEST_DONE : QUEST_RUNS;
    if (quest.goal == Goal::Bring) progress->count = -1;  // so that `RecountQuests` tells how many he has
    // A quest may be fulfilled from the start, by things already in the bag or by standing at the
    // place.
    RecountQuests(world, role, own);
    // For Goal::Bring the message has gone out already: the count of -1 differs from any real one,
    // so SetProgressCount saw a change even with 0 things in the bag.
    if (quest.goal != Goal::Bring) SendQuestUpdate(role, quest, *progress);
}

void GiveUpQuest(World& world, Client& client, const QEND::MsgData_cGiveUpQuest& request) {
    Role& role = *client.role;
    auto& own = role.featureData.GetOrAdd<RoleQuests>();
    const QuestProgress* progress = engine::Find(own.openQuests, request.questId);
    QEND::MsgData_sGiveupQuestResult reply;
    reply.id = static_cast<uint32_t>(request.questId);
    // An offer that was not accepted can't be given up.
    reply.result = !progress || progress->state == QUEST_OFFERED ? QUEST_NOT_DONE : QUEST_OK;
    client.Send(NetMsgDef::S_GiveupQuestResult, reply);
    if (reply.result != QUEST_OK) return;
    const QuestData& quest = *FindQuest(world, request.questId);
    // Takes back only what is left of the things handed out: if 5 were given and 2 used, it takes
    // 3.
    if (quest.givesItem) TakeItems(role, quest.targetId, std::min(quest.count, CountItems(role, quest.targetId)));
    own.openQuests.erase(request.questId);
    OfferNewQuests(world, role, own);  // the quest is offered again
}

// Gives all of a reward but its item.
void GiveRewardWithoutItem(World& world, Role& role, const RewardData& reward) {
    AddPrivateAttributes(role, {{QEND::eaUnbindGold, reward.gold}});
    if (reward.vip > 0) {
        SetAttributes(role, {{QEND::eaVipLevel, role.Get(QEND::eaVipLevel) + reward.vip}});
        ChangeLook(role, role.look.title, QEND::MODEL_CHANGE_EQUIP_TITLE, titleOfVips);
        SendSkills(world, role);
    }
    GainExperience(world, role, reward.experience);
}

// Checks and pays in one go, and changes nothing unless it returns QUEST_OK. The quest and its
// progress may be null. Removing the quest from openQuests is left to FinishQuest.
QuestResult TryFinish(World& world, Role& role, const QuestData* quest, const QuestProgress* progress) {
    if (!quest || !progress || progress->state != QUEST_DONE) return QUEST_NOT_DONE;
    if (!IsNearNpc(role, quest->finishNpc)) return QUEST_TOO_FAR;
    const bool brings = quest->goal == Goal::Bring;
    // The things are taken before the reward is given, so that the reward can use the room they
    // leave.
    if (brings && !TakeItems(role, quest->targetId, quest->count)) return QUEST_NOT_DONE;
    if (GiveReward(world, role, quest->reward)) return QUEST_OK;
    // The reward did not fit, so he gets his things back and can try again with an emptier bag.
    if (brings) Give(world, role, quest->targetId, quest->count);
    return QUEST_NO_ROOM;
}

void FinishQuest(World& world, Client& client, const QEND::MsgData_cFinishQuest& request) {
    Role& role = *client.role;
    auto& own = role.featureData.GetOrAdd<RoleQuests>();
    const QuestData* quest = FindQuest(world, request.questId);
    const double level = role.Get(QEND::eaLevel);  // before he is paid
    QEND::MsgData_sFinishQuestResult reply;
    reply.id = static_cast<uint32_t>(request.questId);
    // This already pays. What follows only reports it and brings the record up to date.
    reply.result = TryFinish(world, role, quest, engine::Find(own.openQuests, request.questId));
    // The NPC sees him as he is, and so does a scripted scene that may follow.
    if (reply.result == QUEST_OK && quest->finishNpc != 0) EndTransformation(role);
    client.Send(NetMsgDef::S_FinishQuestResult, reply);
    if (reply.result != QUEST_OK) return;
    own.openQuests.erase(request.questId);
    // A daily quest is only counted, so it can come again on another day. Any other goes into
    // finishedQuests, which keeps OfferNewQuests from offering it again.
    if (IsDaily(world, quest->id)) {
        ++own.finishedDailies;
        CountDailyTask(world, role, dailyQuestTask);
    } else {
        own.finishedQuests.insert(quest->id);
    }
    // Must be chosen by the level from before the pay. GiveReward chose by that level too, and the
    // experience may since have raised it, so the present level could show a reward he did not
    // get.
    const RewardData& reward = quest->reward.ForLevel(level);
    QEND::MsgData_sQuestRewardResult paid;
    paid.exp = engine::ToInt<int64_t>(reward.experience);
    paid.money = engine::ToInt(reward.gold);
    if (reward.item) {
        paid.itemList.push_back(engine::New<QEND::MsgData_sQuestReward>());
        paid.itemList.front()->itemId = reward.item;
        paid.itemList.front()->count = reward.items;
        paid.count = 1;
    }
    client.Send(NetMsgDef::S_QuestRewardResult, paid);
    // Comes after the bookkeeping above; otherwise the quest just finished would still hold the
    // place of the next one.
    OfferNewQuests(world, role, own);
}

// --- The dungeon into which a quest leads

const QuestData* FindDungeonQuest(const World& world, const RoleQuests& own) {
    // Finds the accepted dungeon quest with the lowest id, running or done. Callers that need a
    // running one check the state themselves.
    for (const auto& [id, progress] : own.openQuests) {
        const QuestData& quest = *FindQuest(world, id);
        if (quest.goal == Goal::Dungeon && progress.state != QUEST_OFFERED) return &quest;
    }
    return nullptr;
}

void EnterQuestDungeon(World& world, Client& client, const QEND::MsgData_cDungeonQuestEnter&) {
    Role& role = *client.role;
    auto& own = role.featureData.GetOrAdd<RoleQuests>();
    const QuestData* quest = FindDungeonQuest(world, own);
    if (!quest || own.openQuests.at(quest->id).state != QUEST_RUNS || !CanStartVisit(role)) return;
    SendQuestDungeonState(role, quest->id, DUNGEON_RUNS);
    // He is on his way or inside already, so the state is sent again but no second visit starts.
    if (own.dungeonMap) return;
    own.dungeonMap = quest->place.map;
    Visit(role, quest->place, *world.FindMap(own.dungeonMap));
}

void LeaveQuestDungeon(World& world, Client& client, const QEND::MsgData_cDungeonQuestQuit&) {
    Role& role = *client.role;
    // Leaves dungeonMap as it is; UpdateQuests clears it and tells the game once the role is gone.
    if (role.IsVisiting(role.featureData.GetOrAdd<RoleQuests>().dungeonMap)) ReturnFromVisit(world, role);
}

// --- The feature

// The game ignores an empty list of quests, so each quest is deleted by a message of its own.
void SendAllQuestsDeleted(const World& world, const Role& role) {
    // Needs a connected role, as the client is used without a check.
    for (const auto* rows : {&world.data.story, &world.data.sideQuests, &world.data.dailyQuests}) {
        for (const QuestData& quest : *rows) {
            QEND::MsgData_sQuestDele removal;
            removal.id = static_cast<uint32_t>(quest.id);
            role.client->Send(NetMsgDef::S_QuestDel, removal);
        }
    }
}

void SendQuestsOnConnect(World& world, Role& role) {
    auto& own = role.featureData.GetOrAdd<RoleQuests>();
    if (own.day != Today()) BeginQuestDay(world, role, own);
    // Needed even if the day is the same: the tables may have got new quests since the role was
    // saved. After BeginQuestDay it adds nothing, since those quests are open by then.
    OfferNewQuests(world, role, own);
    SendQuests(world, *role.client, {});
    if (own.openQuests.empty()) SendAllQuestsDeleted(world, role);
    const QuestData* dungeon = FindDungeonQuest(world, own);
    if (!dungeon) return;
    // Not saved, so it is set here on trust for any accepted dungeon quest. If he is elsewhere,
    // UpdateQuests resets it and sends DUNGEON_OVER.
    own.dungeonMap = dungeon->place.map;  // the next step sees whether he is there
    SendQuestDungeonState(role, dungeon->id, DUNGEON_RUNS, own.openQuests.at(dungeon->id).count);
}

// The new day comes first, then offers for a new level, then the recount, so that all of them work
// with today's quests.
void UpdateQuests(World& world) {
    world.ForEachPlayerWithLoadedMap([&](Role& role) {
        auto& own = role.featureData.GetOrAdd<RoleQuests>();
        if (own.day != Today()) BeginQuestDay(world, role, own);
        if (own.level != role.GetInt(QEND::eaLevel)) OfferNewQuests(world, role, own);
        RecountQuests(world, role, own);
        // Sent once he is on his way, so that the game plays no scene of a victory.
        if (own.dungeonMap && !role.IsVisiting(own.dungeonMap)) {
            // Cleared here rather than on request, so that every way out of the dungeon is
            // noticed, and the message goes out just once.
            own.dungeonMap = 0;
            SendQuestDungeonState(role, 0, DUNGEON_OVER);
        }
    });
}

Json SaveQuests(const Role& role) {
    const auto* own = role.featureData.Find<RoleQuests>();
    if (!own) return Json::Object();
    Json now = Json::Array();
    // Both maps go into one list. LoadQuests sorts them again by the tables of that day, so a
    // quest can move from one to the other.
    for (const auto* quests : {&own->openQuests, &own->unknownQuests}) {
        for (const auto& [id, progress] : *quests)
            now.Add(Json::Array({id, progress.state, progress.count, progress.round}));
    }
    return Json::Object({{"now", now},
                         {"done", WriteNumbers(own->finishedQuests)},
                         {"day", own->day},
                         {"rounds", own->finishedDailies}});
}

void LoadQuests(World& world, Role& role, const Json& json) {
    auto& own = role.featureData.GetOrAdd<RoleQuests>();
    ReadNumbers(json.At("done"), own.finishedQuests);
    for (const Json& entry : json.At("now").Items()) {
        auto number = [&](size_t i) { return ReadInt(entry.Items().at(i)); };
        // This choice is what lets the other functions dereference FindQuest for open quests.
        auto& quests = FindQuest(world, number(0)) ? own.openQuests : own.unknownQuests;
        quests[number(0)] = {number(1), number(2), number(3)};
    }
    own.day = json.At("day").Int();
    own.finishedDailies = ReadRequiredInt(json, "rounds");
}

// These functions use client.role without a check, so each entry has to ask for Needs::Role.
constexpr Handler questHandlers[] = {
    {NetMsgDef::C_QueryQuest, Needs::Role, Call<SendQuests>},
    {NetMsgDef::C_AcceptQuest, Needs::Role, Call<AcceptQuest>},
    {NetMsgDef::C_GiveupQuest, Needs::Role, Call<GiveUpQuest>},
    {NetMsgDef::C_FinishQuest, Needs::Role, Call<FinishQuest>},
    {NetMsgDef::C_DungeonQuestEnter, Needs::Role, Call<EnterQuestDungeon>},
    {NetMsgDef::C_DungeonQuestQuit, Needs::Role, Call<LeaveQuestDungeon>},
};

}  // namespace

const Feature quests{.name = "quests",
                     .handlers = questHandlers,
                     .onConnected = SendQuestsOnConnect,
                     .onStep = UpdateQuests,
                     .write = SaveQuests,
                     .read = LoadQuests};

int32_t FinishedNonDailyQuestCount(const Role& role) {
    const auto* own = role.featureData.Find<RoleQuests>();
    return own ? static_cast<int32_t>(own->finishedQuests.size()) : 0;
}

void CountKill(World& world, Role& role, int32_t monsterId) {
    // A monster with a baseMonster counts as that one, for quests and for CountWanted alike, so a
    // quest names only the base id.
    if (const int32_t young = world.data.monsters.at(monsterId).baseMonster) monsterId = young;
    CountProgress(world, role, Goal::Kill, monsterId);
    CountProgress(world, role, Goal::Dungeon, monsterId);  // however he has come there
    CountWanted(world, role, monsterId);
}

void CountGathered(const World& world, Role& role, int32_t plantConfigId) {
    CountProgress(world, role, Goal::Gather, plantConfigId);
}

// Looks only at the things on the role's own map. An id of 0 is answered before the map is
// touched.
bool IsNearNpc(const Role& role, int32_t requiredNpcId) {
    return requiredNpcId == 0 || std::ranges::any_of(role.map->things, [&](const Thing& thing) {
               return thing.kind == QEND::EnEntType_NPC && thing.configId == requiredNpcId &&
                      Distance(thing.place.at, role.place.at) <= talkDistance;
           });
}

bool GiveReward(World& world, Role& role, const RewardData& reward) {
    const RewardData& fitting = reward.ForLevel(role.Get(QEND::eaLevel));
    // The item comes first because it alone can fail. Were the gold or the experience given before
    // it, a full bag would leave him half paid, and he could collect them again.
    if (fitting.item && !Give(world, role, fitting.item, fitting.items)) return false;
    GiveRewardWithoutItem(world, role, fitting);
    return true;
}

void GiveRewardOrMailIt(World& world, Role& role, const RewardData& reward, std::string letterTitle) {
    if (GiveReward(world, role, reward)) return;
    // GiveReward gave nothing, so the level is unchanged and this is the same reward that did not
    // fit. It has an item, for without one GiveReward can't fail.
    const RewardData& fitting = reward.ForLevel(role.Get(QEND::eaLevel));
    SendLetter(world, role,
               {.title = std::move(letterTitle),
                .text = "Your bag was full.",
                .items = {{fitting.item, fitting.items}},
                .textId = 1});
    GiveRewardWithoutItem(world, role, fitting);
}

}  // namespace sample
