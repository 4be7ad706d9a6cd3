// Lands the blows of a skill at their time: on those whom the cast was meant for, or on the target if it is in reach.
// Such a hit only shows, and how much it takes is the server's to say; only an arena fight that happens here (ArenaMgr)
// reckons with it.
#pragma once

#include "combat/ISkillCell.h"
#include "config/ConfigTables.h"

namespace QEND {

class EfxAttachActionPool;
class WarningDecel;

class DamageCell : public SkillCell<OneDamageInfo> {
public:
    static void Describe(engine::Type<DamageCell>& type);

    // One blow.
    void CalculateDamage() override;
    // How far it reaches, until the cast ends or the player lets go of the button.
    void ShowSkillScope() override;
    // The mark of ShowSkillScope goes. Of a boss, everybody hears that his skill is over.
    void EndSkillScope();
    void Preload(const Data& cellData, SkillBase* skillBase) override;

    engine::Ptr<OneDamageInfo> GetOneDamageInfo() const { return Desc(); }
    // No further blow.
    void EndDamage();
    bool IsAimActorType(ActorType) const { return true; }

protected:
    void OnUse() override;
    void OnUseEnd() override;

    void Hit(ActorObj& target);
    // The next blow, if one is left.
    void Repeat();
    // What such a hit does besides; `target` is whom it stops.
    void StopFrame(const std::string& prefabPath, ActorObj& target);

    int32_t m_repeateKeep = 0;  // blows still to come
    bool m_isHadLoadFrameStop = false;

private:
    bool HitTargets(ActorObj& caster, const ConfigRow& skill);
    // Where it has hit, for testers.
    void ShowArea(const ActorObj& caster);
    void HideArea();
    void ShakeCamera(const ActorObj& caster, bool hit);
    bool Reaches(ActorObj& caster, engine::Transform& at, float radius);

    engine::Ref<WarningDecel> m_area;
    engine::Ref<EfxAttachActionPool> m_RemainEfx;
};

}  // namespace QEND
