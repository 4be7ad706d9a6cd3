// One cast of one skill, on an object out of the pool of "Skill/SkillBase".
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class ActorObj;
struct StateParameter;

class SkillBase : public engine::Component {
public:
    static void Describe(engine::Type<SkillBase>& type) { type.Base<engine::Component>(); }

    // One cast. With `onlyShowSkillScope` it only shows where it would work.
    void Init(ActorObj* attackObj, ActorObj* beHitObj, int32_t skillID, bool onlyShowSkillScope) {
        (void)attackObj, (void)beHitObj, (void)skillID, (void)onlyShowSkillScope;
    }
    void ShowSkillScope() {}
    bool CanBreakSkill(const StateParameter&) const { return true; }
    bool CanMove() const { return false; }
    bool IsSubSkill(int32_t) const { return false; }
    float m_speed = 1;
    // Has the templates of the skill's cells and effects ready. The caster may be none.
    void Preload(ActorObj* own, int32_t skillID);
    // Ends the cast and gives the object back to its pool.
    void BreakSkill(const StateParameter& stateParm);
};

}  // namespace QEND
