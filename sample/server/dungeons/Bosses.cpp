// Bosses for one player.
#include "net/NetMsgDef.h"
#include "net/msg/Boss.h"
#include "server/DungeonWords.h"

namespace sample {
namespace {

using QEND::NetMsgDef;

void TellEntered(Role& role, int32_t id, int32_t result, double) {
    SayResult(role, NetMsgDef::S_BackEnterResultPersonalBoss, id, result);
}

void TellGoal(Role&, const DungeonData&, int32_t, int32_t) {}  // the player sees it

void TellEnd(Role& role, const DungeonData&, int32_t stars, bool first) {
    Say(role, NetMsgDef::S_PersonalBossResult, [&](auto& end) {
        end.result = stars > 0 ? DUNGEON_OK : DUNGEON_REFUSED;
        end.isfirst = first;
    });
}

void TellLeft(Role& role) { Say(role, NetMsgDef::S_BackQuitPersonalBoss); }

void List(World& world, Role& role) {
    Say(role, NetMsgDef::S_PersonalBossList, [&](auto& list) {
        ForEachOf(world, DungeonKind::Boss, [&](const DungeonData& data) {
            auto entry = list.items.emplace_back(engine::New<QEND::MsgData_sPersonalBossVO>());
            const DungeonRecord& record = RecordOf(role, data);
            entry->id = data.id;
            entry->num = record.tries;
            entry->leftNum = TriesLeft(role, data);
            entry->isfirst = record.best == 0;
            entry->passFlag = record.best;  // his stars
            entry->m_nBuyNum = record.bought;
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
    ForEachOf(world, DungeonKind::Boss,
              [&](const DungeonData& data) { SweepDungeon(world, role, data, TriesLeft(role, data)); });
    List(world, role);
}

constexpr Handler handlers[] = {
    {NetMsgDef::C_EnterPersonalBoss, Needs::Role, Call<Enter>},
    {NetMsgDef::C_QuitPersonalBoss, Needs::Role, QuitDungeon},
    {NetMsgDef::C_PersonBossOneKeySweep, Needs::Role, Sweep},
};

}  // namespace

constinit const DungeonWords bossWords{
    .entered = TellEntered, .goal = TellGoal, .ended = TellEnd, .left = TellLeft, .list = List, .handlers = handlers};

}  // namespace sample
