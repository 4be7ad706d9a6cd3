// The two kinds of dungeons with layers, one below the other: a player who comes back goes on where he was, until he
// begins anew.
#include <algorithm>
#include <functional>
#include <utility>

#include "net/NetMsgDef.h"
#include "net/msg/Boss.h"
#include "net/msg/Dungeon.h"
#include "server/DungeonMessages.h"

namespace sample {
namespace {

using QEND::NetMsgDef;

// Runs both kinds with one set of templates: an Ids struct supplies the kind and its message
// numbers, and the tables at the end bind the templates to them. Progress is kept twice:
// highestSinceRestart says where the role goes on, and bestStars in the records gives the highest
// layer ever won. Restart sets the first to 0 and leaves the second alone; Sweep lifts the first
// up to the second. Both refuse while the role's map is a dungeon, and both send their own answer
// before the list.
constexpr int32_t restartsADay = 3;

// Both kinds have the same messages, with other names.
struct RideMessageIds {
    static constexpr DungeonKind kind = DungeonKind::Rides;
    static constexpr auto entered = NetMsgDef::S_ChallHunLingXianYu;
    static constexpr auto goal = NetMsgDef::S_HunLingXianYuMonsterInfo;
    static constexpr auto ended = NetMsgDef::S_ChallHunLingXianYuResult;
    static constexpr auto left = NetMsgDef::S_HunLingXianYuQuit;
    static constexpr auto restarted = NetMsgDef::S_ResetHunLingXianYu;
    static constexpr auto swept = NetMsgDef::S_ScanHunLingXianYuResult;
};
struct BeastMessageIds {
    static constexpr DungeonKind kind = DungeonKind::Beasts;
    static constexpr auto entered = NetMsgDef::S_ChallLingShouMuDi;
    static constexpr auto goal = NetMsgDef::S_LingShouMuDiMonsterInfo;
    static constexpr auto ended = NetMsgDef::S_ChallLingShouMuDiResult;
    static constexpr auto left = NetMsgDef::S_LingShouMuDiQuit;
    static constexpr auto restarted = NetMsgDef::S_ResetLingShouMuDi;
    static constexpr auto swept = NetMsgDef::S_ScanLingShouMuDiResult;
};

// The generic lambda takes the message type that belongs to Ids::entered, so one body serves both
// kinds as long as their messages share these field names.
template <class Ids>
void SendEntered(Role& role, int32_t id, int32_t result, double) {
    SendTo(role, Ids::entered, [&](auto& answer) {
        answer.mLayer = id;
        answer.result = static_cast<int8_t>(result);
    });
}

template <class Ids>
void SendGoal(Role& role, const DungeonData& data, int32_t wave, int32_t monstersLeft) {
    SendTo(role, Ids::goal, [&](auto& monsters) {
        monsters.index = wave;
        // Waves count from 1, so wave 1 reads waves[0]; a wave of 0 would wrap round to a huge
        // index. Only the first monster stands for the wave, which therefore must not be empty.
        monsters.monId = data.waves[static_cast<size_t>(wave) - 1].front().config;
        monsters.monNum = monstersLeft;
    });
}

template <class Ids>
void SendEnded(Role& role, const DungeonData&, int32_t stars, bool) {
    SendTo(role, Ids::ended,
           [&](auto& end) { end.result = static_cast<int8_t>(stars > 0 ? DUNGEON_OK : DUNGEON_REFUSED); });
}

template <class Ids>
void SendQuit(Role& role) {
    SendTo(role, Ids::left);
}

// Takes the highest id among the layers won with at least one star, not their number: with 1, 2
// and 4 won it returns 4. The result is 0 if none is won.
int32_t HighestWonLayer(World& world, Role& role, DungeonKind kind) {
    int32_t highest = 0;
    ForEachDungeon(world, kind, [&](const DungeonData& data) {
        if (RecordOf(role, data).bestStars > 0) highest = std::max(highest, data.id);
    });
    return highest;
}

// After 2 restarts, 3 - 2 = 1 is left. Restart tests this before it adds one, so it does not take
// the counter past the limit.
int32_t RestartsLeft(Role& role, DungeonKind kind) { return restartsADay - DungeonsOf(role).restarts[kind]; }

// Calls `each` for the roles that have got farthest: with their place from 0 on, and their highest layer.
template <class F>
void ForEachBestRole(World& world, DungeonKind kind, size_t count, F&& each) {
    std::vector<std::pair<int32_t, Role*>> ranking;
    world.ForEachRole([&](Role& role) {
        // A role without RoleDungeons counts as 0 without a look at its records, and 0 skips the
        // role, so nobody who has won nothing gets a place.
        if (const int32_t highest = role.featureData.Find<RoleDungeons>() ? HighestWonLayer(world, role, kind) : 0)
            ranking.emplace_back(highest, &role);
    });
    // Highest first. The stable sort keeps roles with equal layers in the order of ForEachRole: of
    // the layers 5, 7, 5 the 7 comes first, then the two fives as they were met.
    std::ranges::stable_sort(ranking, std::greater(), &std::pair<int32_t, Role*>::first);
    // With fewer ranked roles than `count`, `each` runs less often, so callers must be able to
    // leave places unfilled.
    for (size_t i = 0; i < std::min(count, ranking.size()); ++i) each(i, ranking[i].first, *ranking[i].second);
}

template <class M>
void FillLayers(World& world, Role& role, DungeonKind kind, M& info) {
    // After a restart finishLayer is 0, while mymaxlayer still shows the best ever.
    info.finishLayer = DungeonsOf(role).highestSinceRestart[kind];
    info.mymaxlayer = HighestWonLayer(world, role, kind);
    info.resetNum = RestartsLeft(role, kind);
}

// Tells how many tries are left for the next layer.
void SendTriesForNextLayer(World& world, Role& role, DungeonKind kind) {
    // After a restart this looks for layer 0 + 1 = 1. Beyond the last layer nothing is found, and
    // no message about tries goes out.
    const DungeonData* next = FindDungeon(world, kind, DungeonsOf(role).highestSinceRestart[kind] + 1);
    if (next) SendTriesLeft(role, *next);
}

void SendRideList(World& world, Role& role) {
    SendTriesForNextLayer(world, role, DungeonKind::Rides);
    SendTo(role, NetMsgDef::S_HunLingXianYuInfo, [&](auto& info) {
        FillLayers(world, role, DungeonKind::Rides, info);
        // A count of 1 asks for the leader alone. If nobody has won a layer, the lambda does not
        // run and its three fields stay as they were.
        ForEachBestRole(world, DungeonKind::Rides, 1, [&](size_t, int32_t layer, const Role& best) {
            info.firstRoleName = best.name;
            info.firsttheadId = best.icon;
            info.firstLayer = layer;
        });
    });
}

void SendBeastList(World& world, Role& role) {
    SendTriesForNextLayer(world, role, DungeonKind::Beasts);
    SendTo(role, NetMsgDef::S_LingShouMuDiInfo, [&](auto& info) {
        FillLayers(world, role, DungeonKind::Beasts, info);
        // Each place needs an object before the lambda below writes through it; places beyond the
        // end of the ranking keep theirs unfilled.
        for (auto& top : info.topList) top = engine::New<QEND::MsgData_sLingShouMuDiInfoTop>();
        // The size of topList as the count keeps every rank inside the list.
        ForEachBestRole(world, DungeonKind::Beasts, info.topList.size(),
                        [&](size_t rank, int32_t layer, const Role& best) {
                            info.topList[rank]->name = best.name;
                            info.topList[rank]->prof = best.job;
                            info.topList[rank]->maxLayer = layer;
                        });
    });
}

// Request is a parameter of its own because the two kinds have different request types, which
// share only the need for a `layer`.
template <class Ids, class Request>
void Enter(World& world, Client& client, const Request& request) {
    EnterDungeon(world, *client.role, Ids::kind, request.layer);
}

// Lets the role begin again with the first layer.
template <class Ids>
void Restart(World& world, Client& client, const QEND::MsgData*) {
    Role& role = *client.role;
    // A role that has reached no layer since the last restart is refused too, so a restart that
    // would change nothing does not use up one of the day's.
    const bool isAllowed = RestartsLeft(role, Ids::kind) > 0 && DungeonsOf(role).highestSinceRestart[Ids::kind] > 0 &&
                           !role.map->data->isDungeon;
    if (isAllowed) {
        ++DungeonsOf(role).restarts[Ids::kind];
        DungeonsOf(role).highestSinceRestart[Ids::kind] = 0;
    }
    SendTo(role, Ids::restarted, [&](auto& answer) {
        answer.result = static_cast<int8_t>(isAllowed ? DUNGEON_OK : DUNGEON_REFUSED);
        // Read after the change: an allowed restart answers with layer 0 and one restart fewer, a
        // refused one with the values as they were.
        answer.finishLayer = DungeonsOf(role).highestSinceRestart[Ids::kind];
        answer.resetNum = RestartsLeft(role, Ids::kind);
    });
    MessagesOf(Ids::kind).sendList(world, role);
}

// Takes the rewards of all layers up to the highest that the role has ever won.
template <class Ids>
void Sweep(World& world, Client& client, const QEND::MsgData*) {
    Role& role = *client.role;
    // A reference, so the assignment further down changes the role's stored progress.
    auto& reached = DungeonsOf(role).highestSinceRestart[Ids::kind];
    const int32_t highest = HighestWonLayer(world, role, Ids::kind);
    const bool isAllowed = reached < highest && !role.map->data->isDungeon;
    if (isAllowed) {
        ForEachDungeon(world, Ids::kind, [&](const DungeonData& data) {
            // Layers already passed since the restart give nothing again: with 3 reached and 7 the
            // highest, the rewards are those of layers 4 to 7. A second sweep straight after finds
            // 7 < 7 false and is refused.
            if (data.id > reached && data.id <= highest) GiveDungeonReward(world, role, data);
        });
        // Must follow the loop, which compares with the old value; set earlier, it would let no
        // layer through.
        reached = highest;
    }
    SendTo(role, Ids::swept,
           [&](auto& answer) { answer.result = static_cast<int8_t>(isAllowed ? DUNGEON_OK : DUNGEON_REFUSED); });
    MessagesOf(Ids::kind).sendList(world, role);
}

void CollectRideRewards(World& world, Client& client, const QEND::MsgData*) {
    Role& role = *client.role;
    // The call takes no kind; whether it gave anything decides between OK and refused.
    const bool hasGiven = GivePendingDungeonRewards(world, role);
    SendTo(role, NetMsgDef::S_HunLingXianYuGetAward,
           [&](auto& answer) { answer.result = static_cast<int8_t>(hasGiven ? DUNGEON_OK : DUNGEON_REFUSED); });
}

// Handlers with a typed request go through Call, while those that take a plain MsgData pointer
// stand here directly. Only the rides have an entry for collecting rewards.
constexpr Handler rideHandlers[] = {
    {NetMsgDef::C_HunLingXianYuInfo, Needs::Role, SendDungeonList<DungeonKind::Rides>},
    {NetMsgDef::C_ChallHunLingXianYu, Needs::Role, Call<Enter<RideMessageIds, QEND::MsgData_cChallHunLingXianYu>>},
    {NetMsgDef::C_HunLingXianYuQuit, Needs::Role, QuitDungeon},
    {NetMsgDef::C_HunLingXianYuGetAward, Needs::Role, CollectRideRewards},
    {NetMsgDef::C_ResetHunLingXianYu, Needs::Role, Restart<RideMessageIds>},
    {NetMsgDef::C_ScanHunLingXianYu, Needs::Role, Sweep<RideMessageIds>},
};
constexpr Handler beastHandlers[] = {
    {NetMsgDef::C_LingShouMuDiInfo, Needs::Role, SendDungeonList<DungeonKind::Beasts>},
    {NetMsgDef::C_ChallLingShouMuDi, Needs::Role, Call<Enter<BeastMessageIds, QEND::MsgData_cChallLingShouMuDi>>},
    {NetMsgDef::C_LingShouMuDiQuit, Needs::Role, QuitDungeon},
    {NetMsgDef::C_ResetLingShouMuDi, Needs::Role, Restart<BeastMessageIds>},
    {NetMsgDef::C_ScanLingShouMuDi, Needs::Role, Sweep<BeastMessageIds>},
};

}  // namespace

// The list senders are not templates, because the message for the rides names one leader and the
// one for the beasts a whole list of them.
constinit const DungeonMessages rideMessages{.sendEntered = SendEntered<RideMessageIds>,
                                             .sendGoal = SendGoal<RideMessageIds>,
                                             .sendEnded = SendEnded<RideMessageIds>,
                                             .sendQuit = SendQuit<RideMessageIds>,
                                             .sendList = SendRideList,
                                             .handlers = rideHandlers};
constinit const DungeonMessages beastMessages{.sendEntered = SendEntered<BeastMessageIds>,
                                              .sendGoal = SendGoal<BeastMessageIds>,
                                              .sendEnded = SendEnded<BeastMessageIds>,
                                              .sendQuit = SendQuit<BeastMessageIds>,
                                              .sendList = SendBeastList,
                                              .handlers = beastHandlers};

}  // namespace sample
