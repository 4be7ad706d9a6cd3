// What a buff does to the character that has it. This base shows what the buff looks like and ends with it; the kinds
// stand in BuffEffects.h. "action_type" in the buff's row says which one it is.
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
    // None for a row that asks for no effect.
    static engine::Ptr<BuffEffect> CreateBuffEffect(const ConfigRow& desc, Buff* buff);

    Buff* ownerBuff = nullptr;  // from OnEnter on, as long as that one has this effect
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

    virtual void Init(const ConfigRow& desc, ActorObj* owner, ActorObj* giver);
    void InitBase(ActorObj*, ActorObj*) {}  // for scripts
    virtual void OnEnter(Buff* ownerBuff);
    // Once, in the frame in which the buff ends. Milliseconds.
    virtual void Update(float fElapsed);
    // Gives back all that it took, whatever ended it.
    virtual void OnExit();
    virtual void OnDie() { SetFinished(); }
    virtual void OnStealth(bool bStealth);
    virtual void OnTimeOut() { SetFinished(); }
    // The buff begins anew.
    virtual void ReplaceBuff() {}
    virtual void RefreshAttrs(const engine::Ptr<BaseAttr>&) {}
    // For scripts: a fresh effect.
    virtual void Stacking();
    void SetFinished() { bFinished = true; }
    bool IsFinished() const { return bFinished; }

protected:
    // Out of the pool, at its place; none when there is nothing to see.
    engine::SceneObject* Show(engine::Ref<engine::Transform>& at, bool scaled) const;
    static void GiveBack(engine::Ref<engine::SceneObject>& visual);
    // The buff's whole life, for what holds the character that long. When only the server ends it, that is a very long
    // time in seconds, and -1 in milliseconds.
    float Seconds() const;
    float Milliseconds() const;
    // Of the owner's other buffs, the last one with an effect of this kind that goes on.
    BuffEffect* Other() const;
};

enum class BuffEffectTriggerType : int32_t { Circuit = 0, Dying = 1, Dead = 2, CastingSkill = 3, CastedSkill = 4 };

}  // namespace QEND
