// Lifts a boss up and puts him down at his target, with a mark there for a while.
#pragma once

#include "combat/ISkillCell.h"

namespace QEND {

class WarningDecel;

class BossDeathFromSky : public SkillCell<BossDeathFromSkyDesc> {
public:
    static void Describe(engine::Type<BossDeathFromSky>& type);

    void RiseToSky();
    void PrepareDownTime();
    void DownOnGround();

protected:
    void OnUse() override;
    void OnUseEnd() override;

private:
    void ShowWarningMarks(const ActorObj& caster, const ActorObj& target);
    void PutBossDown();

    engine::Ref<ActorObj> m_aimActorObject;
    engine::Ref<ActorObj> m_boss;              // null once he is down again
    bool m_risen = false;                      // GE_BOSS_RISE_TO_SKY_START was raised, and its END has to follow
    engine::Ref<WarningDecel> m_WarningDecel;  // the template may have one
    engine::Ref<engine::SceneObject> m_efxObj;
};

}  // namespace QEND
