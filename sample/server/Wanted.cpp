/*
 * Keeps each player's wanted man in a RoleWanted within his role's featureData, and answers the
 * messages about him. A hunt goes from open to hunted in AcceptHunt, to beaten in CountWanted once
 * enough monsters have fallen, and back to open, with another man if there is one, in
 * GiveWantedReward. Giving up also leads back to open. Payment raises the day's score, which
 * OpenWantedBox compares with what a box asks for. Both SendWantedOnConnect and UpdateWanted
 * compare the stored day with Today(), so whichever runs first starts the new day.
 */
#include "server/Wanted.h"

#include <algorithm>
#include <deque>
#include <set>

#include "engine/base/Find.h"
#include "net/NetMsgDef.h"
#include "net/msg/Activity.h"
#include "net/msg/Quest.h"
#include "server/Accounts.h"
#include "server/Chat.h"
#include "server/Client.h"
#include "server/Day.h"
#include "server/Quests.h"

namespace sample {
namespace {

using engine::Json;
using QEND::NetMsgDef;

// These numbers go to the game in SendWantedInfo and are saved with the role, so changing one
// changes the meaning of what is already stored.
enum WantedState : int32_t { WANTED_OPEN = 0, WANTED_HUNTED = 1, WANTED_BEATEN = 2 };
constexpr int32_t resultRefused = 1;

constexpr int32_t huntsPerDay = 5;
constexpr double changeInterval = 120;  // seconds until he may ask for another one
constexpr int32_t wantedTask = 14;

struct RoleWanted {
    int32_t id = 0;  // the row of t_fengyao on his list; 0: none
    int32_t state = WANTED_OPEN;
    int32_t beatenCount = 0;  // how many he has beaten of those that the row asks for
    int64_t day = 0;
    int32_t finished = 0, score = 0;  // today
    std::set<int32_t> boxes;
    // In the time of world.now. It isn't saved, so a loaded role starts with 0 again.
    double canChangeAt = 0;
};

// Returns null if no row has the id on his list; callers have to check.
const WantedData* FindWantedData(const World& world, const RoleWanted& own) {
    return engine::Find(world.data.wanted, own.id, &WantedData::id);
}

// Returns the rows of the hardest men that his level allows.
std::deque<int32_t> WantedChoicesFor(const World& world, const Role& role) {
    constexpr size_t maxChoices = 3;
    std::deque<int32_t> choices;
    for (const WantedData& each : world.data.wanted) {
        if (role.Get(QEND::eaLevel) >= each.requiredLevel) choices.push_back(each.id);
        // Keeps the last rows that fit, which are the hardest as long as the table goes from easy
        // to hard. If rows ask for levels 1, 10, 20, 30 and 40, a role of level 35 gets the
        // second, third and fourth: adding the fourth drops the first.
        if (choices.size() > maxChoices) choices.pop_front();
    }
    return choices;
}

// Puts another man on his list than he has now.
void PickAnotherWanted(World& world, const Role& role, RoleWanted& own) {
    std::deque<int32_t> others = WantedChoicesFor(world, role);
    std::erase(others, own.id);
    own.state = WANTED_OPEN;
    own.beatenCount = 0;
    // If his present man is the only choice, he keeps him, but as an open hunt with the count back
    // at 0.
    if (!others.empty()) own.id = world.PickRandom(others);
}

// Uses role.client without a check, so call it only for a role that has one.
void SendWantedInfo(const World& world, const Role& role, const RoleWanted& own) {
    QEND::MsgData_sTongJiInfo info;
    info.Group = 1;
    info.id = own.id;
    info.state = own.state;
    info.finishCount = own.finished;
    info.curScore = own.score;
    info.coolTime = world.SecondsUntil(own.canChangeAt);
    info.nParam = own.beatenCount;
    for (int32_t id : own.boxes) {
        info.boxList.push_back(engine::New<QEND::MsgData_sScoreBoxVO>());
        info.boxList.back()->boxId = id;
    }
    info.count = static_cast<uint32_t>(info.boxList.size());
    role.client->Send(NetMsgDef::S_TongJiInfo, info);
}

void BeginWantedDay(World& world, Role& role, RoleWanted& own) {
    own.day = Today();
    own.finished = own.score = 0;
    own.boxes.clear();
    // A man who is already hunted or beaten stays on the list over the change of day, so that
    // progress isn't lost. His payment then counts for the new day.
    if (own.state == WANTED_OPEN) PickAnotherWanted(world, role, own);
    SendWantedInfo(world, role, own);
}

void AcceptHunt(World& world, Client& client, const QEND::MsgData_cAcceptTongJi& request) {
    auto& own = client.role->featureData.GetOrAdd<RoleWanted>();
    // The limit looks at hunts that were paid today: after four he may accept a fifth, after five
    // none until the next day.
    if (request.id != own.id || own.state != WANTED_OPEN || own.finished >= huntsPerDay || !FindWantedData(world, own))
        return SendWantedInfo(world, *client.role, own);  // shows his game how it really is
    own.state = WANTED_HUNTED;
    QEND::MsgData_sAcceptTongJiResult reply;
    reply.id = own.id;
    client.Send(NetMsgDef::S_AcceptTongJiResult, reply);
}

// The same man stays on the list, open again and with the count at 0. A refusal changes nothing.
void GiveUpHunt(World&, Client& client, const QEND::MsgData_cGiveupTongJi& request) {
    auto& own = client.role->featureData.GetOrAdd<RoleWanted>();
    QEND::MsgData_sGiveupTongJiResult reply;
    reply.id = request.id;
    reply.result = request.id == own.id && own.state == WANTED_HUNTED ? 0 : resultRefused;
    if (reply.result == 0) {
        own.state = WANTED_OPEN;
        own.beatenCount = 0;
    }
    client.Send(NetMsgDef::S_GiveupTongJiResult, reply);
}

void GiveWantedReward(World& world, Client& client, const QEND::MsgData_cGetTongJiReward& request) {
    Role& role = *client.role;
    auto& own = role.featureData.GetOrAdd<RoleWanted>();
    const WantedData* data = FindWantedData(world, own);
    QEND::MsgData_sGetTongJiReward reply;
    reply.id = request.id;
    const bool earned = request.id == own.id && own.state == WANTED_BEATEN && data;
    // GiveReward runs only if the reward is earned. If it fails, the state stays WANTED_BEATEN, so
    // he can ask again when he has room.
    const bool paid = earned && GiveReward(world, role, data->reward);
    if (earned && !paid) Inform(role, NOTICE_NO_ROOM);
    if (paid) {
        own.score += data->score;
        ++own.finished;
    }
    reply.result = paid ? 0 : resultRefused;
    reply.curScore = own.score;
    client.Send(NetMsgDef::S_GetTongJiReward, reply);
    if (!paid) return;
    // This resets the state, so a second request for the same reward finds nobody beaten and is
    // refused.
    PickAnotherWanted(world, role, own);
    SendWantedInfo(world, role, own);
    CountDailyTask(world, role, wantedTask);
}

void ChangeWanted(World& world, Client& client, const QEND::MsgData_cTongJiLvlRefresh& request) {
    auto& own = client.role->featureData.GetOrAdd<RoleWanted>();
    QEND::MsgData_sTongJiLvlRefreshResult reply;
    reply.Group = request.type;
    reply.result = own.state == WANTED_OPEN && world.now >= own.canChangeAt ? 0 : resultRefused;
    if (reply.result == 0) {
        PickAnotherWanted(world, *client.role, own);
        // The wait starts only when a change is granted: one at 1000 s allows the next from 1120 s
        // on.
        own.canChangeAt = world.now + changeInterval;
    }
    // Read after the change, so that the reply names the man who is on the list now.
    reply.id = own.id;
    client.Send(NetMsgDef::S_TongJiLvlRefreshResult, reply);
    if (reply.result == 0) SendWantedInfo(world, *client.role, own);
}

void OpenWantedBox(World& world, Client& client, const QEND::MsgData_cGetTongJiBox& request) {
    auto& own = client.role->featureData.GetOrAdd<RoleWanted>();
    const ChestData* box = engine::Find(world.data.wantedBoxes, request.boxId, &ChestData::id);
    // The score is a threshold and isn't spent: with 50 points he can open both a box for 20 and
    // one for 50, each once a day.
    const bool earned = box && own.score >= box->points && !own.boxes.contains(box->id);
    QEND::MsgData_sGetTongJiBoxResult reply;
    reply.boxId = request.boxId;
    reply.result = earned && GiveReward(world, *client.role, box->reward) ? 0 : resultRefused;
    if (earned && reply.result != 0) Inform(*client.role, NOTICE_NO_ROOM);
    // Marks the box only after its reward was given, so that a full bag doesn't cost him the box.
    if (reply.result == 0) own.boxes.insert(request.boxId);
    client.Send(NetMsgDef::S_GetTongJiBoxResult, reply);
}

// --- The feature

void SendWantedOnConnect(World& world, Role& role) {
    auto& own = role.featureData.GetOrAdd<RoleWanted>();
    if (own.day != Today()) return BeginWantedDay(world, role, own);
    // Covers a role that has no man yet as well as one whose row is no longer in the data.
    if (!FindWantedData(world, own)) PickAnotherWanted(world, role, own);
    SendWantedInfo(world, role, own);
}

void UpdateWanted(World& world) {
    world.ForEachPlayerWithLoadedMap([&](Role& role) {
        auto& own = role.featureData.GetOrAdd<RoleWanted>();
        if (own.day != Today()) BeginWantedDay(world, role, own);
        // The id stays 0 while his level allows no row, so this is tried in each step until one
        // fits.
        if (own.id != 0 || WantedChoicesFor(world, role).empty()) return;
        PickAnotherWanted(world, role, own);  // the first for him
        SendWantedInfo(world, role, own);
    });
}

// LoadWanted reads the same keys, so change them in both. The count of beaten men is stored as
// "found".
Json SaveWanted(const Role& role) {
    const auto* own = role.featureData.Find<RoleWanted>();
    if (!own) return Json::Object();
    return Json::Object({{"id", own->id},
                         {"state", own->state},
                         {"found", own->beatenCount},
                         {"day", own->day},
                         {"finished", own->finished},
                         {"score", own->score},
                         {"boxes", WriteNumbers(own->boxes)}});
}

void LoadWanted(World&, Role& role, const Json& json) {
    auto& own = role.featureData.GetOrAdd<RoleWanted>();
    own.id = ReadRequiredInt(json, "id");
    own.state = ReadRequiredInt(json, "state");
    own.beatenCount = ReadRequiredInt(json, "found");
    own.day = json.At("day").Int();
    own.finished = ReadRequiredInt(json, "finished");
    own.score = ReadRequiredInt(json, "score");
    ReadNumbers(json.At("boxes"), own.boxes);
}

// The handlers use client.role without a check, so each entry has to ask for Needs::Role.
constexpr Handler wantedHandlers[] = {
    {NetMsgDef::C_AcceptTongJi, Needs::Role, Call<AcceptHunt>},
    {NetMsgDef::C_GiveupTongJi, Needs::Role, Call<GiveUpHunt>},
    {NetMsgDef::C_GetTongJiReward, Needs::Role, Call<GiveWantedReward>},
    {NetMsgDef::C_TongJiLvlRefresh, Needs::Role, Call<ChangeWanted>},
    {NetMsgDef::C_GetTongJiBox, Needs::Role, Call<OpenWantedBox>},
};

}  // namespace

const Feature wanted{.name = "wanted",
                     .handlers = wantedHandlers,
                     .onConnected = SendWantedOnConnect,
                     .onStep = UpdateWanted,
                     .write = SaveWanted,
                     .read = LoadWanted};

void CountWanted(const World& world, Role& role, int32_t monsterId) {
    auto& own = role.featureData.GetOrAdd<RoleWanted>();
    const WantedData* data = FindWantedData(world, own);
    if (!data || own.state != WANTED_HUNTED || data->monster != monsterId) return;
    // With a count of 3, the third monster sets WANTED_BEATEN; later ones return above, because he
    // no longer hunts.
    if (++own.beatenCount >= data->count) own.state = WANTED_BEATEN;
    if (!role.client) return;  // he hears it when he is back
    QEND::MsgData_sTongJiSubTaskRefresh progress;
    progress.nParam = own.beatenCount;
    role.client->Send(NetMsgDef::S_TongJiSubTaskRefresh, progress);
    if (own.state != WANTED_BEATEN) return;
    QEND::MsgData_sFinishTongJi finished;
    finished.id = own.id;
    role.client->Send(NetMsgDef::S_FinishTongJi, finished);
}

}  // namespace sample
