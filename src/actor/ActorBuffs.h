// The buffs of a character. A buff that ends undoes all that it has changed, whether it ends by its time, by the
// server, at the character's death or when the character leaves its body.
#pragma once

#include <vector>

#include "engine/object/SceneObject.h"

namespace QEND {

class ActorObj;
class Buff;
class BuffData;
enum class BuffActionType : int32_t;

class ActorBuffs {
public:
    static void Describe(engine::Type<ActorObj>& type);
    explicit ActorBuffs(ActorObj& actor);
    ~ActorBuffs();

    std::vector<engine::Ptr<Buff>> List;  // in the order in which they came
    float DamageTransferPer = 0;          // for scripts
    engine::Ref<engine::SceneObject> DuelOpponent;

    void Add(const engine::Ptr<BuffData>& data, ActorObj* giver, bool showsName);
    // `tempParameter` is an extra number for scripts (Buff::TempParameter).
    void AddWithParameter(const engine::Ptr<BuffData>& data, ActorObj* giver, int32_t tempParameter, bool showsName);
    engine::Ptr<Buff> Find(int64_t instanceID) const;
    engine::Ptr<Buff> FindByConfigID(int32_t configID) const;
    bool Remove(int64_t instanceID);
    // Ends the `countAfterFirst` + 1 oldest buffs whose "buff_type" has no other bits than `kindMask`. Returns false
    // if there were fewer; those end all the same.
    bool RemoveOldestOfKinds(int32_t kindMask, int32_t countAfterFirst);
    // Ends up to `maxCount` buffs of this kind, chosen at random. Returns true if it has ended any.
    bool RemoveRandomOfKind(BuffActionType kind, int32_t maxCount);
    // Prepares the character for a new buff of this row: one that it has already begins anew, and others of the same
    // kind and "mutex" end. Returns true if one has begun anew and none behind it in the list had to end.
    bool RestartSameAndEndMutexBuffs(int32_t configID, ActorObj* giver, int32_t tempParameter);
    void IgnoreServerUpdate(const engine::Ptr<BuffData>&) {}
    void EndAllOnDeath();
    void OnStealth(bool hides);
    void Clear();
    // Sets `DuelOpponent` for `seconds`. A buff does so, but no fight depends on it.
    void RememberDuelOpponent(engine::SceneObject* opponent, float seconds);
    void ForgetDuelOpponent() { DuelOpponent = nullptr; }
    // Resets everything for the next character with this body.
    void Reset();

private:
    // These functions have no effect, but scripts call them: no hit is reduced or passed on to somebody else, and no
    // buff is reset.
    bool AlwaysFalse() const { return false; }
    void NoOpDamageReduction(int32_t, float) {}
    void NoOpDamageReductionEnd() {}
    void NoOpDamageTransfer(engine::SceneObject*, float) {}
    void NoOpDamageTransferEnd() {}

    template <class F>
    void ForEach(F&& call);

    ActorObj* m_actor;
};

}  // namespace QEND
