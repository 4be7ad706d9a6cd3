#include "server/Quests.h"

#include "net/NetMsgDef.h"
#include "server/Bag.h"
#include "server/Client.h"
#include "server/Fight.h"
#include "server/Growth.h"
#include "server/World.h"

namespace sample {
namespace {

using QEND::NetMsgDef;

enum State : int32_t { QUEST_RUNS = 1, QUEST_DONE = 2 };
enum Result : uint32_t { FINISH_OK = 0, FINISH_NOT_DONE = 1, FINISH_NO_ROOM = 2 };

// The one that the role is at; none after the last.
const QuestData* QuestOf(const World& world, const Role& role) {
    const auto& quests = world.data.quests;
    return role.questsDone < quests.size() ? &quests[role.questsDone] : nullptr;
}

engine::Ptr<QEND::MsgData_sQuestGoalInfo> GoalOf(const QuestData& quest, const Role& role) {
    auto goal = engine::New<QEND::MsgData_sQuestGoalInfo>();
    goal->goalId = quest.monster;
    goal->curCount = role.questCount;
    return goal;
}

int32_t StateOf(const QuestData& quest, const Role& role) {
    return role.questCount >= quest.count ? QUEST_DONE : QUEST_RUNS;
}

template <class T>
void SendQuest(const Role& role, int16_t cmd, const QuestData& quest) {
    if (!role.client) return;
    T record;
    record.id = static_cast<uint32_t>(quest.id);
    record.state = StateOf(quest, role);
    record.goalsList.push_back(GoalOf(quest, role));
    record.goalListCount = 1;
    role.client->Send(cmd, record);
}

}  // namespace

void CountFallen(const World& world, Role& role, int32_t monster) {
    const QuestData* quest = QuestOf(world, role);
    if (!quest || quest->monster != monster || role.questCount >= quest->count) return;
    ++role.questCount;
    SendQuest<QEND::MsgData_sQueryUpdate>(role, NetMsgDef::S_QuestUpdate, *quest);
}

void SendQuests(World& world, Client& client, const QEND::MsgData_cQueryQuest&) {
    QEND::MsgData_sQueryQuestResult list;
    if (const QuestData* quest = QuestOf(world, *client.role)) {
        auto entry = engine::New<QEND::MsgData_sQuestInfo>();
        entry->id = quest->id;
        entry->state = StateOf(*quest, *client.role);
        entry->goalsList[0] = GoalOf(*quest, *client.role);
        for (size_t i = 1; i < entry->goalsList.size(); ++i)
            entry->goalsList[i] = engine::New<QEND::MsgData_sQuestGoalInfo>();
        list.questList.push_back(std::move(entry));
    }
    list.questListCount = static_cast<uint32_t>(list.questList.size());
    client.Send(NetMsgDef::S_QueryQuestResult, list);
}

void FinishQuest(World& world, Client& client, const QEND::MsgData_cFinishQuest& request) {
    Role& role = *client.role;
    const QuestData* quest = QuestOf(world, role);
    QEND::MsgData_sFinishQuestResult reply;
    reply.id = static_cast<uint32_t>(request.questId);
    if (!quest || quest->id != request.questId || StateOf(*quest, role) != QUEST_DONE)
        reply.result = FINISH_NOT_DONE;
    else if (quest->item && !Give(world, role, quest->item, quest->items))
        reply.result = FINISH_NO_ROOM;
    client.Send(NetMsgDef::S_FinishQuestResult, reply);
    if (reply.result != FINISH_OK) return;
    ++role.questsDone;
    role.questCount = 0;
    QEND::MsgData_sQuestDele gone;
    gone.id = reply.id;
    client.Send(NetMsgDef::S_QuestDel, gone);
    Earn(role, {{QEND::eaUnbindGold, quest->gold}, {QEND::eaVipLevel, quest->vip}});
    if (quest->vip > 0) SendSkills(world, role);
    GainExperience(world, role, quest->experience);
    if (const QuestData* next = QuestOf(world, role))
        SendQuest<QEND::MsgData_sQueryAdd>(role, NetMsgDef::S_QuestAdd, *next);
}

}  // namespace sample
