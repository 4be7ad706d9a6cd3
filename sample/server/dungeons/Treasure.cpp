// The treasure dungeon: a boss, and more time for each candle.
#include "net/NetMsgDef.h"
#include "net/msg/Boss.h"
#include "server/Bag.h"
#include "server/DungeonMessages.h"

namespace sample {
namespace {

using QEND::NetMsgDef;

void TellBoss(Role& role, const DungeonData& data, bool lives) {
    SendTo(role, NetMsgDef::S_TreasureUpdateBoss, [&](auto& news) {
        news.count = 1;
        news.items.push_back(engine::New<QEND::MsgData_sTreasurebossList>());
        news.items.front()->id = data.waves.back().back().config;
        news.items.front()->bossState = lives;
    });
}

void TellEntered(Role& role, int32_t id, int32_t result, double seconds) {
    SendIdAndResult(role, NetMsgDef::S_EnterTreasureDupl, id, result);
    SendTo(role, NetMsgDef::S_TreasureRemainTime, [&](auto& time) { time.remainTime = engine::ToInt(seconds); });
}

// The boss comes with the last wave.
void TellGoal(Role& role, const DungeonData& data, int32_t wave, int32_t) {
    TellBoss(role, data, wave == std::ssize(data.waves));
}

void TellEnd(Role& role, const DungeonData& data, int32_t, bool) { TellBoss(role, data, false); }

void TellLeft(Role& role) { SendTo(role, NetMsgDef::S_QuitTreasureDupl); }

void SendList(World& world, Role& role) {
    ForEachDungeon(world, DungeonKind::Treasure, [&](const DungeonData& data) { SendTriesLeft(role, data); });
}

void Enter(World& world, Client& client, const QEND::MsgData_cEnterTreasureDupl& request) {
    EnterDungeon(world, *client.role, DungeonKind::Treasure, request.id);
}

// Burns candles, which make the stay longer.
void LightCandles(World& world, Client& client, const QEND::MsgData_cReqTreasureAddTime& request) {
    constexpr int32_t candle = 5;
    constexpr double secondsPerCandle = 60;
    Role& role = *client.role;
    const bool may = request.id == candle && request.count >= 1 && CountItems(role, candle) >= request.count &&
                     ExtendTime(world, role, request.count * secondsPerCandle);
    if (!may || !TakeItems(role, candle, request.count)) return;
    SendTo(role, NetMsgDef::S_TreasureTodayAddedTimer,
           [&](auto& time) { time.addedTimer = engine::ToInt(request.count * secondsPerCandle); });
}

constexpr Handler handlers[] = {
    {NetMsgDef::C_EnterTreasureDupl, Needs::Role, Call<Enter>},
    {NetMsgDef::C_QuitTreasureDupl, Needs::Role, QuitDungeon},
    {NetMsgDef::C_ReqTreasureAddTime, Needs::Role, Call<LightCandles>},
};

}  // namespace

constinit const DungeonMessages treasureMessages{.sendEntered = TellEntered,
                                                 .sendGoal = TellGoal,
                                                 .sendEnded = TellEnd,
                                                 .sendQuit = TellLeft,
                                                 .sendList = SendList,
                                                 .handlers = handlers};

}  // namespace sample
