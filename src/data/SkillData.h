// The skills that the player has learned, one of each group, and the power that they give him. Each change raises an
// event for the panels.
#pragma once

#include <optional>

#include "data/DataMgr.h"
#include "engine/text/OrderedMap.h"
#include "net/msg/Skill.h"

namespace QEND {

class SkillData : public DataMgr<SkillData> {
public:
    static void Describe(engine::Type<SkillData>& type);

    engine::OrderedMap<int32_t, int32_t> Skills;  // by group
    int64_t Power = 0;

    void RegisterNetMsg();

    // Returns 0 for a group of which the player knows no skill.
    int32_t GetSkill(int32_t group) const;
    // Returns the normal attacks of the player's profession; nothing for an unknown one.
    std::optional<std::vector<int32_t>> GetNormalAttack() const;
    // Returns the player's skill, or 0, for each group of his profession, in its order.
    std::vector<int32_t> GetSkillList() const;

    void SendLearnRequest(int32_t id);
    void SendLevelUpRequest(int32_t id);
    void SendFastLevelUpRequest(int32_t id);

private:
    void OnSkillList(MsgData_sSkillListResult& msg);
    void OnSkillLearn(MsgData_sSkillLearnResult& msg);
    void OnSkillLevelUp(MsgData_sSkillLevelUp& msg);
    void OnSkillAdd(MsgData_sSkillAdd& msg);
    void OnSkillRemove(MsgData_sSkillRemove& msg);
    void OnSkillCDList(const MsgData_sSkillCDList& msg);
    // Does nothing, with an error in the log, if the player has a skill of the same group.
    void AddSkill(int32_t id);
};

}  // namespace QEND
