// A condition that the server has put on a character for a while. ActorBuffs keeps them; each passes what happens to it
// on to its effects.
#pragma once

#include <array>

#include "combat/BuffEffect.h"

namespace QEND {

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
    Buff(const engine::Ptr<BuffData>& buffData, ActorObj* owner, ActorObj* giver);
    ~Buff() override;

    int32_t mIstacking = 0;
    engine::Ref<ActorObj> owner;  // who has it
    engine::Ref<ActorObj> giver;  // who gave it; for those of the server, who has it
    int32_t mBuffType = 0;
    int64_t mBuffId = 0;
    int32_t mLife = 0;     // milliseconds
    int32_t BuffLife = 0;  // what is left of them
    int32_t mCount = 0;
    std::array<int32_t, 3> mParam{};
    bool bFinished = false;
    int32_t TempParameter = 0;
    std::vector<engine::Ptr<BuffEffect>> effects;
    ConfigRow desc;

    void OnEnter();
    void Update();
    // The server has ended it, or who has it is dead.
    void OnDie();
    void OnExit();
    void OnStealth(bool bStealth);
    // Its time begins anew.
    void ReplaceBuff();
    void Stacking() {}        // for scripts
    void PauseBuff() {}       // for scripts
    void ResumeBuff() {}      // for scripts
    void Preload(int32_t) {}  // for scripts
    bool ResetBuffState() { return false; }
    void SetFinished() { bFinished = true; }
    // The same buff with the time that it has left.
    engine::Ptr<BuffData> Rest() const;
    // With all its effects: it goes with the next frame.
    void FinishEffect();
    // Whether its effects are through as well.
    bool IsFinished() const;

    void RemoveEffect(const engine::Ptr<BuffEffect>& effect);
    // One more of those that its row asks for.
    void AddEffect(int32_t buffEffectId);
    // The first one of this class, or none.
    template <class T>
    engine::Ptr<T> GetBuffEffect() const {
        return engine::Ptr<T>(static_cast<T*>(FindEffect(engine::TypeOf<T>())));
    }

    // One frame of all buffs of a character. Those that are finished go.
    static void OnBuffUpdateAll(ActorObj* acotr);

private:
    BuffEffect* FindEffect(const engine::TypeInfo& type) const;
    // Calls with each effect that is there now. One that fails stops none of the others.
    template <class F>
    void ForEachEffect(F&& call) const;

    float m_passed = 0;  // milliseconds that BuffLife doesn't count yet: less than one
};

}  // namespace QEND
