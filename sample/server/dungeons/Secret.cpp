// The secret dungeon, whose rewards can be fetched later, without a fight.
#include <algorithm>
#include <utility>

#include "net/NetMsgDef.h"
#include "net/msg/Boss.h"
#include "server/DungeonMessages.h"

namespace sample {
namespace {

using QEND::NetMsgDef;

void SendEntered(Role& role, int32_t id, int32_t result, double) {
    SendIdAndResult(role, NetMsgDef::S_ResEnterSimpleSecrectDupl, id, result);
}

// `wave` counts from 1, so wave 1 reads `data.waves[0]`. A wave of 0 would wrap to a huge index,
// and `front()` needs a wave with at least one group.
void SendGoal(Role& role, const DungeonData& data, int32_t wave, int32_t monstersLeft) {
    SendTo(role, NetMsgDef::S_SimpleSecrectDuplTrace, [&](auto& trace) {
        trace.id = data.waves[static_cast<size_t>(wave) - 1].front().config;
        trace.num = wave;
        trace.value = monstersLeft;
    });
}

void SendEnded(Role& role, const DungeonData&, int32_t stars, bool) {
    SendTo(role, NetMsgDef::S_SimpleSecrectDuplCom,
           [&](auto& end) { end.result = stars > 0 ? DUNGEON_OK : DUNGEON_REFUSED; });
}

void SendQuit(Role& role) { SendTo(role, NetMsgDef::S_ResExitSimpleSecrectDupl); }

// Adds up the tries left in all secret dungeons, so 2 in one and 3 in another give `counts` 5 and
// `tili` 50. The sum relies on `counts` starting at zero in a new message.
void SendList(World& world, Role& role) {
    constexpr int32_t staminaPerTry = 10;
    SendTo(role, NetMsgDef::S_ResSimpleSecrectDuplInfo, [&](auto& info) {
        ForEachDungeon(world, DungeonKind::Secret,
                       [&](const DungeonData& data) { info.counts += TriesLeft(role, data); });
        info.tili = info.counts * staminaPerTry;
        info.simpleMaxLayerCount = DungeonsOf(role).highestSinceRestart[DungeonKind::Secret];
    });
    // The game asks for these rewards when the time is over, so a game that has come back has to hear of them.
    const SecretSweep& sweep = DungeonsOf(role).sweep;
    // `times` 0 is the mark for "no sweep waiting"; `Sweep` and `Collect` test the same field.
    if (sweep.times == 0) return;
    SendTo(role, NetMsgDef::S_SecretDungeonSweepInfo, [&](auto& info) {
        info.id = sweep.id;
        info.num = sweep.times;
        info.second = world.SecondsUntil(sweep.endsAt);
    });
}

void Enter(World& world, Client& client, const QEND::MsgData_cReqEnterSimpleSecrectDupl& request) {
    EnterDungeon(world, *client.role, DungeonKind::Secret, request.id);
}

// Only starts a sweep: it charges the tries and stores when the rewards are due, and `Collect`
// hands them out later. With `num` 3 at `now` 100, `endsAt` becomes 103 and the answer tells of 3
// seconds. A refusal is answered too, with 0 seconds.
void Sweep(World& world, Client& client, const QEND::MsgData_cSecretDungeonSweep& request) {
    constexpr double secondsPerReward = 1;
    Role& role = *client.role;
    auto& sweep = DungeonsOf(role).sweep;
    const DungeonData* data = FindDungeon(world, DungeonKind::Secret, request.id);
    // `data` has to be tested first, as the later conditions dereference it. A waiting sweep
    // blocks a new one, which would otherwise overwrite rewards that are already paid for. The
    // lower bound on `num` keeps a negative number from lowering `usedTries`.
    const bool isAllowed = data && sweep.times == 0 && request.num >= 1 && request.num <= TriesLeft(role, *data) &&
                           RecordOf(role, *data).bestStars > 0;  // his game doesn't know of stars here
    if (isAllowed) {
        RecordOf(role, *data).usedTries += request.num;
        sweep = {request.id, request.num, world.now + request.num * secondsPerReward};
    }
    SendTo(role, NetMsgDef::S_SecretDungeonSweep, [&](auto& answer) {
        answer.id = request.id;
        answer.num = request.num;
        answer.second = isAllowed ? engine::ToInt(request.num * secondsPerReward) : 0;
        answer.result = isAllowed ? DUNGEON_OK : DUNGEON_REFUSED;
    });
    // Has to follow the change above: the list then tells of the sweep that has just been stored.
    SendList(world, role);
}

void Collect(World& world, Client& client, const QEND::MsgData_cSecretDungeonSweepReward& request) {
    Role& role = *client.role;
    auto& sweep = DungeonsOf(role).sweep;
    // The dungeon comes from the stored sweep, not from the request, whose id only has to match
    // it.
    const DungeonData* data = FindDungeon(world, DungeonKind::Secret, sweep.id);
    const bool isReady = data && sweep.times > 0 && request.id == sweep.id && world.now >= sweep.endsAt;
    // The answer reads `sweep.times`, so it is filled before the sweep is emptied below.
    SendTo(role, NetMsgDef::S_SecretDungeonSweepReward, [&](auto& answer) {
        answer.id = request.id;
        answer.num = sweep.times;
        answer.result = isReady ? DUNGEON_OK : DUNGEON_REFUSED;
    });
    // The exchange empties the sweep while the arguments are evaluated, before the reward is
    // given. A repeated request then finds nothing waiting and is refused.
    if (isReady) GiveDungeonReward(world, role, *data, std::exchange(sweep, {}).times);
}

constexpr Handler handlers[] = {
    {NetMsgDef::C_ReqSimpleSecrectDuplInfo, Needs::Role, SendDungeonList<DungeonKind::Secret>},
    {NetMsgDef::C_ReqEnterSimpleSecrectDupl, Needs::Role, Call<Enter>},
    {NetMsgDef::C_ReqExitSimpleSecrectDupl, Needs::Role, QuitDungeon},
    {NetMsgDef::C_SecretDungeonSweep, Needs::Role, Call<Sweep>},
    {NetMsgDef::C_SecretDungeonSweepReward, Needs::Role, Call<Collect>},
};

}  // namespace

// `constinit` makes the compiler fill this table, so code that runs during the start of other
// source files can't find it half built.
constinit const DungeonMessages secretMessages{.sendEntered = SendEntered,
                                               .sendGoal = SendGoal,
                                               .sendEnded = SendEnded,
                                               .sendQuit = SendQuit,
                                               .sendList = SendList,
                                               .handlers = handlers};

}  // namespace sample
