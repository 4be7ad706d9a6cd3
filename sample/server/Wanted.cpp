#include "server/Wanted.h"

#include <algorithm>
#include <deque>
#include <set>

#include "net/NetMsgDef.h"
#include "net/msg/Activity.h"
#include "net/msg/Quest.h"
#include "server/Chat.h"
#include "server/Client.h"
#include "server/Day.h"
#include "server/Quests.h"

namespace sample {
namespace {

using engine::Json;
using QEND::NetMsgDef;

enum WantedState : int32_t { WANTED_OPEN = 0, WANTED_HUNTED = 1, WANTED_FOUND = 2 };
constexpr int32_t refused = 1;

constexpr int32_t aDay = 5;
constexpr double drawsEvery = 120;  // seconds until he may ask for another one
constexpr int32_t wantedWork = 14;

struct RoleWanted {
    int32_t id = 0;  // of the one on his list
    int32_t state = WANTED_OPEN;
    int32_t found = 0;  // of as many as he has to beat
    int64_t day = 0;
    int32_t finished = 0, score = 0;  // today
    std::set<int32_t> boxes;
    double drawsAt = 0;
    double level = 0;  // of the role, when the list last looked
};

const WantedData* DataOf(const World& world, const RoleWanted& own) {
    auto data = std::ranges::find(world.data.wanted, own.id, &WantedData::id);
    return data == world.data.wanted.end() ? nullptr : &*data;
}

// The hardest that his level allows.
std::deque<int32_t> ChoicesOf(const World& world, const Role& role) {
    constexpr size_t most = 3;
    std::deque<int32_t> choices;
    for (const WantedData& each : world.data.wanted) {
        if (role.Get(QEND::eaLevel) >= each.level) choices.push_back(each.id);
        if (choices.size() > most) choices.pop_front();
    }
    return choices;
}

// Another one than now.
void Draw(World& world, const Role& role, RoleWanted& own) {
    std::deque<int32_t> others = ChoicesOf(world, role);
    std::erase(others, own.id);
    own.state = WANTED_OPEN;
    own.found = 0;
    if (!others.empty())
        own.id = others[static_cast<size_t>(world.random.Range(0, static_cast<int32_t>(others.size())))];
}

void SendInfo(const World& world, const Role& role, const RoleWanted& own) {
    QEND::MsgData_sTongJiInfo info;
    info.Group = 1;
    info.id = own.id;
    info.state = own.state;
    info.finishCount = own.finished;
    info.curScore = own.score;
    info.coolTime = engine::ToInt(std::max(0.0, own.drawsAt - world.now));
    info.nParam = own.found;
    for (int32_t id : own.boxes) {
        info.boxList.push_back(engine::New<QEND::MsgData_sScoreBoxVO>());
        info.boxList.back()->boxId = id;
    }
    info.count = static_cast<uint32_t>(info.boxList.size());
    role.client->Send(NetMsgDef::S_TongJiInfo, info);
}

void BeginDay(World& world, Role& role, RoleWanted& own) {
    own.day = Today();
    own.finished = own.score = 0;
    own.boxes.clear();
    if (own.state == WANTED_OPEN) Draw(world, role, own);
    SendInfo(world, role, own);
}

void Accept(World& world, Client& client, const QEND::MsgData_cAcceptTongJi& request) {
    auto& own = client.role->kept.Of<RoleWanted>();
    if (request.id != own.id || own.state != WANTED_OPEN || own.finished >= aDay || !DataOf(world, own))
        return SendInfo(world, *client.role, own);  // how it really is
    own.state = WANTED_HUNTED;
    QEND::MsgData_sAcceptTongJiResult reply;
    reply.id = own.id;
    client.Send(NetMsgDef::S_AcceptTongJiResult, reply);
}

void GiveUpHunt(World&, Client& client, const QEND::MsgData_cGiveupTongJi& request) {
    auto& own = client.role->kept.Of<RoleWanted>();
    QEND::MsgData_sGiveupTongJiResult reply;
    reply.id = request.id;
    reply.result = request.id == own.id && own.state == WANTED_HUNTED ? 0 : refused;
    if (reply.result == 0) {
        own.state = WANTED_OPEN;
        own.found = 0;
    }
    client.Send(NetMsgDef::S_GiveupTongJiResult, reply);
}

void GetReward(World& world, Client& client, const QEND::MsgData_cGetTongJiReward& request) {
    Role& role = *client.role;
    auto& own = role.kept.Of<RoleWanted>();
    const WantedData* data = DataOf(world, own);
    QEND::MsgData_sGetTongJiReward reply;
    reply.id = request.id;
    const bool earned = request.id == own.id && own.state == WANTED_FOUND && data;
    const bool paid = earned && Pay(world, role, data->reward);
    if (earned && !paid) Inform(role, NOTICE_NO_ROOM);
    if (paid) {
        own.score += data->score;
        ++own.finished;
    }
    reply.result = paid ? 0 : refused;
    reply.curScore = own.score;
    client.Send(NetMsgDef::S_GetTongJiReward, reply);
    if (!paid) return;
    Draw(world, role, own);
    SendInfo(world, role, own);
    CountWork(world, role, wantedWork);
}

void DrawAnother(World& world, Client& client, const QEND::MsgData_cTongJiLvlRefresh& request) {
    auto& own = client.role->kept.Of<RoleWanted>();
    QEND::MsgData_sTongJiLvlRefreshResult reply;
    reply.Group = request.type;
    reply.result = own.state == WANTED_OPEN && world.now >= own.drawsAt ? 0 : refused;
    if (reply.result == 0) {
        Draw(world, *client.role, own);
        own.drawsAt = world.now + drawsEvery;
    }
    reply.id = own.id;
    client.Send(NetMsgDef::S_TongJiLvlRefreshResult, reply);
    if (reply.result == 0) SendInfo(world, *client.role, own);
}

void GetBox(World& world, Client& client, const QEND::MsgData_cGetTongJiBox& request) {
    auto& own = client.role->kept.Of<RoleWanted>();
    auto box = std::ranges::find(world.data.wantedBoxes, request.boxId, &ChestData::id);
    const bool earned = box != world.data.wantedBoxes.end() && own.score >= box->points && !own.boxes.contains(box->id);
    QEND::MsgData_sGetTongJiBoxResult reply;
    reply.boxId = request.boxId;
    reply.result = earned && Pay(world, *client.role, box->reward) ? 0 : refused;
    if (earned && reply.result != 0) Inform(*client.role, NOTICE_NO_ROOM);
    if (reply.result == 0) own.boxes.insert(request.boxId);
    client.Send(NetMsgDef::S_GetTongJiBoxResult, reply);
}

// --- The feature

void TellOfWanted(World& world, Role& role) {
    auto& own = role.kept.Of<RoleWanted>();
    if (own.day != Today()) return BeginDay(world, role, own);
    if (!DataOf(world, own)) Draw(world, role, own);
    SendInfo(world, role, own);
}

void StepWanted(World& world) {
    ForEachPlayer(world, [&](Role& role) {
        auto& own = role.kept.Of<RoleWanted>();
        if (own.day != Today()) BeginDay(world, role, own);
        // The first for him, and another one when he has outgrown it.
        const double level = role.Get(QEND::eaLevel);
        if (own.state != WANTED_OPEN || own.level == level) return;
        own.level = level;
        const std::deque<int32_t> choices = ChoicesOf(world, role);
        if (choices.empty() || std::ranges::find(choices, own.id) != choices.end()) return;
        Draw(world, role, own);
        SendInfo(world, role, own);
    });
}

Json SaveWanted(const Role& role) {
    const auto* own = role.kept.Find<RoleWanted>();
    if (!own) return Json::Object();
    Json boxes = Json::Array();
    for (int32_t id : own->boxes) boxes.Add(id);
    return Json::Object({{"id", own->id},
                         {"state", own->state},
                         {"found", own->found},
                         {"day", own->day},
                         {"finished", own->finished},
                         {"score", own->score},
                         {"boxes", boxes}});
}

void LoadWanted(World&, Role& role, const Json& json) {
    auto& own = role.kept.Of<RoleWanted>();
    if (!json.Has("id")) return;
    auto number = [&](const char* name) { return static_cast<int32_t>(json.At(name).Int()); };
    own.id = number("id");
    own.state = number("state");
    own.found = number("found");
    own.day = json.At("day").Int();
    own.finished = number("finished");
    own.score = number("score");
    for (const Json& id : json.At("boxes").Items()) own.boxes.insert(static_cast<int32_t>(id.Int()));
}

constexpr Handler wantedHandlers[] = {
    {NetMsgDef::C_AcceptTongJi, Needs::Role, Call<Accept>},
    {NetMsgDef::C_GiveupTongJi, Needs::Role, Call<GiveUpHunt>},
    {NetMsgDef::C_GetTongJiReward, Needs::Role, Call<GetReward>},
    {NetMsgDef::C_TongJiLvlRefresh, Needs::Role, Call<DrawAnother>},
    {NetMsgDef::C_GetTongJiBox, Needs::Role, Call<GetBox>},
};

}  // namespace

const Feature wanted{.name = "wanted",
                     .handlers = wantedHandlers,
                     .enter = TellOfWanted,
                     .step = StepWanted,
                     .write = SaveWanted,
                     .read = LoadWanted};

void CountWanted(const World& world, Role& role, int32_t monster) {
    auto& own = role.kept.Of<RoleWanted>();
    const WantedData* data = DataOf(world, own);
    if (!data || own.state != WANTED_HUNTED || data->monster != monster) return;
    ++own.found;
    QEND::MsgData_sTongJiSubTaskRefresh progress;
    progress.nParam = own.found;
    role.client->Send(NetMsgDef::S_TongJiSubTaskRefresh, progress);
    if (own.found < data->count) return;
    own.state = WANTED_FOUND;
    QEND::MsgData_sFinishTongJi found;
    found.id = own.id;
    role.client->Send(NetMsgDef::S_FinishTongJi, found);
}

}  // namespace sample
