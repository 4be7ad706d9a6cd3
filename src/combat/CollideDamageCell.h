// Hurts each enemy whom the caster runs into, once. Raises GE_MOVE_COLLIDE_TARGET for that, and also handles this event
// when others raise it.
#pragma once

#include "combat/ISkillCell.h"
#include "core/EventMgr.h"

namespace QEND {

class CollideDamageCell : public SkillCell<CollideDamageDesc> {
public:
    static void Describe(engine::Type<CollideDamageCell>& type);

    void RegisterEvent();
    void RemoveEvent();
    void EventFunction(GameEvent ge, EventParameter* parameter);
    // Returns whether this cast has hurt the target already.
    bool WasHurt(const engine::Transform* aimTransform) const;
    bool IsAimActorType(ActorType type) const;
    // Tells the skill's other cells to take nobody along any further.
    void EndCarryOffTarget();

    void OnLateFrame() override;

protected:
    void OnUse() override;
    void OnUseEnd() override;

private:
    bool m_isActive = false;
    std::vector<engine::Ref<engine::Transform>> m_hurtTargets;
};

}  // namespace QEND
