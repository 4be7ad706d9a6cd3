// The part of a skill that calls helpers. Nobody comes of it: monsters come from the server only. Its static functions
// end the helpers that scripts have put into a character's list (ActorObj::SummonData), in time or at his death.
#pragma once

#include <array>

#include "combat/ISkillCell.h"

namespace QEND {

class SummonCell : public SkillCell<SummonCellDesc> {
public:
    static void Describe(engine::Type<SummonCell>& type);

    void Init(const Data& cellData, SkillBase* skillBase) override;
    // Returns one of the eight places around `tran` (0 to 7), or (0, 0, 0) if the pattern leaves it out.
    engine::Vec3 GetSummonPos(engine::Transform* tran, int32_t posIndex) const;

    // Ends a helper of this character whose time is over, at most one in each frame.
    static void OnSummonUpdate(ActorObj* actor);
    // Ends the helpers that must not outlive their caller (SummonData::deadthToKill).
    static void OnSummonKillAll(ActorObj* actor);
    static void OnSummonDeath(int32_t entityid);

protected:
    void OnUse() override;

private:
    // Calls one helper. Returns false if no further one can come.
    bool Summon(ActorObj& caster, int32_t index);
    void SetUp(ActorObj& caster, ActorObj& summon);

    std::array<engine::Vec3, 8> m_posList;
};

}  // namespace QEND
