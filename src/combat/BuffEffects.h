// The kinds of effects that buffs have. Each says what it adds to BuffEffect. Those that BuffEffect.cpp doesn't list
// are for scripts.
#pragma once

#include "combat/BuffEffect.h"
#include "core/EventMgr.h"
#include "motion/ControlParams.h"

namespace QEND {

enum ACTOR_STATE : int32_t;

// An effect that adds nothing to its base class: it is only seen, or carried out elsewhere.
template <class Self, class Base>
class PlainEffect : public Base {
public:
    static void Describe(engine::Type<Self>& type) { type.template Base<Base>().template Constructor<>(); }
};

// An effect that puts its character into a state (RelativeState) for the time of the buff.
class TimerBasedBuffEffect : public BuffEffect {
public:
    static void Describe(engine::Type<TimerBasedBuffEffect>& type);

    ACTOR_STATE RelativeState{};

    void ReplaceBuff() override;
    // Ends the state if it is a limit (AS_LIMIT) or if the buff had no time. All other states end by their own time.
    void OnExit() override;
};

// Stuns, roots, silences or lifts up the character, as "limitType" says.
class LimitControlEffect : public TimerBasedBuffEffect {
public:
    static void Describe(engine::Type<LimitControlEffect>& type);

    int32_t m_type = 0;

    void Init(const ConfigRow& desc, ActorObj* bearer, ActorObj* givenBy) override;
    void OnEnter(Buff* buff) override;
    void OnExit() override;
    void ReplaceBuff() override;

private:
    engine::Ptr<LimitParam> FindLimitOfOtherBuff() const;

    engine::Ptr<LimitParam> m_limit;  // the limit that this effect has set
};

class FearBuffEffect : public TimerBasedBuffEffect {
public:
    static void Describe(engine::Type<FearBuffEffect>& type) { type.Base<TimerBasedBuffEffect>().Constructor<>(); }

    void Init(const ConfigRow& desc, ActorObj* bearer, ActorObj* givenBy) override;
    void OnEnter(Buff* buff) override;
};

class CharmBuffEffect : public BuffEffect {
public:
    static void Describe(engine::Type<CharmBuffEffect>& type) { type.Base<BuffEffect>().Constructor<>(); }

    void OnEnter(Buff* buff) override;
    void OnExit() override;

private:
    engine::Ptr<CharmParam> m_charm;
};

class DisarmBuffEffect : public BuffEffect {
public:
    static void Describe(engine::Type<DisarmBuffEffect>& type) { type.Base<BuffEffect>().Constructor<>(); }

    void OnEnter(Buff* buff) override;
    void OnExit() override;

private:
    engine::Ptr<DisarmParam> m_disarm;
};

// Makes the character larger or smaller: "buff_param" is the factor.
class ScaleBuffEffect : public BuffEffect {
public:
    static void Describe(engine::Type<ScaleBuffEffect>& type);

    float fRateTime = 0.55f;
    engine::Vec3 fBuffScale;
    engine::Vec3 fOldScale{1, 1, 1};

    void Init(const ConfigRow& desc, ActorObj* bearer, ActorObj* givenBy) override;
    void Update(float fElapsed) override;
    void OnExit() override;
};

// An effect that is also shown on a hidden character.
class BoneBuffEffect : public BuffEffect {
public:
    static void Describe(engine::Type<BoneBuffEffect>& type) { type.Base<BuffEffect>().Constructor<>(); }

    void Update(float) override {}
    void OnStealth(bool) override {}
    void Stacking() override;
};

// Revives the character at once when it dies. The buff ends with that.
class RebornEffect : public BuffEffect {
public:
    static void Describe(engine::Type<RebornEffect>& type);

    void OnEnter(Buff* buff) override;
    void OnExit() override;
    void Update(float) override {}
    void OnEventDie(GameEvent ge, EventParameter* parameter);

private:
    EventMgr::EventFunction Handler() { return {this, &RebornEffect::OnEventDie}; }
};

// Protects the character from all damage for "buff_param" milliseconds; 0: as long as the buff lasts.
class RecoverBuffEffect : public BuffEffect {
public:
    static void Describe(engine::Type<RecoverBuffEffect>& type);

