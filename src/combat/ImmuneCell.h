// Protects the caster from damage for a while.
#pragma once

#include "combat/ISkillCell.h"

namespace QEND {

class ImmuneCell : public SkillCell<ImmuneCellDesc> {
public:
    static void Describe(engine::Type<ImmuneCell>& type);

    void StartImmune();

protected:
    void OnUse() override { CallAfter<&ImmuneCell::StartImmune>(DescOrDefaults().startTime); }
};

}  // namespace QEND
