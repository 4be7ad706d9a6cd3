// Bosses for one player.
#include "net/NetMsgDef.h"
#include "net/msg/Boss.h"
#include "server/DungeonMessages.h"

namespace sample {
namespace {

using QEND::NetMsgDef;

// Connects the personal bosses to the shared dungeon code. The handlers pass a player's requests
// to enter, quit or sweep on to the shared functions, while the Send functions, gathered in
// bossMessages, put results and records into the messages of this kind. A sweep ends by sending
// the whole list again.
void SendEntered(Role& role, int32_t id, int32_t result, double) {
    SendIdAndResult(role, NetMsgDef::S_BackEnterResultPersonalBoss, id, result);
}

void SendGoal(Role&, const DungeonData&, int32_t, int32_t) {}  // the player sees it

void SendEnded(Role& role, const DungeonData&, int32_t stars, bool first) {
    SendTo(role, NetMsgDef::S_PersonalBossResult, [&](auto& end) {
        // Stars stand for the outcome: 0 is sent as refused, 1 or more as OK.
        end.result = stars > 0 ? DUNGEON_OK : DUNGEON_REFUSED;
        end.isfirst = first;
    });
}

void SendQuit(Role& role) { SendTo(role, NetMsgDef::S_BackQuitPersonalBoss); }

void SendList(World& world, Role& role) {
    SendTo(role, NetMsgDef::S_PersonalBossList, [&](auto& list) {
        ForEachDungeon(world, DungeonKind::Boss, [&](const DungeonData& data) {
            auto entry = list.items.emplace_back(engine::New<QEND::MsgData_sPersonalBossVO>());
            const DungeonRecord& record = RecordOf(role, data);
            entry->id = data.id;
            entry->num = record.usedTries;
            entry->leftNum = TriesLeft(role, data);
            // Stays true until he has won this boss with at least one star; used tries alone do
            // not clear it.
            entry->isfirst = record.bestStars == 0;
            entry->passFlag = record.bestStars;  // his stars
            entry->m_nBuyNum = record.boughtTries;
        });
        list.count = static_cast<uint32_t>(list.items.size());
    });
}

void Enter(World& world, Client& client, const QEND::MsgData_cEnterPersonalBoss& request) {
    EnterDungeon(world, *client.role, DungeonKind::Boss, request.id);
}

// Takes the rewards of all bosses that he has won with all stars, without a fight.
void Sweep(World& world, Client& client, const QEND::MsgData*) {
    Role& role = *client.role;
    // The loop visits every boss and does not look at stars, so that condition rests with
    // SweepDungeon. TriesLeft is read anew for each boss.
    ForEachDungeon(world, DungeonKind::Boss,
                   [&](const DungeonData& data) { SweepDungeon(world, role, data, TriesLeft(role, data)); });
    SendList(world, role);
}

constexpr Handler handlers[] = {
    {NetMsgDef::C_EnterPersonalBoss, Needs::Role, Call<Enter>},
    {NetMsgDef::C_QuitPersonalBoss, Needs::Role, QuitDungeon},
    {NetMsgDef::C_PersonBossOneKeySweep, Needs::Role, Sweep},
};

}  // namespace

// With constinit the table is ready before any code runs at startup, so static initialisers
// elsewhere can read it.
constinit const DungeonMessages bossMessages{.sendEntered = SendEntered,
                                             .sendGoal = SendGoal,
                                             .sendEnded = SendEnded,
                                             .sendQuit = SendQuit,
                                             .sendList = SendList,
                                             .handlers = handlers};

}  // namespace sample
