#include "actor/ActorCooldowns.h"
#include "actor/ActorPart.h"
#include "combat/SkillCastMgr.h"
#include "config/ConfigManager.h"
#include "config/SkillConfig.h"
#include "core/Clock.h"
#include "core/Log.h"
#include "core/ModuleServer.h"

namespace QEND {
namespace {

ConfigRow RowOfSkill(int32_t skill) {
    return skill > 0 ? ConfigManager::Instance().Skill().GetSkillConfig(skill) : ConfigRow();
}

}  // namespace

void ActorObj::ShareCDData::Describe(engine::Type<ShareCDData>& type) {
    type.Constructor<>()
        .State("nSkillID", &ShareCDData::nSkillID)
        .State("fSkillTime", &ShareCDData::fSkillTime)
        .State("cdTime", &ShareCDData::cdTime);
}

double ActorObj::ShareCDData::Left() const { return cdTime - (GameTime() - fSkillTime) * 1000; }

void ActorCooldowns::Describe(engine::Type<ActorObj>& type) {
    using Part = ActorPart<&ActorObj::Cooldowns>;
    type.Property("SkillCDScale", Part::Row<&ActorCooldowns::Scale>(), Part::Setter<&ActorCooldowns::Scale>())
        .Method("IsInCoolDownTime", Part::Row<&ActorCooldowns::IsCooling>())
        .Method("QuerySkillCDOverTime", Part::Row<&ActorCooldowns::Left>())
        .Method("GetSkillCDBegin", Part::Row<&ActorCooldowns::Begin>())
        .Method("GetSkillCDTime", Part::Row<&ActorCooldowns::LengthOf>())
        .Method("GetSkillCDTime", Part::Row<&ActorCooldowns::Length>())
        .Method("SetCoolDownTime", Part::Row<&ActorCooldowns::Start>())
        .Method("ClearAllSkillCD", Part::Row<&ActorCooldowns::ClearAll>())
        .Method("SetShareCoolDownTime", Part::Row<&ActorCooldowns::StartGroup>())
        .Method("IsInShareCDTime", Part::Row<&ActorCooldowns::IsGroupCooling>())
        .Method("QueryShareCDOverTime", Part::Row<&ActorCooldowns::GroupLeft>())
        .Method("UpdateShareCDOverTime", Part::Row<&ActorCooldowns::DropEndedGroups>())
        .Method("GetShareSkillCDBegin", Part::Row<&ActorCooldowns::GroupBegin>())
        .Method("GetShareSkillCDTime", Part::Row<&ActorCooldowns::GroupLength>());
}

// --- By itself

bool ActorCooldowns::IsCooling(int32_t skill) const {
    auto casts = ModuleServer::MS().GSkillCastMgr;
    return casts && casts->InCDCoolState(skill);
}

float ActorCooldowns::Left(int32_t skill) const {
    auto casts = ModuleServer::MS().GSkillCastMgr;
    return casts ? casts->QuerySkillCDOverTime(skill) : 0;
}

float ActorCooldowns::Begin(int32_t skill) const {
    auto casts = ModuleServer::MS().GSkillCastMgr;
    return casts ? casts->GetSkillCDBegin(skill) : 0;
}

int32_t ActorCooldowns::LengthOf(int32_t skill) const { return Length(RowOfSkill(skill)); }
int32_t ActorCooldowns::Length(const ConfigRow& skill) const {
    return engine::ToInt(Column<float>(skill, "cd") * Scale);
}

void ActorCooldowns::Start(int32_t skill) { m_casts[skill] = GameTime(); }

void ActorCooldowns::ClearAll() {
    for (auto& [skill, start] : m_casts) start = 0;
}

// --- Groups

void ActorCooldowns::StartGroup(int32_t skill, int32_t group, int32_t length) {
    ConfigRow row = RowOfSkill(skill);
    if (!row) return;
    int32_t own = row->Get<int32_t>("group_cd_id");
    if (own != group)
        log::Info("服务器技能cd组与客户端cd组不一致skillid:{0} 服务器：groupId:{1}  客户端groupid:{2}", skill, group,
                  own);
    m_groups[own] = {skill, GameTime(), length};
}

const ActorObj::ShareCDData* ActorCooldowns::GroupOf(const ConfigRow& skill) const {
    auto found = skill ? m_groups.find(skill->Get<int32_t>("group_cd_id")) : m_groups.end();
    return found == m_groups.end() ? nullptr : &found->second;
}

bool ActorCooldowns::IsGroupCooling(int32_t skill) const {
    const auto* group = GroupOf(RowOfSkill(skill));
    return group && group->Left() >= 0;
}

float ActorCooldowns::GroupLeft(int32_t skill) const {
    const auto* group = GroupOf(RowOfSkill(skill));
    return group ? static_cast<float>(std::max(group->Left(), 0.0)) : 0;
}

float ActorCooldowns::GroupBegin(int32_t skill) const {
    const auto* group = GroupOf(RowOfSkill(skill));
    return group ? static_cast<float>(group->fSkillTime) : 0;
}

int32_t ActorCooldowns::GroupLength(const ConfigRow& skill) const {
    const auto* group = GroupOf(skill);
    return group ? group->cdTime : 0;
}

void ActorCooldowns::DropEndedGroups() {
    std::erase_if(m_groups, [](const auto& group) { return group.second.Left() <= 0; });
}

}  // namespace QEND
