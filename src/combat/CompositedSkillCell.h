// Casts other skills one after another while its own goes on.
#pragma once

#include "combat/ISkillCell.h"

namespace QEND {

class CompositedSkillCell : public SkillCell<CompositedSkillCellDesc> {
public:
    static void Describe(engine::Type<CompositedSkillCell>& type);

    // Returns whether the cell will still cast this skill.
    bool IsWaiting(int32_t skillID) const;

    void Init(const Data& cellData, SkillBase* skillBase) override;
    void Preload(const Data& cellData, SkillBase* skillBase) override;
    void OnFrame() override;

private:
    void Cast(int32_t skillID);

    std::vector<engine::Ptr<SubSkillDesc>> SkillList;  // those that are still to be cast
    double timer = 0;                                  // seconds
};

}  // namespace QEND
