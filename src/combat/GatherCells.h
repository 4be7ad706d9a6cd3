// Cells that move enemies about without hurting them: all to one place, or over the caster's head.
#pragma once

#include "combat/ISkillCell.h"

namespace QEND {

// The base of both: finds the time and the point at which they act.
class GatherCell : public SkillCell<OneDamageInfo> {
public:
    static void Describe(engine::Type<GatherCell>& type);

    void CalculateDamage() override;
    virtual void DoFocusAction() {}
    void EndDamage() { CancelScheduled<&GatherCell::CalculateDamage>(); }

protected:
    void OnUse() override;
    // Returns the point around which enemies are moved: ahead of the skill object, but not behind a wall.
    engine::Vec3 GatherPoint() const;
    // Calls `move` for each monster near `point` that the caster may attack.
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
