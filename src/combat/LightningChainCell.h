// Blows that leap from the caster to the nearest enemy and from there to the next. Each lands when its lightning shows.
#pragma once

#include "combat/DamageCell.h"

namespace QEND {

class EfxLightningChain;

class LightningChainCell : public DamageCell {
public:
    static void Describe(engine::Type<LightningChainCell>& type);

    void CalculateDamage() override;
    // Hits one enemy. EfxLightningChain calls it by its name when the lightning gets there.
    void CalculateDamage(engine::SceneObject* target);
    void Preload(const Data& cellData, SkillBase* skillBase) override;

protected:
    void OnUseEnd() override;

private:
    std::vector<engine::Ref<EfxLightningChain>> m_chains;
};

}  // namespace QEND
