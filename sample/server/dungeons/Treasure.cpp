// The treasure dungeon: a boss, and more time for each candle.
#include "net/NetMsgDef.h"
#include "net/msg/Boss.h"
#include "server/Bag.h"
#include "server/DungeonMessages.h"

namespace sample {
namespace {

using QEND::NetMsgDef;

// The message carries a list, but there is one boss: the last group of the last wave. `count` has
// to match the number of items pushed, and the dungeon needs at least one wave with one group.
void SendBossState(Role& role, const DungeonData& data, bool lives) {
    SendTo(role, NetMsgDef::S_TreasureUpdateBoss, [&](auto& state) {
        state.count = 1;
        state.items.push_back(engine::New<QEND::MsgData_sTreasurebossList>());
        state.items.front()->id = data.waves.back().back().config;
        state.items.front()->bossState = lives;
    });
}

// The remaining time is sent after a refusal as well, as nothing here looks at `result`.
void SendEntered(Role& role, int32_t id, int32_t result, double seconds) {
    SendIdAndResult(role, NetMsgDef::S_EnterTreasureDupl, id, result);
    SendTo(role, NetMsgDef::S_TreasureRemainTime, [&](auto& time) { time.remainTime = engine::ToInt(seconds); });
}

// The boss comes with the last wave.
void SendGoal(Role& role, const DungeonData& data, int32_t wave, int32_t) {
    // `wave` counts from 1: of three waves, 1 and 2 report no living boss and 3 does.
    SendBossState(role, data, wave == std::ssize(data.waves));
}

// Reports the boss as gone however the fight ended; stars are not looked at.
void SendEnded(Role& role, const DungeonData& data, int32_t, bool) { SendBossState(role, data, false); }

void SendQuit(Role& role) { SendTo(role, NetMsgDef::S_QuitTreasureDupl); }

// No request in `handlers` asks for this list, so it is reached only through `treasureMessages`.
void SendList(World& world, Role& role) {
    ForEachDungeon(world, DungeonKind::Treasure, [&](const DungeonData& data) { SendTriesLeft(role, data); });
}

void Enter(World& world, Client& client, const QEND::MsgData_cEnterTreasureDupl& request) {
    EnterDungeon(world, *client.role, DungeonKind::Treasure, request.id);
}

// Burns candles, which make the stay longer.
void LightCandles(World& world, Client& client, const QEND::MsgData_cReqTreasureAddTime& request) {
    constexpr int32_t candleItem = 5;
    constexpr double secondsPerCandle = 60;
    Role& role = *client.role;
    // The order matters: `ExtendDungeonTime` changes the stay, so it comes last and runs only once
    // the item, the count and the stock have been checked. Three candles ask for 180 more seconds.
    const bool isAllowed = request.id == candleItem && request.count >= 1 &&
                           CountItems(role, candleItem) >= request.count &&
                           ExtendDungeonTime(world, role, request.count * secondsPerCandle);
    // Candles are taken only after the time was extended, so a refused extension costs none. A
    // refused request gets no answer from here.
    if (!isAllowed || !TakeItems(role, candleItem, request.count)) return;
    SendTo(role, NetMsgDef::S_TreasureTodayAddedTimer,
           [&](auto& time) { time.addedTimer = engine::ToInt(request.count * secondsPerCandle); });
}

constexpr Handler handlers[] = {
    {NetMsgDef::C_EnterTreasureDupl, Needs::Role, Call<Enter>},
    {NetMsgDef::C_QuitTreasureDupl, Needs::Role, QuitDungeon},
    {NetMsgDef::C_ReqTreasureAddTime, Needs::Role, Call<LightCandles>},
};

}  // namespace

constinit const DungeonMessages treasureMessages{.sendEntered = SendEntered,
                                                 .sendGoal = SendGoal,
                                                 .sendEnded = SendEnded,
                                                 .sendQuit = SendQuit,
                                                 .sendList = SendList,
                                                 .handlers = handlers};

}  // namespace sample
