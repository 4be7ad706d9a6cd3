// Hides the caster for a while.
#pragma once

#include "combat/ISkillCell.h"

namespace QEND {

class StealthCell : public SkillCell<StealthCellDesc> {
public:
    static void Describe(engine::Type<StealthCell>& type);

    void EnterStealth();
    void ExitStealth();

protected:
    void OnUse() override;
    void OnUseEnd() override { ExitStealth(); }

private:
    engine::Ref<ActorObj> m_hiddenCaster;
};

}  // namespace QEND
