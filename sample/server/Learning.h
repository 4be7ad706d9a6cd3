// What a role learns for gold: better forms of its skills, and gifts that work by themselves.
#pragma once

#include "net/msg/Growth.h"
#include "net/msg/Skill.h"
#include "server/WorldData.h"

namespace sample {

class Client;
struct Role;
struct World;

enum LearnResult : int32_t { LEARN_OK = 0, LEARN_NONE = -1, LEARN_TOO_POOR = -2 };

// Whether a role can cast it now: what all of its job can do, what everybody can do from a level on, and what it has
// learned, but for those of which it has learned a better form.
bool Knows(const World& world, const Role& role, const SkillData& skill);

void LearnSkill(World& world, Client& client, const QEND::MsgData_cSkillLearn& request);
void RaiseSkill(World& world, Client& client, const QEND::MsgData_cSkillLevelUp& request);
// As far as the gold goes.
void RaiseSkillFar(World& world, Client& client, const QEND::MsgData_cSkillFastLevelUp& request);

}  // namespace sample
