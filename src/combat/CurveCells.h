// Cells that work along a way: a wave of blows that leads away from the caster, and a dash of the caster himself.
#pragma once

#include "combat/CurveMoveParam.h"
#include "combat/ISkillCell.h"

namespace QEND {

class CurveDamageCell : public SkillCell<CurveDamageCellDesc> {
public:
    static void Describe(engine::Type<CurveDamageCell>& type);

    void CalculateDamage() override;

protected:
    void OnUse() override;

private:
    size_t m_curIndex = 0;  // the next blow
};

class CurveMoveCell : public SkillCell<MovePosAttackDesc> {
public:
    static void Describe(engine::Type<CurveMoveCell>& type);

    void Init(const Data& cellData, SkillBase* skillBase) override;
    void OnEvent(SkillCellEventType eventType, const Arguments& valueArgs) override;
    void Preload(const Data& cellData, SkillBase* skillBase) override;
    void OnLateFrame() override;

protected:
    void OnUse() override;
    void OnUseEnd() override;

private:
    // Returns how far the caster dashes, which may be 0. None when the dash would stop at a target that he has reached
    // already.
    std::optional<float> FindDashDistance(const ActorObj& caster) const;

    engine::Ref<ActorObj> m_lockedCaster;  // the character whom the stick doesn't move during the dash
    engine::Ptr<CurveMoveParam> m_param;
    int32_t m_uuid = -1;  // of the movement
    bool m_needMove = false;
    float m_distance = 0;
    engine::Vec3 m_dstPos;
};

}  // namespace QEND
