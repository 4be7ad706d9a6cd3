// The route: stages, one behind the other, and chests for the stars won there.
#include <algorithm>

#include "engine/base/Find.h"
#include "net/NetMsgDef.h"
#include "net/msg/Dungeon.h"
#include "server/DungeonMessages.h"
#include "server/Growth.h"
#include "server/Quests.h"
#include "server/dungeons/Stage.h"

namespace sample {
namespace {

using QEND::NetMsgDef;

// Serves the stages of the route and the chests earned with their stars. A chest's state is not
// stored but worked out on each call from the role's set of taken chests and the bestStars in his
// records. SendList puts stages and chests into one message, and OpenChest sends it again after
// its answer, whether the chest opened or not. The numbers of the enum go out as RewardState, so
// changing them changes the message.
enum Chest : int32_t { CHEST_SHUT = 0, CHEST_READY = 1, CHEST_TAKEN = 2 };

Chest StateOf(World& world, Role& role, const ChestData& chest) {
    // Must come first: the stars that made a chest ready are still there after it is taken, so
    // without this test it would be ready again.
    if (DungeonsOf(role).chests.contains(chest.id)) return CHEST_TAKEN;
    int32_t stars = 0;
    ForEachDungeon(world, DungeonKind::Route,
                   [&](const DungeonData& data) { stars += RecordOf(role, data).bestStars; });
    // Only the best result of each stage counts, so winning a stage again adds just the
    // improvement. Stages with 3, 2 and 0 stars give 5: enough for a chest of 5 points, while one
    // of 6 stays shut.
    return stars >= chest.points ? CHEST_READY : CHEST_SHUT;
}

void SendEntered(Role& role, int32_t id, int32_t result, double) {
    SendIdAndResult(role, NetMsgDef::S_BackDominateRouteChallenge, id, result);
}

void SendGoal(Role& role, const DungeonData&, int32_t, int32_t monstersLeft) {
    SendTo(role, NetMsgDef::S_BackDominateRouteInfo, [&](auto& goal) { goal.num = monstersLeft; });
}

void SendEnded(Role& role, const DungeonData&, int32_t stars, bool) {
    SendTo(role, NetMsgDef::S_BackDominateRouteEnd, [&](auto& end) {
        end.level = stars;
        end.result = stars > 0;
    });
}

void SendQuit(Role& role) { SendTo(role, NetMsgDef::S_BackDominateRouteQuit); }

void SendList(World& world, Role& role) {
    SendTo(role, NetMsgDef::S_DominateRouteData, [&](auto& list) {
        // Each place needs an object before a state is written through it. `at` throws if the id
        // of a chest has no place in the list.
        for (auto& chest : list.veillist) chest = engine::New<QEND::MsgData_sVeilvo>();
        // Each chest has its place in the list by its id, from 1 on.
        for (const ChestData& chest : world.data.routeChests)
            list.veillist.at(static_cast<size_t>(chest.id) - 1)->RewardState = StateOf(world, role, chest);
        ForEachDungeon(world, DungeonKind::Route, [&](const DungeonData& data) {
            list.items.push_back(engine::New<QEND::MsgData_sStagevo>(MakeStageMessage(role, data)));
            // Adds up the Num of every stage message just made, so it covers the whole route.
            list.enterNum += list.items.back()->Num;
        });
        list.count = static_cast<uint32_t>(list.items.size());
    });
}

void Enter(World& world, Client& client, const QEND::MsgData_cDominateRouteChallenge& request) {
    EnterDungeon(world, *client.role, DungeonKind::Route, request.id);
}

void OpenChest(World& world, Client& client, const QEND::MsgData_cDominateRouteRequestReward& request) {
    Role& role = *client.role;
    // An id that no chest has gives null, which ends as refused below.
    const ChestData* chest = engine::Find(world.data.routeChests, request.id, &ChestData::id);
    const bool isReady = chest && StateOf(world, role, *chest) == CHEST_READY;
    const bool isOpened = isReady && GiveReward(world, role, chest->reward);  // there may be no room in his bag
    // Marked as taken only after the reward is given, so with a full bag the chest stays ready for
    // another attempt. It must also come before SendList, which would otherwise still show the
    // chest as ready.
    if (isOpened) DungeonsOf(role).chests.insert(request.id);
    SendIdAndResult(role, NetMsgDef::S_BackDominateRouteBoxReward, request.id, isOpened ? DUNGEON_OK : DUNGEON_REFUSED);
    SendList(world, role);
}

void Sweep(World& world, Client& client, const QEND::MsgData_cDominateRouteWipe& request) {
    const Role& role = *client.role;
    // Carries the shared stage message over to this kind's update message, whose fields are
    // spelled differently.
    const auto refresh = [&](const QEND::MsgData_sStagevo& now) {
        SendTo(role, NetMsgDef::S_DominateRouteUpDate, [&](auto& stage) {
            stage.id = now.ID;
            stage.num = now.Num;
            stage.state = now.State;
        });
    };
    SweepStage(world, *client.role, DungeonKind::Route, request.id, request.num, NetMsgDef::S_BackDominateRouteWipe,
               NetMsgDef::S_BackDominateRouteMopupEnd, refresh);
}

constexpr Handler handlers[] = {
    {NetMsgDef::C_DominateRoute, Needs::Role, SendDungeonList<DungeonKind::Route>},
    {NetMsgDef::C_DominateRouteChallenge, Needs::Role, Call<Enter>},
    {NetMsgDef::C_DominateRouteQuit, Needs::Role, QuitDungeon},
    {NetMsgDef::C_DominateRouteWipe, Needs::Role, Call<Sweep>},
    {NetMsgDef::C_DominateRouteRequestReward, Needs::Role, Call<OpenChest>},
};

}  // namespace

// The fields must stand in the order in which DungeonMessages declares them, or this does not
// compile.
constinit const DungeonMessages routeMessages{.sendEntered = SendEntered,
                                              .sendGoal = SendGoal,
                                              .sendEnded = SendEnded,
                                              .sendQuit = SendQuit,
                                              .sendList = SendList,
                                              .handlers = handlers,
                                              .dailyTask = 44};

}  // namespace sample
