// Cells that move enemies about without hurting them: all to one place, or over the caster's head.
#pragma once

#include "combat/ISkillCell.h"

namespace QEND {

// The base of both: finds the time and the point at which they act.
class MoveEnemiesCell : public SkillCell<OneDamageInfo> {
public:
    static void Describe(engine::Type<MoveEnemiesCell>& type);

    void CalculateDamage() override;
    virtual void DoFocusAction() {}
    void EndDamage() { CancelScheduled<&MoveEnemiesCell::CalculateDamage>(); }

protected:
    void OnUse() override;
    // Returns the point around which enemies are moved: ahead of the skill object, but not behind a wall.
    engine::Vec3 FindAreaCenter() const;
    // Calls `move` for each living monster near `center` that is an enemy of the caster.
    void ForEachEnemyNear(const engine::Vec3& center, const std::function<void(ActorObj& monster)>& move) const;
};

class FocusAttackCell : public MoveEnemiesCell {
public:
    static void Describe(engine::Type<FocusAttackCell>& type) {
        type.Base<MoveEnemiesCell>().Methods<&FocusAttackCell::IsAimActorType>();
    }

    void DoFocusAction() override;
    bool IsAimActorType(ActorType, const std::vector<ActorType>&) const { return true; }
};

class ThrowCell : public MoveEnemiesCell {
public:
    static void Describe(engine::Type<ThrowCell>& type) { type.Base<MoveEnemiesCell>(); }

    void DoFocusAction() override;
};

}  // namespace QEND
