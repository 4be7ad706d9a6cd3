// A condition that the server has put on a character for a while. ActorBuffs keeps a character's buffs; each buff tells
// its effects what happens to it.
#pragma once

#include <array>

#include "combat/BuffEffect.h"

namespace QEND {

// The kinds of effects that buffs have: "action_type" in their rows. ActorBuffs::RemoveRandomOfKind compares these
// numbers with "buff_type".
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

// The description of a buff in a message of the server.
class BuffData : public engine::Record {
public:
    static void Describe(engine::Type<BuffData>& type);

    int64_t TargetID = 0;
    int32_t buffType = 0;          // the id of its row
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
    engine::Ref<ActorObj> owner;  // the character that has the buff
    engine::Ref<ActorObj> giver;  // who gave it; the server does not say, so for its buffs this is the owner
    int32_t mBuffType = 0;
    int64_t mBuffId = 0;
    int32_t mLife = 0;     // milliseconds
    int32_t BuffLife = 0;  // milliseconds that are left
    int32_t mCount = 0;
    std::array<int32_t, 3> mParam{};
    bool bFinished = false;
    int32_t TempParameter = 0;  // an extra number that scripts give and read
    std::vector<engine::Ptr<BuffEffect>> effects;
    ConfigRow desc;

    void OnEnter();
    void Update();
    // Ends the buff before its time: the server, another buff or a skill has ended it, or its owner dies.
    void OnDie();
    void OnExit();
    void OnStealth(bool bStealth);
    // Gives the buff its whole time again.
    void ReplaceBuff();
    void Stacking() {}        // for scripts
    void PauseBuff() {}       // for scripts
    void ResumeBuff() {}      // for scripts
    void Preload(int32_t) {}  // for scripts
    bool ResetBuffState() { return false; }
    void SetFinished() { bFinished = true; }
    // Returns a description of this buff whose `Life` is the time that is left.
    engine::Ptr<BuffData> MakeRemainingData() const;
    // Marks the buff and all its effects as finished; the next frame removes it.
    void FinishEffect();
    // Returns whether the buff and all its effects are finished.
    bool IsFinished() const;

    void RemoveEffect(const engine::Ptr<BuffEffect>& effect);
    // Adds another effect of the kind that the buff's row names. The id is ignored.
    void AddEffect(int32_t buffEffectId);
    // Returns the buff's first effect of this class, or of one derived from it; null without one.
    template <class T>
    engine::Ptr<T> GetBuffEffect() const {
        return engine::Ptr<T>(static_cast<T*>(FindEffect(engine::TypeOf<T>())));
    }

    // Updates all buffs of a character, in each frame, and removes those that are finished.
    static void OnBuffUpdateAll(ActorObj* actor);

private:
    BuffEffect* FindEffect(const engine::TypeInfo& type) const;
    // Calls `call` for each effect. If one throws, the others are still called.
    template <class F>
    void ForEachEffect(F&& call) const;

    float m_uncountedMilliseconds = 0;  // milliseconds that BuffLife doesn't count yet: less than one
};

}  // namespace QEND
