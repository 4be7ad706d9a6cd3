/*
 * Counts the work that each role does in a day, and gives out chests for the points it brings.
 * Other code reports work through CountDailyTask, which sends the new counts to a connected
 * player; a chest is opened when the client asks. The state lives in the role's feature data and
 * is emptied on its first use on another day, so most functions reach it through
 * GetTodaysProgress.
 */
#include "server/Day.h"

#include <algorithm>
#include <set>

#include "engine/base/Find.h"
#include "net/NetMsgDef.h"
#include "net/msg/Activity.h"
#include "net/msg/Quest.h"
#include "server/Accounts.h"
#include "server/Client.h"
#include "server/Quests.h"
#include "server/Training.h"

namespace sample {
namespace {

using engine::Json;
using QEND::NetMsgDef;

struct RoleDay {
    int64_t day = 0;
    std::map<int32_t, int32_t> times;  // how often he has done each row of t_dailyActivy
    std::set<int32_t> chests;          // taken
    int32_t rankPoints = 0;            // as his game knows them
};

// Work done more often than maxTimes brings nothing more: at 5 points and maxTimes 3, doing it
// four times gives 5 * 3 = 15.
int32_t DailyPointsOf(const World& world, const RoleDay& own) {
    int32_t points = 0;
    for (const DailyTaskData& task : world.data.dailyTasks)
        points += task.points * std::min(engine::Lookup(own.times, task.id), task.maxTimes);
    return points;
}

RoleDay& GetTodaysProgress(Role& role) {
    auto& own = role.featureData.GetOrAdd<RoleDay>();
    // The points left out of the braces start anew too: rankPoints is 0 until SendDailyProgress
    // sets it.
    if (own.day != Today()) own = {Today(), {}, {}};
    return own;
}

void SendTaskList(const World& world, Role& role) {
    auto& own = GetTodaysProgress(role);
    QEND::MsgData_sDailyActivyList list;
    for (const DailyTaskData& task : world.data.dailyTasks) {
        // The [] adds a 0 for work not yet done, so SendDailyProgress, called last, also names
        // tasks that he hasn't begun.
        const int32_t times = own.times[task.id];
        auto item = list.list.emplace_back(engine::New<QEND::MsgData_sDailyActivyItem>());
        item->id = task.id;
        item->state = times >= task.maxTimes;
        item->count = std::max(0, task.maxTimes - times);
    }
    list.count = static_cast<uint32_t>(list.list.size());
    role.client->Send(NetMsgDef::S_DailyActivy, list);
    SendDailyProgress(role);
}

void SendDayOnConnect(World& world, Role& role) { SendTaskList(world, role); }

void UpdateDay(World& world) {
    world.ForEachPlayerWithLoadedMap([&](Role& role) {
        // Avoids GetTodaysProgress, which would set the new day and hide the change tested here.
        // Sending the list sets it, so the next step doesn't send the list again.
        auto& own = role.featureData.GetOrAdd<RoleDay>();
        if (own.day != Today())
            SendDayOnConnect(world, role);
        else if (own.rankPoints != UnspentRankPoints(role))  // levels and quests bring some
            SendDailyProgress(role);
    });
}

void OpenDailyChest(World& world, Client& client, const QEND::MsgData_cHuoYueReward& request) {
    auto& own = GetTodaysProgress(*client.role);
    const ChestData* chest = engine::Find(world.data.chests, request.id, &ChestData::id);
    const bool earned = chest && DailyPointsOf(world, own) >= chest->points && !own.chests.contains(request.id);
    QEND::MsgData_sHuoYueReward reply;
    reply.id = request.id;
    // GiveReward runs only for an earned chest. If it fails, the result is 1 and the chest isn't
    // marked as taken, so he can ask again.
    reply.result = earned && GiveReward(world, *client.role, chest->reward) ? 0 : 1;
    if (reply.result == 0) own.chests.insert(request.id);
    client.Send(NetMsgDef::S_HuoYueReward, reply);
}

Json SaveDay(const Role& role) {
    const auto* own = role.featureData.Find<RoleDay>();
    if (!own) return Json::Object();
    return Json::Object({{"day", own->day}, {"times", WriteCounts(own->times)}, {"chests", WriteNumbers(own->chests)}});
}

void LoadDay(World&, Role& role, const Json& json) {
    auto& own = role.featureData.GetOrAdd<RoleDay>();
    // A day that is over is loaded as it was; the first GetTodaysProgress then empties it.
    own.day = json.At("day").Int();
    own.times = ReadCounts(json.At("times"));
    ReadNumbers(json.At("chests"), own.chests);
}

constexpr Handler dayHandlers[] = {{NetMsgDef::C_HuoYueReward, Needs::Role, Call<OpenDailyChest>}};

}  // namespace

const Feature day{.name = "day",
                  .handlers = dayHandlers,
                  .onConnected = SendDayOnConnect,
                  .onStep = UpdateDay,
                  .write = SaveDay,
                  .read = LoadDay};

void CountDailyTask(const World& world, Role& role, int32_t taskId) {
    ++GetTodaysProgress(role).times[taskId];
    if (role.client) SendTaskList(world, role);
}

void SendDailyProgress(Role& role) {
    auto& own = GetTodaysProgress(role);
    QEND::MsgData_sHuoYueDu day;
    // Remembers what was sent, so that UpdateDay stays quiet until the points change.
    day.vitality = own.rankPoints = UnspentRankPoints(role);
    for (auto [id, times] : own.times) {
        auto task = day.list.emplace_back(engine::New<QEND::MsgData_sHuoYueDuTaskVo>());
        task->id = id;
        task->num = times;
    }
    day.count = static_cast<uint32_t>(day.list.size());
    auto takenChest = own.chests.begin();
    // Taken chests fill the slots from the front, by rising id. The slots left over get a record
    // whose id isn't set here.
    for (auto& chest : day.rewardList) {
        chest = engine::New<QEND::MsgData_sHuoYueDuRewardVo>();
        if (takenChest != own.chests.end()) chest->id = *takenChest++;
    }
    role.client->Send(NetMsgDef::S_HuoYueDu, day);
}

}  // namespace sample
