// Wave after wave, for experience.
#include <algorithm>
#include <numeric>

#include "net/NetMsgDef.h"
#include "net/msg/Dungeon.h"
#include "server/DungeonMessages.h"

namespace sample {
namespace {

using QEND::NetMsgDef;

// Waves before `wave` count in full, and `wave` itself without the monsters left. For a first wave
// of 10 monsters and a second of 8, `wave` 2 with 3 left counts 10 + 5 defeated. A `wave` past the
// end is cut to the number of waves, and then all of them count in full.
double ExperienceUntilWave(const World& world, const DungeonData& data, int32_t wave, int32_t monstersLeft) {
    double experience = 0;
    for (int32_t i = 0; i < std::min(wave, static_cast<int32_t>(data.waves.size())); ++i) {
        for (const ThingData& group : data.waves[static_cast<size_t>(i)]) {
            const int32_t defeated = i + 1 < wave ? group.count : std::max(0, group.count - monstersLeft);
            experience += defeated * world.data.monsters.at(group.config).experience;
        }
    }
    return experience;
}

// The id goes unused, as `Enter` and `SendList` know only dungeon 1 of this kind.
void SendEntered(Role& role, int32_t, int32_t result, double seconds) {
    SendTo(role, NetMsgDef::S_WaterDungeonEnterResult, [&](auto& answer) {
        answer.result = static_cast<int8_t>(result);
        answer.rightTime = engine::ToInt(seconds);
    });
}

void SendGoal(Role& role, const DungeonData& data, int32_t wave, int32_t monstersLeft) {
    SendTo(role, NetMsgDef::S_WaterDungeonProgress, [&](auto& progress) {
        progress.wave = wave;
        // Starts below zero and then adds every group, which leaves the number defeated: groups of
        // 12 and 8 with 5 monsters left give -5 + 12 + 8 = 15.
        progress.monster = -monstersLeft;
        for (const ThingData& group : data.waves[static_cast<size_t>(wave) - 1]) progress.monster += group.count;
    });
}

// Tells of all waves or none: a fight without stars reports wave 0 and no experience, however far
// it got.
void SendEnded(Role& role, const DungeonData& data, int32_t stars, bool) {
    SendTo(role, NetMsgDef::S_WaterDungeonResult, [&](auto& end) {
        end.wave = stars > 0 ? static_cast<int32_t>(data.waves.size()) : 0;
        end.exp = stars > 0 ? data.reward.ForLevel(data.level).experience : 0;
        end.result = stars > 0 ? DUNGEON_OK : DUNGEON_REFUSED;
    });
}

void SendQuit(Role& role) { SendTo(role, NetMsgDef::S_WaterDungeonExitResult); }

void SendList(World& world, Role& role) {
    const DungeonData* data = FindDungeon(world, DungeonKind::Waves, 1);
    // Without a dungeon 1 in the tables the game gets no message at all.
    if (!data) return;
    SendTo(role, NetMsgDef::S_WaterDungeonInfo, [&](auto& info) {
        const DungeonRecord& record = RecordOf(role, *data);
        info.time = static_cast<int8_t>(record.usedTries);
        info.buyCount = record.boughtTries;
        info.wave = record.bestStars > 0 ? static_cast<int32_t>(data->waves.size()) : 0;
        // Reads `info.wave`, so that has to be set first. One is added to ask for a wave past the
        // last: with 10 waves it passes 11, and all 10 count as cleared.
        info.exp = record.bestStars > 0 ? ExperienceUntilWave(world, *data, info.wave + 1, 0) : 0;
    });
}

// Takes the untyped message, as it needs nothing from it, and so stands in `handlers` without
// `Call`.
void Enter(World& world, Client& client, const QEND::MsgData*) {
    EnterDungeon(world, *client.role, DungeonKind::Waves, 1);
}

constexpr Handler handlers[] = {
    {NetMsgDef::C_WaterDungeonInfo, Needs::Role, SendDungeonList<DungeonKind::Waves>},
    {NetMsgDef::C_WaterDungeonEnter, Needs::Role, Enter},
    {NetMsgDef::C_WaterDungeonExit, Needs::Role, QuitDungeon},
};

}  // namespace

constinit const DungeonMessages waveMessages{.sendEntered = SendEntered,
                                             .sendGoal = SendGoal,
                                             .sendEnded = SendEnded,
                                             .sendQuit = SendQuit,
                                             .sendList = SendList,
                                             .handlers = handlers,
                                             .dailyTask = 39};

}  // namespace sample