    float keepTime = 0;  // seconds

    void Init(const ConfigRow& desc, ActorObj* bearer, ActorObj* givenBy) override;
    void OnEnter(Buff* buff) override;
    void ReplaceBuff() override;
    void OnExit() override;
    void Update(float) override {}

private:
    void ProtectFromDamage();
};

// Sets the target of the character's present skill as his opponent (ActorBuffs::DuelOpponent).
class DuelBuffEffect : public BuffEffect {
public:
    static void Describe(engine::Type<DuelBuffEffect>& type) { type.Base<BuffEffect>().Constructor<>(); }

    void OnEnter(Buff* buff) override;
    void OnExit() override;
};

// Forces the character to attack whoever gave the buff, with normal attacks only.
class TauntBuffEffect : public BuffEffect {
public:
    static void Describe(engine::Type<TauntBuffEffect>& type);

    int32_t curSkillID = -1;
    int32_t skillIndex = -1;
    ConfigRow skillDesc;
    engine::Ptr<LimitParam> tag;
    bool hasAI = false;

    void OnEnter(Buff* buff) override;
    void Update(float fElapsed) override;
    void OnExit() override;
    void FroceToNormalAttack();
};

// Shows its visual once more, for two seconds, when the buff ends.
class OnExitBuffEffect : public BuffEffect {
public:
    static void Describe(engine::Type<OnExitBuffEffect>& type) { type.Base<BuffEffect>().Constructor<>(); }

    void Init(const ConfigRow& desc, ActorObj* bearer, ActorObj* givenBy) override;
    void OnExit() override;
    void OnStealth(bool bStealth) override;

private:
    engine::Ref<engine::SceneObject> m_exitVisual;  // its pool takes it back after its time
};

class EventBuffEffect : public BuffEffect {
public:
    enum EventBuffType : int32_t {
        MONO_DEL = 1,
        MONO_ADD = 2,
        MULT_FRIEND_DEL = 4,
        MULT_FRIEND_ADD = 8,
        MULT_ENEMY_ADD = 16,
        MULT_ENEMY_DEL = 32,
        MONO_TARGET_ADD = 64,
        MONO_TARGET_DEL = 128,
        MULT_TEAM_DEL = 256,
        MULT_TEAM_ADD = 512,
        MULT_ENEMYTEAM_DEL = 1024,
        MULT_ENEMYTEAM_ADD = 2048
    };
    static void Describe(engine::Type<EventBuffEffect>& type) { type.Base<BuffEffect>().Constructor<>(); }
};
void Describe(engine::Type<EventBuffEffect::EventBuffType>& type);

class AddNewBuff : public PlainEffect<AddNewBuff, EventBuffEffect> {};
class RemoveBuff : public PlainEffect<RemoveBuff, BuffEffect> {};
class StealthBuffEffect : public PlainEffect<StealthBuffEffect, BuffEffect> {};
class SheepBuffEffect : public PlainEffect<SheepBuffEffect, TimerBasedBuffEffect> {};
class DamageShiftingBuffEffect : public PlainEffect<DamageShiftingBuffEffect, TimerBasedBuffEffect> {};
class MaterialBuffEffect : public PlainEffect<MaterialBuffEffect, BuffEffect> {};
class ChangeAttrEffect : public PlainEffect<ChangeAttrEffect, BuffEffect> {};
class DamageAttrEffect : public PlainEffect<DamageAttrEffect, ChangeAttrEffect> {};
class AddHpAttrEffect : public PlainEffect<AddHpAttrEffect, ChangeAttrEffect> {};
class GiftsAttrEffect : public PlainEffect<GiftsAttrEffect, BuffEffect> {};
class CombatStyleEffect : public PlainEffect<CombatStyleEffect, BuffEffect> {};
class DamageReductionuffEffect : public PlainEffect<DamageReductionuffEffect, BuffEffect> {};
class DamageTransferBuffEffect : public PlainEffect<DamageTransferBuffEffect, BuffEffect> {};
class BloodBuffEffect : public PlainEffect<BloodBuffEffect, BuffEffect> {};

}  // namespace QEND
