// The base of what buffs do to the characters that have them: it only shows the buff's visual, until the buff ends. The
// classes for each "action_type" of a buff's row are in BuffEffects.h.
#pragma once

#include "config/ConfigTables.h"
#include "engine/object/SceneObject.h"

namespace QEND {

class ActorObj;
class BaseAttr;
class Buff;

class BuffEffect : public engine::Record {
public:
    static void Describe(engine::Type<BuffEffect>& type);
    // Creates the effect that the row names; null if it names none.
    static engine::Ptr<BuffEffect> CreateBuffEffect(const ConfigRow& desc, Buff* buff);

    Buff* ownerBuff = nullptr;  // set from OnEnter on, until the buff drops this effect
    Buff* OwnerBuff() const { return ownerBuff; }
    bool bFinished = false;
    float buffdelayTime = 0;
    engine::Ref<ActorObj> owner;  // who has the buff
    engine::Ref<ActorObj> giver;
    ConfigRow effectDesc;
    std::string sBindPos;    // the part of the body that the visual hangs on; empty: the body itself
    std::string effectPath;  // empty: nothing to see
    int32_t m_skillLevel = 0;
    engine::Ref<engine::SceneObject> boneEffect;
    engine::Ref<engine::Transform> refNode;
    bool scaleEffectWithOwner = false;

    virtual void Init(const ConfigRow& desc, ActorObj* bearer, ActorObj* givenBy);
    void InitBase(ActorObj*, ActorObj*) {}  // for scripts
    virtual void OnEnter(Buff* buff);
    // Called once, in the frame in which the buff ends. `fElapsed` is in milliseconds.
    virtual void Update(float fElapsed);
    // Called when the buff is removed, whatever has ended it: undoes all that the effect has changed.
    virtual void OnExit();
    virtual void OnDie() { SetFinished(); }
    virtual void OnStealth(bool bStealth);
    virtual void OnTimeOut() { SetFinished(); }
    // Called when the buff begins anew (Buff::ReplaceBuff).
    virtual void ReplaceBuff() {}
    virtual void RefreshAttrs(const engine::Ptr<BaseAttr>&) {}
    // Replaces this effect by a new one. For scripts.
    virtual void Stacking();
    void SetFinished() { bFinished = true; }
    bool IsFinished() const { return bFinished; }

protected:
    // Takes the visual from its pool and puts it at its place on the owner; `attachedTo` becomes the part of the body
    // that it belongs to. Returns null if there is nothing to show.
    engine::SceneObject* CreateVisual(engine::Ref<engine::Transform>& attachedTo, bool scaledWithOwner) const;
    static void ReturnToPool(engine::Ref<engine::SceneObject>& visual);
    // Return the whole duration of the buff. If only the server ends it, `DurationSeconds` returns a very large number
    // and `DurationMilliseconds` -1.
    float DurationSeconds() const;
    float DurationMilliseconds() const;
    // Returns the effect of the same class in another buff of the owner that still runs, in the newest of several; null
    // without one.
    BuffEffect* FindSameKindInOtherBuff() const;
};

enum class BuffEffectTriggerType : int32_t { Circuit = 0, Dying = 1, Dead = 2, CastingSkill = 3, CastedSkill = 4 };

}  // namespace QEND
