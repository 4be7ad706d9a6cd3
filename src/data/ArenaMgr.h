// The arena: one player against another's likeness.
#pragma once

#include "engine/object/Runtime.h"

namespace QEND {

class DamageParam;

class ArenaMgr : public engine::Record {
public:
    static void Describe(engine::Type<ArenaMgr>&) {}
    static ArenaMgr& Instance() { return engine::Shared<ArenaMgr>(); }

    bool IsArena() const { return false; }
    void OnSkillDamage(const engine::Ptr<DamageParam>& damageParam) { (void)damageParam; }
    bool IsArenaFight() const { return false; }
    // The opponent of this one.
    int64_t GetAttackID(int64_t id) const { return (void)id, 0; }
};

}  // namespace QEND
