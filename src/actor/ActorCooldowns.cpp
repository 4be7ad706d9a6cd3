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

double ActorObj::ShareCDData::MillisecondsLeft() const { return cdTime - (GameTime() - fSkillTime) * 1000; }

void ActorCooldowns::Describe(engine::Type<ActorObj>& type) {
    ActorPart<&ActorObj::Cooldowns>(type)
        .Field<&ActorCooldowns::Scale>("SkillCDScale")
        .Method<&ActorCooldowns::IsCooling>("IsInCoolDownTime")
        .Method<&ActorCooldowns::MillisecondsLeft>("QuerySkillCDOverTime")
        .Method<&ActorCooldowns::StartTime>("GetSkillCDBegin")
        .Method<&ActorCooldowns::LengthOf>("GetSkillCDTime")
        .Method<&ActorCooldowns::Length>("GetSkillCDTime")
        .Method<&ActorCooldowns::Start>("SetCoolDownTime")
        .Method<&ActorCooldowns::ClearAll>("ClearAllSkillCD")
        .Method<&ActorCooldowns::StartGroup>("SetShareCoolDownTime")
        .Method<&ActorCooldowns::IsGroupCooling>("IsInShareCDTime")
        .Method<&ActorCooldowns::GroupMillisecondsLeft>("QueryShareCDOverTime")
        .Method<&ActorCooldowns::DropEndedGroups>("UpdateShareCDOverTime")
        .Method<&ActorCooldowns::GroupStartTime>("GetShareSkillCDBegin")
        .Method<&ActorCooldowns::GroupLength>("GetShareSkillCDTime");
}

// --- By itself

bool ActorCooldowns::IsCooling(int32_t skill) const {
    auto casts = ModuleServer::MS().GSkillCastMgr;
    return casts && casts->InCDCoolState(skill);
}

float ActorCooldowns::MillisecondsLeft(int32_t skill) const {
    auto casts = ModuleServer::MS().GSkillCastMgr;
    return casts ? casts->QuerySkillCDOverTime(skill) : 0;
}

float ActorCooldowns::StartTime(int32_t skill) const {
    auto casts = ModuleServer::MS().GSkillCastMgr;
    return casts ? casts->GetSkillCDBegin(skill) : 0;
}

int32_t ActorCooldowns::LengthOf(int32_t skill) const { return Length(SkillRow(skill)); }
int32_t ActorCooldowns::Length(const ConfigRow& skill) const {
    return engine::ToInt(Column<float>(skill, "cd") * Scale);
}

// --- Groups

void ActorCooldowns::StartGroup(int32_t skill, int32_t group, int32_t length) {
    ConfigRow row = SkillRow(skill);
    if (!row) return;
    int32_t own = row->Get<int32_t>("group_cd_id");
    if (own != group)
        log::Info("服务器技能cd组与客户端cd组不一致skillid:{0} 服务器：groupId:{1}  客户端groupid:{2}", skill, group,
                  own);
    m_groups[own] = {skill, GameTime(), length};
}

const ActorObj::ShareCDData* ActorCooldowns::FindGroup(const ConfigRow& skill) const {
    return skill ? engine::Find(m_groups, skill->Get<int32_t>("group_cd_id")) : nullptr;
}

bool ActorCooldowns::IsGroupCooling(int32_t skill) const {
    const auto* group = FindGroup(SkillRow(skill));
    return group && group->MillisecondsLeft() >= 0;
}

float ActorCooldowns::GroupMillisecondsLeft(int32_t skill) const {
    const auto* group = FindGroup(SkillRow(skill));
    return group ? static_cast<float>(std::max(group->MillisecondsLeft(), 0.0)) : 0;
}

float ActorCooldowns::GroupStartTime(int32_t skill) const {
    const auto* group = FindGroup(SkillRow(skill));
    return group ? static_cast<float>(group->fSkillTime) : 0;
}

int32_t ActorCooldowns::GroupLength(const ConfigRow& skill) const {
    const auto* group = FindGroup(skill);
    return group ? group->cdTime : 0;
}

void ActorCooldowns::Advance(double seconds) {
    for (auto& [id, group] : m_groups) group.fSkillTime -= seconds;
}

void ActorCooldowns::DropEndedGroups() {
    std::erase_if(m_groups, [](const auto& group) { return group.second.MillisecondsLeft() <= 0; });
}

}  // namespace QEND
