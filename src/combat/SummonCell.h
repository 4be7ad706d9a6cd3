// Ends the helpers of a skill in time: those in the caster's list (ActorObj::SummonData), which scripts fill. They come
// from the server alone; what this asks for brings nobody.
#pragma once

#include <array>

#include "combat/ISkillCell.h"

namespace QEND {

class SummonCell : public SkillCell<SummonCellDesc> {
public:
    static void Describe(engine::Type<SummonCell>& type);

    void Init(const Data& cellData, SkillBase* skillBase) override;
    // Of one of the eight places around the caster; (0, 0, 0) for one that is left out.
    engine::Vec3 GetSummonPos(engine::Transform* tran, int32_t posIndex) const;

    // One frame of those whom a character has called: at most one comes to its end.
    static void OnSummonUpdate(ActorObj* actor);
    // Some go with who called them.
    static void OnSummonKillAll(ActorObj* actor);
    static void OnSummonDeath(int32_t entityid);

protected:
    void OnUse() override;

private:
    // False when no further one can come.
    bool Summon(ActorObj& caster, int32_t index);
    void SetUp(ActorObj& caster, ActorObj& summon);

    std::array<engine::Vec3, 8> m_posList;
};

}  // namespace QEND
