// Turns skill events into casts, hits and figures. Runs in fight mode only.
#pragma once

#include "config/ConfigTables.h"
#include "engine/object/SceneObject.h"

namespace QEND {

class SkillMgr : public engine::Component {
public:
    static void Describe(engine::Type<SkillMgr>& type) { type.Base<engine::Component>(); }

    // Whether somebody of this radius stands where the effect `skillID` works.
    bool IsSkillDamageRange(int32_t skillID, engine::Transform* srcTransform, engine::Transform* dstTransform,
                            float dstRadius) const;

    // How the caster moves and what is seen and heard then; none for an unknown skill.
    static ConfigRow GetSkillActon(int32_t skillID);

    // The mark under who is selected: odd ones for enemies. None when it cannot be had.
    engine::SceneObject* GetSelectTag(int32_t att) { return (void)att, nullptr; }
    // Off whoever has it.
    void HideSelectTag() {}
    engine::Ref<engine::SceneObject> m_beSelectTagFriend;
};

}  // namespace QEND
