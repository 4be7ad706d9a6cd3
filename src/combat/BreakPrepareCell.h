// Enough damage while a skill is being prepared breaks it off. A bar on the screen may show how much is left to do.
#pragma once

#include "combat/ISkillCell.h"
#include "core/EventMgr.h"

namespace QEND {

class BreakPrepareCell : public SkillCell<BreakPrepareDesc> {
public:
    static void Describe(engine::Type<BreakPrepareCell>& type);

    void Init(const Data& cellData, SkillBase* skillBase) override;
    void RegisterEvent();
    void UnRegisterEvent();
    void EventFunction(GameEvent ge, EventParameter* parameter);
    void UpdateShowTime();
    void OnBreakSkill();
    void SkillEnd();

protected:
    void OnUse() override;
    void OnUseEnd() override;

private:
    void HideBar();

    int32_t m_hadDamageValue = 0;
    int32_t m_breakDamageHP = 0;
    float m_prepareKeepTime = 0;  // seconds
    float m_updateCount = 0;      // seconds that the bar has counted
};

}  // namespace QEND
