// Two cells for scripts: one can pull characters towards itself, the other does nothing by itself.
#pragma once

#include "combat/ISkillCell.h"

namespace QEND {

class ForceFactoryCell : public SkillCell<ForceFactoryCellDesc> {
public:
    static void Describe(engine::Type<ForceFactoryCell>& type);

    void Init(const Data& cellData, SkillBase* skillBase) override;
    // Pulls the character towards the cell, as far as it gets in one frame. Scripts call it in each.
    void ApplyForce(ActorObj* actor);
    void Clear() {}  // for scripts

private:
    float radius = 0, radiusSQ = 0;
    float speed = 10;
};

class BuffFactoryCell : public SkillCell<BuffFactoryCellDesc> {
public:
    static void Describe(engine::Type<BuffFactoryCell>& type);

    void Init(const Data& cellData, SkillBase* skillBase) override;
    void AddBuffToTarget() {}  // for scripts
    void Clear() {}            // for scripts

private:
    std::vector<engine::Ref<ActorObj>> affectList;
};

}  // namespace QEND
