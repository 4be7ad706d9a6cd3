// Cells that move enemies about without hurting them: all to one place, or over the caster's head.
#pragma once

#include "combat/ISkillCell.h"

namespace QEND {

// What both have in common: when they act, and around which point.
class GatherCell : public SkillCell<OneDamageInfo> {
public:
    static void Describe(engine::Type<GatherCell>& type);

    void CalculateDamage() override;
    virtual void DoFocusAction() {}
    void EndDamage() { CancelScheduled<&GatherCell::CalculateDamage>(); }

protected:
    void OnUse() override;
    // Ahead of the caster, before a wall.
    engine::Vec3 GatherPoint() const;
    // Each enemy around that point.
    void ForEachNear(const engine::Vec3& point, const std::function<void(ActorObj& monster)>& move) const;
};

class FocusAttackCell : public GatherCell {
public:
    static void Describe(engine::Type<FocusAttackCell>& type) {
        type.Base<GatherCell>().Methods<&FocusAttackCell::IsAimActorType>();
    }

    void DoFocusAction() override;
    bool IsAimActorType(ActorType, const std::vector<ActorType>&) const { return true; }
};

class ThrowCell : public GatherCell {
public:
    static void Describe(engine::Type<ThrowCell>& type) { type.Base<GatherCell>(); }

    void DoFocusAction() override;
};

}  // namespace QEND
