// Something that the caster does at a moment of a skill: a movement, sounds, an effect, and a warning on the ground.
#pragma once

#include "combat/ISkillCell.h"

namespace QEND {

class EfxAttachActionPool;

class ActionCell : public SkillCell<ActionCellDesc> {
public:
    static void Describe(engine::Type<ActionCell>& type);

    void DoAction();
    void ForgetActionEfx();

    void OnEvent(SkillCellEventType eventType, const Arguments& valueArgs) override;
    void Preload(const Data& cellData, SkillBase* skillBase) override;
    void OnDestroyed() override;

protected:
    void OnUse() override;
    void OnUseEnd() override;

private:
    void ShowWarning(const ActorObj& caster);
    void ShowEffect(const ActorObj& caster);

    engine::Ref<engine::SceneObject> m_WarningefxObj;  // kept for the next use
    std::string m_warningPath;
    engine::Ref<EfxAttachActionPool> m_actionEfx;
};

}  // namespace QEND
