// The buffs of a character. One that ends gives back all that it took: by its own time, by the server's word, at death
// and when the body goes.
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
    engine::Ref<engine::SceneObject> Duellist;

    void Add(const engine::Ptr<BuffData>& data, ActorObj* giver, bool showsName);
    void AddWith(const engine::Ptr<BuffData>& data, ActorObj* giver, int32_t tempParameter, bool showsName);
    engine::Ptr<Buff> Find(int64_t id) const;
    engine::Ptr<Buff> FindOfRow(int32_t row) const;
    bool Remove(int64_t id);
    // One more than `count`, of the kinds whose bits stand in `kinds`; false when there were fewer.
    bool RemoveKinds(int32_t kinds, int32_t count);
    // So many of one kind, by chance.
    bool RemoveSome(BuffActionType kind, int32_t count);
    // True when it has one of this row already: it begins anew. Those that it does not go with end.
    bool Replace(int32_t row, ActorObj* giver, int32_t tempParameter);
    void Update(const engine::Ptr<BuffData>& data);
    bool ResetState();
    void OnDeath();
    void OnStealth(bool hides);
    void Clear();
    // Whom it is to fight alone, for so many seconds. A buff says so; no fight here goes by it.
    void SetDuellist(engine::SceneObject* actor, float time);
    void EndDuel() { Duellist = nullptr; }
    // Nothing is left for the next one with this body.
    void Reset();

private:
    // For scripts: no hit is reduced, and none passed on to somebody else.
    void SetDamageReduction(int32_t, float) {}
    void EndDamageReduction() {}
    void SetDamageTransfer(engine::SceneObject*, float) {}
    void EndDamageTransfer() {}

    template <class F>
    void ForEach(F&& call);

    ActorObj* m_actor;
};

}  // namespace QEND
