/*
 * Keeps the map from skill group to learned skill in step with the server. Requests leave the map
 * alone; it changes when an answer or a notice arrives. The handlers of learned skills update the
 * map first and raise their event afterwards, so a listener that calls GetSkill or GetSkillList
 * reads the new state. The skill tables give the group of a skill id and the groups of a
 * profession.
 */
#include "data/SkillData.h"

#include "combat/SkillCastMgr.h"
#include "config/ConfigManager.h"
#include "config/SkillConfig.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "data/PlayerData.h"
#include "data/RaiseEvent.h"
#include "engine/base/Find.h"
#include "net/NetMgr.h"
#include "net/NetMsgDef.h"
#include "net/msg/Growth.h"

namespace QEND {
namespace {

SkillConfig& SkillTables() { return ConfigManager::Instance().Skill(); }

}  // namespace

void SkillData::Describe(engine::Type<SkillData>& type) {
    using Self = SkillData;
    type.ScriptOnlyFields<&Self::Skills>()
        .ScriptOnlyField("mSkills", &Self::Skills)
        .ScriptOnlyFields<&Self::Power>()
        .ScriptOnlyField("mPower", &Self::Power)
        .Methods<&Self::RegisterNetMsg, &Self::GetSkill, &Self::GetNormalAttack, &Self::GetSkillList,
                 &Self::SendLearnRequest, &Self::SendLevelUpRequest, &Self::SendFastLevelUpRequest, &Self::OnSkillList,
                 &Self::OnSkillLearn, &Self::OnSkillLevelUp, &Self::OnSkillAdd, &Self::OnSkillRemove,
                 &Self::OnCleanupUserData>();
    DescribeHandlers<&Self::OnSkillCDList>(type);
}

void SkillData::RegisterNetMsg() {
    RegisterHandler<&SkillData::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
    RegisterHandler<&SkillData::OnSkillCDList>(GE_SKILL_CDLIST);
    RegisterHandler<&SkillData::OnSkillList>(NetMsgDef::S_SKILL_LIST_RESULT);
    RegisterHandler<&SkillData::OnSkillLearn>(NetMsgDef::S_SKILL_LEARN_RESULT);
    RegisterHandler<&SkillData::OnSkillLevelUp>(NetMsgDef::S_SKILL_LEVEL_UP_RESULT);
    RegisterHandler<&SkillData::OnSkillAdd>(NetMsgDef::S_SKILL_ADD);
    RegisterHandler<&SkillData::OnSkillRemove>(NetMsgDef::S_SKILL_REMOVE);
}

int32_t SkillData::GetSkill(int32_t group) const { return engine::Lookup(Skills, group); }

std::optional<std::vector<int32_t>> SkillData::GetNormalAttack() const {
    return SkillTables().GetNormalAttack(PlayerData::Instance().Job());
}

std::vector<int32_t> SkillData::GetSkillList() const {
    std::vector<int32_t> skills;
    if (const auto& groups = SkillTables().GetSkillList(PlayerData::Instance().Job())) {
        // Unlearned groups stay in the list as 0, so positions match the table: groups 3, 5, 7
        // with only skill 501 of group 5 learned give 0, 501, 0.
        for (int32_t group : *groups) skills.push_back(GetSkill(group));
    }
    return skills;
}

void SkillData::SendLearnRequest(int32_t id) { Send<MsgData_cSkillLearn>(id); }
void SkillData::SendLevelUpRequest(int32_t id) { Send<MsgData_cSkillLevelUp>(id); }
void SkillData::SendFastLevelUpRequest(int32_t id) { Send<MsgData_cSkillFastLevelUp>(id); }

// --- Messages of the server

void SkillData::AddSkill(int32_t id) {
    int32_t group = SkillTables().GetSkillGroup(id);
    if (Skills.contains(group)) return log::Error("技能组重复 id:{0} gid:{1}", id, group);
    Skills[group] = id;
}

void SkillData::OnSkillList(MsgData_sSkillListResult& msg) {
    // Without this, AddSkill would refuse the groups that are still filled from an earlier list.
    Skills.clear();
    for (const auto& skill : msg.Skills) AddSkill(skill->ID);
    RaiseEvent(GE_SKILL_LIST);
}

void SkillData::OnSkillLearn(MsgData_sSkillLearnResult& msg) {
    // A refused request leaves the map as it is, but the event still carries the result to the
    // panels.
    if (msg.Result == 0) AddSkill(msg.ID);
    RaiseEvent(GE_SKILL_LEARN, msg.Result, msg.ID);
}

void SkillData::OnSkillLevelUp(MsgData_sSkillLevelUp& msg) {
    if (msg.Result == 0) {
        // The old skill must go first, because AddSkill refuses a group that is taken. With {3:
        // 301} and 302 also in group 3, erasing gives {} and adding gives {3: 302}.
        Skills.erase(SkillTables().GetSkillGroup(msg.OldID));
        AddSkill(msg.NewID);
    }
    RaiseEvent(GE_SKILL_LEVEL_UP, msg.Result, msg.OldID, msg.NewID);
}

void SkillData::OnSkillAdd(MsgData_sSkillAdd& msg) {
    AddSkill(msg.ID);
    RaiseEvent(GE_SKILL_ADD, msg.ID);
}

void SkillData::OnSkillRemove(MsgData_sSkillRemove& msg) {
    // Erases by group, whichever skill of that group is stored.
    Skills.erase(SkillTables().GetSkillGroup(msg.ID));
    RaiseEvent(GE_SKILL_REMOVE, msg.ID);
}

void SkillData::OnSkillCDList(const MsgData_sSkillCDList& msg) {
    // The cooldown list may arrive before the cast manager exists, so it is created on demand. If
    // there is still none, the list is dropped.
    if (!ModuleServer::MS().GSkillCastMgr) ModuleServer::MS().Initialize();
    if (auto casts = ModuleServer::MS().GSkillCastMgr) casts->OnSkillCDList(msg);
}

}  // namespace QEND
