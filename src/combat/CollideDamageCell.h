// Hurts whom the caster runs into, each once. Says so with GE_MOVE_COLLIDE_TARGET, and listens to others who say it.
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
    // Whether this one has been hurt.
    bool WasHurt(const engine::Transform* aimTransform) const;
    bool IsAimActorType(ActorType type) const;
    // Nobody is taken along any further.
    void EndCarryOffTarget();

    void OnLateFrame() override;

protected:
    void OnUse() override;
    void OnUseEnd() override;

private:
    bool m_runs = false;
    std::vector<engine::Ref<engine::Transform>> m_hurt;
};

}  // namespace QEND
