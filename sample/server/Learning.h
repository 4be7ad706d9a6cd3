// Skills that a role learns for gold: better forms of those that it has, and passive ones.
#pragma once

#include "net/msg/Growth.h"
#include "net/msg/Skill.h"
#include "server/WorldData.h"

namespace sample {

class Client;
struct Role;
struct World;

enum LearnResult : int32_t { LEARN_OK = 0, LEARN_NONE = -1, LEARN_TOO_POOR = -2 };

// Returns whether a role has this skill now: those of its profession, those for everybody from a level on, and those
// that it has learned, but none of which it has learned a better form.
bool KnowsSkill(const World& world, const Role& role, const SkillData& skill);

void LearnSkill(World& world, Client& client, const QEND::MsgData_cSkillLearn& request);
void RaiseSkill(World& world, Client& client, const QEND::MsgData_cSkillLevelUp& request);
// Raises a skill as far as the gold is enough.
void RaiseSkillRepeatedly(World& world, Client& client, const QEND::MsgData_cSkillFastLevelUp& request);

}  // namespace sample
