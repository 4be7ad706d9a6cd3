// A condition that the server has put on a character for a while. ActorObj keeps them; each passes what happens to it
// on to its effects.
#pragma once

#include <array>

#include "config/ConfigTables.h"
#include "engine/object/Ref.h"

namespace QEND {

class ActorObj;

// The kinds by which buffs are looked for: "buff_type" in their rows.
enum class BuffActionType : int32_t {
    SCALE = 1,
    EFFECT = 2,
    REBORN = 3,
    LIMIT = 4,
    RECOVER = 5,
    STEALTH = 6,
    SHEEP = 7,
    MAT = 8,
    FEAR = 9,
    CHARM = 10,
    DISARM = 11,
    ATT = 12,
    ICE = 13,
    FLAG = 14
};

// One buff as the server tells of it.
class BuffData : public engine::Record {
public:
    static void Describe(engine::Type<BuffData>& type);

    int64_t TargetID = 0;
    int32_t buffType = 0;          // its row
    int64_t BufferInstanceID = 0;  // 0: none
    int32_t Life = 0;              // milliseconds; 0 or less: until the server ends it
    int32_t Count = 0;
    std::array<int32_t, 3> Param{};
};

class Buff : public engine::Record {
public:
    static void Describe(engine::Type<Buff>& type);
    Buff(const engine::Ptr<BuffData>& buffData, ActorObj* attack, ActorObj* targetObj);

    engine::Ref<ActorObj> mAttack;  // who has it
    engine::Ref<ActorObj> mTarget;  // who gave it
    int32_t mBuffType = 0;
    int64_t mBuffId = 0;
    int32_t mLife = 0;     // milliseconds
    int32_t BuffLife = 0;  // what is left of them
    int32_t TempParameter = 0;
    ConfigRow desc;

    void OnEnter() {}
    void Update();
    void OnDie() { SetFinished(); }
    void OnExit() {}
    void OnStealth(bool bStealth) { (void)bStealth; }
    void ReplaceBuff() { BuffLife = mLife; }
    void Stacking() {}
    bool ResetBuffState() { return false; }
    void SetFinished() { bFinished = true; }
    bool IsFinished() const { return bFinished; }

    // One frame of all buffs of a character. Those that are finished go.
    static void OnBuffUpdateAll(ActorObj* acotr);

private:
    bool bFinished = false;
};

}  // namespace QEND
