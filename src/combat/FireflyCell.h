// Sends off the projectiles of a skill: one at the target, or several in a fan.
#pragma once

#include "combat/ISkillCell.h"

namespace QEND {

struct BulletParam;

class FireflyCell : public SkillCell<FireFlyAttackDesc> {
public:
    static void Describe(engine::Type<FireflyCell>& type);

    void Fire();
    void ShowSkillScope() override;
    void Preload(const Data& cellData, SkillBase* skillBase) override { Init(cellData, skillBase); }

protected:
    void OnUse() override;

private:
    // Sends off one projectile. Returns false if its template can't be loaded.
    bool LoadAndShoot(int32_t bulletIndex, const engine::Transform& from);
    engine::Ptr<BulletParam> CreateBulletParam() const;
};

}  // namespace QEND
