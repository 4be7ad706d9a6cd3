// What the automatic fight does, step by step. Three steps keep the player alive: his health, a potion for it, the
// drinking. Three find him a fight: a target, the way there, the blows.
#pragma once

#include <array>

#include "actor/ActorObj.h"
#include "combat/AutoActions.h"
#include "config/SkillConfig.h"
#include "core/EventMgr.h"
#include "core/IsHere.h"
#include "core/OpenRequest.h"
#include "data/ItemInfo.h"

namespace QEND {
class PlayerObj;
}

namespace QEND::AutoAI {

// A step that writes into the log what it does, and hears of one event while it runs.
class AutoStep : public Action {
public:
    static void Describe(engine::Type<AutoStep>& type) { type.Base<Action>(); }

    void Reset() override;
    void OnStart() override;
    void OnStop() override;

protected:
    explicit AutoStep(const char* name, std::optional<GameEvent> heard = {}) : m_name(name), m_heard(heard) {}
    virtual void Begin() {}
    virtual void OnEvent(GameEvent ge, EventParameter* parameter) { (void)ge, (void)parameter; }

private:
    void Log(const char* what) const;
    EventMgr::EventFunction Handler() { return {this, &AutoStep::OnEvent}; }

    const char* m_name;
    std::optional<GameEvent> m_heard;
};

// Goes on once his health is low.
class AutoAICheckLife : public AutoStep {
public:
    static void Describe(engine::Type<AutoAICheckLife>& type);
    AutoAICheckLife();

    void CheckLife();
    void Reset() override;
    ActionState Update() override;

protected:
    void Begin() override { CheckLife(); }
    void OnEvent(GameEvent, EventParameter*) override { CheckLife(); }

private:
    bool m_IsNeedUseItem = false;
};

// Has a potion, or buys some if the player wants that.
class AutoAICheckPotion : public AutoStep {
public:
    static constexpr std::array<int32_t, 9> Potions = {110120001, 110120002, 110120003, 110120004, 110120005,
                                                       110120006, 110120007, 110120008, 110120009};

    static void Describe(engine::Type<AutoAICheckPotion>& type);
    AutoAICheckPotion();

    // The first in his bag that he may drink; none without one.
    static engine::Ptr<ItemInfo> GetPotion();
    // The best that he may drink; 0 without one.
    static int32_t GetBuyPotionID();

    void CheckItem();
    void Reset() override;
    ActionState Update() override;

protected:
    void Begin() override { CheckItem(); }
    void OnEvent(GameEvent ge, EventParameter* parameter) override;

private:
    bool m_IsHaveItem = false;
    OpenRequest m_purchase;
};

class AutoAIUsePotion : public AutoStep {
public:
    static void Describe(engine::Type<AutoAIUsePotion>& type);
    AutoAIUsePotion();

    void TryUseItem();
    void Reset() override;
    ActionState Update() override;

protected:
    void Begin() override { TryUseItem(); }
    void OnEvent(GameEvent ge, EventParameter* parameter) override;

private:
    float m_CD = 0;
    OpenRequest m_use;
    int32_t m_UseID = 0;
    bool m_UseSuccee = false;
};

// Looks around; in dungeons it asks the server where monsters are left.
class AutoAIFindTarget : public AutoStep {
public:
    static void Describe(engine::Type<AutoAIFindTarget>& type);
    AutoAIFindTarget();

    static float FindGap();
    static void SetFindGap(float seconds);
    // Ask the server outside of dungeons too.
    static bool WildQuery();
    static void SetWildQuery(bool asks);
    static bool IsInDungeon();
    // Where monsters appear on this map, the nearest first.
    static std::vector<engine::Vec3> GetSortedEntList(const engine::Vec3& pos);

    engine::Vec3 GetTargetPosition() { return m_TargetPosition; }
    void TryFindTarget();
    void FindTarget();
    // The present target, or the place where the server knows of some, leads to nothing: for a while he tries others.
    void GiveUpTarget();
    void Reset() override;
    ActionState Update() override;

protected:
    void Begin() override { TryFindTarget(); }
    void OnEvent(GameEvent ge, EventParameter* parameter) override;

private:
    struct GivenUp {
        Stay<ActorObj> actor;
        bool isPlace;  // it is no actor
        engine::Vec3 place;
        double until;
        double length;    // twice as long each time
        bool apart;       // no way led there
        uint64_t ground;  // SceneDataMgr::Changes() when he last looked for a way
    };
    bool IsGivenUp(ActorObj* actor) const;
    // Ends the wait for those to whom no way led, as soon as one does: a door has opened, or nothing is between them.
    void TryAgain(const PlayerObj& player);
    ActorObj* Choose(PlayerObj& player, float range);
    // The nearest of those who are at the player; their pets come last.
    ActorObj* ChooseAttacker(PlayerObj& player, float range);
    void QueryNextPosition(PlayerObj& player);

    engine::Vec3 m_TargetPosition;
    OpenRequest m_query;
    std::vector<engine::Vec3> m_QueryList;
    size_t m_QueryIndex = 0;
    bool m_IsHaveTarget = false;
    float m_FindGapCount = 0;
    std::vector<GivenUp> m_givenUp;
};

// Goes to a place, or to where `call` says at the start.
class MoveAction : public Action {
public:
    using GetMoveTargetDelegate = engine::Callback<engine::Vec3()>;
    static void Describe(engine::Type<MoveAction>& type);
    // `actid` is the row of whom it moves; 0 is the main player.
    MoveAction(const engine::Vec3& target, int32_t actid, GetMoveTargetDelegate call);

    const engine::Vec3& Target() const { return m_Target; }
    void SetTarget(const engine::Vec3& target) { m_Target = target; }
    engine::Callback<void()> OnStuck;  // the way is blocked

    bool IsMoveToEnd();
    void Reset() override { m_Ok = false; }
    void OnStart() override;
    void OnStop() override;
    ActionState Update() override;

private:
    engine::Vec3 m_Target;
    GetMoveTargetDelegate m_GetTargetCall;
    int32_t m_ActorID;
    engine::Ref<ActorObj> m_Actor;
    bool m_Ok = false;
};

class AutoAIAttackTarget : public AutoStep {
public:
    static constexpr int32_t MorphShowType = MorphSkill;
    static constexpr int32_t SpecialSkillType = SpecialSkill;

    static void Describe(engine::Type<AutoAIAttackTarget>& type);
    AutoAIAttackTarget() : AutoStep("AutoAIAttackTarget") {}

    static bool CanAttack(ActorObj* actor);
    static bool IsCastSkillOver(ActorObj* actor, int32_t skillid);
    static bool CastSkill(ActorObj* actor, int32_t skillid);

    engine::Callback<void()> OnStuck;  // nothing hurts the target

    // The most important one that is ready; not the same twice if there is another.
    int32_t ChooseSkill();
    void TryAttack();
    void Reset() override;
    ActionState Update() override;

protected:
    void Begin() override;

private:
    // No blow has counted for long, or no way leads to the target.
    bool InVain();

    engine::Ref<PlayerObj> m_Actor;
    engine::Ref<ActorObj> m_Target;
    int32_t m_CurSkillID = 0;
    float m_StiffCount = 0;
    int32_t preSkill = 0;
    int64_t m_health = 0;  // of the target, a frame ago
    double m_hurtAt = 0, m_reachedAt = 0;
};

}  // namespace QEND::AutoAI
