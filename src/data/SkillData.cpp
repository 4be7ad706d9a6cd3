#include "data/SkillData.h"

#include "combat/SkillCastMgr.h"
#include "config/ConfigManager.h"
#include "config/SkillConfig.h"
#include "core/Log.h"
#include "data/PlayerData.h"
#include "data/Tell.h"
#include "net/NetMgr.h"
#include "net/NetMsgDef.h"

namespace QEND {
namespace {

SkillConfig& Tables() { return ConfigManager::Instance().Skill(); }

template <class Request>
void Send(int16_t cmd, int32_t id) {
    Request request;
    request.ID = id;
    CoreEntry::netMgr()->send(cmd, &request);
}

}  // namespace

void SkillData::Describe(engine::Type<SkillData>& type) {
    type.State("Skills", &SkillData::Skills)
        .State("mSkills", &SkillData::Skills)
        .State("Power", &SkillData::Power)
        .State("mPower", &SkillData::Power)
        .Method("RegisterNetMsg", &SkillData::RegisterNetMsg)
        .Method("GetSkill", &SkillData::GetSkill)
        .Method("GetNormalAttack", &SkillData::GetNormalAttack)
        .Method("GetSkillList", &SkillData::GetSkillList)
        .Method("SendLearnRequest", &SkillData::SendLearnRequest)
        .Method("SendLevelUpRequest", &SkillData::SendLevelUpRequest)
        .Method("SendFastLevelUpRequest", &SkillData::SendFastLevelUpRequest)
        .Method("OnSkillList", &SkillData::OnSkillList)
        .Method("OnSkillLearn", &SkillData::OnSkillLearn)
        .Method("OnSkillLevelUp", &SkillData::OnSkillLevelUp)
        .Method("OnSkillAdd", &SkillData::OnSkillAdd)
        .Method("OnSkillRemove", &SkillData::OnSkillRemove)
        .Method("OnCleanupUserData", &SkillData::OnCleanupUserData)
        .Method("OnSkillCDList", &SkillData::OnSkillCDList);
}

void SkillData::RegisterNetMsg() {
    auto events = CoreEntry::gEventMgr();
    events->AddListener(GE_CLEANUP_USER_DATA, {this, &SkillData::OnCleanupUserData});
    events->AddListener(GE_SKILL_CDLIST, {this, &SkillData::OnSkillCDList});
    auto net = CoreEntry::netMgr();
    net->bindMsg(NetMsgDef::S_SKILL_LIST_RESULT, this, &SkillData::OnSkillList);
    net->bindMsg(NetMsgDef::S_SKILL_LEARN_RESULT, this, &SkillData::OnSkillLearn);
    net->bindMsg(NetMsgDef::S_SKILL_LEVEL_UP_RESULT, this, &SkillData::OnSkillLevelUp);
    net->bindMsg(NetMsgDef::S_SKILL_ADD, this, &SkillData::OnSkillAdd);
    net->bindMsg(NetMsgDef::S_SKILL_REMOVE, this, &SkillData::OnSkillRemove);
}

int32_t SkillData::GetSkill(int32_t gid) const {
    auto found = Skills.find(gid);
    return found == Skills.end() ? 0 : found->second;
}

std::optional<std::vector<int32_t>> SkillData::GetNormalAttack() const {
    return Tables().GetNormalAttack(PlayerData::Instance().Job());
}

std::vector<int32_t> SkillData::GetSkillList() const {
    std::vector<int32_t> skills;
    if (const auto& groups = Tables().GetSkillList(PlayerData::Instance().Job())) {
        for (int32_t group : *groups) skills.push_back(GetSkill(group));
    }
    return skills;
}

void SkillData::SendLearnRequest(int32_t id) { Send<MsgData_cSkillLearn>(NetMsgDef::C_SKILL_LEARN, id); }
void SkillData::SendLevelUpRequest(int32_t id) { Send<MsgData_cSkillLevelUp>(NetMsgDef::C_SKILL_LEVEL_UP, id); }
void SkillData::SendFastLevelUpRequest(int32_t id) {
    Send<MsgData_cSkillFastLevelUp>(NetMsgDef::C_SKILL_FAST_LEVEL_UP, id);
}

// --- What the server tells

void SkillData::Add(int32_t id) {
    int32_t group = Tables().GetSkillGroup(id);
    if (Skills.contains(group)) return log::Error("技能组重复 id:{0} gid:{1}", id, group);
    Skills[group] = id;
}

void SkillData::OnSkillList(MsgData_sSkillListResult& msg) {
    Skills.clear();
    for (const auto& skill : msg.Skills) Add(skill->ID);
    Tell(GE_SKILL_LIST);
}

void SkillData::OnSkillLearn(MsgData_sSkillLearnResult& msg) {
    if (msg.Result == 0) Add(msg.ID);
    Tell(GE_SKILL_LEARN, msg.Result, msg.ID);
}

void SkillData::OnSkillLevelUp(MsgData_sSkillLevelUp& msg) {
    if (msg.Result == 0) {
        Skills.erase(Tables().GetSkillGroup(msg.OldID));
        Add(msg.NewID);
    }
    Tell(GE_SKILL_LEVEL_UP, msg.Result, msg.OldID, msg.NewID);
}

void SkillData::OnSkillAdd(MsgData_sSkillAdd& msg) {
    Add(msg.ID);
    Tell(GE_SKILL_ADD, msg.ID);
}

void SkillData::OnSkillRemove(MsgData_sSkillRemove& msg) {
    Skills.erase(Tables().GetSkillGroup(msg.ID));
    Tell(GE_SKILL_REMOVE, msg.ID);
}

void SkillData::OnCleanupUserData(GameEvent, EventParameter*) {
    Power = 0;
    Skills.clear();
}

void SkillData::OnSkillCDList(GameEvent ge, EventParameter* parameter) {
    if (!ModuleServer::MS().GSkillCastMgr) ModuleServer::MS().Initialize();
    if (auto casts = ModuleServer::MS().GSkillCastMgr) casts->OnSkillCDList(ge, parameter);
}

}  // namespace QEND
