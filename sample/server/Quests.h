// The quests: every role gets them one after another, and hands them in for their reward.
#pragma once

#include <cstdint>

#include "net/msg/Quest.h"

namespace sample {

class Client;
struct Role;
struct World;

// A monster has fallen by this role or its team.
void CountFallen(const World& world, Role& role, int32_t monster);

void SendQuests(World& world, Client& client, const QEND::MsgData_cQueryQuest& request);
void FinishQuest(World& world, Client& client, const QEND::MsgData_cFinishQuest& request);

}  // namespace sample
