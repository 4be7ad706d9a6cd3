/*
 * Answers how long a character's skills still cool down, from two sources. Questions about a
 * single skill go on to SkillCastMgr, while the cooldowns that groups of skills share are kept
 * here, in `m_groups`. StartGroup writes an entry there with its start in game time, and the other
 * group methods find it through the group id in the skill's row and work out the rest from the
 * clock. Nothing ends an entry by itself: a finished one stays until DropEndedGroups erases it or
 * StartGroup replaces it.
 */
#include "actor/ActorCooldowns.h"
#include "actor/ActorPart.h"
#include "combat/SkillCastMgr.h"
#include "config/SkillConfig.h"
#include "core/Clock.h"
#include "core/Log.h"
#include "core/ModuleServer.h"
#include "engine/base/Find.h"

namespace QEND {

void ActorObj::ShareCDData::Describe(engine::Type<ShareCDData>& type) {
    type.Constructor<>().ScriptOnlyFields<&ShareCDData::nSkillID, &ShareCDData::fSkillTime, &ShareCDData::cdTime>();
}

// `cdTime` is in milliseconds, the clock in seconds. With a `cdTime` of 5000, 2 seconds after the
// start this gives 5000 - 2 * 1000 = 3000, and after 6 seconds -1000.
double ActorObj::ShareCDData::MillisecondsLeft() const { return cdTime - (GameTime() - fSkillTime) * 1000; }

void ActorCooldowns::Describe(engine::Type<ActorObj>& type) {
    // Two methods share the script name GetSkillCDTime: one takes a skill's id, the other its row.
    ActorPart<&ActorObj::Cooldowns>(type)
        .Field<&ActorCooldowns::Scale>("SkillCDScale")
        .Method<&ActorCooldowns::IsCooling>("IsInCoolDownTime")
        .Method<&ActorCooldowns::MillisecondsLeft>("QuerySkillCDOverTime")
        .Method<&ActorCooldowns::StartTime>("GetSkillCDBegin")
        .Method<&ActorCooldowns::ConfiguredMillisecondsOf>("GetSkillCDTime")
        .Method<&ActorCooldowns::ConfiguredMilliseconds>("GetSkillCDTime")
        .Method<&ActorCooldowns::NoOpStart>("SetCoolDownTime")
        .Method<&ActorCooldowns::NoOpClearAll>("ClearAllSkillCD")
        .Method<&ActorCooldowns::StartGroup>("SetShareCoolDownTime")
        .Method<&ActorCooldowns::IsGroupCooling>("IsInShareCDTime")
        .Method<&ActorCooldowns::GroupMillisecondsLeft>("QueryShareCDOverTime")
        .Method<&ActorCooldowns::DropEndedGroups>("UpdateShareCDOverTime")
        .Method<&ActorCooldowns::GroupStartTime>("GetShareSkillCDBegin")
        .Method<&ActorCooldowns::LastGroupTotalMilliseconds>("GetShareSkillCDTime");
}

// --- By itself

bool ActorCooldowns::IsCooling(int32_t skillID) const {
    auto casts = ModuleServer::MS().GSkillCastMgr;
    // Without a SkillCastMgr no skill counts as cooling.
    return casts && casts->InCDCoolState(skillID);
}

float ActorCooldowns::MillisecondsLeft(int32_t skillID) const {
    auto casts = ModuleServer::MS().GSkillCastMgr;
    return casts ? casts->QuerySkillCDOverTime(skillID) : 0;
}

float ActorCooldowns::StartTime(int32_t skillID) const {
    auto casts = ModuleServer::MS().GSkillCastMgr;
    return casts ? casts->GetSkillCDBegin(skillID) : 0;
}

int32_t ActorCooldowns::ConfiguredMillisecondsOf(int32_t skillID) const {
    return ConfiguredMilliseconds(SkillRow(skillID));
}
int32_t ActorCooldowns::ConfiguredMilliseconds(const ConfigRow& skill) const {
    // A `cd` of 8000 with a `Scale` of 0.5 gives 4000. Only this length from the table is scaled;
    // StartGroup stores the length it is given as it is.
    return engine::ToInt(Column<float>(skill, "cd") * Scale);
}

// --- Groups

void ActorCooldowns::StartGroup(int32_t skillID, int32_t serverGroupID, int32_t milliseconds) {
    ConfigRow row = SkillRow(skillID);
    // Without a row there is no group to start.
    if (!row) return;
    int32_t ownGroupID = row->Get<int32_t>("group_cd_id");
    if (ownGroupID != serverGroupID)
        log::Info("服务器技能cd组与客户端cd组不一致skillid:{0} 服务器：groupId:{1}  客户端groupid:{2}", skillID,
                  serverGroupID, ownGroupID);
    // Files the entry under the client's group even if the server named another, because the
    // lookups also go by the row. A running cooldown of the group is overwritten, not prolonged.
    m_groups[ownGroupID] = {skillID, GameTime(), milliseconds};
}

const ActorObj::ShareCDData* ActorCooldowns::FindLastGroupCooldown(const ConfigRow& skill) const {
    // The pointer leads into `m_groups`, so it must not be kept beyond a call of DropEndedGroups.
    return skill ? engine::Find(m_groups, skill->Get<int32_t>("group_cd_id")) : nullptr;
}

bool ActorCooldowns::IsGroupCooling(int32_t skillID) const {
    const auto* group = FindLastGroupCooldown(SkillRow(skillID));
    // An ended entry may still be there, so finding one isn't enough. With exactly 0 left the
    // group still counts as cooling.
    return group && group->MillisecondsLeft() >= 0;
}

float ActorCooldowns::GroupMillisecondsLeft(int32_t skillID) const {
    const auto* group = FindLastGroupCooldown(SkillRow(skillID));
    return group ? static_cast<float>(std::max(group->MillisecondsLeft(), 0.0)) : 0;
}

float ActorCooldowns::GroupStartTime(int32_t skillID) const {
    const auto* group = FindLastGroupCooldown(SkillRow(skillID));
    return group ? static_cast<float>(group->fSkillTime) : 0;
}

int32_t ActorCooldowns::LastGroupTotalMilliseconds(const ConfigRow& skill) const {
    const auto* group = FindLastGroupCooldown(skill);
    return group ? group->cdTime : 0;
}

void ActorCooldowns::AdvanceGroups(double pausedSeconds) {
    // An earlier start makes more time count as elapsed: 3 paused seconds take 3000 milliseconds
    // off what is left.
    for (auto& [id, group] : m_groups) group.fSkillTime -= pausedSeconds;
}

void ActorCooldowns::DropEndedGroups() {
    // From then on GroupStartTime and LastGroupTotalMilliseconds return 0 for these groups, as if
    // they had never cooled down.
    std::erase_if(m_groups, [](const auto& group) { return group.second.MillisecondsLeft() <= 0; });
}

}  // namespace QEND
