// Casts other skills one after another while its own goes on.
#pragma once

#include "combat/ISkillCell.h"

namespace QEND {

class CompositedSkillCell : public SkillCell<CompositedSkillCellDesc> {
public:
    static void Describe(engine::Type<CompositedSkillCell>& type);

    // Whether this one is still to come.
    bool IsWaiting(int32_t skillID) const;

    void Init(const Data& cellData, SkillBase* skillBase) override;
    void Preload(const Data& cellData, SkillBase* skillBase) override;
    void OnFrame() override;

private:
    void Cast(int32_t skillID);

    std::vector<engine::Ptr<SubSkillDesc>> SkillList;  // those that wait
    double timer = 0;                                  // seconds
};

}  // namespace QEND
